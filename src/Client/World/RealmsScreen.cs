using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>Lets the player choose the realm to play on.</summary>
public class RealmsScreen : MenuScreen
{
    public enum State
    {
        RequestingAsset = 0,
        Creating = 1,
        Idle = 2,
        Destroying = 3,
    }

    private const int MAXIMUM_REALMS_IN_COLUMN = 6;

    private readonly Dictionary<string, RealmModel> m_realms = [];
    private readonly Grid?[] m_grids = new Grid?[2];
    private SceneObject? m_scrollBar;
    private Template? m_realmItemPrefab;
    private AssetRequest? m_request;
    private SceneObject? m_pleaseWait;
    private RealmModel[]? m_realmsData;
    private State m_state;

    protected override void OnInit()
    {
        Binding.BindGameObject(this, ref m_scrollBar, "ScrollBar");
        Binding.BindComponent(this, ref m_grids[0], "RealmsGrid1");
        Binding.BindComponent(this, ref m_grids[1], "RealmsGrid2");
        Binding.BindGameObject(this, ref m_pleaseWait, "PleaseWaitIndicator");
        SetState(State.RequestingAsset);
    }

    protected override void OnShow(string? param, string? guid)
    {
        if (RealmsManager.instance is not { } manager)
            return;
        SetText("Title", "SCREEN_REALMS_TITLE");
        SetText("PleaseWaitLabel", "SCREEN_REALMS_PLEASE_WAIT");
        m_realmsData = null;
        if (m_state != State.RequestingAsset)
            SetState(State.Destroying);
        RealmsManager.OnRealmListUpdated -= OnRealmListUpdated;
        RealmsManager.OnRealmListUpdated += OnRealmListUpdated;
        RealmsManager.OnRequestingRealms -= OnRequestingRealms;
        RealmsManager.OnRequestingRealms += OnRequestingRealms;
        manager.GetRealms();
    }

    protected override void OnHide() => TearDown();

    protected override void OnDestroyed() => TearDown();

    private void TearDown()
    {
        RealmsManager.OnRealmListUpdated -= OnRealmListUpdated;
        RealmsManager.OnRequestingRealms -= OnRequestingRealms;
        RealmsManager.instance?.StopGetRealms();
    }

    private void OnRealmListUpdated(RealmModel[] realms)
    {
        m_realmsData = realms;
        if (m_state != State.RequestingAsset)
            SetState(State.Creating);
    }

    private void OnRequestingRealms()
    {
        if (m_state != State.RequestingAsset)
            SetState(State.Destroying);
    }

    private void SetState(State state)
    {
        m_state = state;
        if (state == State.RequestingAsset)
            m_request = PackageManager.instance!.GetAsset("ui_realms:RealmItem");
        m_pleaseWait!.Active = state is State.RequestingAsset or State.Destroying;
        if (state == State.Creating)
            CreateRealmObjects(m_realmsData!);
        else if (state == State.Destroying)
            DestroyExistingRealms();
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.RequestingAsset when m_request is { isComplete: true }:
                m_realmItemPrefab = m_request.result as Template;
                if (m_realmItemPrefab == null)
                    App.Log.Warning("[RealmsScreen] Error while trying to fetch prefab");
                // A list may have come before the rows could be made.
                SetState(m_realmsData != null ? State.Creating : State.Destroying);
                break;
            case State.Creating:
                SetState(State.Idle);
                break;
            case State.Idle when Stage.Input.WentDown(Key.Backspace):
                Logout();
                Game.ShowLogin();
                break;
        }
    }

    private static void Logout()
    {
        if (AuthClient.instance is { isLoggedIn: true } auth)
            auth.Logout();
    }

    private void DestroyExistingRealms()
    {
        m_realms.Clear();
        m_scrollBar!.Active = false;
        foreach (var grid in m_grids)
            grid!.Object.DestroyChildren();
    }

    private void CreateRealmObjects(RealmModel[] realms)
    {
        DestroyExistingRealms();
        if (m_realmItemPrefab == null)
            return;
        var perColumn = realms.Length <= MAXIMUM_REALMS_IN_COLUMN * 2 ? MAXIMUM_REALMS_IN_COLUMN : (realms.Length + 1) / 2;
        for (var i = 0; i < realms.Length; i++)
        {
            var realm = realms[i];
            var name = RealmsManager.GetDisplayName(realm.name ?? "");
            var row = m_realmItemPrefab.Make(Stage, m_grids[i < perColumn ? 0 : 1]!.Object).Require<StatusBar>();
            row.Init(name, realm.currentPlayers, realm.maxNumPlayers, realms.Length > MAXIMUM_REALMS_IN_COLUMN);
            ShowPicture(row.Object.Child("Picture")!.Require<SpriteWidget>(), realm.id ?? "");
            RegisterButton(row.Object.Require<Button>());
            m_realms.TryAdd(name, realm);
        }
        m_scrollBar!.Active = realms.Length > MAXIMUM_REALMS_IN_COLUMN * 2;
        var first = m_grids[0]!;
        var lines = (Math.Min(perColumn, realms.Length) + first.PerLine - 1) / first.PerLine;
        m_grids[1]!.Object.LocalPosition = first.Object.LocalPosition - new Vector3(0, lines * first.Cell.Y, 0);
        foreach (var grid in m_grids)
            grid!.ArrangeLater();
    }

    /// <summary>A realm that nobody has painted borrows the picture of the template.</summary>
    private static void ShowPicture(SpriteWidget picture, string realm)
    {
        if (picture.Atlas?.Find(realm) != null)
            picture.Name = realm;
    }

    protected override void OnButtonClicked(string name)
    {
        if (m_realms.TryGetValue(name, out var realm))
            SelectRealm(realm);
        else if (name == "BackButton")
        {
            Logout();
            // Whoever left the world to change the realm has nothing to go back to.
            if (!m_menuManager!.Back())
                Game.ShowLogin();
        }
    }

    private static void SelectRealm(RealmModel realm)
    {
        AnalyticsManager.Instance?.ReportEvent("realm_selected_manually", new()
        {
            ["realm_name"] = realm.name ?? "", ["realm_capacity"] = realm.maxNumPlayers,
            ["realm_current_users"] = realm.currentPlayers, ["realm_ip"] = realm.ip ?? "", ["realm_cluster"] = realm.cluster ?? "",
        });
        Game.instance!.ConnectToGame(realm);
    }
}

/// <summary>One realm, with how full it is.</summary>
public class StatusBar : Component
{
    private const float FULL_PERCENTAGE_THRESHOLD = 1;

    /// <summary>An empty realm still shows a sliver.</summary>
    private const float LEAST = 0.05f;

    [Field] private int m_wideWidth = 1500;
    [Field] private int m_narrowWidth = 900;
    private Label? m_label;
    private ProgressBar? m_bar;
    private SceneObject? m_serverFull;

    public void Init(string name, int currentPlayers, int maxPlayers, bool isTwoColumns)
    {
        Binding.BindComponent(this, ref m_label, "ServerName");
        Binding.BindComponent(this, ref m_bar, "OccupationMeter");
        Binding.BindGameObject(this, ref m_serverFull, "ServerFull");
        var widget = Object.Require<Widget>();
        widget.Size = widget.Size with { X = isTwoColumns ? m_narrowWidth : m_wideWidth };
        Object.Name = name;
        m_label!.Text = name;
        // A realm without a limit is never full.
        var fraction = maxPlayers > 0 ? (float)currentPlayers / maxPlayers : 0;
        m_serverFull!.Active = IsRealmFull(fraction);
        Object.Require<Button>().Enabled = !IsRealmFull(fraction);
        m_bar!.Value = Math.Max(fraction, LEAST);
    }

    public static bool IsRealmFull(float fraction) => fraction >= FULL_PERCENTAGE_THRESHOLD;
}
