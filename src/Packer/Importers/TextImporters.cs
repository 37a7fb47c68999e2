using System.Text;
using System.Xml;
using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Configuration, manifests, strings: the text itself, once it is well formed.</summary>
internal sealed class TextImporter : IImporter
{
    public IReadOnlyList<string> Endings => [".xml", ".json", ".txt"];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        var text = ContentText.Read(file.Path, package);
        if (!file.Path.EndsWith(".xml", StringComparison.Ordinal))
            package.Add(file.AssetName, new TextAsset(text));
        else if (ContentText.Parse(file.Path, text, package) is { } root)
        {
            foreach (var part in file.Parts)
                if (ContentText.Parse(part, ContentText.Read(part, package), package) is { } more)
                    AddEntries(root, more, file.Path, part, package);
            PutTexts(root, file.Path, package);
            package.Add(file.AssetName, new TextAsset(file.Parts.Count > 0 || ContentTexts.Place().IsMatch(text) ? root.ToString() : text));
        }
    }

    private static void PutTexts(XElement root, string path, IPackageBuilder package)
    {
        foreach (var element in root.DescendantsAndSelf())
        {
            foreach (var attribute in element.Attributes())
                attribute.Value = Put(element, attribute.Value);
            foreach (var text in element.Nodes().OfType<XText>())
                text.Value = Put(element, text.Value);
        }

        string Put(XElement element, string text) => ContentTexts.Place().Replace(text, place =>
        {
            if (package.FindText(place.Groups[1].Value) is { } found)
                return found;
            var (line, column) = element.Place();
            package.Fault(element.AncestorsAndSelf().Select(static above => above.Annotation<string>()).FirstOrDefault(static file => file != null) ?? path, line, column,
                $"There is no text '{place.Groups[1].Value}' in {ContentTexts.LanguageOf(package.Name)}");
            return place.Value;
        });
    }

    /// <summary>Adds the entries of a part to a list. An element without attributes, such as &lt;Effects&gt;, is no entry but holds some.</summary>
    private static void AddEntries(XElement list, XElement part, string listFile, string partFile, IPackageBuilder package)
    {
        if (part.Name != list.Name)
            Report(part, $"<{list.Name}> is expected here, as in {listFile}");
        if (!part.HasElements && part.Value.Trim() is ['[', .. var records, ']'])
            // A list of records in JSON.
            list.Value = $"{list.Value.TrimEnd()[..^1]}, {records}]";
        foreach (var entry in part.Elements().ToList())
            if (!entry.HasAttributes && list.Element(entry.Name) is { HasAttributes: false } holder)
                AddEntries(holder, entry, listFile, partFile, package);
            else if (IdOf(entry) is { } id && list.Elements(entry.Name).FirstOrDefault(other => IdOf(other) == id) is { } other)
                Report(entry, $"'{id}' is there already, in {other.Annotation<string>() ?? listFile}");
            else
            {
                // Removed first, or a copy would be added, which knows neither its line nor its file.
                entry.Remove();
                entry.AddAnnotation(partFile);
                list.Add(entry);
            }

        void Report(XElement element, string text)
        {
            var (line, column) = element.Place();
            package.Fault(partFile, line, column, text);
        }
    }

    private static string? IdOf(XElement entry) => (entry.Attribute("id") ?? entry.Attribute("name"))?.Value;
}

/// <summary>
/// Templates are checked when the whole package stands, since they name its other assets. After a dot in the name stand
/// materials that its meshes get in place of their own first ones.
/// </summary>
internal sealed class TemplateImporter : IImporter
{
    public const string Ending = ".template.xml";

    public IReadOnlyList<string> Endings => [Ending];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        var text = ContentText.Read(file.Path, package);
        var materials = file.AssetName.Split('.')[1..];
        if (materials.Length > 0 && ContentText.Parse(file.Path, text, package) is { } root)
        {
            foreach (var mesh in root.Descendants("mesh"))
                mesh.SetAttributeValue("materials", string.Join(' ', materials.Select(material => $"{package.Name}:{material}")));
            text = root.ToString();
        }
        package.Add(file.AssetName, new Template(text));
    }
}

/// <summary>&lt;material surface texture color …/&gt;: the attributes are the material's properties.</summary>
internal sealed class MaterialImporter : IImporter
{
    public IReadOnlyList<string> Endings => [".material.xml"];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        if (ContentText.Parse(file.Path, ContentText.Read(file.Path, package), package) is not { } root)
            return;
        var material = new Material();
        foreach (var attribute in root.Attributes())
        {
            var name = attribute.Name.LocalName;
            var property = typeof(Material).GetProperty(char.ToUpperInvariant(name[0]) + name[1..]);
            try
            {
                if (name == "texture")
                    material.TextureName = attribute.Value;
                else if (property is null or { Name: nameof(Material.TextureName) or nameof(Asset.Name) })
                    throw new FormatException($"A material has no {name}");
                else
                    property.SetValue(material, ValueText.Read(attribute.Value, property.PropertyType));
            }
            catch (FormatException fault)
            {
                var (line, column) = root.Place();
                package.Fault(file.Path, line, column, fault.Message);
            }
        }
        package.Add(file.AssetName, material);
    }
}

internal sealed class ClipImporter : IImporter
{
    public IReadOnlyList<string> Endings => [".clips.xml"];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        if (ContentText.Parse(file.Path, ContentText.Read(file.Path, package), package) is not { } root)
            return;
        if (root.HasAttributes)
            Report(root, "Which clip is the default one is said where the set is used");
        package.Add(file.AssetName, ClipReader.Read(root, Report));

        void Report(XElement element, string text)
        {
            var (line, column) = element.Place();
            package.Fault(file.Path, line, column, text);
        }
    }
}

/// <summary>&lt;font file="OpenSans-Bold.ttf"/&gt; takes a font out of the library that brings it.</summary>
internal sealed class FontImporter : IImporter
{
    public IReadOnlyList<string> Endings => [".font.xml"];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        if (ContentText.Parse(file.Path, ContentText.Read(file.Path, package), package) is not { } root)
            return;
        var name = root.Attribute("file")?.Value ?? "";
        var font = package.FindFont(name);
        if (File.Exists(font))
            package.Add(file.AssetName, new Font(File.ReadAllBytes(font)));
        else
            package.Fault(file.Path, 1, 1, $"There is no font file {name}");
    }
}

internal static class ContentText
{
    public static string Read(string path, IPackageBuilder package) => Encoding.UTF8.GetString(package.Read(path)).TrimStart('\uFEFF');

    /// <summary>The document's top element, or none after a report of what is wrong.</summary>
    public static XElement? Parse(string path, string text, IPackageBuilder package)
    {
        try
        {
            return Xml.Parse(text).Root;
        }
        catch (XmlException fault)
        {
            package.Fault(path, fault.LineNumber, fault.LinePosition, fault.Message);
            return null;
        }
    }
}
