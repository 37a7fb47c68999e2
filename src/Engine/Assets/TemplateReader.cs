using System.Collections;
using System.Numerics;
using System.Runtime.CompilerServices;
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

/// <summary>A component that can tell from its fields that it will not work: its atlas has no picture of that name.</summary>
public interface ITemplateCheck
{
    /// <summary>What is wrong; null if nothing is.</summary>
    string? FindFault();
}

/// <summary>
/// Builds the objects of a template. An &lt;object&gt; has a name, pos, rot, scale, active, layer and tag; in it stand further
/// objects, and components: the engine's in lower case, the game's by their class names, with their fields as attributes.
/// Where a field is a list of records, or of texts with blanks, it is an element with one element for each.
/// A reference is a path from the own object ("../Leader") or from the template's top ("/Chunk/Leader", or "/" for the top
/// itself). An object with use="package:template" is a copy of that template; what stands inside it changes the parts of
/// those names, or adds new ones.
/// </summary>
public sealed class TemplateReader(Stage stage, TemplateFault report)
{
    private const string UseAttribute = "use";
    private const string RenameAttribute = "as";

    /// <summary>Something to do once the whole tree stands below its top object, because an element asks for it.</summary>
    private readonly record struct Rest(XElement Element, Action<SceneObject> Finish);

    private readonly Stack<Template> m_open = new();
    private int m_faults;

    /// <summary>Gives the top object, which stands in no scene; parts with faults are left out. A sound template is read once.</summary>
    public SceneObject Read(Template template)
    {
        if (template.Prototype?.Stage == stage)
            return template.Prototype;
        var rest = new List<Rest>();
        var faults = m_faults;
        m_open.Push(template);
        SceneObject top;
        try
        {
            top = ReadObject(Xml.Parse(template.Text).Root!, null, rest);
            foreach (var (element, finish) in rest)
                Guard(element, () => finish(top));
        }
        catch (XmlException fault)
        {
            m_faults++;
            report(template, fault.LineNumber, fault.LinePosition, fault.Message);
            top = new SceneObject(stage, template.Name);
        }
        m_open.Pop();
        // What is missing now may come: a package that is still on its way.
        if (m_faults == faults)
            template.Prototype = top;
        return top;
    }

    private SceneObject ReadObject(XElement element, SceneObject? parent, List<Rest> rest)
    {
        // Nothing could catch it when the stack ends, and the game would be gone without a word.
        if (!RuntimeHelpers.TryEnsureSufficientExecutionStack())
            throw new XmlException("Too many objects lie within each other");
        var name = element.Attribute("name")?.Value;
        if (name?.Contains('/') == true || element.Attribute(RenameAttribute) != null)
            Fault(element, $"There is no '{name}' to change");
        if (element.Attribute(UseAttribute)?.Value is not { } id)
        {
            if (element.Name != "object" || name == null)
                Fault(element, "An <object> with a name is expected here");
            var made = new SceneObject(stage, name ?? "Unnamed") { Layer = parent?.Layer ?? 0 };
            made.Attach(parent, null);
            ReadParts(element, made, rest, isChange: false);
            return made;
        }

        var copy = FindNested(id, element) is { } nested ? stage.Lifecycle.CopyAsleep(Read(nested)) : new SceneObject(stage, id);
        if (name != null)
            copy.Name = name;
        copy.Attach(parent, null);
        if (parent != null)
            copy.InheritLayer(parent.Layer);
        ReadParts(element, copy, rest, isChange: true);
        return copy;
    }

    /// <summary>A template may be read for the first time when its package was unloaded already; it still knows its neighbours.</summary>
    private Asset? FindAsset(string id, Type type) => m_open.Peek().Home?.Find(id, type) ?? stage.Assets.Find(id, type);

    private Template? FindNested(string id, XElement element)
    {
        var nested = FindAsset(id, typeof(Template)) as Template;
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
    /// <param name="rest">Takes what must wait.</param>
    /// <param name="isChange">The object comes from another template, and what is written here changes it.</param>
    private void ReadParts(XElement element, SceneObject target, List<Rest> rest, bool isChange)
    {
        foreach (var attribute in element.Attributes())
            Guard(element, () => ReadAttribute(attribute.Name.LocalName, attribute.Value, target));
        var names = new HashSet<string>();
        foreach (var part in element.Elements())
            if (part.Name == "object")
            {
                var name = part.Attribute("name")?.Value;
                var isTaken = false;
                if (isChange && name != null && target.Child(name) is { } known)
                {
                    if (part.Attribute(UseAttribute) != null)
                        Fault(part, $"'{name}' is there already, so it cannot be made from a template");
                    ReadParts(part, known, rest, isChange: true);
                    if (part.Attribute(RenameAttribute) != null)
                    {
                        known.Name = name = part.Attribute(RenameAttribute)!.Value;
                        isTaken = target.ChildList.Exists(other => other != known && other.Name == name);
                    }
                }
                else
                {
                    var made = ReadObject(part, target, rest);
                    name = made.Name;
                    isTaken = isChange && target.ChildList.Exists(other => other != made && other.Name == name);
                }
                if (!names.Add(name) || isTaken)
                    Fault(part, $"'{target.Name}' holds two objects called '{name}'");
            }
            else if (stage.Catalog.Find(part.Name.LocalName) is { } type)
            {
                // The second <tween> written here changes the second one that is there.
                var component = isChange ? target.ComponentList.Where(other => other.Type == type).ElementAtOrDefault(part.ElementsBeforeSelf(part.Name).Count()) : null;
                if (component == null)
                    Bind(part, component = target.AddAsleep(type), rest);
                ReadComponent(part, component, rest);
            }
            else
                Fault(part, $"There is no component <{part.Name}>");
    }

    private static void ReadAttribute(string name, string text, SceneObject target)
    {
        switch (name)
        {
            case "name" or UseAttribute or RenameAttribute:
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

    private void ReadComponent(XElement element, Component component, List<Rest> rest)
    {
        ReadAttributes(element, component, component.Type.Fields, component.Object, rest);
        if (component is ITemplateContent content)
            content.TakeContent(element, Fault);
        else
            ReadElements(element, component, component.Type.Fields, component.Object, rest);
        if (component is ITemplateCheck check)
            rest.Add(new Rest(element, _ =>
            {
                if (check.FindFault() is { } fault)
                    Fault(element, fault);
            }));
    }

    private static void Bind(XElement element, Component component, List<Rest> rest)
    {
        foreach (var field in component.Type.Bound)
            rest.Add(new Rest(element, top =>
            {
                var path = field.BoundPath;
                field.Set(component, path[0] is '.' or '/' ? FindPart(path, field.Type, component.Object, top) : TakePart(component.Object.Find(path), path, field.Type));
            }));
    }

    private void ReadAttributes(XElement element, object owner, IReadOnlyList<TemplateField> fields, SceneObject from, List<Rest> rest)
    {
        foreach (var attribute in element.Attributes())
            Guard(element, () =>
            {
                if (fields.FirstOrDefault(field => field.Name == attribute.Name.LocalName) is not { } field)
                {
                    if (owner is not Component component || attribute.Name != "enabled")
                        throw new FormatException($"<{element.Name}> has no {attribute.Name}");
                    component.Enabled = (bool)ValueText.Read(attribute.Value, typeof(bool));
                }
                else if (!IsReference(ListEntry(field.Type) ?? field.Type))
                    field.Set(owner, ReadText(attribute.Value, field.Type));
                else if (owner is ValueType)
                    throw new FormatException($"{owner.GetType().Name} must be a class to point to other objects");
                else
                    rest.Add(new Rest(element, top => field.Set(owner, FindParts(attribute.Value, field.Type, from, top))));
            });
    }

    /// <summary>Records and lists of them are too much for an attribute.</summary>
    private void ReadElements(XElement element, object owner, IReadOnlyList<TemplateField> fields, SceneObject from, List<Rest> rest)
    {
        foreach (var child in element.Elements())
            if (fields.FirstOrDefault(field => field.Name == child.Name.LocalName) is { } field)
                Guard(child, () => field.Set(owner, ReadElement(child, field.Type, from, rest)));
            else
                Fault(child, $"<{element.Name}> has no {child.Name}");
    }

    private object ReadText(string text, Type type)
    {
        if (ListEntry(type) is { } entry)
            return MakeList(type, entry, ValueText.Split(text).Chunk(entry == typeof(Vector2) ? 2 : entry == typeof(Vector3) ? 3 : 1).Select(words => ReadText(string.Join(' ', words), entry)));
        if (typeof(Asset).IsAssignableFrom(type))
            return FindAsset(text, type) ?? throw new FormatException($"There is no {type.Name.ToLowerInvariant()} '{text}'");
        return ValueText.Read(text, type);
    }

    /// <summary>A list has an element for each entry: a record with its fields, or a text between the marks.</summary>
    private object ReadElement(XElement element, Type type, SceneObject from, List<Rest> rest)
    {
        if (ListEntry(type) is { } entry)
            return MakeList(type, entry, element.Elements().Select(child => ReadElement(child, entry, from, rest)).ToList());
        var fields = ComponentType.FieldsOf(type);
        if (fields.Length == 0)
            return ReadText(element.Value, type);
        var record = Activator.CreateInstance(type, nonPublic: true)!;
        ReadAttributes(element, record, fields, from, rest);
        ReadElements(element, record, fields, from, rest);
        return record;
    }

    private static object FindParts(string text, Type type, SceneObject from, SceneObject top) => ListEntry(type) is { } entry
        ? MakeList(type, entry, ValueText.Split(text).Select(path => FindPart(path, entry, from, top)))
        : FindPart(text, type, from, top);

    private static object FindPart(string path, Type type, SceneObject from, SceneObject top)
    {
        var place = path.StartsWith('/') ? top : from;
        var steps = path.Split('/', StringSplitOptions.RemoveEmptyEntries);
        for (var i = 0; i < steps.Length && place != null; i++)
            if (steps[i] == "..")
                place = place.Parent;
            else if (steps[i] != "." && !(i == 0 && path[0] == '/' && steps[i] == top.Name))
                place = place.Child(steps[i]);
        return TakePart(place, path, type);
    }

    private static object TakePart(SceneObject? place, string path, Type type) =>
        (type == typeof(SceneObject) ? place : (object?)place?.ComponentList.Find(type.IsInstanceOfType))
        ?? throw new FormatException($"There is no {type.Name} at '{path}'");

    private static object MakeList(Type type, Type entry, IEnumerable<object> entries)
    {
        var list = (IList)Activator.CreateInstance(typeof(List<>).MakeGenericType(entry))!;
        foreach (var value in entries)
            list.Add(value);
        return type.IsArray ? ToArray(list, entry) : list;
    }

    private static Array ToArray(IList list, Type entryType)
    {
        var array = Array.CreateInstance(entryType, list.Count);
        list.CopyTo(array, 0);
        return array;
    }

    private static bool IsReference(Type type) => type == typeof(SceneObject) || typeof(Component).IsAssignableFrom(type);

    private static Type? ListEntry(Type type) =>
        type.IsArray ? type.GetElementType() : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0] : null;

    private void Guard(XElement element, Action read)
    {
        try
        {
            read();
        }
        catch (Exception fault) when (fault is FormatException or ArgumentException or MissingMemberException or System.Reflection.TargetInvocationException)
        {
            Fault(element, (fault.InnerException ?? fault).Message);
        }
    }

    private void Fault(XElement element, string text)
    {
        var (line, column) = element.Place();
        m_faults++;
        report(m_open.Peek(), line, column, text);
    }
}
