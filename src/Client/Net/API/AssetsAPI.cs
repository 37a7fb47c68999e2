using System.Runtime.Serialization;
using Newtonsoft.Json;

namespace Nuvra.Client.API;

/// <summary>All packages that can be downloaded.</summary>
public sealed class PackageManifestModel
{
    /// <summary>Address with which every download begins.</summary>
    public string? cdn { get; set; }
    public RemotePackage[]? assets { get; set; }
}

/// <summary>One package on the content server.</summary>
public sealed class RemotePackage
{
    /// <summary>A file's name ends in so many characters that change with its content.</summary>
    public const int HASH_LENGTH = 32;

    [JsonProperty("_id")] public string? guid { get; set; }
    public string? name { get; set; }

    /// <summary>Its folder.</summary>
    public string? url { get; set; }

    public string? webfile { get; set; }
    public string? iosfile { get; set; }
    public string? androidfile { get; set; }

    /// <summary>The file for this kind of machine.</summary>
    public string? file { get; set; }
    public string? hash { get; set; }

    [OnDeserialized]
    private void ChooseFile(StreamingContext context)
    {
        file = webfile;
        if (string.IsNullOrEmpty(file))
            App.Log.Warning($"[RemotePackage] Could not get file name for package {name} - guid {guid} - url {url}");
        else
            hash = file[Math.Max(0, file.Length - HASH_LENGTH)..];
    }
}

public static class AssetsAPI
{
    public static void GetAssetManifest(Action<bool, PackageManifestModel?>? callback) => Api.Send(
        GatewayClient.instance, new EventRequest("assets/manifest"),
        "[AssetsAPI] Could not fetch asset manifest ", "[AssetsAPI] Could not parse asset manifest response ",
        Api.Json<PackageManifestModel>(), callback);
}
