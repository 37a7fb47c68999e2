namespace Nuvra.Client.Social;

/// <summary>NOT BUILT YET: the album.</summary>
public class PhotosTab : LuggageTabAbstract
{
    /// <summary>Is copied for each photo.</summary>
    public Template? PhotoPrefab { get; set; }

    public override void Init(string? param, CurrentAvatar? avatar) { }

    public override void OnButtonClick() { }
}
