/*
 * Runs the game board as a chain of states in which OnStep takes the next step once no unit on the
 * board is animating. Init fills the board, BeginMatching lets it come to rest, and Swap starts a
 * round from there. A match goes through ApplyMatch, Clear, ApplyCombos if there are combos,
 * Compress and ReplaceClearedUnits, and this repeats until nothing matches and a move exists.
 * Rules holds which unit lies in which cell, while m_locators holds the places in the scene, so an
 * exchange in Rules is followed by Attach to keep both alike.
 */
using System.Globalization;
using System.Numerics;
using static Nuvra.Activities.MatchThree.MatchThreeCoordinate;

namespace Nuvra.Activities.MatchThree;

/// <summary>
/// Shows what lies on the board, and lets one step follow the other: exchange, clear, sweep, close the gaps, fill up, and
/// again while something matches. Its parent stands at the origin. Lengths are units of the world; the picture is 2 high.
/// </summary>
public class MatchThreeBoard : StateComponent<MatchThreeBoard.State>
{
    public enum State
    {
        INITIAL = 0,
        LEVEL_INTRO = 1,

        /// <summary>Only here can something be exchanged.</summary>
        MATCHING_IDLE = 2,
        MATCHING_SWAPPING = 3,
        MATCHING_UNDOING_SWAP = 4,
        MATCHING_COMBINING = 5,
        MATCHING_CLEARING = 6,
        MATCHING_APPLYING_COMBOS = 7,
        MATCHING_COMPRESSING = 8,
        MATCHING_REPLACING_CLEARED_UNITS = 9,
        MATCHING_SHUFFLING = 10,
    }

    public static class MatchThreeEventData
    {
        /// <summary>The kinds of vegetables as goals know them.</summary>
        public enum Colors
        {
            /// <summary>
            /// The number is the color of a unit and the name becomes the end of the reported
            /// event, as in matchthree-match-color-RedTomato for color 6, so a change to either
            /// changes what is reported.
            /// </summary>
            GreenBrocooli = 1,
            OrangeCarrot = 2,
            PurpleEggplant = 3,
            YellowPepper = 4,
            MagentaRaddish = 5,
            RedTomato = 6,
        }
    }

    private const float CELL_SIZE = 0.19f;
    private const float CELL_PITCH = CELL_SIZE + 0.018f;

    /// <summary>From where units drop in.</summary>
    private const float ENTER_HEIGHT = 2;

    /// <summary>All kinds of a full board, and those that still fall from the one before.</summary>
    private const int UNITS_OF_A_KIND = 16;

    private readonly SceneObject[,] m_locators = new SceneObject[MatchThreeRules.BOARD_WIDTH, MatchThreeRules.BOARD_HEIGHT];
    private readonly List<MatchThreeCoordinate> m_clearedByCombos = [];
    private Pool<MatchThreeUnit>[] m_availableUnits = [];
    private Camera m_camera = null!;
    private Vector3 m_originalPosition;

    /// <summary>Steps that matched since the board was at rest.</summary>
    private int m_chainReaction;
    /// <summary>
    /// Both are set while a swipe is being played out; ApplyMatch sets them back to INVALID, which
    /// tells later steps of the chain to search the whole board.
    /// </summary>
    private MatchThreeCoordinate m_swapFrom = INVALID;
    private MatchThreeCoordinate m_swapTo = INVALID;
    private MatchThreeUnit? m_held;

    public event Action<MatchThreeUnit>? OnUnitCleared;

    /// <summary>What came down has matched again: the second step in a row, the third…</summary>
    public event Action<int>? OnComboIncrease;

    /// <summary>The board has come to rest.</summary>
    public event Action? OnComboReset;
    public event Action<MatchThreeMatch>? OnMatchFound;

    public MatchThreeRules Rules { get; } = new(static id => ActivityManager.instance?.m_eventsManager.ReportEvent(id, 1, true, false));

    public bool idle => m_state == State.MATCHING_IDLE;

    /// <summary>
    /// Looks only at units that Rules still holds. Units dropped by Clear are out of Rules and hold
    /// nothing up, whereas units swept by combos stay in and are waited for.
    /// </summary>
    private bool isMoving
    {
        get
        {
            foreach (var cell in MatchThreeRules.Cells)
                if (UnitAt(cell) is { animating: true })
                    return true;
            return false;
        }
    }

    protected override void OnCreated()
    {
        m_originalPosition = Object.Position;
        foreach (var (x, y) in MatchThreeRules.Cells)
        {
            var locator = m_locators[x, y] = Stage.Create(string.Create(CultureInfo.InvariantCulture, $"{x},{y}"), Object);
            locator.Layer = Object.Layer;
            // Rows count downwards but Y grows upwards, hence the minus: with a pitch of 0.208,
            // cell (2,3) lies at (0.416, -0.624).
            locator.LocalPosition = new Vector3(x, -y, 0) * CELL_PITCH;
            // Without gaps: a swipe that ends between two cells means the nearer one.
            locator.Add<BoxCollider>().Size = new Vector3(CELL_PITCH);
        }
    }

    /// <summary>Lets a new game drop in.</summary>
    public void Init(IReadOnlyList<MatchThreeUnit> availableUnits, Camera gameCamera)
    {
        m_camera = gameCamera;
        if (m_availableUnits.Length == 0)
            m_availableUnits = [.. availableUnits.Select(unit => new Pool<MatchThreeUnit>(unit, Object))];
        foreach (var kind in m_availableUnits)
        {
            kind.Fill(UNITS_OF_A_KIND);
            kind.Clear();
        }
        GenerateRandom();
        SetState(State.INITIAL);
    }

    public void BeginMatching() => SetState(State.LEVEL_INTRO);

    public Vector3 GridToWorld(MatchThreeCoordinate cell) => MatchThreeRules.IsOnBoard(cell) ? m_locators[cell.x, cell.y].Position : Vector3.Zero;

    /// <summary>The unit under the finger shows that it is held; none when nothing is pressed.</summary>
    public void Hold(Vector2? screenPos)
    {
        // While the board is not idle this is null, so a call during a move also lets go of the
        // held unit. A point beside the board gives INVALID, for which Rules returns null.
        var held = idle && screenPos is { } point ? UnitAt(ScreenToGrid(point)) : null;
        if (held == m_held)
            return;
        m_held?.ShowHeld(false);
        held?.ShowHeld(true);
        m_held = held;
    }

    /// <summary>Exchanges the unit at the start of a swipe with its neighbour in that direction; true if that makes a match.</summary>
    public bool Swap(Vector2 startScreenPos, Vector2 endScreenPos)
    {
        if (!idle)
            return false;
        var start = ScreenToGrid(startScreenPos);
        var end = ScreenToGrid(endScreenPos);
        if (start == end)
            return false;
        var way = endScreenPos - startScreenPos;
        // The longer axis decides, and equal lengths count as vertical. The end cell only has to
        // be another one on the board: a swipe from (2,3) by (50,-20) gives (3,3), however far it
        // goes.
        var target = start.Next(MathF.Abs(way.X) > MathF.Abs(way.Y) ? way.X > 0 ? Direction.EAST : Direction.WEST
            : way.Y > 0 ? Direction.NORTH : Direction.SOUTH);
        if (start == INVALID || end == INVALID || !MatchThreeRules.IsOnBoard(target))
        {
            m_swapFrom = m_swapTo = INVALID;
            return false;
        }
        (m_swapFrom, m_swapTo) = (start, target);
        // Only the units in the scene set off here. Rules keeps the old order until OnStep calls
        // ExchangeSwapped, so IsSwapValid below can still try the exchange itself; a swap without
        // a match is played out too and then undone.
        MoveSwapped();
        SetState(State.MATCHING_SWAPPING);
        return Rules.IsSwapValid(m_swapFrom, m_swapTo);
    }

    protected override void OnEnter(State state)
    {
        if (state is State.INITIAL or State.MATCHING_IDLE)
            m_chainReaction = 0;
        if (state != State.MATCHING_IDLE)
            return;
        OnComboReset?.Invoke();
        Object.LocalPosition = m_originalPosition;
    }

    protected override void OnStep()
    {
        if (m_state is State.INITIAL or State.MATCHING_IDLE || isMoving)
            return;
        switch (m_state)
        {
            case State.LEVEL_INTRO:
                SetState(State.MATCHING_IDLE);
                break;
            case State.MATCHING_SWAPPING:
                ExchangeSwapped();
                if (Rules.HasMatch())
                    ApplyMatch();
                else
                {
                    // After the exchange m_swapFrom names the unit that came from m_swapTo, so the
                    // same call now sends both back.
                    MoveSwapped();
                    SetState(State.MATCHING_UNDOING_SWAP);
                }
                break;
            case State.MATCHING_UNDOING_SWAP:
                ExchangeSwapped();
                SetState(State.MATCHING_IDLE);
                break;
            case State.MATCHING_COMBINING:
                Clear();
                break;
            // Has to stand before the plain case. Rules.Matches still holds the matches of this
            // step, and ApplyCombos leaves the state, so they are swept once.
            case State.MATCHING_CLEARING when Rules.HasCombos():
                ApplyCombos();
                break;
            case State.MATCHING_CLEARING:
                Compress();
                break;
            case State.MATCHING_APPLYING_COMBOS:
                // The swept units have finished falling, so their cells can be emptied now; a cell
                // listed twice is just emptied again.
                foreach (var cell in m_clearedByCombos)
                    Rules[cell] = null;
                Compress();
                break;
            case State.MATCHING_COMPRESSING:
                ReplaceClearedUnits();
                break;
            // A shuffle is checked like a refill: if MakePlayable gave up, this either clears a
            // match that turned up or shuffles again.
            case State.MATCHING_REPLACING_CLEARED_UNITS or State.MATCHING_SHUFFLING:
                if (Rules.HasMatch())
                    ApplyMatch();
                else if (Rules.FindMatchingMove(out _, out _))
                    SetState(State.MATCHING_IDLE);
                else
                    Shuffle();
                break;
        }
    }

    private void GenerateRandom()
    {
        foreach (var cell in MatchThreeRules.Cells)
            Rules[cell] = Spawn();
        // Random units may already match or allow no move, so they are rearranged in Rules first
        // and placed in the scene only afterwards.
        if (!Rules.MakePlayable())
            throw new InvalidOperationException($"{m_availableUnits.Length} kinds of units are too few to play with");
        foreach (var cell in MatchThreeRules.Cells)
        {
            var unit = UnitAt(cell)!;
            unit.Object.SetParent(m_locators[cell.x, cell.y], Keep.Nothing);
            var to = GridToWorld(cell);
            unit.EnterInitial(to with { Y = ENTER_HEIGHT }, to, cell.x, MatchThreeRules.BOARD_HEIGHT - 1 - cell.y);
        }
    }

    /// <summary>
    /// Takes a unit of a random kind from its pool but gives it no cell: the caller stores it in
    /// Rules and sets its parent.
    /// </summary>
    private MatchThreeUnit Spawn()
    {
        var unit = m_availableUnits[Stage.Random.Range(0, m_availableUnits.Length)].Take();
        unit.Appear();
        return unit;
    }

    private MatchThreeCoordinate ScreenToGrid(Vector2 screenPos)
    {
        var ray = m_camera.RayThrough(screenPos);
        foreach (var cell in MatchThreeRules.Cells)
            if (m_locators[cell.x, cell.y].Require<BoxCollider>().Raycast(ray, float.MaxValue, out _))
                return cell;
        return INVALID;
    }

    private MatchThreeUnit? UnitAt(MatchThreeCoordinate cell) => (MatchThreeUnit?)Rules[cell];

    /// <summary>
    /// Looks the unit up by its cell, so Rules must be up to date first and the cell must not be
    /// empty.
    /// </summary>
    private void Attach(MatchThreeCoordinate cell) => UnitAt(cell)!.Object.SetParent(m_locators[cell.x, cell.y]);

    /// <summary>Both go to the other one's place.</summary>
    private void MoveSwapped()
    {
        UnitAt(m_swapFrom)!.Swap(GridToWorld(m_swapTo));
        UnitAt(m_swapTo)!.Swap(GridToWorld(m_swapFrom));
    }

    private void ExchangeSwapped()
    {
        Rules.Exchange(m_swapFrom, m_swapTo);
        Attach(m_swapFrom);
        Attach(m_swapTo);
    }

    private void ApplyMatch()
    {
        m_chainReaction++;
        // Right after a swap only the two exchanged cells can have made a match, since the board
        // had none at rest. Later steps in the chain search all cells.
        if (m_swapFrom != INVALID && m_swapTo != INVALID)
        {
            Rules.Matches.Clear();
            foreach (var (x, y) in new[] { m_swapFrom, m_swapTo })
            {
                var match = new MatchThreeMatch();
                if (Rules.CheckMatch(x, y, match))
                    Rules.Matches.Add(match);
            }
            m_swapFrom = m_swapTo = INVALID;
        }
        else
            Rules.FindAllMatches();
        if (m_chainReaction > 1)
            OnComboIncrease?.Invoke(m_chainReaction);
        foreach (var match in Rules.Matches)
            OnMatchFound?.Invoke(match);
        SetState(State.MATCHING_COMBINING);
    }

    private void Clear()
    {
        foreach (var match in Rules.Matches)
            foreach (var cell in match.units.Keys)
                if (UnitAt(cell) is { } unit)
                {
                    Drop(unit);
                    Rules[cell] = null;
                }
        SetState(State.MATCHING_CLEARING);
    }

    /// <summary>What combos take along stays on the board until it has fallen: the gaps close only then.</summary>
    private void ApplyCombos()
    {
        Rules.SweepCombos(m_clearedByCombos);
        foreach (var cell in m_clearedByCombos)
            Drop(UnitAt(cell)!);
        SetState(State.MATCHING_APPLYING_COMBOS);
    }

    private void Drop(MatchThreeUnit unit)
    {
        OnUnitCleared?.Invoke(unit);
        unit.Fall(Object);
    }

    private void Compress()
    {
        // Reversed, the cells run from the bottom of each column upwards, so each gap takes the
        // nearest unit above and the order is kept. With units in rows 3 and 5 only, 5 goes to 7,
        // then 3 to 6.
        foreach (var column in MatchThreeRules.Cells.Reverse())
        {
            if (Rules[column] != null)
                continue;
            var above = column;
            // Rules returns null beyond the edge as well, so without the test for y this would not
            // end.
            while (above.y >= 0 && Rules[above] == null)
                above = above.Next(Direction.NORTH);
            if (above.y < 0)
                continue;
            Rules.Exchange(column, above);
            Attach(column);
            UnitAt(column)!.Compress(GridToWorld(column));
        }
        SetState(State.MATCHING_COMPRESSING);
    }

    /// <summary>All new ones of a column fall equally far, so they land together.</summary>
    private void ReplaceClearedUnits()
    {
        foreach (var column in MatchThreeRules.Cells.Where(cell => Rules[cell] == null).GroupBy(static cell => cell.x).ToList())
        {
            // Compress has left the gaps at the top, so the lowest one gives the height: with rows
            // 0 to 2 empty, 2 + 2 * 0.19 = 2.38 for all three.
            var height = ENTER_HEIGHT + column.Max(static cell => cell.y) * CELL_SIZE;
            foreach (var cell in column)
            {
                var unit = Spawn();
                Rules[cell] = unit;
                unit.Object.SetParent(m_locators[cell.x, cell.y], Keep.Nothing);
                var to = GridToWorld(cell);
                unit.Enter(to with { Y = to.Y + height }, to);
            }
        }
        SetState(State.MATCHING_REPLACING_CLEARED_UNITS);
    }

    /// <summary>Nothing can be exchanged any more: all come together and go to other places.</summary>
    private void Shuffle()
    {
        if (!Rules.MakePlayable())
            App.Log.Warning("[MatchThreeBoard] No arrangement found that can be played");
        foreach (var cell in MatchThreeRules.Cells)
        {
            Attach(cell);
            UnitAt(cell)!.Shuffle(GridToWorld(cell));
        }
        SetState(State.MATCHING_SHUFFLING);
    }
}
