using System.Globalization;
using System.Numerics;
using System.Xml.Linq;
using Nuvra.Activities.Multiplayer.Messages;
using Sound = Nuvra.Activities.QuickDraw.QuickDrawActivity.QuickDrawConfig.Sound;

namespace Nuvra.Activities.QuickDraw;

/// <summary>Two players stand in a western with slingshots and cream puffs. Whoever shoots first after the signal wins the round.</summary>
public partial class QuickDrawActivity : MultiplayerActivityBase
{
    public enum State
    {
        Loading = 0,
        IntroDelay = 1,
        IntroReady = 2,
        IntroSet = 3,
        IntroDraw = 4,
        WaitingForPlayersReady = 5,
        RoundCount = 6,
        RoundReady = 7,
        RoundSet = 8,
        Missed = 9,
        Fear = 10,

        /// <summary>Waits for the signal, and then for shots.</summary>
        RoundDraw = 11,
        RoundOver = 12,
        Outro = 13,
        Done = 14,
    }

    /// <summary>What the screen shows.</summary>
    public enum Instruction
    {
        Clear = 0,
        Ready = 1,
        Set = 2,
        Draw = 3,
        AreYouReady = 4,
        RoundCount = 5,
    }

    public sealed class PlayerState(RemotePaperdollAvatar avatar, Particles winnerParticles)
    {
        public RemotePaperdollAvatar avatar { get; } = avatar;
        public Particles winnerParticles { get; } = winnerParticles;

        /// <summary>Of the shot, in seconds after the signal: negative before it, 0 without one.</summary>
        public float time { get; set; }

        /// <summary>Rounds won.</summary>
        public int score { get; set; }
        public bool didInteract { get; set; }

        /// <summary>What a puff leaves in the face, and on the head of who was too early.</summary>
        public SceneObject? cream { get; set; }
        public SceneObject? topping { get; set; }

        public void CrossFade(string clip, string next = "")
        {
            avatar.visual.avatarAnimation!.CrossFade(clip);
            if (next.Length > 0)
                avatar.visual.avatarAnimation.Queue(next);
        }
    }

    private const float AMBIENT_VOLUME = 0.6f;
    private const float WHISTLE_VOLUME = 0.4f;
    private const float HIT_EFFECT_DURATION = 1;
    private static readonly Vector3 HIT_EFFECT_PLACE = new(0, 1, 1);

    private readonly PlayerState[] m_players = new PlayerState[2];
    [Bind("LOC_Avatar1")] private SceneObject m_locatorAvatar1 = null!;
    [Bind("LOC_Avatar2")] private SceneObject m_locatorAvatar2 = null!;
    [Bind("HitEffect")] private SceneObject m_hitEffect = null!;
    [Bind("OwnRing")] private SceneObject m_ownRing = null!;
    [Bind("Slingshot")] private SceneObject m_slingshot = null!;
    [Bind("Cream")] private SceneObject m_cream = null!;
    [Bind("Topping")] private SceneObject m_topping = null!;
    [Bind("Puffs")] private Moments m_puffs = null!;
    [Bind("Director")] private Onlooker m_director = null!;
    private QuickDrawScreen m_screen = null!;
    private SceneObject? m_shownHit;
    private float m_hitTimer;

    /// <summary>The signal has been shown here in this round.</summary>
    private bool m_drawNotified;

    /// <summary>Seconds from the beginning of the wait to the signal.</summary>
    private float m_drawTime;

    /// <summary>When somebody shot last, by the clock of that round.</summary>
    private float m_interactionTime;

    /// <summary>Of the host's shot, as long as the guest's round is not so far: the line held up its beginning for longer.</summary>
    private float? m_heldShot;

    private int m_myIndex;
    private int m_roundCount;
    private State m_state;
    private float m_timer;

    public QuickDrawConfig m_config { get; private set; } = null!;

    public State state => m_state;

    protected override bool isDecided => GetWinner() >= 0;

    // ---- What the session asks for

    protected override void Init(XDocument config)
    {
        m_config = ParseConfig(config);
        m_myIndex = isHost ? 0 : 1;
        m_hitEffect.Active = m_slingshot.Active = m_cream.Active = m_topping.Active = false;
        for (var i = 0; i < m_players.Length; i++)
        {
            var locator = GetLocator(i);
            var particles = locator.GetAll<Particles>(withInactive: true)[0];
            particles.Clear();
            particles.Stop();
            var avatar = RemotePaperdollAvatar.Create(teams[i][0] ?? "");
            avatar.AttachPaperdoll(locator, locator.Layer);
            m_players[i] = new PlayerState(avatar, particles);
        }
        m_ownRing.SetParent(GetLocator(m_myIndex), Keep.Nothing);
        SoundEffectManager.Instance?.Play(m_config.sounds[Sound.WesternAmbient], default, null, true, AMBIENT_VOLUME, 1);
    }

    protected override int GetPoints(int player) => m_players[player].score;

    protected override void Cleanup() => SoundEffectManager.Instance?.StopLoops();

    protected override void OnHostStart() => StartGame();

    protected override void OnClientStart() => StartGame();

    private void StartGame()
    {
        menu!.SetScreen("QuickDrawScreen");
        m_screen = (QuickDrawScreen)menu.GetScreen("QuickDrawScreen")!;
        m_screen.ShowAsMine(m_myIndex);
        SetState(State.RoundCount);
    }

    protected override void OnClientUpdate() => SharedUpdate();

    protected override void OnHostUpdate()
    {
        SharedUpdate();
        switch (m_state)
        {
            case State.RoundCount when m_timer >= m_config.roundCountDuration:
                Send(new QuickDrawStateMessage { state = State.RoundReady });
                break;
            case State.RoundReady when m_timer >= m_config.readyDuration:
                m_drawTime = Stage.Random.Range(m_config.drawMinimumDuration, m_config.drawMaximumDuration);
                Send(new QuickDrawStateMessage { state = State.RoundDraw, drawTime = m_drawTime });
                break;
            case State.RoundDraw when AreShotsIn():
                EndRound();
                break;
            case State.RoundOver when m_timer >= m_config.roundOverDuration:
                Send(new QuickDrawStateMessage { state = GetWinner() >= 0 ? State.Outro : State.RoundCount });
                break;
            case State.Outro when m_timer >= m_config.outroDuration:
                SendEndMessage(new EndMessage { reason = EndMessage.EndReason.ActivityComplete });
                SetState(State.Done);
                break;
        }
    }

    private void SharedUpdate()
    {
        m_timer += App.Clock.RealDelta;
        m_hitTimer += App.Clock.RealDelta;
        if (m_hitTimer >= HIT_EFFECT_DURATION)
            RemoveHitEffect();
        if (m_heldShot is { } shot && m_timer >= m_drawTime + shot)
            TakeShot(shot);
        if (m_state == State.Loading)
        {
            m_roundCount = 1;
            if (loaded || !Array.TrueForAll(m_players, static player => IsReady(player.avatar)))
                return;
            for (var i = 0; i < m_players.Length; i++)
                Equip(i);
            DispatchLoadingComplete();
        }
        else if (m_state == State.RoundDraw && !m_players[m_myIndex].didInteract)
        {
            if (!m_drawNotified && m_timer >= m_drawTime)
            {
                m_drawNotified = true;
                m_screen.Instruction(Instruction.Draw);
                PlaySound(Sound.Zlof);
            }
            if (!Stage.Input.PointerWentDown)
                return;
            m_interactionTime = m_timer;
            var time = m_timer - m_drawTime;
            m_screen.Instruction(Instruction.Clear);
            OnPlayerInput(m_players[m_myIndex], time, m_myIndex == 1);
            SendData(new QuickDrawInputMessage { time = time });
        }
    }

    protected override void OnActivityData(ActivityMessage message)
    {
        switch (message.mpt)
        {
            case QuickDrawStateMessage.KIND when !isHost && m_state != State.Loading:
                TakeState(message.raw.AsModel<QuickDrawStateMessage>()!);
                break;
            // One that comes after the decision is too late.
            case QuickDrawInputMessage.KIND when m_state == State.RoundDraw && !m_players[1 - m_myIndex].didInteract:
                var time = message.raw.AsModel<QuickDrawInputMessage>()!.time;
                // Nobody has cream in the face before there was a signal.
                if (!isHost && m_timer < m_drawTime + time)
                    m_heldShot = time;
                else
                    TakeShot(time);
                break;
        }
    }

    private void TakeShot(float time)
    {
        m_heldShot = null;
        // The second shot is waited for, whoever shot first.
        m_interactionTime = m_timer;
        // The guest's round begins after the host's, so nobody there has hit before the signal is shown here.
        OnPlayerInput(m_players[1 - m_myIndex], isHost ? float.MinNumber(time, m_timer - m_drawTime) : time, isHost);
    }

    // ---- States

    private void Send(QuickDrawStateMessage message)
    {
        SendData(message);
        SetState(message.state);
    }

    private void TakeState(QuickDrawStateMessage message)
    {
        if (message.state is not (State.RoundCount or State.RoundReady or State.RoundDraw or State.RoundOver or State.Outro))
            return;
        if (message.state == State.RoundOver)
        {
            (m_players[0].didInteract, m_players[0].time) = (message.p1interact, message.p1time);
            (m_players[1].didInteract, m_players[1].time) = (message.p2interact, message.p2time);
        }
        m_drawTime = message.state == State.RoundDraw ? message.drawTime : m_drawTime;
        SetState(message.state);
    }

    private void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
        m_heldShot = null;
        switch (state)
        {
            case State.RoundCount:
                ClearResults();
                CleanFaces();
                m_players[0].time = m_players[1].time = 0;
                m_players[0].CrossFade(m_config.LEFT_IDLE_ANIMATION);
                m_players[1].CrossFade(m_config.RIGHT_IDLE_ANIMATION);
                m_screen.SetRound(HebrewInput.HebrewFix(m_config.ROUND_TEXT), m_roundCount++);
                m_screen.Instruction(Instruction.RoundCount);
                PlaySound(Sound.WhistleWestern, WHISTLE_VOLUME);
                break;
            case State.RoundReady:
                ClearResults();
                m_players[0].CrossFade(m_config.LEFT_READY_ANIMATION, m_config.LEFT_READY_POSE);
                m_players[1].CrossFade(m_config.RIGHT_READY_ANIMATION, m_config.RIGHT_READY_POSE);
                m_screen.Instruction(Instruction.Ready);
                PlaySound(Sound.SlingshotStretch);
                PlaySound(Sound.Shlof);
                break;
            case State.RoundDraw:
                m_players[0].didInteract = m_players[1].didInteract = m_drawNotified = false;
                m_screen.Instruction(Instruction.Clear);
                break;
            case State.RoundOver:
                m_screen.Instruction(Instruction.Clear);
                ShowRound();
                break;
            case State.Outro:
                ShowEnd();
                break;
        }
    }

    /// <summary>Its time decides what a shot looks like: who was too early here sees no signal, but the other one's good shot.</summary>
    private void OnPlayerInput(PlayerState player, float time, bool isRight)
    {
        player.didInteract = true;
        player.time = time;
        if (time >= 0)
        {
            // Nobody aims with cream in the eyes.
            if (!player.cream!.Active)
                player.CrossFade(isRight ? m_config.RIGHT_DRAW_ANIMATION : m_config.LEFT_DRAW_ANIMATION, isRight ? m_config.RIGHT_READY_POSE : m_config.LEFT_READY_POSE);
            if (GetFaster() == (isRight ? 1 : 0))
            {
                m_puffs.Play(isRight ? "FromRight" : "FromLeft", over: Land);
                return;
            }
            m_puffs.Play(isRight ? "LateRight" : "LateLeft");
            PlaySound(Sound.BulletMiss);
            return;
        }
        player.CrossFade(isRight ? m_config.RIGHT_MISS_ANIMATION : m_config.LEFT_MISS_ANIMATION, isRight ? m_config.RIGHT_FEAR_ANIMATION : m_config.LEFT_FEAR_ANIMATION);
        PlaySound(Sound.BulletMiss);
        // Straight up it goes, and comes down where it began.
        m_puffs.Play(isRight ? "OopsRight" : "OopsLeft", over: () => Splash(player.topping!));
        m_director.React("Sighing");
    }

    /// <summary>Both have shot, or whoever has not would be too late.</summary>
    private bool AreShotsIn() => Array.TrueForAll(m_players, static player => player.didInteract)
        || (Array.Exists(m_players, static player => player is { didInteract: true, time: > 0 }) && m_timer - m_interactionTime > m_config.interactGracePeriod);

    private void EndRound() => Send(new QuickDrawStateMessage
    {
        state = State.RoundOver,
        p1interact = m_players[0].didInteract, p2interact = m_players[1].didInteract, p1time = m_players[0].time, p2time = m_players[1].time,
    });

    /// <summary>0 or 1 for the faster one after the signal, -1 if nobody hit. Equal times go to the guest.</summary>
    public static int GetRoundWinner(float hostTime, float guestTime) =>
        hostTime > 0 && (guestTime <= 0 || hostTime < guestTime) ? 0 : guestTime > 0 ? 1 : -1;

    private int GetFaster() => GetRoundWinner(m_players[0].time, m_players[1].time);

    /// <summary>Who has won enough rounds; -1 for nobody yet.</summary>
    private int GetWinner() => Array.FindIndex(m_players, player => player.score >= m_config.targetScore);

    /// <summary>The slower one has the faster one's puff in the face, without waiting for the end of the round.</summary>
    private void Land()
    {
        var winner = GetFaster();
        if (winner < 0 || m_players[1 - winner] is not { cream.Active: false } loser)
            return;
        m_screen.Instruction(Instruction.Clear);
        loser.CrossFade(winner == 1 ? m_config.ROUND_LOSER_ANIMATION_LEFT : m_config.ROUND_LOSER_ANIMATION_RIGHT);
        SpawnHitEffectOnAvatar(GetLocator(1 - winner));
        Splash(loser.cream);
        PlaySound(Sound.BulletHit);
        m_director.React("Cheering");
    }

    private void ShowRound()
    {
        var winner = GetFaster();
        if (winner >= 0)
        {
            m_players[winner].score++;
            m_players[winner].CrossFade(winner == 0 ? m_config.LEFT_READY_POSE : m_config.RIGHT_READY_POSE);
            // News of a faster shot may have come after a slower one had landed here.
            m_players[winner].cream!.Active = false;
            if (!m_puffs.Playing)
                Land();
        }
        for (var i = 0; i < m_players.Length; i++)
        {
            m_screen.PlayerResultLabel(i, GetResult(m_players[i]));
            m_screen.PlayerScore(i, m_players[i].score);
            RecordScore(i, m_players[i].score);
        }
    }

    private string GetResult(PlayerState player) => !player.didInteract ? HebrewInput.HebrewFix(m_config.TOO_LATE_TEXT)
        : player.time < 0 ? HebrewInput.HebrewFix(m_config.TOO_EARLY_TEXT)
        : HebrewInput.HebrewFix(string.Format(CultureInfo.InvariantCulture, "{0:0.000} {1}", player.time, m_config.TIME_TEXT));

    private void ShowEnd()
    {
        m_screen.Instruction(Instruction.Clear);
        CleanFaces();
        var winner = Math.Max(0, GetWinner());
        m_players[winner].winnerParticles.Play();
        m_players[winner].CrossFade(m_config.GAME_WINNER_ANIMATION);
        m_players[1 - winner].CrossFade(m_config.GAME_LOSER_ANIMATION);
        m_director.SetMood("Cheering");
    }

    private void ClearResults()
    {
        m_screen.PlayerResultLabel(0, "");
        m_screen.PlayerResultLabel(1, "");
    }

    // ---- Avatars

    private SceneObject GetLocator(int player) => player == 0 ? m_locatorAvatar1 : m_locatorAvatar2;

    /// <summary>It stands in its place, and wears what it has.</summary>
    private static bool IsReady(RemotePaperdollAvatar avatar) => avatar is { ready: true, visual: { ready: true } look } && look.Object.Parent == avatar.Object;

    /// <summary>Whoever came by car gets out and takes a slingshot, in the hand that is farther from the camera.</summary>
    private void Equip(int index)
    {
        var player = m_players[index];
        var look = player.avatar.visual;
        player.avatar.avatarAnimation.SetMode(AvatarAnimation.AnimationMode.ManualOverride);
        if (look.IsCarEquipped)
            look.RemoveItem(WearableTypeDataModel.Slot.Car);
        Attach(m_slingshot, index == 0 ? "LOC_Wrist_L" : "LOC_Wrist_R").Active = true;
        player.cream = Attach(m_cream, "LOC_Head");
        player.topping = Attach(m_topping, "LOC_Head");

        SceneObject Attach(SceneObject original, string place)
        {
            var copy = original.Copy(look.Object.Find(place)!);
            copy.SetLayer(look.Object.Layer);
            return copy;
        }
    }

    private void CleanFaces()
    {
        m_puffs.Clear();
        foreach (var player in m_players)
            player.cream!.Active = player.topping!.Active = false;
    }

    private static void Splash(SceneObject cream)
    {
        cream.Active = true;
        cream.GetAll<Tween>().ForEach(static tween => tween.Replay());
    }

    private void SpawnHitEffectOnAvatar(SceneObject locator)
    {
        RemoveHitEffect();
        m_hitTimer = 0;
        m_shownHit = m_hitEffect.Copy(locator);
        m_shownHit.SetLocal(HIT_EFFECT_PLACE, Quaternion.Identity, Vector3.One);
        m_shownHit.Active = true;
        foreach (var particles in m_shownHit.GetAll<Particles>())
        {
            particles.Clear();
            particles.Play();
        }
    }

    private void RemoveHitEffect()
    {
        m_shownHit?.Destroy();
        m_shownHit = null;
    }

    private void PlaySound(Sound sound, float volume = 1) => SoundEffectManager.Instance?.Play(m_config.sounds[sound], volume);
}
