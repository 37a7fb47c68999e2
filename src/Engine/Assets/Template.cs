using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// A tree of objects described in XML, from which any number of copies can be made. How it is written stands at
/// <see cref="TemplateReader"/>.
/// </summary>
public sealed class Template(string text) : Asset
{
    public string Text { get; } = text;

    /// <summary>The package that it came with.</summary>
    internal AssetPackage? Home { get; set; }

    /// <summary>What all copies are made from: read once, asleep and in no scene.</summary>
    internal SceneObject? Prototype { get; set; }

    /// <summary>Makes a copy, named like the template's top object, and wakes it.</summary>
    public SceneObject Make(Stage stage, SceneObject? parent = null, Vector3? position = null, Quaternion? rotation = null)
    {
        var prototype = Prototype?.Stage == stage ? Prototype : new TemplateReader(stage, (template, line, column, fault) =>
            stage.Log.Error($"[Template] {template.Name}({line},{column}): {fault}")).Read(this);
        return prototype.Copy(parent, position, rotation);
    }
}
