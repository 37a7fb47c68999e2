using Nuvra.Engine;
using Nuvra.Engine.Desktop;

namespace Nuvra.Program;

/// <summary>Draws content as a player would see it, without a display.</summary>
internal static class Preview
{
    public static int Run(Stage stage, PackedContent content, Options options)
    {
        Display.DoWithout();
        var errors = 0;
        stage.Log.Written += (level, text) =>
        {
            errors += level == LogLevel.Error ? 1 : 0;
            Console.WriteLine($"{level.ToString().ToUpperInvariant()} {text}");
        };
        var assets = content.Names.SelectMany(name => content.Load(stage, name).Assets).ToList();
        using var window = new GameWindow(stage, "Preview");
        var set = new PreviewSet(stage, window, assets);
        Directory.CreateDirectory(options.Out);
        foreach (var name in options.Preview)
        {
            var chosen = assets.Where(asset => IsMeant(asset, name)).OrderBy(static asset => asset.Name, StringComparer.Ordinal).ToList();
            if (chosen.Count == 0)
            {
                Console.Error.WriteLine($"Nothing that can be shown is called '{name}'; write \"package:name\", a package, or \"all\"");
                errors++;
            }
            foreach (var asset in chosen)
            {
                var file = Path.Combine(options.Out, asset.Name.Replace(':', '.') + ".png");
                File.WriteAllBytes(file, PictureFile.WritePng(set.Draw(asset, options.At)));
                Console.WriteLine(file);
            }
        }
        return errors > 0 ? 1 : 0;
    }

    /// <summary>A package, or all of them, stand for their templates; anything else must be named.</summary>
    private static bool IsMeant(Asset asset, string name) => asset switch
    {
        Template when name == "all" || asset.Name.StartsWith(name + ":", StringComparison.OrdinalIgnoreCase) => true,
        Template or Mesh or Texture or Atlas or ClipSet => asset.Name.Equals(name, StringComparison.OrdinalIgnoreCase),
        _ => false,
    };
}
