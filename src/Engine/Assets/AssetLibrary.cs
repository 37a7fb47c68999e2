namespace Nuvra.Engine;

/// <summary>The assets of all loaded packages.</summary>
public sealed class AssetLibrary
{
    internal AssetLibrary(Stage stage) => _ = stage;

    /// <summary>An asset of a loaded package by "package:asset", ignoring case and folders before the name; null where there is none.</summary>
    public T? Get<T>(string id) where T : Asset => null;

    /// <summary>An asset that comes with the program, by its path without an ending: "Prefabs/Chat/ChatBubble".</summary>
    public T? BuiltIn<T>(string path) where T : Asset => null;
}
