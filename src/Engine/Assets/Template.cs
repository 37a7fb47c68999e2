using System.Numerics;

namespace Nuvra.Engine;

/// <summary>A tree of objects described in XML, from which any number of copies can be made.</summary>
public sealed class Template(string text) : Asset
{
    public string Text { get; } = text;

    /// <summary>Makes a copy, named like the template's top object, and wakes it.</summary>
    public SceneObject Make(Stage stage, SceneObject? parent = null, Vector3? position = null, Quaternion? rotation = null) =>
        throw new NotImplementedException(Text);
}
