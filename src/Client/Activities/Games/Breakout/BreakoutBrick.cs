using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Breakout;

/// <summary>A balloon that needs some more puffs.</summary>
public class BreakoutBrick : Component
{
    private const float FLASH_SECONDS = 0.05f;
    private const int MOST_SOUNDS = 10;

    private const string GLAD = "-hit";

    /// <summary>One hit after another sounds a step higher, on a scale that has no wrong notes, and comes back.</summary>
    private static readonly float[] s_pitches = [1, 1.125f, 1.25f, 1.5f, 1.6667f, 2, 1.6667f, 1.5f, 1.25f, 1.125f];
    private static int s_hits;

    [Bind("HitCount")] private Label m_label = null!;
    [Bind] private SceneObject m_mask = null!;
    [Bind] private SceneObject m_crown = null!;
    [Bind(".")] private Collider m_collider = null!;
    [Bind("Look")] private SpriteWidget m_sprite = null!;
    [Bind(".")] private Body m_body = null!;
    [Bind(".")] private TweenScale m_tweenScale = null!;
    private BreakoutGame m_game = null!;
    private string m_picture = "";
    private int m_hitsLeft;
    private float m_flash;

    /// <summary>What it looks like while somebody pumps, and when it is full.</summary>
    public string GladPicture => m_picture + GLAD;

    protected override void OnCreated()
    {
        m_picture = m_sprite.Name;
        m_tweenScale.Finished = () => m_sprite.Name = m_picture;
        m_collider.Entered += other =>
        {
            if (other.Object.Name.Contains("LoseZone"))
                m_game.LoseGame(this);
        };
    }

    /// <param name="number">Puffs that it needs, at least one.</param>
    public void Init(BreakoutGame game, int number)
    {
        m_game = game;
        m_hitsLeft = Math.Max(1, number);
        WriteHits();
        Object.Active = true;
    }

    /// <summary>It is one of a hard row, and proud of it.</summary>
    public void SetDoubled(Color color)
    {
        m_sprite.Color = color;
        m_crown.Active = true;
    }

    /// <summary>One puff.</summary>
    public void DecreaseHitsLeft()
    {
        if (m_hitsLeft <= 0)
            return;
        m_hitsLeft--;
        var sounds = m_game.Config.AudioIds;
        if (SoundEffectManager.Instance?.GetSoundCount(sounds.HitBlock) <= MOST_SOUNDS)
            ActivityBase.PlaySound(m_hitsLeft == 0 ? sounds.BreakBlock : sounds.HitBlock, s_pitches[s_hits++ % s_pitches.Length]);
        if (m_hitsLeft == 0)
        {
            // Balls fly on through it; it goes with the next frame.
            m_label.Text = "";
            m_collider.Enabled = false;
            return;
        }
        WriteHits();
        m_flash = FLASH_SECONDS;
        m_mask.Active = true;
        m_sprite.Name = GladPicture;
        m_tweenScale.Replay();
    }

    /// <summary>The end: it tumbles down with all others.</summary>
    public void Fall(Vector3 push)
    {
        m_tweenScale.Enabled = false;
        m_body.Enabled = true;
        m_body.Push(push);
    }

    protected override void OnFrameStep()
    {
        if (m_hitsLeft == 0)
        {
            Object.Active = false;
            m_game.OnBrickBroken(this);
        }
        else if (m_flash > 0 && (m_flash -= App.Clock.Delta) <= 0)
            m_mask.Active = false;
    }

    private void WriteHits() => m_label.Text = m_hitsLeft.ToString(CultureInfo.InvariantCulture);
}
