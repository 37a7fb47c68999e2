using System.Globalization;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Client.Activities;

/// <summary>The players face each other while the game loads.</summary>
public class MultiplayerActivityLoadingScreen : MenuScreen
{
    private const int PLACES = 4;

    private readonly string[] ANIMATIONS_LEFT = ["Multi_Splash_4L", "Multi_Splash_3L", "Multi_Splash_2L", "Multi_Splash_1L"];
    private readonly string[] ANIMATIONS_RIGHT = ["Multi_Splash_4R", "Multi_Splash_3R", "Multi_Splash_2R", "Multi_Splash_1R"];
    private readonly Dictionary<RemotePaperdollAvatar, string> m_pending = [];
    [Bind("LeftAvatars")] private SceneObject m_leftAvatars = null!;
    [Bind("RightAvatars")] private SceneObject m_rightAvatars = null!;
    [Bind] private Label m_numberOfPlayersTeam1 = null!;
    [Bind] private Label m_numberOfPlayersTeam2 = null!;
    [Bind] private Label m_versusLabel = null!;
    [Bind] private Label m_pleaseWaitLabel = null!;
    [Bind] private Label m_gameNameLabel = null!;
    private MultiplayerSessionData m_session = new();

    protected override void OnInit()
    {
        m_session = MultiplayerActivityManager.instance?.session ?? m_session;
        StringManager.SetText(m_versusLabel, "MATCHMAKING_LOADING_VERSUS");
        StringManager.SetText(m_pleaseWaitLabel, "MATCHMAKING_LOADING_PLEASE_WAIT");
    }

    protected override void OnShow(string? param, string? guid)
    {
        SetScreenLabels(m_session.teams.Length);
        CreateAvatars();
    }

    private void SetScreenLabels(int numberOfTeams)
    {
        // The teams stand the other way round.
        var half = (int)MathF.Round(m_session.maxPlayers * 0.5f);
        var (first, second) = numberOfTeams == 2 ? (m_session.teams[1].Length, m_session.teams[0].Length) : (half, half);
        m_numberOfPlayersTeam1.Text = first.ToString(CultureInfo.InvariantCulture);
        m_numberOfPlayersTeam2.Text = second.ToString(CultureInfo.InvariantCulture);
        m_gameNameLabel.Text = HebrewInput.HebrewFix(MultiplayerActivityManager.instance?.activityData?.hebrewName ?? "");
    }

    /// <summary>In turn on the left and on the right, from the middle outwards.</summary>
    private void CreateAvatars()
    {
        Utils.ShuffleArray(ANIMATIONS_LEFT);
        Utils.ShuffleArray(ANIMATIONS_RIGHT);
        var players = m_session.teams.SelectMany(static team => team).OfType<string>().Take(2 * PLACES).ToList();
        for (var i = 0; i < players.Count; i++)
        {
            var (side, animations) = i % 2 == 0 ? (m_leftAvatars, ANIMATIONS_LEFT) : (m_rightAvatars, ANIMATIONS_RIGHT);
            var container = side.Find($"AvatarContainer{PLACES - i / 2}")!;
            var doll = RemotePaperdollAvatar.Create(players[i]);
            doll.AttachPaperdoll(container, container.Layer);
            m_pending[doll] = animations[i / 2];
        }
    }

    protected override void OnFrameStep()
    {
        foreach (var (doll, animation) in m_pending.Where(static entry => entry.Key.visual.ready).ToArray())
        {
            MultiplayerDolls.Play(doll, animation);
            m_pending.Remove(doll);
        }
    }
}

/// <summary>Who has won a game for two, and what that brings. After a draw both stand side by side.</summary>
public class MultiplayerActivityOverScreen : MenuScreen
{
    private const string APPLAUSE_SOUND_ID = "mp-over-screen-applause";
    private const int NODES = 7;

    /// <summary>Up to here the ribbon leaves room for whoever jumps, with all that is worn, in units; and how high that is, in metres.</summary>
    private const float ROOM_TOP = 480;
    private const float JUMP = 0.5f;

    /// <summary>Seconds after which a sound that does not play has ended, or never came.</summary>
    private const float APPLAUSE_LOADING = 1;

    private readonly List<(RemotePaperdollAvatar Doll, SceneObject Node, string Clip)> m_pending = [];
    private readonly List<RemotePaperdollAvatar> m_dolls = [];
    [Bind("Winner")] private SceneObject m_winner = null!;
    [Bind("DrawLeft")] private SceneObject m_drawLeft = null!;
    [Bind("DrawRight")] private SceneObject m_drawRight = null!;
    [Bind] private SceneObject m_podium = null!;
    [Bind] private SceneObject m_prizes = null!;
    [Bind] private Grid m_rewardsGrid = null!;
    [Bind] private Label m_continueButtonLabel = null!;
    [Bind] private Label m_winnerTextLabel = null!;
    private MultiplayerActivityResult m_result = new();
    private float? m_musicVolume;
    private float m_timer;

    protected override void OnInit() => m_result = MultiplayerActivityManager.instance?.result ?? m_result;

    protected override void OnShow(string? param, string? guid)
    {
        m_timer = 0;
        m_musicVolume = MusicManager.instance?.GetVolume();
        MusicManager.instance?.SetVolume(0);
        SoundEffectManager.Instance?.Play(APPLAUSE_SOUND_ID);
        StringManager.SetText(m_continueButtonLabel, "MULTIPLAYER_OVER_SCREEN_CONTINUE");
        for (var i = 1; i <= NODES; i++)
            Object.Find($"AvatarContainer{i}")!.Active = false;
        var isDraw = m_result.playerScores.Count == 0;
        m_drawLeft.Active = m_drawRight.Active = isDraw;
        m_winner.Active = m_podium.Active = !isDraw;
        StringManager.SetText(m_winnerTextLabel, isDraw ? "MULTIPLAYER_OVER_SCREEN_DRAW" : "MULTIPLAYER_OVER_SCREEN_WINNER");
        if (isDraw)
            foreach (var (player, node) in m_result.teams.SelectMany(static team => team).OfType<string>().Zip([m_drawLeft, m_drawRight]))
                Add(player, node, "Multi_End_Win");
        for (var i = 0; i < Math.Min(m_result.playerScores.Count, NODES); i++)
            if (i == 0)
                Add(m_result.playerScores[i].Key, m_winner, "Multi_End_Win");
            else
                Add(m_result.playerScores[i].Key, Object.Find($"AvatarContainer{i + 1}")!, "Multi_End_Lose");
        GenerateRewardItems();
    }

    private void Add(string player, SceneObject node, string clip)
    {
        var doll = RemotePaperdollAvatar.Create(player);
        m_dolls.Add(doll);
        node.Active = true;
        m_pending.Add((doll, node, clip));
    }

    private void GenerateRewardItems()
    {
        m_rewardsGrid.Object.DestroyChildren();
        m_prizes.Active = m_result.actualRewardedRewards.Length > 0;
        foreach (var reward in m_result.actualRewardedRewards)
            Stage.Assets.Get<Template>("ui_activityscreens:level_up_reward")!.Make(Stage, m_rewardsGrid.Object).Require<LevelUpReward>().Init(reward);
        m_rewardsGrid.Arrange();
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.RealDelta;
        for (var i = m_pending.Count - 1; i >= 0; i--)
        {
            var (doll, node, clip) = m_pending[i];
            if (!doll.visual.ready)
                continue;
            MultiplayerDolls.Play(doll, clip);
            node.Active = true;
            if (node == m_winner || node == m_drawLeft || node == m_drawRight)
                node.LocalScale = new System.Numerics.Vector3(Math.Min(node.LocalScale.X, (ROOM_TOP - node.LocalPosition.Y) / (doll.visual.top + JUMP)));
            doll.AttachPaperdoll(node, node.Layer);
            m_pending.RemoveAt(i);
        }
        if (m_timer > APPLAUSE_LOADING && SoundEffectManager.Instance?.isSoundPlaying(APPLAUSE_SOUND_ID) != true)
            RestoreMusic();
    }

    private void RestoreMusic()
    {
        if (m_musicVolume is { } volume)
            MusicManager.instance?.SetVolume(volume);
        m_musicVolume = null;
    }

    protected override void OnButtonClicked(string name)
    {
        if (name is not ("ContinueButton" or "ExitButton") || isNew)
            return;
        SoundEffectManager.Instance?.Stop();
        m_menuManager!.SetScreen("HUD", true);
    }

    protected override void OnHide()
    {
        RestoreMusic();
        foreach (var doll in m_dolls)
            doll.ReleasePaperdoll();
        m_dolls.Clear();
        m_pending.Clear();
    }
}

/// <summary>Figures of the players on the screens for two.</summary>
internal static class MultiplayerDolls
{
    /// <summary>Whoever came by car gets out first.</summary>
    public static void Play(RemotePaperdollAvatar doll, string clip)
    {
        if (doll.visual.IsCarEquipped)
            doll.visual.RemoveItem(Slot.Car);
        doll.avatarAnimation.isInCar = false;
        doll.avatarAnimation.PlayEmote(clip, true);
    }
}
