using System.Globalization;
using System.Numerics;
using System.Xml.Linq;
using Nuvra.Activities.Multiplayer.Messages;
using static Nuvra.Activities.FourInRow.FourInRowConfig;

namespace Nuvra.Activities.FourInRow;

/// <summary>Two players let guests fall into the beds of a hotel. Four of a kind in a row have a pillow fight, and win.</summary>
public class FourInRowActivity : MultiplayerActivityBase
{
    public enum State
    {
        Loading = 0,
        Intro = 1,
        Player1Turn = 2,
        Player2Turn = 3,

        /// <summary>The host has not answered yet.</summary>
        InputSent = 4,
        AnimatingFall = 5,
        Outro = 6,
        Done = 7,
    }

    /// <summary>Player 1 is the host.</summary>
    public enum Winner
    {
        Player1 = 0,
        Player2 = 1,
        Draw = 2,
    }

    /// <summary>Column and row of a bed.</summary>
    public readonly record struct Grid(int x, int y);

    private const string COLUMN_INPUT_PREFIX = "Col_";

    private readonly FourInRowToken?[,] m_board = new FourInRowToken?[FourInRowRules.WIDTH, FourInRowRules.HEIGHT];
    [Bind("LOC_TopLeft")] private SceneObject m_locTopLeft = null!;
    [Bind("LOC_TopRight")] private SceneObject m_locTopRight = null!;
    [Bind("LOC_BotLeft")] private SceneObject m_locBotLeft = null!;
    [Bind("TokenA")] private FourInRowToken m_tokenA = null!;
    [Bind("TokenB")] private FourInRowToken m_tokenB = null!;
    [Bind("3DCamera")] private Camera m_camera = null!;
    [Bind("LOC_OwnGuest")] private SceneObject m_locOwnGuest = null!;
    [Bind("LOC_OtherGuest")] private SceneObject m_locOtherGuest = null!;
    private FourInRowScreen m_screen = null!;
    private FourInRowToken m_ownGuest = null!;
    private FourInRowToken m_otherGuest = null!;

    /// <summary>Looks out above the column that the pointer is on.</summary>
    private FourInRowToken m_nextGuest = null!;
    private FourInRowToken? m_activeToken;
    private FourInRowConfig m_config = null!;
    private float m_timer;
    private State m_state;
    private State m_lastTurn;
    private Winner m_winner;

    public State state => m_state;

    protected override bool isDecided => m_state >= State.Outro;

    private bool IsMyTurn => m_state == (isHost ? State.Player1Turn : State.Player2Turn);

    // ---- What the session asks for

    protected override void Init(XDocument config)
    {
        m_config = new FourInRowConfig(config.Root!);
        m_tokenA.Object.Active = m_tokenB.Object.Active = false;
        // Nobody else would tell the players which guests are theirs.
        m_ownGuest = Place(GetMyToken(), m_locOwnGuest);
        m_otherGuest = Place(GetOpponentToken(), m_locOtherGuest);
        m_nextGuest = Copy(GetMyToken(), GetMyToken().Object.Parent!);
        m_nextGuest.SetEager(true);
        m_nextGuest.Object.Active = false;
        ActivityBase.PlayMusic(m_config.SoundTags[Sounds.Music]);
    }

    protected override void OnHostStart() => StartGame();

    protected override void OnClientStart() => StartGame();

    private void StartGame()
    {
        menu!.SetScreen("FourInRowScreen");
        m_screen = (FourInRowScreen)menu.GetScreen("FourInRowScreen")!;
        m_screen.ShowText("");
        m_screen.SetupCountdown((int)m_config.TurnTimeout);
        SetState(State.Intro);
    }

    protected override void OnClientUpdate() => SharedUpdate();

    protected override void OnHostUpdate()
    {
        SharedUpdate();
        switch (m_state)
        {
            case State.Intro when m_timer >= m_config.IntroDuration:
                BeginTurn(Stage.Random.Range(0f, 1f) >= 0.5f);
                break;
            case State.Player1Turn or State.Player2Turn when m_timer >= m_config.TurnTimeout:
                PlaySound(Sounds.Timeout);
                Decide(m_state == State.Player1Turn ? Winner.Player2 : Winner.Player1, true, null);
                break;
            case State.AnimatingFall when !m_activeToken!.falling:
                Judge();
                break;
            case State.Outro when m_timer >= m_config.OutroDuration:
                SendEndMessage(new EndMessage { reason = EndMessage.EndReason.ActivityComplete });
                SetState(State.Done);
                break;
        }
    }

    private void SharedUpdate()
    {
        m_timer += App.Clock.RealDelta;
        if (m_state == State.Loading)
            DispatchLoadingComplete();
        else if (IsMyTurn)
            CheckInput();
        else
            m_nextGuest.Object.Active = false;
    }

    protected override void OnActivityData(ActivityMessage message)
    {
        switch (message.mpt)
        {
            case FourInRowTurnMessage.KIND when !isHost:
                SetState(message.raw.AsModel<FourInRowTurnMessage>()!.hostTurn ? State.Player1Turn : State.Player2Turn);
                break;
            case FourInRowActionMessage.KIND:
                TakeAction(message.raw.AsModel<FourInRowActionMessage>()!);
                break;
            case FourInRowOutroMessage.KIND when !isHost:
                var end = message.raw.AsModel<FourInRowOutroMessage>()!;
                ShowEnd(end.winner, end.timeout, end.sequence);
                break;
        }
    }

    // ---- States

    private void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
        switch (state)
        {
            case State.Intro:
                m_screen.ShowText(m_config.IntroMessage);
                PlaySound(Sounds.Intro);
                break;
            case State.Player1Turn or State.Player2Turn:
                m_lastTurn = state;
                m_screen.ShowText(IsMyTurn ? m_config.MyTurnMessage : m_config.OtherTurnMessage);
                m_screen.SetMyTurn(IsMyTurn);
                m_ownGuest.SetEager(IsMyTurn);
                m_otherGuest.SetEager(!IsMyTurn);
                break;
            case State.Outro:
                var isWinner = m_winner == (isHost ? Winner.Player1 : Winner.Player2);
                m_screen.ShowText(m_winner == Winner.Draw ? m_config.DrawMessage : isWinner ? m_config.WinMessage : m_config.LoseMessage);
                PlaySound(m_winner == Winner.Draw ? Sounds.Draw : isWinner ? Sounds.Win : Sounds.Lose);
                m_ownGuest.SetEager(isWinner);
                m_otherGuest.SetEager(!isWinner && m_winner != Winner.Draw);
                break;
        }
    }

    private void BeginTurn(bool isHostTurn)
    {
        SendData(new FourInRowTurnMessage { hostTurn = isHostTurn });
        SetState(isHostTurn ? State.Player1Turn : State.Player2Turn);
    }

    /// <summary>The host looks at what the last guest has made of the board.</summary>
    private void Judge()
    {
        if (FourInRowRules.GetWinningChain(GetOwner) is { } chain)
        {
            PlaySound(Sounds.Match);
            Decide(GetOwner(chain[0].x, chain[0].y) == m_tokenA.Object.Name ? Winner.Player1 : Winner.Player2, false, chain);
        }
        else if (FourInRowRules.IsBoardFull(GetOwner))
            Decide(Winner.Draw, false, null);
        else
            BeginTurn(m_lastTurn == State.Player2Turn);
    }

    private void Decide(Winner winner, bool isTimeout, Grid[]? chain)
    {
        SendData(new FourInRowOutroMessage { winner = winner, timeout = isTimeout, sequence = chain });
        ShowEnd(winner, isTimeout, chain);
    }

    private void ShowEnd(Winner winner, bool isTimeout, Grid[]? chain)
    {
        m_winner = winner;
        if (isTimeout)
            PayByTime();
        for (var i = 0; i < chain?.Length; i++)
            if (FourInRowRules.IsOnBoard(chain[i].x, chain[i].y))
                m_board[chain[i].x, chain[i].y]?.Highlight(i);
        if (chain != null)
            foreach (var guest in m_board)
                guest?.WakeUp();
        for (var player = 0; player < teams.Length && winner != Winner.Draw; player++)
            RecordScore(player, player == (int)winner ? 1 : 0);
        SetState(State.Outro);
    }

    // ---- Guests

    /// <summary>A tap on a column lets one's own guest fall.</summary>
    private void CheckInput()
    {
        var column = FindColumn(Stage.Input.Pointer);
        m_nextGuest.Object.Active = column >= 0;
        m_nextGuest.Object.Position = GetPosition(column, -1);
        if (!Stage.Input.PointerWentDown || !Drop(GetMyToken(), column))
            return;
        SendData(new FourInRowActionMessage { hostTurn = isHost, column = column });
        SetState(isHost ? State.AnimatingFall : State.InputSent);
    }

    /// <summary>-1 beside all columns. Only what the camera shows counts: the figures of the zone are hidden, but still stand there.</summary>
    private int FindColumn(Vector2 pointer) =>
        Stage.Physics.Raycast(m_camera.RayThrough(pointer), out var hit, layers: Layers.Mask(Layers.Default)) && hit.Collider.Object.Name is var name && name.StartsWith(COLUMN_INPUT_PREFIX, StringComparison.Ordinal)
        && int.TryParse(name.AsSpan(COLUMN_INPUT_PREFIX.Length), CultureInfo.InvariantCulture, out var column) ? column : -1;

    private void TakeAction(FourInRowActionMessage action)
    {
        if (!isHost)
            Drop(GetOpponentToken(), action.column);
        else if (m_state == State.Player2Turn && !action.hostTurn && Drop(GetOpponentToken(), action.column))
            SetState(State.AnimatingFall);
    }

    /// <summary>False if there is no bed left, or no such column.</summary>
    private bool Drop(FourInRowToken template, int column)
    {
        if (!FourInRowRules.IsOnBoard(column, 0) || FourInRowRules.GetColumnHeight(GetOwner, column) is var height && height == FourInRowRules.HEIGHT)
            return false;
        SpawnToken(template, column, FourInRowRules.HEIGHT - 1 - height);
        return true;
    }

    private void SpawnToken(FourInRowToken template, int column, int row)
    {
        m_activeToken = m_board[column, row] = Copy(template, template.Object.Parent!);
        m_activeToken.Fall(GetPosition(column, -1), GetPosition(column, row));
        PlaySound(Sounds.Drop);
    }

    private static FourInRowToken Copy(FourInRowToken template, SceneObject parent)
    {
        var copy = template.Object.Copy(parent);
        copy.Name = template.Object.Name;
        copy.Active = true;
        return copy.Require<FourInRowToken>();
    }

    private static FourInRowToken Place(FourInRowToken template, SceneObject place)
    {
        var guest = Copy(template, place);
        guest.Object.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
        guest.SetEager(false);
        return guest;
    }

    private FourInRowToken GetMyToken() => isHost ? m_tokenA : m_tokenB;

    private FourInRowToken GetOpponentToken() => isHost ? m_tokenB : m_tokenA;

    private string? GetOwner(int column, int row) => m_board[column, row]?.Object.Name;

    private Vector3 GetPosition(int column, int row) => m_locTopLeft.Position
        + (m_locTopRight.Position - m_locTopLeft.Position) * column / (FourInRowRules.WIDTH - 1)
        + (m_locBotLeft.Position - m_locTopLeft.Position) * row / (FourInRowRules.HEIGHT - 1);

    private void PlaySound(Sounds sound) => ActivityBase.PlaySound(m_config.SoundTags[sound]);
}
