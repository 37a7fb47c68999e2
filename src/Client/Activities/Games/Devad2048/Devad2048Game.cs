using System.Numerics;

namespace Nuvra.Activities.Devad2048;

public class Devad2048Game : StateComponent<Devad2048Game.State>
{
    public enum State
    {
        Disabled = 0,
        Running = 1,
        Losing = 2,
    }

    /// <summary>Each merge of a push sounds a step higher than the one before it.</summary>
    private const float PITCH_STEP = 0.12f;

    /// <summary>The walrus's moods: he minds the kiosk, holds his breath when there is no free cell left, and is sorry at the end.</summary>
    private const string WAITING = "Waiting";

    private readonly SwipeGesture m_swipe = new();
    [Bind("Board")] private Devad2048Board m_board = null!;
    [Bind("/Place/Walrus")] private Onlooker m_walrus = null!;
    [Bind("/Interface/Devad2048Screen")] private Devad2048Screen m_screen = null!;
    private Devad2048Activity m_activity = null!;
    private int m_highestLevel;

    public Devad2048Config Config { get; private set; } = null!;

    public int Score => m_board.Rules.Score;

    public void Init(Devad2048Activity activity, Devad2048Config config)
    {
        m_activity = activity;
        Config = config;
        m_board.Init(this);
        m_screen.SetEndTweenDuration(config.Settings.LosingDelay);
        ActivityBase.PlayMusic(config.Sounds.Music);
        Restart();
    }

    public void Restart()
    {
        m_board.ResetBoard();
        m_highestLevel = m_board.HighestLevel;
        m_screen.Reset(Score, m_highestLevel);
        m_walrus.SetMood(WAITING);
        m_swipe.Cancel();
        SetState(State.Running);
        ActivityBase.PlaySound(Config.Sounds.Intro);
    }

    public void EndGame() => SetState(State.Disabled);

    /// <summary>An ice cream has grown.</summary>
    /// <param name="level">What it is now.</param>
    /// <param name="nth">Which one of this push, from 0.</param>
    public void OnLevelIncreased(int level, int nth)
    {
        ActivityBase.PlaySound(Config.Sounds.Combine, 1 + nth * PITCH_STEP);
        m_screen.SetScore(Score);
        if (level <= m_highestLevel)
        {
            if (m_walrus.mood == WAITING)
                m_walrus.React("Licking");
            return;
        }
        m_highestLevel = level;
        m_screen.ShowLevel(level);
        m_walrus.React("Cheering", strong: true);
        ActivityBase.PlaySound(Config.Sounds.Record);
    }

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.Losing:
                ActivityBase.PlaySound(Config.Sounds.Lose);
                m_board.Melt();
                m_walrus.SetMood("Sorry");
                m_screen.StartEndTween();
                break;
            case State.Disabled:
                m_activity.Abort();
                break;
        }
    }

    protected override void OnStep()
    {
        if (m_state == State.Losing && m_timer >= Config.Settings.LosingDelay)
            EndGame();
        else if (m_state == State.Running && ReadPush() is var way && way != default)
            Push((int)way.X, (int)way.Y);
    }

    private void Push(int x, int y)
    {
        if (!m_board.Push(x, y))
        {
            SetState(State.Losing);
            return;
        }
        var isTight = m_board.Rules.IsFull;
        if (isTight && m_walrus.mood == WAITING)
            ActivityBase.PlaySound(Config.Sounds.Gasp);
        m_walrus.SetMood(isTight ? "HoldingBreath" : WAITING);
    }

    /// <summary>One step to the side or down (y = 1), by a swipe or an arrow key that is let go.</summary>
    private Vector2 ReadPush()
    {
        var swipe = m_swipe.Read(Stage.Input);
        if (swipe != default)
            return swipe with { Y = -swipe.Y };
        return Stage.Input.WentUp(Key.Up) ? new Vector2(0, -1)
            : Stage.Input.WentUp(Key.Down) ? new Vector2(0, 1)
            : Stage.Input.WentUp(Key.Right) ? new Vector2(1, 0)
            : Stage.Input.WentUp(Key.Left) ? new Vector2(-1, 0) : default;
    }
}
