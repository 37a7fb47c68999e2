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

/// <summary>A sound as 16-bit samples, interleaved when there are two channels. Long ones keep them packed.</summary>
public sealed class Sound : Asset
{
    private readonly short[]? m_samples;

    /// <param name="samples">Of all channels.</param>
    /// <param name="channels">One or two.</param>
    /// <param name="rate">Samples a second in each channel.</param>
    public Sound(short[] samples, int channels, int rate)
    {
        m_samples = samples;
        (Channels, Rate, Frames) = (channels, rate, samples.Length / channels);
    }

    internal Sound(byte[] packed, int frames, int channels, int rate)
    {
        Packed = packed;
        (Channels, Rate, Frames) = (channels, rate, frames);
    }

    /// <summary>A packed sound works them out each time: about half a second for a minute of music. Any thread may ask.</summary>
    public short[] GetSamples() => m_samples ?? SoundCodec.Unpack(this);

    public int Channels { get; }

    /// <summary>Samples a second in each channel.</summary>
    public int Rate { get; }

    /// <summary>Samples in each channel.</summary>
    public int Frames { get; }

    /// <summary>Length in seconds.</summary>
    public float Length => Frames / (float)Rate;

    /// <summary>None for short sounds.</summary>
    public byte[]? Packed { get; }
}
