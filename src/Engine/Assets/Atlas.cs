namespace Nuvra.Engine;

/// <summary>
/// One picture of an atlas. X and Y count pixels of the atlas's texture from its top left corner. The borders are the
/// parts at the edges that keep their size when the sprite is drawn sliced.
/// </summary>
/// <param name="Margin">Pixels on every side, within width, height and borders, that lie outside the visible body: room for a soft shadow.</param>
public sealed record Sprite(string Name, int X, int Y, int Width, int Height, int BorderLeft = 0, int BorderTop = 0, int BorderRight = 0, int BorderBottom = 0, int Margin = 0);

/// <summary>Many small pictures on one texture, found by name.</summary>
public sealed class Atlas : Asset
{
    private readonly Dictionary<string, Sprite> m_byName;

    public Atlas(Texture texture, IReadOnlyList<Sprite> sprites)
    {
        Texture = texture;
        Sprites = sprites;
        m_byName = sprites.ToDictionary(sprite => sprite.Name);
    }

    public Texture Texture { get; }

    /// <summary>All sprites in the order of the content file.</summary>
    public IReadOnlyList<Sprite> Sprites { get; }

    public Sprite? Find(string name) => m_byName.GetValueOrDefault(name);
}
