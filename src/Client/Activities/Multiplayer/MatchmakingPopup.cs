using System.Numerics;

namespace Nuvra.Client.Activities;

/// <summary>Shows who plays while the player waits for others. It leaves the player's own figure in sight, which others tap on.</summary>
public class MatchmakingPopup : PopupBase
{
    private const string TEAM = "Prefabs/UI/MultiPlayer/TeamGrid";
    private const string PLACE = "Prefabs/UI/MultiPlayer/PlayerProfile";

    [Bind("Panel")] private SceneObject m_content = null!;
    [Bind] private Grid m_teamsContainerGrid = null!;
    [Bind] private Label m_loaderLabelWaiting = null!;
    [Bind] private Label m_loaderLabelPlayers = null!;

    /// <summary>By team and place; none before the server has answered.</summary>
    private MatchmakingPlayerIcon?[][]? m_playerIconSlots;

    protected override void OnInit() { }

    protected override void OnShow(string? param)
    {
        // OnHide also runs for a popup that was never shown, and it is shown again after one that lay over it.
        Unsubscribe();
        MultiplayerActivityManager.OnMatchmakingStarted += OnMatchmakingStarted;
        MultiplayerActivityManager.OnMatchmakingJoined += OnMatchmakingJoined;
        MultiplayerActivityManager.OnMatchmakingLeft += OnMatchmakingLeft;
        MultiplayerActivityManager.OnMatchmakingEnded += OnMatchmakingEnded;
        StringManager.SetText(m_loaderLabelWaiting, "MATCHMAKING_LOBBY_LOADING_WAITING");
        StringManager.SetText(m_loaderLabelPlayers, "MATCHMAKING_LOBBY_LOADING_FORPLAYERS");
        CatchUp();
        if (Player.instance?.avatar is { } own && Stage.Cameras.Main?.ToScreen(own.Object.Position).X > Stage.Size.X / 2 + 1)
            m_content.LocalPosition = m_content.LocalPosition with { X = -Math.Abs(m_content.LocalPosition.X) };
    }

    protected override void OnHide() => Unsubscribe();

    /// <summary>The server may have answered, and others may have come or left, while another popup lay over this one.</summary>
    private void CatchUp()
    {
        if (MultiplayerActivityManager.instance?.session is not { } session)
            return;
        m_teamsContainerGrid.Object.DestroyChildren();
        OnMatchmakingStarted(session);
    }

    private void Unsubscribe()
    {
        MultiplayerActivityManager.OnMatchmakingStarted -= OnMatchmakingStarted;
        MultiplayerActivityManager.OnMatchmakingJoined -= OnMatchmakingJoined;
        MultiplayerActivityManager.OnMatchmakingLeft -= OnMatchmakingLeft;
        MultiplayerActivityManager.OnMatchmakingEnded -= OnMatchmakingEnded;
    }

    protected override void OnUpdate()
    {
        if (Stage.Input.WentDown(Key.Escape))
            OnButtonClicked("ExitButton");
    }

    protected override void OnButtonClicked(string name)
    {
        if (name != "ExitButton")
            return;
        if (m_playerIconSlots != null)
        {
            Cleanup();
            MultiplayerActivityManager.instance?.LeaveActivity();
            return;
        }
        MultiplayerActivityManager.instance?.Exit();
        m_popupManager?.CloseAllPopups();
    }

    public void Cleanup()
    {
        foreach (var icon in m_playerIconSlots?.SelectMany(static team => team) ?? [])
            icon?.Cleanup();
    }

    // ---- What the session tells

    private void OnMatchmakingStarted(MultiplayerSessionData session)
    {
        m_playerIconSlots = [.. session.teams.Select(static team => new MatchmakingPlayerIcon?[team.Length])];
        CreateContent(session);
    }

    private void OnMatchmakingJoined(string id, int team, int slot, int playerCount)
    {
        if (m_playerIconSlots?.ElementAtOrDefault(team)?.ElementAtOrDefault(slot) is not { } icon)
        {
            App.Log.Error($"[MatchmakingPopup] There is no place {slot} in team {team}");
            return;
        }
        icon.Object.Active = true;
        icon.Init(id);
    }

    private void OnMatchmakingLeft(int team, int slot, int playerCount)
    {
        if (m_playerIconSlots?.ElementAtOrDefault(team)?.ElementAtOrDefault(slot) is not { } icon)
            return;
        icon.Cleanup();
        icon.Object.Active = false;
    }

    private void OnMatchmakingEnded() => m_popupManager?.CloseAllPopups();

    public void CreateContent(MultiplayerSessionData session)
    {
        for (var team = 0; team < session.teams.Length; team++)
        {
            var grid = Make(TEAM, m_teamsContainerGrid.Object).Require<Grid>();
            InitGrids(m_teamsContainerGrid, session.teams.Length, grid, session.teams[team].Length, team);
            for (var slot = 0; slot < session.teams[team].Length; slot++)
            {
                var icon = Make(PLACE, grid.Object).Require<MatchmakingPlayerIcon>();
                icon.Init(session.teams[team][slot]);
                m_playerIconSlots![team][slot] = icon;
            }
            grid.Arrange();
        }
        m_teamsContainerGrid.Arrange();
    }

    private SceneObject Make(string prefab, SceneObject parent) => Stage.Assets.BuiltIn<Template>(prefab)!.Make(Stage, parent);

    /// <summary>Makes room for up to eight teams.</summary>
    public static void InitGrids(Grid container, int numberOfTeams, Grid team, int playersPerTeam, int teamIndex)
    {
        var sprite = team.Object.Require<SpriteWidget>();
        if (teamIndex < MultiplayerActivityManager.TEAM_COLORS.Length)
            sprite.Color = MultiplayerActivityManager.TEAM_COLORS[teamIndex];
        (Vector2 Cell, int PerLine, Vector2 Size)? layout = numberOfTeams switch
        {
            2 => (new(330, 370), 2, new(320, 360)),
            4 => (new(330, 185), 2, new(320, 175)),
            6 => (new(220, 185), 3, new(210, 175)),
            8 => (new(165, 185), 4, new(155, 175)),
            _ => null,
        };
        if (layout is not { } found)
            return;
        (container.Cell, container.PerLine, sprite.Size) = found;
        team.PerLine = (numberOfTeams, playersPerTeam) switch
        {
            (2, 1 or 2) or (4, 1) or (6 or 8, _) => 1,
            (2, 4) or (4, 2) => 2,
            _ => team.PerLine,
        };
    }
}

/// <summary>One place in a team: who has it, or the yellow duck, which keeps it warm.</summary>
public class MatchmakingPlayerIcon : Component
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        LoadingProfile = 2,
        Idle = 3,
    }

    [Bind] private PictureWidget m_profilePicture = null!;
    [Bind] private Label m_playerName = null!;
    [Bind("NoProfilePicture")] private SceneObject m_somebody = null!;
    [Bind("Duck")] private SceneObject m_duck = null!;
    private Photo? m_photo;

    /// <summary>Who has the place. An answer about whoever had it before comes too late.</summary>
    private string? m_guid;
    private State m_state;

    public State state => m_state;

    /// <param name="guid">Of the avatar; none for a free place.</param>
    public void Init(string? guid)
    {
        m_guid = guid;
        SetState(State.Init);
        m_playerName.Text = "";
        m_duck.Active = guid == null;
        m_somebody.Active = guid != null;
        if (guid == null)
            return;
        PhotoAPI.GetProfilePicture(guid, (success, picture) =>
        {
            if (guid == m_guid)
                OnProfilePictureRecieved(success, picture);
        });
        AvatarAPI.GetAvatar(guid, (success, avatar) =>
        {
            if (guid == m_guid)
                OnAvatarDataRecieved(success, avatar);
        });
    }

    public void SetState(State state) => m_state = state;

    private void OnAvatarDataRecieved(bool success, AvatarModel? avatar)
    {
        if (success && !Destroyed)
            m_playerName.Text = HebrewInput.HebrewFix(avatar!.name ?? "");
    }

    private void OnProfilePictureRecieved(bool success, PhotoModel? picture)
    {
        // Whoever it shows may have left meanwhile.
        if (Destroyed || m_state != State.Init)
            return;
        if (!success)
        {
            SetState(State.Idle);
            return;
        }
        m_photo = new Photo(picture!);
        m_photo.LoadPicture();
        SetState(State.LoadingProfile);
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.LoadingProfile || m_photo is not { pictureState: Photo.LoadState.Loaded or Photo.LoadState.Failed })
            return;
        if (m_photo.pictureState == Photo.LoadState.Loaded)
            m_profilePicture.Texture = m_photo.picture;
        m_somebody.Active = m_profilePicture.Texture == null;
        SetState(State.Idle);
    }

    protected override void OnDestroyed() => m_photo?.UnloadPicture();

    public void Cleanup()
    {
        m_profilePicture.Texture = null;
        m_photo?.UnloadPicture();
        m_photo = null;
        SetState(State.Disabled);
    }
}

/// <summary>Explains a game for two.</summary>
public class MultiplayerRulesPopup : MessagePopup
{
    [Bind] private Label m_activityNameLabel = null!;
    [Bind] private Label m_headerLabel = null!;
    [Bind] private SpriteWidget m_headerGraphic = null!;

    /// <param name="param">The game's id.</param>
    protected override void OnShow(string? param)
    {
        StringManager.SetText(m_headerLabel, "MULTIPLAYER_RULES_HEADER");
        m_headerGraphic.Name = param ?? "";
        if (MultiplayerActivityManager.instance?.GetDefinition(param ?? "") is not { } definition)
        {
            m_message.Text = "";
            return;
        }
        m_activityNameLabel.Text = HebrewInput.HebrewFix(definition.hebrewName);
        m_activityNameLabel.Color = definition.fontColor;
        m_activityNameLabel.Edge = definition.effectColor;
        HebrewInput.SetLabel(m_message, definition.rules);
    }

    protected override void OnButtonClicked(string name) => Close(canceled: false);
}
