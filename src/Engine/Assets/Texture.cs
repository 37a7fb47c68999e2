namespace Nuvra.Engine;

/// <summary>A picture that can be drawn. Its largest level comes first, each further one has half its size.</summary>
public sealed class Texture : Asset
{
    private Lazy<Picture[]> m_levels;

    /// <param name="levels">One picture, or one with all its smaller copies.</param>
    public Texture(params Picture[] levels)
    {
        m_levels = new(levels);
        (Width, Height) = (levels[0].Width, levels[0].Height);
    }

    /// <param name="open">Makes the levels when they are first asked for, on whatever thread that is.</param>
    internal Texture(int width, int height, Func<Picture[]> open)
    {
        m_levels = new(open);
        (Width, Height) = (width, height);
    }

    public int Width { get; private set; }
    public int Height { get; private set; }

    /// <summary>The pixels; none after <see cref="Forget"/>.</summary>
    public IReadOnlyList<Picture> Levels => m_levels.Value;

    /// <summary>Nobody has to wait for its pixels.</summary>
    public bool IsOpen => m_levels.IsValueCreated;

    /// <summary>Out of a package: nobody reads or writes its pixels but the graphics card.</summary>
    public bool IsFixed { get; init; }

    /// <summary>Grows with each change of the pixels, so that whoever draws knows when to upload them again.</summary>
    public int Version { get; private set; }

    /// <summary>Says that pixels of the first level were written.</summary>
    public void Touch() => Version++;

    /// <summary>The graphics card has the pixels now, so that those of a fixed texture need no room here.</summary>
    public void Forget()
    {
        if (IsFixed)
            m_levels = new([]);
    }

    /// <summary>Puts another picture in the place of the present one.</summary>
    public void Replace(Picture picture)
    {
        m_levels = new([picture]);
        (Width, Height) = (picture.Width, picture.Height);
        Version++;
    }
}
