using System.Text.Json;
using System.Text.Json.Nodes;
using System.Xml;
using System.Xml.Linq;
using Nuvra.Protocol;

namespace Nuvra.Server;

/// <summary>One of the copies of the world between which players are spread.</summary>
internal sealed record Realm(string Id, string Name, int MaxNumPlayers, string Cluster);

/// <summary>
/// Where new avatars stand, and what they own; the clothes by gender: one of each choice, in the same order for both. The
/// furniture is not placed yet, the stickers are in the bar.
/// </summary>
internal sealed record NewAvatar(string Zone, int Coins, int SkinTones, Dictionary<string, List<List<string>>> FirstClothes, List<string> Furniture, List<string> Stickers);

/// <summary>
/// What every new world knows, read from files when the server starts. A fault in a file stops the start with the file's
/// name; a list that a world does not have is empty.
/// </summary>
internal sealed class WorldData
{
    /// <summary>Clients take a list of any other name for the first of these.</summary>
    private static readonly string[] s_wordLists = ["inappropriate", "forbidden", "IllegalUserNames", "WhiteList"];

    /// <summary>Of a name. The names that the server makes up have five.</summary>
    private const int MostDigits = 6;

    private readonly string m_folder;
    private readonly JsonArray m_zoneHeaders = [];
    private readonly Dictionary<string, Localized<string>> m_zones = [];
    private readonly HashSet<string> m_zoneNames = [];
    private readonly Dictionary<string, Localized<JsonObject>> m_items = [];
    private readonly Dictionary<string, Localized<string>> m_catalogs = [];
    private readonly Dictionary<string, PopUpShop> m_popUpShops = [];
    private readonly Dictionary<string, string> m_pages = [];
    private readonly string[] m_illegalNames;
    private readonly MissionFiles m_missions = new();
    private (long Turn, Localized<JsonObject> Lists)? m_missionLists;

    public WorldData(string folder)
    {
        m_folder = folder;
        Realms = Read<List<Realm>>("realms.json");
        if (Realms.Count == 0)
            throw new InvalidDataException($"{folder}/realms.json names no realm: nobody could play");
        foreach (var file in Files("zones", "*.xml"))
        {
            // Not guarded: it may be a door whose file is at fault.
            var zone = ZoneFile.Read(file);
            ReadXml(file, _ => ReadZone(zone));
        }
        ZoneHeaders = Localized.Make(m_zoneHeaders, static list => list);
        foreach (var file in Files("items", "*.json"))
            ReadItems(file);
        foreach (var file in Files("catalogs", "*.json"))
            ReadCatalog(file);
        StickerCatalogs = Files("sticker-catalogs", "*.json").ToDictionary(static file => Path.GetFileNameWithoutExtension(file), static file => Localized.Make(ReadJson(file), static list => list));
        Stickers = Localized.Make(ReadList("stickers.json"), static list => list);
        foreach (var file in Files("missions", "*.xml"))
            ReadXml(file, m_missions.Read);
        foreach (var file in Files("events", "*.xml"))
            ReadXml(file, Events.Read);

        var words = s_wordLists.ToDictionary(static name => name, name => ReadWords(Path.Combine(folder, "words", $"{name}.txt")));
        words["WhiteList"] = [.. words["WhiteList"].SelectMany(WaysToWrite)];
        WordLists = new JsonArray([.. words.Select(static list => (JsonNode)new JsonObject
        {
            ["id"] = list.Key, ["words"] = new JsonArray([.. list.Value.Select(static word => (JsonNode)word)]),
        })]);
        WordFilter = new WordFilter(words["forbidden"], words["inappropriate"], words["WhiteList"]);
        m_illegalNames = WordFilter.Prepare(words["IllegalUserNames"]);

        var frame = File.ReadAllText(Path.Combine(folder, "pages", "frame.html"));
        foreach (var file in Files("pages", "*.html").Where(static file => Path.GetFileName(file) != "frame.html"))
            ReadPage(file, frame);

        NewAvatar = Read<NewAvatar>("new-avatar.json");
        CheckNewAvatar();
        DailyBonus = Guard(Path.Combine(folder, "daily-bonus.json"), _ => new DailyBonus(ReadList("daily-bonus.json")));
    }

    public IReadOnlyList<Realm> Realms { get; }

    /// <summary>Headers of all zones, as they go out.</summary>
    public Localized<JsonNode> ZoneHeaders { get; }

    public Localized<JsonNode> Stickers { get; }
    public EventFiles Events { get; } = new();
    public IReadOnlyDictionary<string, Localized<JsonNode>> StickerCatalogs { get; }
    public JsonArray WordLists { get; }

    /// <summary>Judges texts by the same lists as the clients do.</summary>
    public WordFilter WordFilter { get; }

    public NewAvatar NewAvatar { get; }

    public DailyBonus DailyBonus { get; }

    /// <summary>Number of posts on the page with news; the newest has this number.</summary>
    public int BlogPosts { get; private set; }

    public bool HasZone(string? name) => name != null && m_zones.ContainsKey(name);

    /// <summary>Whether players call a zone so, in one of their languages.</summary>
    public bool HasZoneCalled(string displayName) => m_zoneNames.Contains(displayName);

    /// <summary>A whole zone, compressed.</summary>
    public Localized<string>? FindZone(string name) => m_zones.GetValueOrDefault(name);

    /// <summary>The city to which a zone belongs.</summary>
    public string? FindZoneGroup(string? zone) => m_zoneHeaders.FirstOrDefault(header => header!["name"].AsText() == zone)?["zoneGroup"].AsText();

    public bool HasZoneGroup(string? name) => name != null && m_zoneHeaders.Any(header => header!["zoneGroup"].AsText() == name);

    public Localized<JsonObject>? FindItem(string name) => m_items.GetValueOrDefault(name);

    /// <summary>What a shop sells, compressed.</summary>
    /// <param name="now">Milliseconds since 1970: some shops come and go.</param>
    public Localized<string>? FindCatalog(string name, long now) => m_popUpShops.GetValueOrDefault(name)?.At(now) ?? m_catalogs.GetValueOrDefault(name);

    /// <summary>Missions and storylines, compressed.</summary>
    /// <param name="now">Milliseconds since 1970: the missions of events have other names in each turn.</param>
    public Localized<JsonObject> FindMissions(long now)
    {
        var turn = EventFiles.NumberAt(now);
        if (m_missionLists is { } made && made.Turn == turn)
            return made.Lists;
        var all = new JsonArray([.. m_missions.Missions.Select(static mission => mission.Clone()), .. Events.MissionsFrom(turn)]);
        var lists = Localized.Make(new JsonObject { ["mission"] = all, ["story"] = m_missions.Storylines.Clone() }, static lists => new JsonObject
        {
            ["mission"] = Compress(lists["mission"]!), ["story"] = Compress(lists["story"]!),
        });
        m_missionLists = (turn, lists);
        return lists;
    }

    /// <summary>A page for parents and players, in Hebrew if there is one and it is asked for.</summary>
    public string? FindPage(string name, bool hebrew) => (hebrew ? m_pages.GetValueOrDefault($"{name}.he") : null) ?? m_pages.GetValueOrDefault(name);

    /// <summary>False for a name that hurts, that makes its owner look like one of the staff, or that is a telephone number.</summary>
    public bool IsDecentName(string name) => name.Count(char.IsDigit) <= MostDigits
        && ReadingsOf(name).All(text => WordFilter.Find(text, m_illegalNames) == null && WordFilter.JudgeWords(text, out _) == Verdict.Legal);

    /// <summary>
    /// Whether players may show each other a text. Only letters and signs that they can type: no number that could be a
    /// telephone's, and no letter that only looks like one of a bad word.
    /// </summary>
    /// <param name="text">In the order in which it is drawn.</param>
    public bool MayBeSaid(string text) => text.All(IsTyped) && WordFilter.Judge(text, out _) == Verdict.Legal;

    private static bool IsTyped(char letter) => WordFilter.IsHebrew(letter) || char.IsAsciiLetter(letter) || " .,:!?'-".Contains(letter);

    /// <summary>What a name may say: each language by itself, with digits left out or taken for the letters that they look like.</summary>
    private static string[] ReadingsOf(string name)
    {
        // The last digits are hardly ever meant as letters: "grape7" is no "grapet".
        var word = name.TrimEnd([.. "0123456789"]);
        string Read(Func<char, bool> isLetter, string digits) =>
            WordFilter.ToDrawingOrder(string.Concat(word.Select(letter => char.IsAsciiDigit(letter) ? digits[letter - '0'] : isLetter(letter) ? letter : ' ')));
        const string None = "          ";
        return [Read(char.IsAsciiLetter, None), Read(char.IsAsciiLetter, "oi eas tb "), Read(char.IsAsciiLetter, "ol eas tb "), Read(WordFilter.IsHebrew, None), Read(WordFilter.IsHebrew, "וו        ")];
    }

    private void ReadZone(XElement root)
    {
        string Required(string name) => root.Attribute(name)?.Value ?? throw new InvalidDataException($"The zone has no {name}");
        var name = Required("name");
        var header = new JsonObject
        {
            ["_id"] = name, ["name"] = name, ["displayName"] = Required("displayName"), ["displayName.he"] = root.Attribute("displayName.he")?.Value, ["zoneGroup"] = Required("zoneGroup"),
            ["prerequisites"] = new JsonArray([.. root.Elements("prerequisite").Select(static need => (JsonNode)new JsonObject
            {
                ["type"] = need.Attribute("type")?.Value, ["guid"] = need.Attribute("guid")?.Value ?? "", ["value"] = (float?)need.Attribute("value") ?? 0,
            })]),
        };
        var zone = header.DeepClone().AsObject();
        zone["store"] = root.Attribute("store")?.Value ?? "";
        zone["music"] = root.Attribute("music")?.Value ?? "";
        zone["script"] = ScriptText.Write(root.Elements().Where(static part => part.Name != "prerequisite"));
        if (!m_zones.TryAdd(name, Localized.Make(zone, Compress)))
            throw new InvalidDataException($"There are two zones called '{name}'");
        m_zoneHeaders.Add(header);
        m_zoneNames.UnionWith([Required("displayName"), root.Attribute("displayName.he")?.Value ?? ""]);
    }

    private void ReadItems(string file)
    {
        foreach (var node in (JsonArray)ReadJson(file))
        {
            var name = node?["name"].AsText() ?? throw new InvalidDataException($"{file}: an item has no name");
            if (node["type"].AsText() is not ("Room" or "Wearable"))
                throw new InvalidDataException($"{file}: the item '{name}' is of no known type");
            // Packing the content draws one for every item.
            node["icon"] = $"avatar-icons:Icon_{name}";
            if (!m_items.TryAdd(name, Localized.Make(node, static item => item.AsObject())))
                throw new InvalidDataException($"{file}: there are two items called '{name}'");
        }
    }

    private void ReadCatalog(string file)
    {
        var catalog = ReadJson(file).AsObject();
        foreach (var page in catalog["pages"] as JsonArray ?? [])
        {
            // Clients draw the titles of a shop's pages as they come.
            if (page!["title.he"].AsText() is { } title)
                page["title.he"] = WordFilter.ToDrawingOrder(title);
            // In the shop only an empty place with a price would tell of it.
            foreach (var item in (page["items"] as JsonArray ?? []).SelectMany(static offer => offer!["guids"] as JsonArray ?? []))
                if (item.AsText() is not { } sold || !m_items.ContainsKey(sold))
                    throw new InvalidDataException($"{file}: there is no item '{item}' to sell");
        }
        var name = Path.GetFileNameWithoutExtension(file);
        if (catalog.ContainsKey(PopUpShop.Turn))
            m_popUpShops.Add(name, new PopUpShop(catalog));
        else
            m_catalogs.Add(name, Localized.Make(catalog, Compress));
    }

    private void ReadPage(string file, string frame) => Guard(file, text =>
    {
        var name = Path.GetFileNameWithoutExtension(file);
        var hebrew = name.EndsWith(".he", StringComparison.Ordinal);
        var page = frame.Replace("{language}", hebrew ? "he" : "en").Replace("{direction}", hebrew ? "rtl" : "ltr").Replace("{page}", text);
        // Games read the pages as XML.
        var root = XDocument.Parse(page).Root!;
        if (name == "blog")
            BlogPosts = root.Descendants("article").Count();
        return m_pages[name] = $"<!DOCTYPE html>\n{page.Replace("{title}", root.Descendants("h1").First().Value)}";
    });

    private void CheckNewAvatar()
    {
        if (!HasZone(NewAvatar.Zone))
            throw new InvalidDataException($"new-avatar.json: there is no zone '{NewAvatar.Zone}'");
        if (!NewAvatar.FirstClothes.TryGetValue("Male", out var his) || !NewAvatar.FirstClothes.TryGetValue("Female", out var hers) || his.Count != hers.Count || his.Concat(hers).Any(static choice => choice.Count == 0))
            throw new InvalidDataException("new-avatar.json: firstClothes needs as many choices for Male as for Female");
        foreach (var item in his.Concat(hers).SelectMany(static choice => choice))
            if (FindItem(item) == null)
                throw new InvalidDataException($"new-avatar.json: there is no item '{item}'");
        foreach (var item in NewAvatar.Furniture)
            if (FindItem(item)?.English["type"].AsText() != "Room")
                throw new InvalidDataException($"new-avatar.json: there is no piece of furniture '{item}'");
        foreach (var sticker in NewAvatar.Stickers)
            if (!Stickers.English.AsArray().Any(known => known!["name"].AsText() == sticker))
                throw new InvalidDataException($"new-avatar.json: there is no sticker '{sticker}'");
    }

    private static string Compress(JsonNode node) => LzString.Compress(node.ToJsonString(Json.Options));

    // An empty word would be found in every text. Lines with # are headings.
    private static List<string> ReadWords(string file) =>
        [.. File.ReadLines(file).Select(static line => line.Trim()).Where(static line => line.Length > 0 && line[0] != '#').SelectMany(WaysToSay)];

    /// <summary>Clients take white words out of a text only as they stand in the list.</summary>
    private static IEnumerable<string> WaysToWrite(string word) =>
        from start in new[] { word, char.ToUpperInvariant(word[0]) + word[1..], word.ToUpperInvariant() }.Distinct()
        from end in new[] { "", "!", ".", "?", "," }
        select start + end;

    /// <summary>A line stands for several phrases: "show/tell me" for two, "send me/ photo" for one with "me" and one without.</summary>
    private static IEnumerable<string> WaysToSay(string line) => line.Split(' ').Aggregate(
        (IEnumerable<string>)[""], static (starts, word) => starts.SelectMany(start => word.Split('/').Select(way => $"{start} {way}".Trim())));

    private JsonArray ReadList(string name)
    {
        var file = Path.Combine(m_folder, name);
        return File.Exists(file) ? (JsonArray)ReadJson(file) : [];
    }

    private T Read<T>(string name) => Guard(Path.Combine(m_folder, name), static text => JsonSerializer.Deserialize<T>(text, Json.Strict)!);

    private IEnumerable<string> Files(string folder, string pattern)
    {
        var path = Path.Combine(m_folder, folder);
        return Directory.Exists(path) ? Directory.EnumerateFiles(path, pattern).Order(StringComparer.Ordinal) : [];
    }

    private static JsonNode ReadJson(string file) => Guard(file, static text => Json.Parse(text)!);

    private static void ReadXml(string file, Action<XElement> read) => Guard(file, text =>
    {
        read(XDocument.Parse(text).Root!);
        return text;
    });

    /// <summary>Reads a file so that every fault names it.</summary>
    private static T Guard<T>(string file, Func<string, T> read)
    {
        try
        {
            return read(File.ReadAllText(file)) ?? throw new InvalidDataException("There is nothing in it");
        }
        catch (Exception fault) when (fault is JsonException or XmlException or InvalidDataException or FormatException or OverflowException or ArgumentException or InvalidOperationException)
        {
            // JSON's faults count lines from 0, which no editor does.
            var reason = fault is JsonException { LineNumber: { } line } ? fault.Message.Replace($"LineNumber: {line}", $"Line {line + 1}") : fault.Message;
            throw new InvalidDataException($"{file}: {reason}", fault);
        }
    }
}
