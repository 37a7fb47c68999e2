using System.Globalization;

namespace Nuvra.Activities.Whack;

/// <summary>Somebody who pops up, waits and sinks back.</summary>
public class WhackMole : StateComponent<WhackMole.State>
{
    public enum State
    {
        Disabled = 0,
        Idle = 1,
        MovingUp = 2,
        MovingDown = 3,
        Whacked = 4,
    }

    private const string SPRITE_PREFIX = "bandit_";
    private const string SPRITE_SUFFIX = "_hit";

    [Bind] private SpriteWidget m_sprite = null!;
    [Bind("Sprite")] private TouchArea m_touchArea = null!;
    [Bind("Sprite")] private TweenScale m_squash = null!;
    [Bind("Sprite/Head")] private SceneObject m_head = null!;
    private WhackGame m_game = null!;
    private WhackMoleType m_type = new();
    private string m_spriteName = "";
    private int m_spriteID;
    private int m_currentHits;
    private float m_currentPos;

    /// <summary>A friend.</summary>
    public bool isToAvoid => m_type.Hits == 0;

    protected override void OnCreated() => m_touchArea.Pressed += OnMoleClicked;

    public void Spawn(WhackGame game, WhackMoleType type)
    {
        m_game = game;
        m_type = type;
        m_spriteID = int.Parse(type.Sprite, CultureInfo.InvariantCulture);
        m_spriteName = SPRITE_PREFIX + type.Sprite;
        m_currentHits = type.Hits;
        Move(0, 0);
        SetState(State.MovingUp);
    }

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.MovingUp:
                m_sprite.Name = m_spriteName;
                break;
            case State.MovingDown or State.Whacked:
                ActivityBase.PlaySound(m_game.Config.Sounds.Leaving);
                m_currentPos = Object.LocalPosition.Y;
                if (state == State.Whacked)
                    m_sprite.Name = m_spriteName + SPRITE_SUFFIX;
                break;
        }
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.MovingUp:
                Move(0, m_type.Height);
                if (m_timer >= m_type.Speed)
                    SetState(State.Idle);
                break;
            case State.Idle when m_timer >= m_type.Peek:
                SetState(State.MovingDown);
                break;
            case State.MovingDown or State.Whacked:
                Move(m_currentPos, 0);
                if (m_timer < m_type.Speed)
                    break;
                var (hasEscaped, place) = (m_state == State.MovingDown && !isToAvoid, m_head.Position);
                SetState(State.Disabled);
                m_game.RecycleMole(this);
                if (hasEscaped)
                    m_game.LoseLife(place, isPhoto: true);
                break;
        }
    }

    private void OnMoleClicked()
    {
        if (m_state is State.Whacked or State.Disabled)
            return;
        m_squash.Replay();
        if (isToAvoid)
        {
            SetState(State.MovingDown);
            m_game.LoseLife(m_head.Position, isPhoto: false);
            return;
        }
        if (m_spriteID is > 1 and not (4 or 5))
            m_sprite.Name = m_spriteName = $"{SPRITE_PREFIX}{--m_spriteID:000}";
        if (--m_currentHits > 0)
        {
            m_game.Tickle(m_head.Position);
            return;
        }
        m_game.MoleHit(m_type.Score, m_head.Position);
        SetState(State.Whacked);
    }

    private void Move(float from, float to) =>
        Object.LocalPosition = new(0, Easing.Apply(from, to, m_timer, m_type.Speed, EasingType.LINEAR), 0);
}
