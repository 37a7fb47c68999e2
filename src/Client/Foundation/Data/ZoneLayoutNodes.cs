/*
 * Defines the kinds of node that a zone layout is made of: placed objects, spawn places, camera
 * volumes, usable objects, actions, conditions with their groups, and tutorial hints. Each class
 * turns one XML element into properties with FromXML and writes them back with WriteXML, and gives
 * its element name as NODE_TYPE_NAME and defaultNodeName. The two methods of a class must agree on
 * the names of the child elements, while their order does not matter because reading looks them up
 * by name. Nodes do not hold one another; they are tied by strings, such as the id of an added
 * object or the name of an event.
 */
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Data;

/// <summary>An object to place in the zone.</summary>
public sealed class ZoneLayoutAdd : ZoneLayoutDataModel
{
    /// <summary>
    /// Element name of this kind of node. As a constant it can be used without an instance, and
    /// defaultNodeName gives the same text, so the two cannot drift apart. The other nodes follow
    /// the same pattern.
    /// </summary>
    public const string NODE_TYPE_NAME = "add";

    /// <summary>Name of the placed object; other nodes refer to it.</summary>
    public string id { get; set; } = "";

    /// <summary>Template, "package:asset".</summary>
    public string asset { get; set; } = "";

    public TransformModel transform { get; set; } = new();

    public override string defaultNodeName => NODE_TYPE_NAME;

    /// <summary>
    /// The transform is required here, unlike in ZoneLayoutCamera and ZoneLayoutTutorial, where a
    /// missing one leaves the default. The id is read first so that the exception can name the
    /// object; id and asset are already set when it is thrown.
    /// </summary>
    public override void FromXML(XElement node)
    {
        id = XMLHelper.GetChildString(node, "id", "")!;
        asset = XMLHelper.GetChildString(node, "asset", "")!;
        transform.FromXML(node.Element("transform") ?? throw new FormatException($"The added object '{id}' has no transform"));
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "id", id);
        XMLHelper.PutChildObject(writer, "asset", asset);
        // No name is passed, so the element gets the transform's own default name. That must be
        // "transform", the name FromXML looks for.
        transform.ToXML(writer);
    }
}

/// <summary>A place where avatars appear.</summary>
public sealed class ZoneLayoutSpawn : ZoneLayoutDataModel
{
    public const string NODE_TYPE_NAME = "spawn";

    public string id { get; set; } = "";
    public Vector3Model position { get; set; } = new();
    public float radius { get; set; }

    public override string defaultNodeName => NODE_TYPE_NAME;

    public override void FromXML(XElement node)
    {
        id = XMLHelper.GetChildString(node, "id", "")!;
        // Replaces the whole vector with a new one, whereas a transform or collider is filled in
        // place.
        position = Vector3Model.Read(node, "position");
        radius = XMLHelper.GetChildFloat(node, "radius");
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "id", id);
        XMLHelper.PutChildObject(writer, "radius", radius);
        position.ToXML(writer, "position");
    }
}

/// <summary>A volume that gives the zone's camera another pose while the player's avatar is inside.</summary>
public sealed class ZoneLayoutCamera : ZoneLayoutDataModel
{
    public const string NODE_TYPE_NAME = "camera";

    /// <summary>
    /// The id, fov and follow are plain values that FromXML and WriteXML handle one by one; the
    /// object properties below go through parts.
    /// </summary>
    public string id { get; set; } = "";
    public float fov { get; set; }
    public bool follow { get; set; }
    public TransformModel transform { get; set; } = new();
    public ColliderModel collider { get; set; } = new();
    public Vector3Model position { get; set; } = new();
    public Vector3Model rotation { get; set; } = new();
    /// <summary>
    /// Six transitions: position, rotation and field of view, each once for the way in and once for
    /// the way out. Their elements have short names, such as "ifov" for inFov and "opos" for
    /// outPosition.
    /// </summary>
    public CameraTransitionModel inPosition { get; set; } = new();
    public CameraTransitionModel inRotation { get; set; } = new();
    public CameraTransitionModel inFov { get; set; } = new();
    public CameraTransitionModel outPosition { get; set; } = new();
    public CameraTransitionModel outRotation { get; set; } = new();
    public CameraTransitionModel outFov { get; set; } = new();

    public override string defaultNodeName => NODE_TYPE_NAME;

    /// <summary>
    /// Pairs each object with its element name, for reading and writing alike, so a new part needs
    /// just one entry here. The list is built anew at each use and so holds the objects that the
    /// properties have at that moment, even after a setter replaced one.
    /// </summary>
    private IEnumerable<(string name, DataModel part)> parts =>
    [
        ("transform", transform), ("collider", collider), ("position", position), ("rotation", rotation),
        ("ipos", inPosition), ("irot", inRotation), ("ifov", inFov), ("opos", outPosition), ("orot", outRotation), ("ofov", outFov),
    ];

    /// <summary>
    /// Parts are filled in place through the references in the list. A part whose element is
    /// missing keeps the values it had, so a sparse node is accepted.
    /// </summary>
    public override void FromXML(XElement node)
    {
        id = XMLHelper.GetChildString(node, "id", "")!;
        fov = XMLHelper.GetChildFloat(node, "fov");
        follow = XMLHelper.GetChildBool(node, "follow");
        foreach (var (name, part) in parts)
            if (node.Element(name) is { } child)
                part.FromXML(child);
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "id", id);
        XMLHelper.PutChildObject(writer, "fov", fov);
        XMLHelper.PutChildObject(writer, "follow", follow);
        // Writes every part, even one with default values. The name is passed because several
        // parts share a type: position and rotation are both vectors and would otherwise get the
        // same element name.
        foreach (var (name, part) in parts)
            part.ToXML(writer, name);
    }
}

/// <summary>Lets the player use an object that was added.</summary>
public sealed class ZoneLayoutInteractiveObject : ZoneLayoutDataModel
{
    public const string NODE_TYPE_NAME = "interactive";

    /// <summary>Id of the added object.</summary>
    public string id { get; set; } = "";

    /// <summary>Dispatched when the object is used.</summary>
    public string eventName { get; set; } = "";

    /// <summary>How near the avatar must come, in metres.</summary>
    public float radius { get; set; }

    /// <summary>
    /// Decides whether the collider counts in the XML. While it is false, WriteXML leaves the
    /// collider out and FromXML ignores one that is there.
    /// </summary>
    public bool hasCollider { get; set; }
    public ColliderModel collider { get; set; } = new();

    /// <summary>From the object to the place where the avatar stands to use it.</summary>
    public Vector3Model pivotOffset { get; set; } = new();

    public override string defaultNodeName => NODE_TYPE_NAME;

    /// <summary>
    /// hasCollider must be read before the collider, since it decides whether that element is
    /// looked at. If the flag is true but the element is missing, the flag stays true and the
    /// collider keeps its present values.
    /// </summary>
    public override void FromXML(XElement node)
    {
        id = XMLHelper.GetChildString(node, "id", "")!;
        eventName = XMLHelper.GetChildString(node, "event", "")!;
        radius = XMLHelper.GetChildFloat(node, "radius");
        hasCollider = XMLHelper.GetChildBool(node, "hasCollider");
        if (hasCollider && node.Element("collider") is { } child)
            collider.FromXML(child);
        pivotOffset = Vector3Model.Read(node, "pivot");
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "id", id);
        XMLHelper.PutChildObject(writer, "event", eventName);
        XMLHelper.PutChildObject(writer, "radius", radius);
        XMLHelper.PutChildObject(writer, "hasCollider", hasCollider);
        if (hasCollider)
            collider.ToXML(writer);
        // Written whether or not there is a collider, under the name "pivot" that FromXML reads.
        pivotOffset.ToXML(writer, "pivot");
    }
}

/// <summary>Something the rule engine does when a named event comes.</summary>
public sealed class ZoneLayoutAction : ZoneLayoutDataModel
{
    public const string NODE_TYPE_NAME = "action";

    public string id { get; set; } = "";
    public string type { get; set; } = "";

    /// <summary>Names of the events that start it, make it ready again, and cancel it.</summary>
    public string trigger { get; set; } = "";
    /// <summary>
    /// These two are event names like trigger, not flags.
    /// </summary>
    public string reset { get; set; } = "";
    public string abort { get; set; } = "";

    /// <summary>Parameters of its type, separated by "|".</summary>
    public string data { get; set; } = "";

    /// <summary>
    /// Its element is called "repeat", not repeating.
    /// </summary>
    public bool repeating { get; set; }

    public override string defaultNodeName => NODE_TYPE_NAME;

    public override void FromXML(XElement node)
    {
        id = XMLHelper.GetChildString(node, "id", "")!;
        type = XMLHelper.GetChildString(node, "type", "")!;
        trigger = XMLHelper.GetChildString(node, "trigger", "")!;
        reset = XMLHelper.GetChildString(node, "reset", "")!;
        abort = XMLHelper.GetChildString(node, "abort", "")!;
        repeating = XMLHelper.GetChildBool(node, "repeat");
        // Kept as one string. Splitting it at "|" is left to whoever knows the action's type, so a
        // new type needs no change here.
        data = XMLHelper.GetChildString(node, "data", "")!;
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "id", id);
        XMLHelper.PutChildObject(writer, "type", type);
        XMLHelper.PutChildObject(writer, "trigger", trigger);
        XMLHelper.PutChildObject(writer, "reset", reset);
        XMLHelper.PutChildObject(writer, "abort", abort);
        XMLHelper.PutChildObject(writer, "repeat", repeating);
        XMLHelper.PutChildObject(writer, "data", data);
    }
}

/// <summary>Conditions that together raise an event while they are met.</summary>
public sealed class ZoneLayoutConditionGroup : ZoneLayoutDataModel
{
    public const string NODE_TYPE_NAME = "cgroup";

    public string id { get; set; } = "";
    public string eventName { get; set; } = "";
    /// <summary>
    /// Says how the group's conditions are combined; reading passes And as the fallback.
    /// </summary>
    public ConditionGroup.Operand op { get; set; }

    public override string defaultNodeName => NODE_TYPE_NAME;

    public override void FromXML(XElement node)
    {
        id = XMLHelper.GetChildString(node, "id", "")!;
        eventName = XMLHelper.GetChildString(node, "event", "")!;
        op = XMLHelper.GetChildEnum(node, "op", ConditionGroup.Operand.And);
    }

    /// <summary>
    /// Writes just the group itself. Its conditions are nodes of their own that point to it through
    /// ZoneLayoutCondition.group, so removing a group does not remove them.
    /// </summary>
    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "id", id);
        XMLHelper.PutChildObject(writer, "event", eventName);
        XMLHelper.PutChildEnum(writer, "op", op);
    }
}

/// <summary>One condition of a group.</summary>
public sealed class ZoneLayoutCondition : ZoneLayoutDataModel
{
    public const string NODE_TYPE_NAME = "condition";

    public string id { get; set; } = "";
    public string type { get; set; } = "";
    /// <summary>
    /// Ties the condition to its ZoneLayoutConditionGroup. Nothing here checks that such a group
    /// exists.
    /// </summary>
    public string group { get; set; } = "";
    /// <summary>
    /// Kept as raw text, which this class neither splits nor checks.
    /// </summary>
    public string data { get; set; } = "";

    public override string defaultNodeName => NODE_TYPE_NAME;

    public override void FromXML(XElement node)
    {
        id = XMLHelper.GetChildString(node, "id", "")!;
        type = XMLHelper.GetChildString(node, "type", "")!;
        group = XMLHelper.GetChildString(node, "group", "")!;
        data = XMLHelper.GetChildString(node, "data", "")!;
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "id", id);
        XMLHelper.PutChildObject(writer, "type", type);
        XMLHelper.PutChildObject(writer, "group", group);
        XMLHelper.PutChildObject(writer, "data", data);
    }
}

/// <summary>A hint that layouts carry. Nothing shows it.</summary>
public sealed class ZoneLayoutTutorial : ZoneLayoutDataModel
{
    public const string NODE_TYPE_NAME = "tutorial";

    /// <summary>
    /// Written by PutChildEnum and read by GetChildEnum with Arrow as the fallback.
    /// </summary>
    public enum Mode
    {
        Arrow = 0,
        Message = 1,
        Popup = 2,
    }

    public string id { get; set; } = "";
    public TransformModel transform { get; set; } = new();
    public Mode mode { get; set; }
    public string text { get; set; } = "";
    public string screen { get; set; } = "";
    public float delay { get; set; }
    public float duration { get; set; }
    public bool once { get; set; }

    public override string defaultNodeName => NODE_TYPE_NAME;

    /// <summary>
    /// The transform is optional: without its element the hint keeps the one it was created with,
    /// and nothing is thrown.
    /// </summary>
    public override void FromXML(XElement node)
    {
        id = XMLHelper.GetChildString(node, "id", "")!;
        text = XMLHelper.GetChildString(node, "text", "")!;
        screen = XMLHelper.GetChildString(node, "screen", "")!;
        delay = XMLHelper.GetChildFloat(node, "delay");
        duration = XMLHelper.GetChildFloat(node, "duration");
        once = XMLHelper.GetChildBool(node, "once");
        mode = XMLHelper.GetChildEnum(node, "mode", Mode.Arrow);
        if (node.Element("transform") is { } child)
            transform.FromXML(child);
    }

    /// <summary>
    /// Writes back all that FromXML reads, so a layout that is loaded and saved keeps its hints
    /// although nothing shows them. The transform is written even if the node that was read had
    /// none.
    /// </summary>
    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "id", id);
        XMLHelper.PutChildObject(writer, "text", text);
        XMLHelper.PutChildObject(writer, "screen", screen);
        XMLHelper.PutChildObject(writer, "delay", delay);
        XMLHelper.PutChildObject(writer, "duration", duration);
        XMLHelper.PutChildObject(writer, "once", once);
        XMLHelper.PutChildEnum(writer, "mode", mode);
        transform.ToXML(writer);
    }
}
