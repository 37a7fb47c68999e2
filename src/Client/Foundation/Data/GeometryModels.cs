using System.Numerics;
using System.Xml;
using System.Xml.Linq;
using Newtonsoft.Json;

namespace Nuvra.Client.Data;

/// <summary>A point or direction.</summary>
public sealed class Vector3Model : DataModel
{
    public float x { get; set; }
    public float y { get; set; }
    public float z { get; set; }

    [JsonIgnore] public override string defaultNodeName => "vector3";

    /// <summary>The vector in a child element; zero where there is none.</summary>
    public static Vector3Model Read(XElement? parent, string name)
    {
        var vector = new Vector3Model();
        if (parent?.Element(name) is { } node)
            vector.FromXML(node);
        return vector;
    }

    public override void FromXML(XElement node)
    {
        x = XMLHelper.GetChildFloat(node, "x");
        y = XMLHelper.GetChildFloat(node, "y");
        z = XMLHelper.GetChildFloat(node, "z");
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "x", x);
        XMLHelper.PutChildObject(writer, "y", y);
        XMLHelper.PutChildObject(writer, "z", z);
    }

    public Vector3 ToVector3() => new(x, y, z);
}

public static class Vector3ModelExtension
{
    public static Vector3Model ToVector3Model(this Vector3 vector) => new() { x = vector.X, y = vector.Y, z = vector.Z };
}

/// <summary>Where a scene object stands. A new one has the scale 0, as stored files expect.</summary>
public sealed class TransformModel : DataModel
{
    public Vector3Model translate { get; set; } = new();

    /// <summary>Euler degrees. Stored inventories spell the name this way.</summary>
    public Vector3Model rotatet { get; set; } = new();

    public Vector3Model scale { get; set; } = new();

    [JsonIgnore] public override string defaultNodeName => "transform";

    public override void FromXML(XElement node)
    {
        translate = Vector3Model.Read(node, "translate");
        rotatet = Vector3Model.Read(node, "rotate");
        scale = Vector3Model.Read(node, "scale");
    }

    public override void WriteXML(XmlWriter writer)
    {
        translate.ToXML(writer, "translate");
        rotatet.ToXML(writer, "rotate");
        scale.ToXML(writer, "scale");
    }

    public void ToTransform(SceneObject target)
    {
        target.Position = translate.ToVector3();
        target.Euler = rotatet.ToVector3();
        target.LocalScale = scale.ToVector3();
    }
}

public static class TransformModelExtension
{
    public static void FromTransformModel(this SceneObject target, TransformModel model) => model.ToTransform(target);

    public static TransformModel ToTransformModel(this SceneObject source) => new()
    {
        translate = source.Position.ToVector3Model(),
        rotatet = source.Euler.ToVector3Model(),
        scale = source.LocalScale.ToVector3Model(),
    };
}

/// <summary>A volume that can be touched.</summary>
public sealed class ColliderModel : DataModel
{
    public enum ColliderType
    {
        Box = 0,
        Sphere = 1,
    }

    public ColliderType type { get; set; }
    public Vector3Model center { get; set; } = new();
    public float radius { get; set; }
    public Vector3Model size { get; set; } = new();

    public override string defaultNodeName => "collider";

    public override void FromXML(XElement node)
    {
        type = XMLHelper.GetChildEnum(node, "type", ColliderType.Box);
        center = Vector3Model.Read(node, "center");
        if (type == ColliderType.Sphere)
            radius = XMLHelper.GetChildFloat(node, "radius");
        else
            size = Vector3Model.Read(node, "size");
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildEnum(writer, "type", type);
        center.ToXML(writer, "center");
        if (type == ColliderType.Sphere)
            XMLHelper.PutChildObject(writer, "radius", radius);
        else
            size.ToXML(writer, "size");
    }
}
