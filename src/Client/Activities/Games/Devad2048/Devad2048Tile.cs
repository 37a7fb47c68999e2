/*
 * Draws one ice cream and plays its moves, merges and melting; the rules have already worked out
 * the numbers when a tile begins to move. Init prepares the tile, and MoveTo sends it off with the
 * tile it will merge into, or with null. When the move tween finishes, a merging tile raises the
 * level of its target and switches itself off, and the target reports its new level to the board.
 * So score and pictures change on arrival, not at the push.
 */
using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Devad2048;

/// <summary>One ice cream on the board.</summary>
public class Devad2048Tile : Component
{
    /// <summary>
    /// In seconds, the longest that a tile waits before it begins to melt.
    /// </summary>
    private const float LATEST_MELTING = 0.7f;

    [Bind(".")] private TweenPosition m_moveTween = null!;
    [Bind(".")] private TweenScale m_scaleTween = null!;
    [Bind("Sprite")] private SpriteWidget m_sprite = null!;
    [Bind("Sprite")] private TweenScale m_growTween = null!;
    [Bind("Body")] private TweenScale m_meltTween = null!;
    [Bind("Puddle")] private TweenScale m_puddleTween = null!;
    [Bind("Sparks")] private Particles m_sparks = null!;
    [Bind("Sweat")] private SceneObject m_sweat = null!;
    [Bind("ScoreOSF")] private TweenPosition m_scoreTweenPosition = null!;
    [Bind("ScoreOSF")] private TweenAlpha m_scoreTweenAlpha = null!;
    [Bind("ScoreOSF")] private Label m_scoreLabel = null!;
    private Devad2048Board m_board = null!;
    private string m_spritePrefix = "";
    private int m_level;

    /// <summary>The one in which it disappears when it arrives.</summary>
    private Devad2048Tile? m_target;

    protected override void OnCreated() => m_moveTween.Finished = OnFinishedMoveTween;

    /// <summary>
    /// Clears what an earlier use may have left: a pending target, a running move, and scales that
    /// growing or melting had changed. The move tween is stopped before the place is set, so that
    /// it cannot pull the tile away again.
    /// </summary>
    public void Init(Devad2048Board board, string spritePrefix, int level, Vector3 place)
    {
        m_board = board;
        m_spritePrefix = spritePrefix;
        m_target = null;
        m_moveTween.Enabled = false;
        Object.LocalPosition = place;
        SetLevel(level);
        m_scoreLabel.Text = "";
        m_growTween.Enabled = m_meltTween.Enabled = false;
        m_growTween.Object.LocalScale = m_meltTween.Object.LocalScale = Vector3.One;
        m_puddleTween.Object.Active = false;
        m_scaleTween.Replay();
    }

    /// <summary>
    /// The move starts from where the tile is now. The target is stored before the tween starts,
    /// because the end of the tween reads it.
    /// </summary>
    public void MoveTo(Vector3 place, Devad2048Tile? target)
    {
        m_target = target;
        m_moveTween.From = Object.LocalPosition;
        m_moveTween.To = place;
        m_moveTween.Replay();
    }

    public void Sweat(bool isOn) => m_sweat.Active = isOn;

    /// <summary>One goes sooner than another.</summary>
    public void Melt()
    {
        Sweat(false);
        // Body and puddle share one random delay, so the puddle spreads while its own ice cream
        // shrinks, though the tiles do not all melt at once.
        m_meltTween.Delay = m_puddleTween.Delay = Stage.Random.Range(0f, LATEST_MELTING);
        m_puddleTween.Object.Active = true;
        m_puddleTween.Replay();
        m_meltTween.Replay();
    }

    private void OnFinishedMoveTween()
    {
        // Without a target it was a plain move, and the tile stays on the board.
        if (m_target == null)
            return;
        m_target.IncreaseLevel();
        m_target = null;
        Object.Active = false;
    }

    private void IncreaseLevel()
    {
        // Takes the same step and the same cap as the rules do, so that the picture agrees with
        // the number in the cell: 3 becomes 4, and 13 stays 13.
        SetLevel(Math.Min(m_level + 1, Devad2048Rules.HIGHEST_LEVEL));
        m_growTween.Replay();
        m_sparks.Play();
        // Shows what the rules add for this merge, the new level less one: two of level 3 make a 4
        // and show "+3".
        m_scoreLabel.Text = "+" + (m_level - 1).ToString(CultureInfo.InvariantCulture);
        m_scoreTweenPosition.Replay();
        m_scoreTweenAlpha.Replay();
        m_board.OnLevelIncreased(m_level);
    }

    private void SetLevel(int level)
    {
        m_level = level;
        m_sprite.Name = m_spritePrefix + level.ToString("000", CultureInfo.InvariantCulture);
        m_sprite.Depth = level;
    }
}
