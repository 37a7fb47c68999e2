namespace Nuvra.Client.Foundation;

/// <summary>
/// Finds parts by names that are known only while the game runs, and stores them in fields. What a template always has is
/// marked with <see cref="BindAttribute"/> instead.
/// </summary>
public static class Binding
{
    /// <summary>See <see cref="SceneObject.Find"/> for which of several objects of one name is taken.</summary>
    public static SceneObject? FindTransformRecursive(Component component, string name) => component.Object.Find(name);

    /// <summary>Stores an object; if there is none of that name, the field stays as it was.</summary>
    public static void BindGameObject(Component component, ref SceneObject? field, string name)
    {
        if (component.Object.Find(name) is { } found)
            field = found;
        else
            App.Log.Warning($"Could not bind object `{name}` in component `{component.Object.Name}`! Transform not found.");
    }

    /// <summary>
    /// Stores the component of a class on the named object, or on the component's own object if no name or its own is
    /// given. If there is none, the field stays as it was.
    /// </summary>
    public static void BindComponent<T>(Component component, ref T? field, string? name = null, bool suppressWarnings = false) where T : class
    {
        var own = component.Object;
        var place = string.IsNullOrEmpty(name) || name == own.Name ? own : own.Find(name);
        if (place?.Get<T>() is { } found)
            field = found;
        else if (!suppressWarnings)
            App.Log.Warning(
                $"Could not bind component `{name}` of type `{typeof(T).FullName}` in component `{own.Name}`! " +
                (place == null ? "Transform not found." : "Transform does not contain required component type."));
    }
}
