using System.Globalization;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Foundation;

/// <summary>
/// The client's settings. A key holds one value, list or dictionary for each type, and a reader finds only what has the
/// type it asks for; otherwise it gets its own default.
/// </summary>
[Order(-100)]
public class Config : Component
{
    public const string PATH = "XML/GameConfig.xml";

    private static Config? m_instance;

    private readonly Dictionary<Type, Dictionary<string, object>> m_typedValues = MakeStore();
    private readonly Dictionary<Type, Dictionary<string, object>> m_typedLists = MakeStore();
    private readonly Dictionary<Type, Dictionary<string, object>> m_typedDictionaries = MakeStore();

    public static Config? Instance => m_instance;

    protected override void OnCreated()
    {
        if (m_instance.Exists())
        {
            Object.Destroy();
            return;
        }
        m_instance = this;
        Stage.Scenes.KeepForever(Object);
    }

    protected override void OnDestroyed()
    {
        if (m_instance == this)
            m_instance = null;
    }

    /// <summary>Reads the settings that come with the program.</summary>
    public bool Load()
    {
        try
        {
            return ParseConfig(XMLHelper.LoadResource(PATH));
        }
        catch (XmlException)
        {
            return false;
        }
    }

    /// <summary>Lays a document over the present settings; false for a text that is no XML.</summary>
    public bool ParseConfig(string? text)
    {
        if (string.IsNullOrEmpty(text))
            return false;
        try
        {
            return ParseConfig(Xml.Parse(text));
        }
        catch (XmlException)
        {
            return false;
        }
    }

    /// <summary>The same with a document that was read already. Elements that say nothing sound are passed over.</summary>
    public bool ParseConfig(XDocument? document)
    {
        if (document == null)
            return false;
        if (document.Root is not { Name.LocalName: "Config" } root)
            return true;
        foreach (var entry in root.Elements("Entry"))
            if (TryReadHead(entry, out var type, out var name) && TryParse(type, entry.Attribute("value")?.Value, out var value) && value is not "")
                m_typedValues[type][name] = value;
        foreach (var list in root.Elements("List"))
            if (TryReadHead(list, out var type, out var name) && ReadList(type, list) is { } items)
                m_typedLists[type][name] = items;
        foreach (var dictionary in root.Elements("Dict"))
            if (TryReadHead(dictionary, out var type, out var name) && ReadDictionary(type, dictionary) is { } items)
                m_typedDictionaries[type][name] = items;
        foreach (var (name, value) in App.platform.Settings)
            m_typedValues[typeof(string)][name] = value;
        return true;
    }

    public T? GetValue<T>(string key, T? defaultValue) => Find(m_typedValues, typeof(T), key) is T value ? value : defaultValue;

    /// <summary>The stored list itself, or none.</summary>
    public List<T>? GetList<T>(string key) => (List<T>?)Find(m_typedLists, typeof(T), key);

    public Dictionary<string, T>? GetDictionary<T>(string key) => (Dictionary<string, T>?)Find(m_typedDictionaries, typeof(T), key);

    /// <summary>For developers: changes a setting in the sources, not in the running game. False if it was not saved.</summary>
    public static bool SetValue(string key, string value) => ChangeSource("Entry", key, entry => entry.SetAttributeValue("value", value));

    /// <summary>The same for a list, which then holds just these items: old ones in their old order, then the new ones.</summary>
    public static bool SetList(string name, string childName, IReadOnlyCollection<string> items) => ChangeSource("List", name, list =>
    {
        var children = list.Elements().Where(child => items.Contains(child.Attribute("value")?.Value)).ToList();
        foreach (var item in items)
            if (item.Length == 0)
                App.Log.Info("[Config] Skipping empty list item to add.");
            else if (!children.Exists(child => child.Attribute("value")!.Value == item))
                children.Add(new XElement(childName, new XAttribute("value", item)));
        list.ReplaceNodes(children.SelectMany(static child => new object[] { "\n    ", child }), "\n  ");
    });

    private static bool ChangeSource(string kind, string name, Action<XElement> change)
    {
        var path = Path.Combine(App.platform.Sources, PATH);
        var task = "load";
        try
        {
            App.Log.Info($"[Config] Loading : {path}");
            // Comments and empty lines are for those who read the file, so they stay.
            var document = XDocument.Load(path, LoadOptions.PreserveWhitespace);
            var elements = document.Elements("Config").Elements(kind).ToList();
            App.Log.Info($"[Config] Loaded : {path} with {(kind == "List" ? "lists" : "entries")}: {elements.Count}");
            if (elements.Find(element => element.Attribute("name")?.Value == name && (kind == "List" || element.Attribute("value") != null)) is not { } found)
            {
                App.Log.Warning($"[Config] could not find {kind.ToLowerInvariant()} {name}");
                return false;
            }
            change(found);
            task = "save";
            App.Log.Info($"[Config] Saving : {path}");
            File.WriteAllText(path, document.ToString(SaveOptions.DisableFormatting).ReplaceLineEndings("\n").Replace(" />", "/>").TrimEnd() + "\n");
            return true;
        }
        catch (Exception fault) when (fault is IOException or UnauthorizedAccessException or XmlException)
        {
            App.Log.Error($"[Config] Could not {task} XML file at : {path} with error: {fault.Message}");
            return false;
        }
    }

    private static object? Find(Dictionary<Type, Dictionary<string, object>> store, Type type, string key) =>
        store.GetValueOrDefault(type)?.GetValueOrDefault(key);

    private static Dictionary<Type, Dictionary<string, object>> MakeStore() => new()
    {
        [typeof(int)] = [], [typeof(string)] = [], [typeof(float)] = [], [typeof(bool)] = [],
    };

    private static bool TryReadHead(XElement element, out Type type, out string name)
    {
        name = element.Attribute("name")?.Value ?? "";
        type = element.Attribute("type")?.Value switch
        {
            "int" => typeof(int),
            "string" => typeof(string),
            "float" => typeof(float),
            "bool" => typeof(bool),
            _ => typeof(void),
        };
        return name.Length > 0 && type != typeof(void);
    }

    private static bool TryParse(Type type, string? text, out object value)
    {
        value = text ?? "";
        if (text == null)
            return false;
        if (type == typeof(string))
            return true;
        if (type == typeof(int) && int.TryParse(text, CultureInfo.InvariantCulture, out var number))
            value = number;
        else if (type == typeof(float) && float.TryParse(text, CultureInfo.InvariantCulture, out var real))
            value = real;
        else if (type == typeof(bool) && bool.TryParse(text, out var truth))
            value = truth;
        else
            return false;
        return true;
    }

    /// <summary>One unsound child spoils the whole list.</summary>
    private static object? ReadList(Type type, XElement element)
    {
        var list = (System.Collections.IList)Activator.CreateInstance(typeof(List<>).MakeGenericType(type))!;
        foreach (var child in element.Elements())
        {
            if (!TryParse(type, child.Attribute("value")?.Value, out var value))
                return null;
            list.Add(value);
        }
        return list;
    }

    private static object? ReadDictionary(Type type, XElement element)
    {
        var dictionary = (System.Collections.IDictionary)Activator.CreateInstance(typeof(Dictionary<,>).MakeGenericType(typeof(string), type))!;
        foreach (var child in element.Elements())
        {
            if (child.Attribute("key")?.Value is not { } key || dictionary.Contains(key) || !TryParse(type, child.Attribute("value")?.Value, out var value))
                return null;
            dictionary.Add(key, value);
        }
        return dictionary;
    }
}
