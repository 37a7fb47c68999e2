using System.Globalization;
using System.Numerics;
using System.Xml.Linq;
using Nuvra.Activities.Multiplayer.Messages;

namespace Nuvra.Activities.LeafLeap;

/// <summary>Two players climb the same bean stem side by side, leaf by leaf. Whoever is higher when the time is over wins.</summary>
public class LeafLeapActivity : MultiplayerActivityBase
{
    public enum Side : byte
    {
        Left = 0,
        Right = 1,
    }

    public enum State
    {
        Loading = 0,
        SyncSeed = 1,
        Intro = 2,
        Countdown = 3,
        Play = 4,

        /// <summary>The own time is over, the other one's may not be.</summary>
        WaitingPlay = 5,
        OutroPause = 6,
        OutroSlideDown = 7,
        OutroPauseAgain = 8,
        OutroSlideUp = 9,
        Done = 10,
        OutroFinalPause = 11,
    }

    public sealed class PlayerState(RemotePaperdollAvatar avatar, LeafLeapPlayer player, LeafLeapPath path, Camera camera)
    {
        public readonly Camera camera = camera;

        public RemotePaperdollAvatar avatar { get; } = avatar;
        public LeafLeapPlayer player { get; } = player;
        public LeafLeapPath path { get; } = path;
        public bool timeup { get; set; }

        /// <summary>It has the seed.</summary>
        public bool synced { get; set; }

        /// <summary>The camera is so much higher than the avatar.</summary>
        public float cameraYOffset { get; init; }
        public float backgroundOriginalY { get; } = camera.Object.Children[0].LocalPosition.Y;
    }

    private const int SCENERY_HEIGHT = 500;

    /// <summary>The background goes by more slowly than what is near.</summary>
    private const float BACKGROUND_SHARE = 0.2f;
    private const float START_TEXT_DURATION = 1;

    /// <summary>The cameras' speeds are for one frame of so many in a second.</summary>
    private const float SLIDE_FRAMES = 60;
    private const float ARRIVED = 0.001f;

    [Bind("LOC_Player1")] private SceneObject m_locator1 = null!;
    [Bind("LOC_Player2")] private SceneObject m_locator2 = null!;
    [Bind("LOC_Player3")] private SceneObject m_locator3 = null!;
    [Bind("LOC_Player4")] private SceneObject m_locator4 = null!;
    [Bind("Cameras")] private SceneObject m_camerasContainer = null!;
    [Bind("Decorations")] private LeafLeapDecorations m_decorationsManager = null!;
    [Bind("OwnMark")] private SceneObject m_ownMark = null!;
    private PlayerState[] m_players = [];
    private LeafLeapScreen m_screen = null!;
    private SceneObject m_softKeys = null!;
    private int m_myIndex;
    private bool m_hasSeed;
    private bool m_hasQueuedInput;
    private Side m_queuedInput;
    private State m_state;
    private float m_timer;
    private int m_shownSeconds;

    /// <summary>When the introduction began here, in real seconds.</summary>
    private double m_introAt;

    /// <summary>The race that runs.</summary>
    public static LeafLeapActivity? instance { get; private set; }

    public LeafLeapConfig config { get; private set; } = null!;

    public State state => m_state;

    protected override bool isDecided => m_state >= State.OutroPause;

    private PlayerState me => m_players[m_myIndex];

    protected override void OnCreated() => instance = this;

    // ---- What the session asks for

    protected override void Init(XDocument document)
    {
        config = ParseConfig(document);
        SceneObject[] locators = [m_locator1, m_locator2, m_locator3, m_locator4];
        m_players = new PlayerState[teams.Length];
        for (var i = 0; i < m_players.Length; i++)
        {
            var path = Object.Find($"Path{i + 1}")!;
            path.Position = locators[i].Position;
            var avatar = RemotePaperdollAvatar.Create(teams[i][0] ?? "");
            avatar.AttachPaperdoll(path, path.Layer);
            avatar.Object.LocalPosition = new Vector3(0, 0, config.DEPTH_OFFSET);
            var camera = m_camerasContainer.Find($"Camera{i + 1}")!.Require<Camera>();
            camera.Background = MultiplayerActivityManager.TEAM_COLORS[i];
            m_players[i] = new PlayerState(avatar, avatar.Object.Add<LeafLeapPlayer>(), path.Require<LeafLeapPath>(), camera) { cameraYOffset = config.CAMERA_Y_OFFSET };
            if (teams[i][0] == Player.instance?.avatar?.guid)
                m_myIndex = i;
        }
        m_ownMark.SetParent(me.avatar.Object, Keep.Nothing);
        m_decorationsManager.Init(SCENERY_HEIGHT, m_players[0].path.Object.LocalPosition.X, m_players[1].path.Object.LocalPosition.X);
        ActivityBase.PlayMusic(config.m_audio[LeafLeapConfig.Audio.Music]);
    }

    public static LeafLeapConfig ParseConfig(XDocument document) => new(document.Root!);

    protected override int GetPoints(int player) => m_players[player].player.level;

    protected override void Cleanup()
    {
        if (instance == this)
            instance = null;
    }

    protected override void OnHostStart() => InitScreenOnStart();

    protected override void OnClientStart() => InitScreenOnStart();

    private void InitScreenOnStart()
    {
        menu!.SetScreen("LeafLeapScreen");
        m_screen = (LeafLeapScreen)menu.GetScreen("LeafLeapScreen")!;
        m_screen.SetOSFLabel("");
        m_softKeys = m_screen.Object.Find("SoftKeys")!;
        SetState(State.SyncSeed);
    }

    protected override void OnClientUpdate() => SharedUpdate();

    protected override void OnHostUpdate()
    {
        SharedUpdate();
        if (m_state == State.SyncSeed && Array.TrueForAll(m_players, static player => player.synced))
        {
            SendData(new LeafLeapStartMessage());
            SetState(State.Intro);
        }
        else if (m_state == State.WaitingPlay && (m_timer >= config.DONE_TIMEOUT || Array.TrueForAll(m_players, static player => player.timeup)))
        {
            SendData(new LeafLeapCompleteMessage { level = [.. m_players.Select(static player => player.player.level)], x = [.. m_players.Select(static player => player.player.landingX)] });
            SetState(State.OutroPause);
        }
    }

    private void SharedUpdate()
    {
        m_timer += App.Clock.RealDelta;
        if (m_state is >= State.SyncSeed and <= State.OutroPause)
            UpdateCamerasOnPlayers();
        switch (m_state)
        {
            case State.Loading when !loaded && Array.TrueForAll(m_players, static player => IsReady(player.avatar)):
                Array.ForEach(m_players, static player => Equip(player));
                DispatchLoadingComplete();
                break;
            case State.Intro when m_timer >= config.INTRO_DURATION:
                m_softKeys.Active = false;
                SetState(State.Countdown);
                break;
            case State.Countdown when m_timer >= config.COUNTDOWN_DURATION:
                m_screen.SetOSFLabel(HebrewInput.HebrewFix(config.START_OSF));
                SetState(State.Play);
                break;
            case State.Countdown:
                if (IsNewSecond(config.COUNTDOWN_DURATION - (int)m_timer))
                    m_screen.SetOSFLabel(m_shownSeconds.ToString(CultureInfo.InvariantCulture));
                break;
            case State.Play:
                UpdatePlay();
                break;
            case State.OutroPause when m_timer >= config.OUTRO_DURATION:
                (m_state, m_timer) = (State.OutroSlideDown, 0);
                break;
            case State.OutroSlideDown:
                if (SlideCameras(isDown: true))
                    SetState(State.OutroPauseAgain);
                break;
            case State.OutroPauseAgain when m_timer >= config.OUTRO_DURATION:
                SetState(State.OutroSlideUp);
                break;
            case State.OutroSlideUp:
                if (SlideCameras(isDown: false))
                    SetState(State.OutroFinalPause);
                break;
            case State.OutroFinalPause when m_timer >= config.FINAL_OUTRO_DURATION:
                EndGameMessage();
                break;
        }
    }

    private void UpdatePlay()
    {
        if (IsNewSecond(config.GAME_DURATION - m_timer))
            m_screen.TimerText(m_shownSeconds.ToString(CultureInfo.InvariantCulture));
        if (m_timer >= START_TEXT_DURATION)
            m_screen.SetOSFLabel("");
        var middle = Stage.Size.X / 2;
        var isPress = Stage.Input.PointerWentDown;
        if (me.player.IsDazed)
            m_hasQueuedInput = false;
        else if (Stage.Input.WentDown(Key.Left) || (isPress && Stage.Input.Pointer.X < middle))
            (m_hasQueuedInput, m_queuedInput) = (true, Side.Left);
        else if (Stage.Input.WentDown(Key.Right) || (isPress && Stage.Input.Pointer.X > middle))
            (m_hasQueuedInput, m_queuedInput) = (true, Side.Right);
        if (m_hasQueuedInput && me.player.IsIdle)
        {
            m_hasQueuedInput = false;
            m_screen.AnswerPress(m_queuedInput);
            Jump(m_queuedInput);
        }
        if (m_timer < config.GAME_DURATION)
            return;
        me.timeup = true;
        if (!isHost)
            SendData(new LeafLeapTimeupMessage { level = me.player.level, x = me.player.landingX });
        SetState(State.WaitingPlay);
    }

    private bool IsNewSecond(float left)
    {
        if (m_shownSeconds == (int)left)
            return false;
        m_shownSeconds = (int)left;
        return true;
    }

    protected override void OnActivityData(ActivityMessage message)
    {
        // A move that comes after the result changes nothing.
        var isClimbing = m_state >= State.Intro && !isDecided;
        var sender = m_players[Math.Max(0, Array.FindIndex(teams, team => team[0] == message.sender))];
        switch (message.mpt)
        {
            case LeafLeapSeedMessage.KIND when !isHost && !m_hasSeed:
                SetSeed(message.raw.AsModel<LeafLeapSeedMessage>()!.seed);
                SendData(new LeafLeapHasSeedMessage());
                break;
            case LeafLeapHasSeedMessage.KIND when isHost:
                sender.synced = true;
                break;
            case LeafLeapStartMessage.KIND when !isHost && m_state == State.SyncSeed && m_hasSeed:
                SetState(State.Intro);
                break;
            case LeafLeapActionMessage.KIND when isClimbing && sender != me:
                Replay(sender, message.raw.AsModel<LeafLeapActionMessage>()!);
                break;
            case LeafLeapTimeupMessage.KIND when isClimbing && sender != me:
                var timeup = message.raw.AsModel<LeafLeapTimeupMessage>()!;
                sender.timeup = true;
                Set(sender, timeup.level, timeup.x);
                break;
            case LeafLeapCompleteMessage.KIND when isClimbing && !isHost:
                var end = message.raw.AsModel<LeafLeapCompleteMessage>()!;
                for (var i = 0; i < Math.Min(m_players.Length, Math.Min(end.level?.Length ?? 0, end.x?.Length ?? 0)); i++)
                    Set(m_players[i], end.level![i], end.x![i]);
                m_softKeys.Active = false;
                m_screen.SetOSFLabel("");
                SetState(State.OutroPause);
                break;
        }
    }

    private void EndGameMessage()
    {
        SendEndMessage(new EndMessage { reason = EndMessage.EndReason.ActivityComplete });
        SetState(State.Done);
    }

    // ---- States

    private void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
        m_screen.ShowPads(state is State.Countdown or State.Play);
        switch (state)
        {
            case State.SyncSeed:
                if (isHost)
                {
                    var seed = Stage.Random.Range(0, int.MaxValue);
                    SendData(new LeafLeapSeedMessage { seed = seed });
                    SetSeed(seed);
                }
                m_screen.TimerText("");
                break;
            case State.Intro:
                m_introAt = App.Clock.RealTime;
                m_softKeys.Active = true;
                break;
            case State.Play:
                Array.ForEach(m_players, static player => player.path.GenerateTo(1));
                break;
            case State.OutroPause:
                for (var i = 0; i < 2; i++)
                {
                    App.Log.Info($"player {i}");
                    RecordScore(i, m_players[i].player.level);
                }
                break;
            case State.OutroFinalPause:
                m_screen.SetHeightCounters(m_players[0].player.level, m_players[1].player.level);
                break;
        }
    }

    private void SetSeed(int seed)
    {
        foreach (var player in m_players)
            player.path.SetSeed(seed);
        m_hasSeed = true;
        me.synced = true;
    }

    // ---- Moves

    private void Jump(Side side)
    {
        var (from, fromX) = (me.player.level, me.player.x);
        var to = from + 1;
        if (me.path.SideAt(to) == side)
        {
            ActivityBase.PlaySound(config.m_audio[LeafLeapConfig.Audio.Jump]);
            me.player.Jump(to, side);
            me.path.GenerateTo(to + 1);
        }
        else
        {
            ActivityBase.PlaySound(config.m_audio[LeafLeapConfig.Audio.Fall]);
            to = me.path.GetNearestPlatformHeight(to, side);
            me.player.Fall(to, side);
        }
        SendData(new LeafLeapActionMessage { fh = from, fx = fromX, th = to, ts = side });
    }

    /// <summary>The other one's move, as it was there.</summary>
    private void Replay(PlayerState player, LeafLeapActionMessage move)
    {
        if (!IsPossible(move.fh, move.fx) || move.th < 0 || move.th > move.fh + 1 || !Enum.IsDefined(move.ts))
            return;
        player.path.GenerateTo(Math.Max(move.fh, move.th) + 1);
        if (move.fh < move.th)
            player.player.Jump(move.fh, move.fx, move.th, move.ts);
        else
            player.player.Fall(move.fh, move.fx, move.th, move.ts);
    }

    private void Set(PlayerState player, int level, float x)
    {
        if (IsPossible(level, x))
            player.player.Set(level, x);
    }

    /// <summary>Nobody gets so high without the time for it, whatever a message says. One that was too soon holds up none that follow.</summary>
    private bool IsPossible(int level, float x) => level >= 0 && level <= GetMostLeaves() && float.IsFinite(x);

    /// <summary>How high one can be by now who jumps without a pause, and may have begun before this side did.</summary>
    private int GetMostLeaves()
    {
        var seconds = App.Clock.RealTime - m_introAt - config.INTRO_DURATION - config.COUNTDOWN_DURATION + MOST_DELAY;
        return 1 + (int)(Math.Clamp(seconds, 0, config.GAME_DURATION) / (config.JUMP_START_TIME + config.JUMP_IDLE_TIME + config.JUMP_LAND_TIME));
    }

    // ---- Avatars and cameras

    /// <summary>It stands in its place, and wears what it has.</summary>
    private static bool IsReady(RemotePaperdollAvatar avatar) => avatar is { ready: true, visual: { ready: true } look } && look.Object.Parent == avatar.Object;

    private static void Equip(PlayerState player)
    {
        player.avatar.avatarAnimation.SetMode(AvatarAnimation.AnimationMode.ManualOverride);
        if (player.avatar.visual.IsCarEquipped)
            player.avatar.visual.RemoveItem(WearableTypeDataModel.Slot.Car);
        player.player.Init(player.avatar.visual);
    }

    private void UpdateCamerasOnPlayers()
    {
        foreach (var player in m_players)
            CameraFollowPlayer(player);
    }

    private static void CameraFollowPlayer(PlayerState player)
    {
        var camera = player.camera.Object;
        camera.Position = camera.Position with { Y = player.avatar.Object.Position.Y + player.cameraYOffset };
        MoveBackground(player);
    }

    private static void MoveBackground(PlayerState player)
    {
        var background = player.camera.Object.Children[0];
        background.LocalPosition = background.LocalPosition with { Y = player.backgroundOriginalY - BACKGROUND_SHARE * player.camera.Object.LocalPosition.Y };
    }

    /// <summary>Moves each camera a step towards the ground, or back up to its player; true when none is on its way.</summary>
    private bool SlideCameras(bool isDown)
    {
        var haveArrived = true;
        foreach (var player in m_players)
        {
            var camera = player.camera.Object;
            var left = isDown ? camera.LocalPosition.Y - config.CAMERA_Y_OFFSET : player.avatar.Object.Position.Y + player.cameraYOffset - camera.Position.Y;
            if (left <= ARRIVED)
                continue;
            haveArrived = false;
            // By the clock: the first to arrive ends it for both, and either may have the slower machine.
            var step = Math.Min(left, (isDown ? config.CAMERA_SLIDE_DOWN_SPEED : config.CAMERA_SLIDE_UP_SPEED) * SLIDE_FRAMES * App.Clock.RealDelta);
            camera.LocalPosition += new Vector3(0, isDown ? -step : step, 0);
            MoveBackground(player);
        }
        if (haveArrived)
            App.Log.Info("All cameras reached target.");
        return haveArrived;
    }
}
