using System.Globalization;

namespace Nuvra.Activities.Bricks;

/// <summary>A cardboard house; it is painted for as many hits as it still needs.</summary>
public class BricksBrick : Component
{
    /// <summary>Painted cardboard rings higher with each hit in a row, and begins anew when the ball has been on the drum.</summary>
    private static readonly float[] s_pitches = [1, 1.125f, 1.25f, 1.5f, 1.6667f, 2];

    [Bind("Look")] private SpriteWidget m_sprite = null!;
    [Bind("HitCount")] private Label m_label = null!;
    [Bind(".")] private TweenScale m_animator = null!;
    private BricksGame m_game = null!;
    private int m_hits = 1;
    private bool m_isHit;
    private bool m_powerup;

    /// <param name="hits">How many it needs.</param>
    /// <param name="hasPowerup">Something is hidden in it.</param>
    public void Init(BricksGame game, int hits, bool hasPowerup)
    {
        (m_game, m_hits, m_powerup) = (game, hits, hasPowerup);
        Paint();
        Object.Active = true;
    }

    /// <param name="fire">One hit is enough, and counts for all.</param>
    public void Hit(bool fire)
    {
        if (m_isHit || m_hits <= 0)
            return;
        m_isHit = true;
        var sounds = m_game.Config.AudioIds;
        ActivityBase.PlaySound(sounds.BrickHit, s_pitches[m_game.Player.HitsInARow++ % s_pitches.Length]);
        m_game.AddScore(fire ? m_hits : 1);
        m_hits = fire ? 0 : m_hits - 1;
        if (m_hits > 0)
        {
            Paint();
            m_animator.Replay();
            return;
        }
        ActivityBase.PlaySound(sounds.BrickDestroy);
        if (m_powerup)
        {
            var powerup = m_game.PowerupPrefab.Copy(Object.Parent).Require<BricksPowerup>();
            powerup.Object.Position = Object.Position;
            powerup.Init(m_game);
        }
        Object.Active = false;
        m_game.OnBrickDestroyed(this);
    }

    protected override void OnFrameStep() => m_isHit = false;

    private void Paint()
    {
        m_sprite.Name = "house" + m_hits.ToString(CultureInfo.InvariantCulture);
        m_sprite.Color = m_game.Config.BrickColors[m_hits - 1];
        m_label.Text = m_hits.ToString(CultureInfo.InvariantCulture);
    }
}
