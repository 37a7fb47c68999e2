using System.Runtime.Serialization;
using System.Xml;
using System.Xml.Linq;
using Newtonsoft.Json;

namespace Nuvra.Client.Data;

/// <summary>One entry of the list of zones.</summary>
public sealed class ZoneHeaderModel
{
    [JsonProperty("_id")] public string? guid { get; set; }
    public string? name { get; set; }

    /// <summary>The name that players read.</summary>
    public string? displayName { get; set; }

    /// <summary>The city.</summary>
    public string? zoneGroup { get; set; }

    public PrerequisiteModel[]? prerequisites { get; set; }
}

/// <summary>A place of the world with everything that stands in it.</summary>
public sealed class ZoneModel
{
    [JsonProperty("_id")] public string? guid { get; set; }
    public string? name { get; set; }
    public string? displayName { get; set; }

    /// <summary>Id of the zone's clothes store.</summary>
    public string? store { get; set; }

    public string? zoneGroup { get; set; }
    public string? music { get; set; }

    /// <summary>Layout and camera as they travel; empty once they were read.</summary>
    public string? script { get; set; }

    public PrerequisiteModel[] prerequisites { get; set; } = [];

    [JsonIgnore] public ZoneLayoutDataModel[] layout { get; set; } = [];
    [JsonIgnore] public CameraState cameraState { get; set; } = new();
    [JsonIgnore] public CameraBounds cameraBounds { get; set; } = new();

    [OnDeserialized]
    private void UnpackScript(StreamingContext context) => script = ScriptString.Read(script, $"ZoneModel({name})", root =>
    {
        if (root.Element("camera")?.Element("state") is { } state)
            cameraState.FromXML(state);
        if (root.Element("camera")?.Element("bounds") is { } bounds)
            cameraBounds.FromXML(bounds);
        if (root.Element("layout") is { } nodes)
            layout = ZoneLayoutDataModel.ReadAll(nodes);
    });

    [OnSerializing]
    private void PackScript(StreamingContext context) => script = ScriptString.Write(writer =>
    {
        writer.WriteStartElement("camera");
        cameraState.ToXML(writer);
        cameraBounds.ToXML(writer);
        writer.WriteEndElement();
        ZoneLayoutDataModel.WriteAll(writer, layout);
    });
}

/// <summary>One node of a zone's layout.</summary>
public abstract class ZoneLayoutDataModel : DataModel
{
    /// <summary>The kind of node: its element's name.</summary>
    public string nodeTypeName => defaultNodeName;

    /// <summary>An empty node of the kind that an element names, or none.</summary>
    public static ZoneLayoutDataModel? Create(XElement node) => node.Name.LocalName switch
    {
        ZoneLayoutAdd.NODE_TYPE_NAME => new ZoneLayoutAdd(),
        ZoneLayoutSpawn.NODE_TYPE_NAME => new ZoneLayoutSpawn(),
        ZoneLayoutCamera.NODE_TYPE_NAME => new ZoneLayoutCamera(),
        ZoneLayoutInteractiveObject.NODE_TYPE_NAME => new ZoneLayoutInteractiveObject(),
        ZoneLayoutAction.NODE_TYPE_NAME => new ZoneLayoutAction(),
        ZoneLayoutConditionGroup.NODE_TYPE_NAME => new ZoneLayoutConditionGroup(),
        ZoneLayoutCondition.NODE_TYPE_NAME => new ZoneLayoutCondition(),
        ZoneLayoutTutorial.NODE_TYPE_NAME => new ZoneLayoutTutorial(),
        _ => null,
    };

    /// <summary>The nodes of a layout section in order; unknown kinds are passed over.</summary>
    public static ZoneLayoutDataModel[] ReadAll(XElement section)
    {
        var nodes = new List<ZoneLayoutDataModel>();
        foreach (var element in section.Elements())
            if (Create(element) is { } node)
            {
                node.FromXML(element);
                nodes.Add(node);
            }
        return [.. nodes];
    }

    public static void WriteAll(XmlWriter writer, ZoneLayoutDataModel[] nodes)
    {
        writer.WriteStartElement("layout");
        foreach (var node in nodes)
            node.ToXML(writer);
        writer.WriteEndElement();
    }
}

/// <summary>Layout nodes that a mission adds to zones while it runs.</summary>
public sealed class ZoneLayoutLayer : DataModel
{
    /// <summary>Name of the zone, or a word for every zone.</summary>
    public string zone { get; set; } = "";

    /// <summary>The mission's goal during which the layer stands, or a word for always.</summary>
    public string goal { get; set; } = "";

    public ZoneLayoutDataModel[] layout { get; set; } = [];

    public override string defaultNodeName => "layoutlayer";

    public override void FromXML(XElement node)
    {
        zone = XMLHelper.GetChildString(node, "zone", "")!;
        goal = XMLHelper.GetChildString(node, "goal", "")!;
        if (node.Element("layout") is { } nodes)
            layout = ZoneLayoutDataModel.ReadAll(nodes);
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "zone", zone);
        XMLHelper.PutChildObject(writer, "goal", goal);
        ZoneLayoutDataModel.WriteAll(writer, layout);
    }
}
