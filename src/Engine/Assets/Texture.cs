namespace Nuvra.Engine;

/// <summary>A picture that can be drawn. Its largest level comes first, each further one has half its size.</summary>
public sealed class Texture : Asset
{
    private Picture[] m_levels;

    /// <param name="levels">One picture, or one with all its smaller copies.</param>
    public Texture(params Picture[] levels) => m_levels = levels;

    public int Width => m_levels[0].Width;
    public int Height => m_levels[0].Height;
    public IReadOnlyList<Picture> Levels => m_levels;

    /// <summary>Grows with each change of the pixels, so that whoever draws knows when to upload them again.</summary>
    public int Version { get; private set; }

    /// <summary>Says that pixels of the first level were written.</summary>
    public void Touch() => Version++;

    /// <summary>Puts another picture in the place of the present one.</summary>
    public void Replace(Picture picture)
    {
        m_levels = [picture];
        Version++;
    }
}
