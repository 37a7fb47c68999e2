using System.Collections;
using System.Numerics;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Engine;

/// <summary>Takes a fault in a template: where, and what is wrong.</summary>
public delegate void TemplateFault(Template template, int line, int column, string text);

/// <summary>A component that reads elements of its own inside a template, beyond its fields.</summary>
public interface ITemplateContent
{
    void TakeContent(XElement element, XmlFault report);
}

/// <summary>
/// Builds the objects of a template. An &lt;object&gt; has a name, pos, rot, scale, active, layer and tag; in it stand further
/// objects, and components: the engine's in lower case, the game's by their class names, with their fields as attributes.
/// A reference is a path from the own object ("../Leader") or from the template's top ("/Chunk/Leader", or "/" for the top
/// itself). An object with use="package:template" is a copy of that template; what stands inside it changes the parts of
/// those names, or adds new ones.
/// </summary>
public sealed class TemplateReader(Stage stage, TemplateFault report)
{
    private const string UseAttribute = "use";

    /// <summary>A field that points to a part of the tree, to be found when all of it stands.</summary>
    private readonly record struct Reference(Component Owner, TemplateField Field, Type Type, string Path, XElement Element, IList? List);

    private readonly Stack<Template> m_open = new();

    /// <summary>Gives the top object, which stands in no scene; parts with faults are left out.</summary>
    public SceneObject Read(Template template)
    {
        var references = new List<Reference>();
        m_open.Push(template);
        SceneObject top;
        try
        {
            var element = Xml.Parse(template.Text).Root!;
            top = ReadObject(element, null, references);
            foreach (var reference in references)
                Resolve(reference, top);
        }
        catch (XmlException fault)
        {
            report(template, fault.LineNumber, fault.LinePosition, fault.Message);
            top = new SceneObject(stage, template.Name);
        }
        m_open.Pop();
        return top;
    }

    private SceneObject ReadObject(XElement element, SceneObject? parent, List<Reference> references)
    {
        var name = element.Attribute("name")?.Value;
        if (element.Attribute(UseAttribute)?.Value is not { } id)
        {
            if (element.Name != "object" || name == null)
                Fault(element, "An <object> with a name is expected here");
            var made = new SceneObject(stage, name ?? "Unnamed") { Layer = parent?.Layer ?? 0 };
            made.Attach(parent, null);
            ReadParts(element, made, references, isChange: false);
            return made;
        }

        var nested = FindNested(id, element);
        var copy = nested == null ? new SceneObject(stage, name ?? id) : Read(nested);
        if (name != null)
            copy.Name = name;
        copy.Attach(parent, null);
        if (copy.Layer == 0 && parent != null)
            copy.SetLayer(parent.Layer);
        ReadParts(element, copy, references, isChange: true);
        return copy;
    }

    private Template? FindNested(string id, XElement element)
    {
        var nested = stage.Assets.Get<Template>(id);
        if (nested == null)
            Fault(element, $"There is no template '{id}'");
        else if (m_open.Contains(nested))
        {
            Fault(element, $"The template '{id}' holds itself");
            return null;
        }
        return nested;
    }

    /// <param name="element">What is written.</param>
    /// <param name="target">The object it belongs to.</param>
    /// <param name="references">Takes what must wait.</param>
    /// <param name="isChange">The object comes from another template, and what is written here changes it.</param>
    private void ReadParts(XElement element, SceneObject target, List<Reference> references, bool isChange)
    {
        foreach (var attribute in element.Attributes())
            Guard(element, () => ReadAttribute(attribute.Name.LocalName, attribute.Value, target));
        foreach (var part in element.Elements())
        {
            if (part.Name == "object")
            {
                var name = part.Attribute("name")?.Value;
                var known = name == null ? null : target.Child(name);
                if (known != null && isChange)
                    ReadParts(part, known, references, isChange: true);
                else if (known != null)
                    Fault(part, $"'{target.Name}' holds two objects called '{name}'");
                else
                    ReadObject(part, target, references);
            }
            else if (stage.Catalog.Find(part.Name.LocalName) is { } type)
            {
                var component = isChange ? target.ComponentList.Find(other => other.Type == type) : null;
                ReadComponent(part, component ?? target.AddAsleep(type), references);
            }
            else
                Fault(part, $"There is no component <{part.Name}>");
        }
    }

    private static void ReadAttribute(string name, string text, SceneObject target)
    {
        switch (name)
        {
            case "name" or UseAttribute:
                break;
            case "pos":
                target.LocalPosition = ValueText.ReadVector(text);
                break;
            case "rot":
                target.LocalEuler = ValueText.ReadVector(text);
                break;
            case "scale":
                target.LocalScale = ValueText.ReadVector(text);
                break;
            case "active":
                target.Active = (bool)ValueText.Read(text, typeof(bool));
                break;
            case "layer":
                target.SetLayer(Layers.TryFind(text, out var layer) ? layer : throw new FormatException($"There is no layer '{text}'"));
                break;
            case "tag":
                target.Tag = Tags.All.Contains(text) ? text : throw new FormatException($"There is no tag '{text}'");
                break;
            default:
                throw new FormatException($"An object has no {name}");
        }
    }

    private void ReadComponent(XElement element, Component component, List<Reference> references)
    {
        foreach (var attribute in element.Attributes())
            if (attribute.Name == "enabled" && component.Type.FindField("enabled") == null)
                Guard(element, () => component.Enabled = (bool)ValueText.Read(attribute.Value, typeof(bool)));
            else if (component.Type.FindField(attribute.Name.LocalName) is { } field)
                Guard(element, () => ReadField(field, attribute.Value, element, component, references));
            else
                Fault(element, $"<{element.Name}> has no {attribute.Name}");
        if (component is ITemplateContent reader)
            reader.TakeContent(element, Fault);
        else
            foreach (var child in element.Elements())
                if (component.Type.FindField(child.Name.LocalName) is { } field)
                    Guard(child, () => field.Set(component, ReadRecords(child, field.Type)));
                else
                    Fault(child, $"<{element.Name}> has no {child.Name}");
    }

    private void ReadField(TemplateField field, string text, XElement element, Component component, List<Reference> references)
    {
        if (IsReference(field.Type))
            references.Add(new Reference(component, field, field.Type, text, element, null));
        else if (ListElement(field.Type) is not { } entryType)
            field.Set(component, ReadValue(text, field.Type));
        else
        {
            var list = (IList)Activator.CreateInstance(typeof(List<>).MakeGenericType(entryType))!;
            foreach (var words in ValueText.Split(text).Chunk(entryType == typeof(Vector2) ? 2 : entryType == typeof(Vector3) ? 3 : 1))
                if (IsReference(entryType))
                    references.Add(new Reference(component, field, entryType, words[0], element, list));
                else
                    list.Add(ReadValue(string.Join(' ', words), entryType));
            SetList(field, component, list, entryType);
        }
    }

    private object ReadValue(string text, Type type) => typeof(Asset).IsAssignableFrom(type)
        ? stage.Assets.Find(text, type) ?? throw new FormatException($"There is no {type.Name.ToLowerInvariant()} '{text}'")
        : ValueText.Read(text, type);

    /// <summary>Lists of records are written as elements, one for each record, with its fields as attributes.</summary>
    private object ReadRecords(XElement element, Type type)
    {
        if (ListElement(type) is not { } entryType)
            return ReadRecord(element, type);
        var list = (IList)Activator.CreateInstance(typeof(List<>).MakeGenericType(entryType))!;
        foreach (var child in element.Elements())
            list.Add(ReadRecord(child, entryType));
        return type.IsArray ? ToArray(list, entryType) : list;
    }

    private object ReadRecord(XElement element, Type type)
    {
        var record = Activator.CreateInstance(type, nonPublic: true)!;
        var fields = ComponentType.FieldsOf(type);
        foreach (var attribute in element.Attributes())
            if (Array.Find(fields, field => field.Name == attribute.Name.LocalName) is { } field)
                Guard(element, () => field.Set(record, ReadValue(attribute.Value, field.Type)));
            else
                Fault(element, $"<{element.Name}> has no {attribute.Name}");
        foreach (var child in element.Elements())
            if (Array.Find(fields, field => field.Name == child.Name.LocalName) is { } field)
                Guard(child, () => field.Set(record, ReadRecords(child, field.Type)));
            else
                Fault(child, $"<{element.Name}> has no {child.Name}");
        return record;
    }

    private void Resolve(Reference reference, SceneObject top)
    {
        var place = reference.Path.StartsWith('/') ? top : reference.Owner.Object;
        var steps = reference.Path.Split('/', StringSplitOptions.RemoveEmptyEntries);
        for (var i = 0; i < steps.Length && place != null; i++)
            if (steps[i] == "..")
                place = place.Parent;
            else if (steps[i] != "." && !(i == 0 && reference.Path[0] == '/' && steps[i] == top.Name))
                place = place.Child(steps[i]);
        object? found = reference.Type == typeof(SceneObject) ? place : place?.ComponentList.Find(reference.Type.IsInstanceOfType);
        if (found == null)
            Fault(reference.Element, $"There is no {reference.Type.Name} at '{reference.Path}'");
        else if (reference.List == null)
            reference.Field.Set(reference.Owner, found);
        else
        {
            reference.List.Add(found);
            SetList(reference.Field, reference.Owner, reference.List, reference.Type);
        }
    }

    private static void SetList(TemplateField field, object owner, IList list, Type entryType) =>
        field.Set(owner, field.Type.IsArray ? ToArray(list, entryType) : list);

    private static Array ToArray(IList list, Type entryType)
    {
        var array = Array.CreateInstance(entryType, list.Count);
        list.CopyTo(array, 0);
        return array;
    }

    private static bool IsReference(Type type) => type == typeof(SceneObject) || typeof(Component).IsAssignableFrom(type);

    private static Type? ListElement(Type type) =>
        type.IsArray ? type.GetElementType() : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0] : null;

    private void Guard(XElement element, Action read)
    {
        try
        {
            read();
        }
        catch (Exception fault) when (fault is FormatException or System.Reflection.TargetInvocationException)
        {
            Fault(element, (fault.InnerException ?? fault).Message);
        }
    }

    private void Fault(XElement element, string text)
    {
        var (line, column) = element.Place();
        report(m_open.Peek(), line, column, text);
    }
}
