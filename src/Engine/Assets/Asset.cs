namespace Nuvra.Engine;

/// <summary>
/// Something out of a package. Assets are plain data: the window's side makes textures, buffers and sounds of a
/// device from them when they are first drawn or heard, so all of them exist without a device as well.
/// </summary>
public abstract class Asset
{
    /// <summary>"package:asset", or only the asset's name where it was made by code.</summary>
    public string Name { get; set; } = "";

    public override string ToString() => $"{GetType().Name} {Name}";
}

/// <summary>The kinds of asset a package can hold. The numbers stand in package files.</summary>
public enum AssetKind : byte
{
    Text = 1,
    Texture = 2,
    Atlas = 3,
    Font = 4,
    Mesh = 5,
    Material = 6,
    Sound = 7,
    Clips = 8,
    Template = 9,
    Shader = 10,
    Shadow = 11,
}

/// <summary>Any text: configuration, manifests, string tables, scripts.</summary>
public sealed class TextAsset(string text) : Asset
{
    public string Text { get; } = text;
}

/// <summary>A font file; sizes and glyph pictures are made from it when they are needed.</summary>
public sealed partial class Font(byte[] file) : Asset
{
    public byte[] File { get; } = file;
}

/// <summary>A program for the graphics card, in the form that the window's side loads.</summary>
public sealed class Shader(byte[] program) : Asset
{
    public byte[] Program { get; } = program;
}

/// <summary>A sound as 16-bit samples, interleaved when there are two channels.</summary>
public sealed class Sound(short[] samples, int channels, int rate) : Asset
{
    public short[] Samples { get; } = samples;
    public int Channels { get; } = channels;

    /// <summary>Samples a second in each channel.</summary>
    public int Rate { get; } = rate;

    /// <summary>Length in seconds.</summary>
    public float Length => Samples.Length / (float)(Channels * Rate);
}
