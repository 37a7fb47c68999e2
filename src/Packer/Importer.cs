using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Turns content files of one kind into assets. Several threads use one importer at once.</summary>
internal interface IImporter
{
    /// <summary>Endings of the files it takes, such as ".svg" or ".model.xml"; the longest that fits decides.</summary>
    IReadOnlyList<string> Endings { get; }

    /// <summary>Adds the file's assets to its package, or reports what is wrong with it.</summary>
    void Import(SourceFile file, IPackageBuilder package);
}

/// <summary>A content file.</summary>
/// <param name="Path">Where it lies, for messages and for reading.</param>
/// <param name="AssetName">Its name without folders and ending: what the asset is called.</param>
/// <param name="Parts">Files of the same form in other packages, whose entries are added to this one.</param>
internal sealed record SourceFile(string Path, string AssetName, IReadOnlyList<string> Parts);

/// <summary>The package that is being built.</summary>
internal interface IPackageBuilder
{
    /// <summary>The package's name.</summary>
    string Name { get; }

    /// <summary>
    /// Reads a file, and remembers that the package depends on it: the source file itself, one beside it, or one that
    /// several packages share, such as the palette.
    /// </summary>
    byte[] Read(string path);

    /// <summary>Where a font file lies that comes with a library.</summary>
    string FindFont(string file);

    /// <summary>Where a file of the content folder lies that several packages share.</summary>
    string FindShared(string file);

    /// <summary>A text of the string tables in the package's language, or none.</summary>
    string? FindText(string key);

    void Add(string assetName, Asset asset);

    /// <summary>Reports a fault in the content; packing goes on, so that all faults show in one run.</summary>
    /// <param name="path">The faulty file.</param>
    /// <param name="line">From 1.</param>
    /// <param name="column">From 1.</param>
    /// <param name="text">What is wrong, with the value, and what was expected.</param>
    void Fault(string path, int line, int column, string text);
}
