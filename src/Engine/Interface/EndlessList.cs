namespace Nuvra.Engine;

/// <summary>
/// On the moving part of a scroll view: its children, all of one size, follow each other in a circle, so that the list
/// has no end.
/// </summary>
[Element("endlessList")]
public sealed class EndlessList : Component
{
    /// <summary>Units from one child to the next.</summary>
    [Field] public float ItemSize { get; set; } = 100;

    /// <summary>Moves children that left the view on one side to the other.</summary>
    /// <param name="middle">Where the middle of the view lies in this object's space, along the list.</param>
    internal void Wrap(float middle, bool horizontal)
    {
        var count = 0;
        foreach (var child in Object.Children)
            if (child.Active)
                count++;
        var length = ItemSize * count;
        if (!(length > 0))
            return;
        foreach (var child in Object.Children)
        {
            var place = child.LocalPosition;
            ref var along = ref horizontal ? ref place.X : ref place.Y;
            var rounds = MathF.Round((along - middle) / length);
            if (rounds == 0 || !child.Active)
                continue;
            along -= rounds * length;
            child.LocalPosition = place;
        }
    }
}
