namespace Nuvra.Client.Economy;

/// <summary>Marks the place of an offer on a page, and gives its card a colour.</summary>
public class ClothesCatalogLocator : Component
{
    /// <summary>Name of the sprite behind the picture.</summary>
    [Field] public string Tint { get; set; } = "";
}
