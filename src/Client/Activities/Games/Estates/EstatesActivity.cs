using System.Xml.Linq;
using Nuvra.Activities.Multiplayer.Messages;

namespace Nuvra.Activities.Estates;

/// <summary>
/// Two players walk round a toy world, buy places, build on them and pay each other rent, until one has no coins left. The host
/// rolls the dice and says whose turn it is; whoever is on turn says what comes of a landing. Both see all of it.
/// </summary>
public partial class EstatesActivity : MultiplayerActivityBase
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        Intro = 2,
        Idle = 3,
        Rolling = 4,
        Moving = 5,
        Popup = 6,
        SwitchPlayers = 7,
        Outro = 8,
        EndActivity = 9,
    }

    public enum Player
    {
        Host = 0,
        Guest = 1,
    }

    private const float PLAIN_VOLUME = -1;

    [Bind("Dice")] private EstatesDice m_dice = null!;
    [Bind("Board")] private EstatesBoard m_board = null!;
    [Bind("HostContainer")] private EstatesPlayer m_host = null!;
    [Bind("GuestContainer")] private EstatesPlayer m_guest = null!;
    [Bind("Popup")] private EstatesPopup m_popup = null!;
    [Bind("Monster")] private EstatesMonster m_monster = null!;
    [Bind("EndGamePopup")] private SceneObject m_endGamePopup = null!;
    [Bind("Confetti")] private SceneObject m_confetti = null!;

    /// <summary>What the other client told while the piece still walked here.</summary>
    private readonly Queue<Action> m_waiting = new();
    private EstatesDeck m_deck = null!;
    private EstatesScreen m_screen = null!;
    private State m_state;
    private float m_timer;
    private Player m_currentTurn;

    /// <summary>None until it is decided.</summary>
    private EstatesPlayer? m_winner;

    /// <summary>Both clients pay the start bonus by themselves, so it is not sent.</summary>
    private bool m_startPassed;

    public State state => m_state;

    public EstatesPlayer currentPlayer => m_currentTurn == Player.Guest ? m_guest : m_host;

    public EstatesPlayer otherPlayer => m_currentTurn == Player.Guest ? m_host : m_guest;

    private bool IsMyTurn => isHost == (m_currentTurn == Player.Host);

    protected override bool isDecided => m_winner != null;

    private bool IsOver => m_state >= State.Outro;

    // ---- What the session asks for

    protected override float usualLength => 300;

    protected override void Init(XDocument config)
    {
        EstatesConfig.Setup(config);
        m_dice.OnDiceRollFinished += OnDiceRollFinished;
        m_board.Init();
        m_deck = new EstatesDeck();
        m_host.Init(teams[0][0] ?? "");
        m_guest.Init(teams[1][0] ?? "");
        (isHost ? m_host : m_guest).ShowAsMine();
        foreach (var player in new[] { m_host, m_guest })
        {
            player.ResetPlayer(m_board.GetStartingCell());
            player.OnPassStartCell += OnPassStartCell;
            player.OnNoMoneyLeft += OnNoMoneyLeft;
        }
        m_popup.Init();
        m_popup.OnPopupClosed += OnPopupClosed;
        m_popup.OnYesButton += OnYesButton;
        menu!.SetScreen("MPEstatesScreen");
        m_screen = (EstatesScreen)menu.GetScreen("MPEstatesScreen")!;
        m_endGamePopup.Active = false;
        SetState(State.Loading);
    }

    /// <summary>By now the other client is there to hear who begins.</summary>
    protected override void OnHostStart() => SetState(State.Intro);

    protected override void OnClientStart() { }

    protected override void OnClientUpdate() => SharedUpdate();

    protected override void OnHostUpdate()
    {
        SharedUpdate();
        switch (m_state)
        {
            case State.Intro when m_timer >= EstatesConfig.IntroDuration:
                BeginTurn(Stage.Random.Range(0f, 1f) >= 0.5f ? Player.Host : Player.Guest);
                Enter(State.Idle);
                break;
            case State.SwitchPlayers:
                Enter(State.Idle);
                break;
            case State.Idle or State.Popup when m_timer >= EstatesConfig.TurnTimeout:
                SendData(new EstatesEndGameMessage { winner = m_currentTurn == Player.Host ? Player.Guest : Player.Host });
                OnTimeout(currentPlayer);
                break;
        }
    }

    private void SharedUpdate()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.Loading:
                DispatchLoadingComplete();
                break;
            case State.Idle when IsMyTurn && Stage.Interface.WorldWentDown:
                Enter(State.Rolling);
                break;
            case State.Moving when !currentPlayer.Moving:
                SetState(State.Popup);
                // After a long frame the next walk may be among it.
                while (m_state != State.Moving && m_waiting.TryDequeue(out var take))
                    take();
                break;
            case State.Outro when m_timer >= EstatesConfig.OutroDuration:
                ExitGame();
                break;
        }
        m_monster.SetHurry(m_state is State.Idle or State.Popup && m_timer >= EstatesConfig.TurnTimeout * 0.6f);
    }

    /// <summary>What has decided the game may still wait for a piece to arrive.</summary>
    protected override void OnEndMessage(EndMessage message)
    {
        while (m_waiting.TryDequeue(out var take))
            take();
        base.OnEndMessage(message);
    }

    /// <summary>The player has had enough.</summary>
    public void LeaveGame()
    {
        SetState(State.EndActivity);
        Leave();
    }

    private void ExitGame()
    {
        SetState(State.EndActivity);
        SendEndMessage(new EndMessage { reason = EndMessage.EndReason.ActivityComplete });
    }

    // ---- States

    /// <summary>Nothing leads out of the end, and a piece walks once for each roll.</summary>
    private void SetState(State state)
    {
        if (state == m_state || (IsOver && state < m_state) || (state == State.Moving && m_state != State.Rolling))
            return;
        m_state = state;
        m_timer = 0;
        switch (state)
        {
            case State.Loading:
                MusicManager.instance?.Play(EstatesConfig.Sounds[EstatesConfig.Sound.Music], PLAIN_VOLUME);
                break;
            case State.Intro:
                EstatesConfig.Play(EstatesConfig.Sound.Intro);
                break;
            case State.Idle:
                SetCenterLabels();
                m_dice.SetInviting(IsMyTurn);
                break;
            case State.Rolling:
                EstatesConfig.Play(EstatesConfig.Sound.Roll_Dice);
                m_screen.HideCenterLabels();
                m_dice.SetInviting(false);
                if (isHost)
                    RollDice();
                break;
            case State.Moving:
                // Where the other client's dice have stopped first, these must not end the next roll.
                m_dice.Rest();
                if (m_dice.IsDouble())
                    m_screen.ShowDouble();
                currentPlayer.Walk(m_board.GetCells(currentPlayer.position, m_dice.GetResults()));
                break;
            case State.Popup when IsMyTurn:
                Land();
                break;
            case State.SwitchPlayers when isHost:
                SwitchPlayers();
                break;
        }
    }

    /// <summary>Takes the other client along.</summary>
    private void Enter(State state)
    {
        SetState(state);
        SendData(new EstatesStateMessage { state = state });
    }

    private void SetCenterLabels()
    {
        if (m_dice.showDouble && IsMyTurn)
            m_screen.ShowDoubleRollDice();
        else if (m_dice.showDouble)
            m_screen.ShowDoublePleaseWait();
        else if (IsMyTurn)
            m_screen.ShowRollDice();
        else
            m_screen.ShowPleaseWait();
    }

    private void RollDice()
    {
        int[] results = [EstatesDice.RollOne(Stage.Random), EstatesDice.RollOne(Stage.Random)];
        m_dice.Roll(results);
        if (m_dice.IsDouble())
        {
            currentPlayer.extraTurns++;
            SendExtraTurns();
        }
        SendData(new EstatesDiceMessage { results = results });
    }

    private void OnDiceRollFinished() => Enter(State.Moving);

    /// <summary>Extra turns of the one are set off against those of the other.</summary>
    private void SwitchPlayers()
    {
        if (currentPlayer.extraTurns > otherPlayer.extraTurns)
            currentPlayer.extraTurns--;
        else
        {
            currentPlayer.extraTurns = 0;
            BeginTurn(m_currentTurn == Player.Host ? Player.Guest : Player.Host);
        }
        SendExtraTurns();
    }

    private void BeginTurn(Player player)
    {
        SetActivePlayer(player);
        SendData(new EstatesTurnMessage { hostTurn = player == Player.Host });
    }

    private void SetActivePlayer(Player player)
    {
        m_currentTurn = player;
        m_host.SetActiveState(player == Player.Host);
        m_guest.SetActiveState(player == Player.Guest);
    }

    private void SendExtraTurns() => SendData(new EstatesExtraTurnsMessage
    {
        currentPlayerExtraTurns = currentPlayer.extraTurns, otherPlayerExtraTurns = otherPlayer.extraTurns, showDouble = m_dice.showDouble,
    });

    private void OnTimeout(EstatesPlayer loser)
    {
        if (!IsOver)
            PayByTime();
        OnNoMoneyLeft(loser);
    }

    private void OnNoMoneyLeft(EstatesPlayer loser)
    {
        if (IsOver)
            return;
        SetState(State.Outro);
        m_winner = loser == m_host ? m_guest : m_host;
        var hasWon = isHost == (m_winner == m_host);
        m_host.Player.Object.Active = m_guest.Player.Object.Active = m_dice.Object.Active = false;
        loser.SetActiveState(false);
        m_winner.SetActiveState(true);
        m_popup.HidePopupRemote();
        m_screen.HideCenterLabels();
        m_confetti.Active = hasWon;
        m_endGamePopup.Active = true;
        m_endGamePopup.GetAll<Label>()[0].Text = HebrewInput.HebrewFix(hasWon ? EstatesConfig.WinMessage : EstatesConfig.LoseMessage);
        m_monster.End(hasWon);
        RecordScore(0, m_winner == m_host ? 1 : 0);
        RecordScore(1, m_winner == m_guest ? 1 : 0);
    }

    // ---- What the other client tells

    /// <summary>Sums that come while the piece still walks here have the start bonus in them, so they wait until it has got it.</summary>
    protected override void OnActivityData(ActivityMessage message)
    {
        if ((ReadTurn(message) ?? ReadLanding(message)) is not { } take)
            return;
        if (m_state == State.Moving)
            m_waiting.Enqueue(take);
        else
            take();
    }

    /// <summary>What to do about a message that leads through the game; nothing for others, and where something does not exist.</summary>
    private Action? ReadTurn(ActivityMessage message)
    {
        switch (message.mpt)
        {
            case EstatesTurnMessage.KIND when !isHost:
                var turn = message.raw.AsModel<EstatesTurnMessage>()!;
                return () => SetActivePlayer(turn.hostTurn ? Player.Host : Player.Guest);
            case EstatesDiceMessage.KIND when !isHost && message.raw.AsModel<EstatesDiceMessage>()!.results is var results && EstatesDice.IsRoll(results):
                return () => m_dice.Roll(results);
            case EstatesStateMessage.KIND:
                var next = message.raw.AsModel<EstatesStateMessage>()!.state;
                return () => Follow(next);
            case EstatesExtraTurnsMessage.KIND when !isHost || !IsMyTurn:
                var extra = message.raw.AsModel<EstatesExtraTurnsMessage>()!;
                return () => (currentPlayer.extraTurns, otherPlayer.extraTurns, m_dice.showDouble) = (extra.currentPlayerExtraTurns, extra.otherPlayerExtraTurns, extra.showDouble);
            case EstatesEndGameMessage.KIND when !isHost:
                var end = message.raw.AsModel<EstatesEndGameMessage>()!;
                return () => OnTimeout(end.winner == Player.Host ? m_guest : m_host);
            default:
                return null;
        }
    }

    /// <summary>The same for what comes of a landing, which only the player on turn can tell.</summary>
    private Action? ReadLanding(ActivityMessage message)
    {
        var take = ReadEffect(message);
        return take == null ? null : () =>
        {
            if (!IsMyTurn)
                take();
        };
    }

    private Action? ReadEffect(ActivityMessage message)
    {
        switch (message.mpt)
        {
            case EstatesShowPopupMessage.KIND:
                var popup = message.raw.AsModel<EstatesShowPopupMessage>()!;
                return m_board.GetCell(popup.cellName) is { } place && Enum.IsDefined(popup.popupType) ? () => FollowPopup(popup.popupType, place) : null;
            case EstatesHidePopupMessage.KIND:
                return ClosePopup;
            case EstatesResetPlayerMessage.KIND:
                return () => currentPlayer.ResetPlayer(m_board.GetStartingCell());
            case EstatesMoneyMessage.KIND:
                var money = message.raw.AsModel<EstatesMoneyMessage>()!;
                return () =>
                {
                    m_host.SetMoney(money.hostMoney);
                    m_guest.SetMoney(money.guestMoney);
                };
            case EstatesBuyZoneMessage.KIND or EstatesUpgradeZoneMessage.KIND or EstatesRemoveOwnerMessage.KIND:
                return m_board.GetCell(message.raw.AsModel<EstatesBuyZoneMessage>()!.cellName) is { cellType: EstatesCell.CellType.Zone } zone ? () => Change(zone, message.mpt) : null;
            case EstatesDiscardCardMessage.KIND:
                var card = message.raw.AsModel<EstatesDiscardCardMessage>()!.card;
                return () => m_deck.DiscardCard(card);
            default:
                return null;
        }
    }

    /// <summary>Only the host ends a turn, and only who is on turn sets out: the other one's dice may have stopped a roll later.</summary>
    private void Follow(State next)
    {
        if (next == State.Idle ? !isHost : !IsMyTurn && (next == State.Moving || (next == State.Rolling && m_state == State.Idle)))
            SetState(next);
    }

    private void FollowPopup(EstatesPopup.PopupType type, EstatesCell cell)
    {
        currentPlayer.SetPosition(m_board.GetIndex(cell), cell);
        ShowPopup(type, cell);
    }

    private void ClosePopup()
    {
        m_popup.HidePopupRemote();
        m_monster.GoHome();
        if (m_state == State.Popup)
            SetState(State.SwitchPlayers);
    }
}
