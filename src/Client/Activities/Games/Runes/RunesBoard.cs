using System.Numerics;

namespace Nuvra.Activities.Runes;

/// <summary>Lays the stones out on two rings, shows their faces, and turns the rings.</summary>
public class RunesBoard : StateComponent<RunesBoard.State>
{
    public enum State
    {
        Disabled = 0,
        Waiting = 1,
        Idle = 2,
        Reveal = 3,
        Rotating = 4,
        EndLevel = 5,
    }

    /// <summary>So many stones lie side by side on the inner ring in their own size.</summary>
    private const int MOST_PAIRS = 10;

    /// <summary>Stones are as large as the inner ring has room for, but not larger than so many times their own size.</summary>
    private const float LARGEST = 1.45f;

    [Bind("Grid")] private Grid m_grid = null!;
    [Bind("Templates/Rune")] private RunesEntity m_template = null!;
    private readonly List<RunesEntity> m_runes = [];
    private RunesGame m_game = null!;
    private Pool<RunesEntity>? m_pool;
    private int m_currentRotation;
    private bool m_leaving;

    /// <summary>By how many degrees each ring is turned to the left, and was before it began to turn.</summary>
    private (float Inner, float Outer) m_turned;
    private (float Inner, float Outer) m_start;

    /// <summary>A mesh for each picture, named like "Rune_Blue-3".</summary>
    [Field] public List<Mesh> faces { get; set; } = [];

    public bool IsFlying => m_runes.Exists(static rune => rune.IsMoving);

    /// <summary>Some fly or turn.</summary>
    public bool IsMoving => m_runes.Exists(static rune => rune.IsMoving || rune.IsFlipping);

    private RunesSettings Settings => m_game.Config.Settings;
    private RunesLevel Layout => m_game.Rules.Layout;

    public void Init(RunesGame game)
    {
        m_game = game;
        m_pool = new Pool<RunesEntity>(m_template, m_grid.Object);
    }

    /// <summary>Each picture comes once on each ring. Without rings the stones lie in a grid at once.</summary>
    public void SetupBoard()
    {
        ClearBoard();
        (m_turned, m_currentRotation, m_leaving) = ((0, 0), 0, false);
        var types = m_game.Rules.ChooseTypes();
        var size = Settings.circleSize == 0 ? 1 : Math.Min(LARGEST, MathF.Sin(MathF.PI / types.Length) / MathF.Sin(MathF.PI / MOST_PAIRS));
        foreach (var ring in new[] { 1, 2 })
        {
            types = m_game.Rules.Shuffle(types);
            for (var i = 0; i < types.Length; i++)
            {
                var rune = m_pool!.Take();
                rune.Init(m_game, types[i], FindFace(types[i]), PlaceOf(i, ring * Settings.circleSize, 0));
                rune.Object.LocalScale = new Vector3(size);
                m_runes.Add(rune);
            }
        }
        if (Settings.circleSize == 0)
            m_grid.Arrange();
    }

    /// <summary>One may press them now.</summary>
    public void Begin()
    {
        foreach (var rune in m_runes)
        {
            rune.SetState(RunesEntity.State.Idle);
            rune.StartFloating();
        }
        SetState(State.Idle);
        m_game.SetState(RunesGame.State.Running);
    }

    public void ClearBoard()
    {
        SetState(State.Disabled);
        m_pool!.Clear();
        m_runes.Clear();
    }

    protected override void OnEnter(State state)
    {
        if (state != State.Rotating)
            return;
        m_start = m_turned;
        var step = MathF.Round(360f / Layout.NumberOfPairs);
        m_turned.Inner += Layout.RotationsOrderInner[m_currentRotation] == 'L' ? step : -step;
        m_turned.Outer += Layout.RotationsOrderOuter[m_currentRotation] == 'L' ? step : -step;
        m_currentRotation++;
        m_game.OnTurn();
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.Reveal when m_timer >= Layout.RevealTime:
                foreach (var rune in m_runes)
                    rune.Flip(isRevealing: true);
                SetState(State.Waiting);
                break;
            case State.Waiting when !IsMoving:
                SetState(State.Rotating);
                break;
            case State.Rotating:
                var way = Math.Min(1, m_timer / Settings.rotationDuration);
                for (var i = 0; i < m_runes.Count; i++)
                {
                    var isInner = i < Layout.NumberOfPairs;
                    var angle = isInner ? float.Lerp(m_start.Inner, m_turned.Inner, way) : float.Lerp(m_start.Outer, m_turned.Outer, way);
                    m_runes[i].Object.LocalPosition = PlaceOf(i, isInner ? Settings.circleSize : 2 * Settings.circleSize, angle);
                }
                if (way < 1)
                    break;
                if (m_currentRotation < Math.Min(Layout.RotationsCountInner, Layout.RotationsCountOuter))
                    SetState(State.Rotating);
                else
                    Begin();
                break;
            case State.EndLevel when m_timer >= Settings.flipDelay && !IsMoving:
                if (m_leaving || Settings.circleSize == 0)
                {
                    m_game.SetupGame();
                    break;
                }
                m_leaving = true;
                foreach (var rune in m_runes)
                    rune.SetState(RunesEntity.State.FlyOut);
                break;
        }
    }

    /// <summary>From the top on, clockwise.</summary>
    /// <param name="turned">Degrees to the left.</param>
    private Vector3 PlaceOf(int index, float radius, float turned)
    {
        var (sin, cos) = MathF.SinCos((360f * index / Layout.NumberOfPairs - turned) * MathF.PI / 180);
        // The camera looks back along z and has +x at its left.
        return new Vector3(-radius * sin, radius * cos, 0);
    }

    private Mesh? FindFace(RunesType type) => faces.Find(face => face.Name.EndsWith($"Rune_{type.Family}-{type.Difficulty}", StringComparison.Ordinal));
}
