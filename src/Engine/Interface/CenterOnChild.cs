namespace Nuvra.Engine;

/// <summary>
/// On the moving part of a scroll view: one of its children always comes to rest in the middle of the view, the nearest
/// one after a drag.
/// </summary>
[Element("centerOnChild")]
public sealed class CenterOnChild : Component
{
    /// <summary>The child in the middle, or on its way there.</summary>
    public SceneObject? Centered
    {
        get => field.Exists() && field.Parent == Object ? field : null;
        private set;
    }

    /// <summary>Another child was chosen, by a drag or by code.</summary>
    public event Action<SceneObject>? Changed;

    /// <summary>Moves a child into the middle of the view.</summary>
    /// <param name="atOnce">Without showing the way.</param>
    public void Center(SceneObject child, bool atOnce = false)
    {
        if (child.Parent != Object)
            throw new ArgumentException($"{child.Path} is no child of {Object.Path}");
        var changed = Centered != child;
        Centered = child;
        Object.GetAbove<ScrollView>()?.GoTo(child, atOnce);
        if (changed)
            Changed?.Invoke(child);
    }
}
