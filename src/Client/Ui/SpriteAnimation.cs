namespace Nuvra.Client.Ui;

/// <summary>Moves the sprite beside it: shows pictures "name_01", "name_02" of its atlas one after the other.</summary>
public class SpriteAnimation : Component
{
    private SpriteWidget m_sprite = null!;
    private string[] m_frames = [];
    private float m_time;

    [Field] public float FramesPerSecond { get; set; } = 10;

    protected override void OnCreated() => m_sprite = Object.Require<SpriteWidget>();

    /// <summary>Plays an atlas that holds nothing else than one movement, or the one to which its first picture belongs.</summary>
    public void Play(Atlas atlas)
    {
        var first = atlas.Sprites[0].Name;
        var prefix = first[..(first.LastIndexOf('_') + 1)];
        m_frames = [.. atlas.Sprites.Select(static sprite => sprite.Name).Where(name => name.StartsWith(prefix, StringComparison.Ordinal))];
        m_time = 0;
        m_sprite.Atlas = atlas;
        m_sprite.Name = first;
        Enabled = true;
    }

    protected override void OnFrameStep()
    {
        if (m_frames.Length == 0)
            return;
        m_time += App.Clock.Delta;
        var name = m_frames[(int)(m_time * FramesPerSecond) % m_frames.Length];
        if (m_sprite.Name != name)
            m_sprite.Name = name;
    }
}
