using System.Xml.Linq;
using Nuvra.Engine;
using Nuvra.Engine.Desktop;

namespace Nuvra.Program;

/// <summary>Draws content as a player would see it, without a display.</summary>
internal static class Preview
{
    private const string Garments = "garments";

    /// <summary>Before the name of a place of the world.</summary>
    private const string Place = "zone:";

    /// <summary>What a player does in a mini-game lies in its package.</summary>
    private const string PlayedBy = ":play";

    public static int Run(PackedContent content, Options options)
    {
        Display.DoWithout();
        var errors = 0;
        var folder = Directory.CreateTempSubdirectory("nuvra");
        try
        {
            using var session = new Session(content, options, folder.FullName, remote: null, Write, Write);
            using var window = new GameWindow(session.Stage, "Preview");
            Directory.CreateDirectory(options.Out);
            var packages = content.Names.Select(name => content.Load(session.Stage, name)).ToList();
            // Scenes are the client's own ways into the game: they show nothing without all the others.
            var assets = packages.SelectMany(static package => package.Assets)
                .Where(asset => asset != session.Stage.Assets.BuiltIn<Template>($"Scenes/{asset.Name[(asset.Name.IndexOf(':') + 1)..]}")).ToList();
            var screens = ReadScreens(assets);
            var games = assets.OfType<TextAsset>().Where(static asset => asset.Name.EndsWith(PlayedBy, StringComparison.Ordinal)).Select(static asset => asset.Name[..^PlayedBy.Length])
                .Where(game => options.Preview.Exists(name => name == "all" || name == game)).ToList();
            var chosenScreens = new List<(PreviewScreen Screen, string Parameter)>();
            var set = new PreviewSet(session.Stage, window, assets);
            foreach (var name in options.Preview)
            {
                var equals = name.IndexOfAny(['=', '>']) is >= 0 and var place ? place : name.Length;
                var asked = screens.FindAll(screen => screen.IsMeant(name[..equals]));
                var chosen = assets.Where(asset => IsMeant(asset, name) && !screens.Exists(screen => screen.IsMadeFrom(asset.Name))).OrderBy(static asset => asset.Name, StringComparer.Ordinal).ToList();
                if (chosen.Count + asked.Count == 0 && name != Garments && !name.StartsWith(Place, StringComparison.Ordinal))
                    Write($"ERROR [Preview] Nothing that can be shown is called '{name}'; write a screen, a popup, \"package:name\", a package, or \"all\"");
                chosenScreens.AddRange(asked.Select(screen => (screen, name[equals..].TrimStart('='))));
                foreach (var asset in chosen)
                    Save(asset.Name, set.Draw(asset, options.At));
            }
            var places = options.Preview.Where(static name => name.StartsWith(Place, StringComparison.Ordinal)).ToList();
            if (chosenScreens.Count + games.Count + places.Count == 0 && !options.Preview.Contains(Garments))
                return errors > 0 ? 1 : 0;

            // The client fetches its packages itself: what a screen needs and does not get must show.
            foreach (var package in packages)
                if (package.Name != AssetLibrary.BuiltInPackage)
                    session.Stage.Assets.Unload(package);
            var player = new PreviewPlayer(session, window, options.New);
            foreach (var (screen, parameter) in chosenScreens)
                Save(string.Join('.', $"{screen.Name}>{parameter}".Split(['>', ':', '/', '*'], StringSplitOptions.RemoveEmptyEntries)), player.Draw(screen, parameter, options.At));
            foreach (var game in games)
                Save(game, player.DrawGame(game));
            foreach (var place in places)
                Save(place, player.DrawPlace(place[Place.Length..], options.At));
            if (options.Preview.Contains(Garments))
                Save(Garments, player.DrawGarments());
            return errors > 0 ? 1 : 0;
        }
        finally
        {
            folder.Delete(recursive: true);
        }

        void Write(string line)
        {
            if (line.StartsWith("ERROR", StringComparison.Ordinal))
                Interlocked.Increment(ref errors);
            // Whoever looks at a picture wants its name and what is wrong with it, not hundreds of lines around them.
            if (!line.StartsWith("INFO", StringComparison.Ordinal))
                Console.WriteLine(line);
        }

        void Save(string name, Picture picture)
        {
            var file = Path.Combine(options.Out, name.Replace(':', '.') + ".png");
            File.WriteAllBytes(file, PictureFile.WritePng(picture));
            Console.WriteLine(file);
        }
    }

    /// <summary>A package, or all of them, stand for their templates; anything else must be named.</summary>
    private static bool IsMeant(Asset asset, string name) => asset switch
    {
        Template when name == "all" || asset.Name.StartsWith(name + ":", StringComparison.OrdinalIgnoreCase) => true,
        Template or Mesh or Texture or Atlas or ClipSet => asset.Name.Equals(name, StringComparison.OrdinalIgnoreCase),
        _ => false,
    };

    /// <summary>What the client's lists of screens and popups name.</summary>
    private static List<PreviewScreen> ReadScreens(List<Asset> assets)
    {
        var texts = assets.OfType<TextAsset>().ToList();
        return
        [
            .. Entries("data:menuscreens").Select(static entry => new PreviewScreen((string)entry.Attribute("name")!, $"{(string?)entry.Attribute("package")}:{(string?)entry.Attribute("prefab")}", false)),
            .. Entries("data:popups").Select(static entry => new PreviewScreen((string)entry.Attribute("name")!, $"ui_popups:{(string?)entry.Attribute("prefab")}", true)),
        ];

        IEnumerable<XElement> Entries(string list) => texts.Find(text => text.Name == list) is { } found ? XElement.Parse(found.Text).Elements() : [];
    }
}
