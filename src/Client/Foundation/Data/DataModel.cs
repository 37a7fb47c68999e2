using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Data;

/// <summary>A record that reads itself from an XML element and writes itself into one.</summary>
public abstract class DataModel
{
    public abstract void FromXML(XElement node);

    /// <summary>Writes the content into the element that the caller has opened.</summary>
    public abstract void WriteXML(XmlWriter writer);

    /// <summary>The element's name when the caller gives none.</summary>
    public abstract string defaultNodeName { get; }

    public void ToXML(XmlWriter writer, string? overrideNodeName = null)
    {
        writer.WriteStartElement(string.IsNullOrEmpty(overrideNodeName) ? defaultNodeName : overrideNodeName);
        WriteXML(writer);
        writer.WriteEndElement();
    }
}

/// <summary>A record with an id.</summary>
public abstract class UniqueDataModel : DataModel
{
    public string? guid { get; set; }
}

/// <summary>New records from XML, and lists of them.</summary>
public static class DataCollection
{
    public static T Read<T>(XElement node) where T : DataModel, new()
    {
        var record = new T();
        record.FromXML(node);
        return record;
    }

    /// <summary>One record for each child of an element; an empty list for an element without children.</summary>
    public static T[] GetCollection<T>(XElement node) where T : DataModel, new() => [.. node.Elements().Select(Read<T>)];

    public static void PutCollection<T>(XmlWriter writer, string collectionName, string nodeName, IEnumerable<T> items) where T : DataModel
    {
        writer.WriteStartElement(collectionName);
        foreach (var item in items)
            item.ToXML(writer, nodeName);
        writer.WriteEndElement();
    }
}
