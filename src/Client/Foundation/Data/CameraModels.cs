using System.Numerics;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Data;

/// <summary>How one value of the camera moves to its target.</summary>
public sealed class CameraTransitionModel : DataModel
{
    public float delay { get; set; }
    public float duration { get; set; }
    public EasingType easing { get; set; }

    public override string defaultNodeName => "camtransition";

    public override void FromXML(XElement node)
    {
        delay = XMLHelper.GetChildFloat(node, "delay");
        duration = XMLHelper.GetChildFloat(node, "duration");
        easing = XMLHelper.GetChildEnum(node, "easing", EasingType.IN_QUADRATIC);
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "delay", delay);
        XMLHelper.PutChildObject(writer, "duration", duration);
        XMLHelper.PutChildEnum(writer, "easing", easing);
    }
}

public static class CameraTransitionModelExtension
{
    public static CameraFieldTransition ToCameraFieldTransition(this CameraTransitionModel model) =>
        new() { delay = model.delay, duration = model.duration, easing = model.easing };

    public static CameraTransitionModel ToCameraTransitionModel(this CameraFieldTransition transition) =>
        new() { delay = transition.delay, duration = transition.duration, easing = transition.easing };
}

/// <summary>Where a zone's camera stands: in the world or, while it follows the player, relative to its avatar.</summary>
public sealed class CameraState : DataModel
{
    [Field] public Vector3 position { get; set; }

    /// <summary>Euler degrees.</summary>
    [Field] public Vector3 rotation { get; set; }

    /// <summary>Vertical angle in degrees.</summary>
    [Field] public float fov { get; set; }

    [Field] public bool followPlayer { get; set; }

    public override string defaultNodeName => "state";

    public override void FromXML(XElement node)
    {
        position = Vector3Model.Read(node, "position").ToVector3();
        rotation = Vector3Model.Read(node, "rotation").ToVector3();
        fov = XMLHelper.GetChildFloat(node, "fov", 30);
        followPlayer = XMLHelper.GetChildBool(node, "follow", true);
    }

    public override void WriteXML(XmlWriter writer)
    {
        position.ToVector3Model().ToXML(writer, "position");
        rotation.ToVector3Model().ToXML(writer, "rotation");
        XMLHelper.PutChildObject(writer, "fov", fov);
        XMLHelper.PutChildObject(writer, "follow", followPlayer);
    }
}

/// <summary>The rectangle on the ground that the zone's camera stays in.</summary>
public sealed class CameraBounds : DataModel
{
    public float xMin { get; set; }
    public float xMax { get; set; }
    public float zMin { get; set; }
    public float zMax { get; set; }

    public override string defaultNodeName => "bounds";

    public override void FromXML(XElement node)
    {
        xMin = XMLHelper.GetChildFloat(node, "xmin");
        xMax = XMLHelper.GetChildFloat(node, "xmax");
        zMin = XMLHelper.GetChildFloat(node, "zmin");
        zMax = XMLHelper.GetChildFloat(node, "zmax");
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "xmin", xMin);
        XMLHelper.PutChildObject(writer, "xmax", xMax);
        XMLHelper.PutChildObject(writer, "zmin", zMin);
        XMLHelper.PutChildObject(writer, "zmax", zMax);
    }

    /// <summary>Swaps limits that stand the wrong way round.</summary>
    public void Normalize()
    {
        if (xMin > xMax)
            (xMin, xMax) = (xMax, xMin);
        if (zMin > zMax)
            (zMin, zMax) = (zMax, zMin);
    }
}
