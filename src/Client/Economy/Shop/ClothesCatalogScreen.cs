using System.Globalization;

namespace Nuvra.Client.Economy;

/// <summary>A shop: pages of offers side by side. Each city has one of its own, which is opened with its catalog's name.</summary>
public class ClothesCatalogScreen : MenuScreen
{
    public enum State
    {
        /// <summary>The catalog has come, and the templates of its pages are on their way.</summary>
        AssetRequests = 0,

        /// <summary>The pages are being filled.</summary>
        Disabled = 1,
        Idle = 2,
        Loading = 3,
        Loaded = 4,
    }

    /// <summary>Which way the pages move.</summary>
    public enum PageDirection
    {
        /// <summary>To the next page.</summary>
        Right = -1,

        /// <summary>To the one before.</summary>
        Left = 1,
    }

    public delegate void ItemPurchased(string catalogName, ItemModel item);

    private const float TIMEOUT_LOADING = 7;
    private const string LOGO_NAME_PREFIX = "Nuvratic_logo_";
    private const string HEADER_NAME_PREFIX = "top_bar_";
    private const string PACKAGE = "ui_clothescatalogscreen";
    private const string QUESTION_POPUP = "OkCancelPopup";
    private const string QUESTION = "OK_CANCEL_NOTIFICATION_POPUP__MESSAGE_ARE_YOU_SURE_YOU_WANT_TO_BUY_ITEM_LABEL";
    private const string USUAL_BACKGROUND = "london";

    /// <summary>Keeps the pages out of sight until they are full.</summary>
    [Bind("Pages")] private Panel m_pagesPanel = null!;
    [Bind("PagesGrid")] private CenterOnChild m_pagesRow = null!;
    [Bind("PagesGrid")] private Grid m_pagesGrid = null!;
    [Bind] private SceneObject m_left = null!;
    [Bind] private SceneObject m_right = null!;
    [Bind] private Label m_coinsLabel = null!;
    [Bind] private Label m_headlineLabel = null!;
    [Bind] private Label m_logoZoneLabel = null!;
    [Bind] private SpriteWidget m_logoSprite = null!;
    [Bind] private SpriteWidget m_headerBackground = null!;
    [Bind] private ClothesCatalogTimer m_timerWidget = null!;
    [Bind] private SceneObject m_preloader = null!;
    [Bind("MediumRotatingLoader")] private RotatingLoader m_rotatingLoader = null!;
    [Bind] private Label m_loadingLabel = null!;
    [Bind] private SceneObject m_background = null!;
    [Bind] private CatalogFigure m_figure = null!;
    [Bind] private CatalogCorner m_corner = null!;

    private readonly List<ClothesCatalogPage> m_pages = [];
    private readonly List<AssetRequest> m_pageRequests = [];
    private CatalogLoader m_loader = null!;
    private AssetRequest? m_bundleRequest;
    private State m_state;
    private float m_stateTimer;
    private string m_catalogName = "";
    private int m_pagesToBuild;
    private int m_pagesToLoad;
    private int m_currentPage;
    private int m_shownCoins;

    /// <summary>Raised for each item of what was bought, once the player has it.</summary>
    public static event ItemPurchased? OnItemPurchased;

    public State state => m_state;

    public bool IsTimeLimited => m_loader.Catalog is { endTime: not 0 };

    protected override void OnInit()
    {
        m_loader = Object.Require<CatalogLoader>();
        m_loader.OnCatalogLoaded = () => SetState(State.AssetRequests);
        m_pagesRow.Changed += OnPageCenter;
        StringManager.SetText(m_loadingLabel, "CATALOG_LOADING");
    }

    protected override void OnShow(string? param, string? guid)
    {
        Player.instance?.avatar?.StartBrowsingCatalog();
        m_shownCoins = -1;
        SetState(State.Loading);
        m_catalogName = param ?? "";
        App.Log.Info($"Showing catalog: {m_catalogName}");
        m_loader.LoadCatalog(m_catalogName);
        ApplyZoneLook(ZoneManager.instance?.data?.zoneGroup ?? "");
        AnalyticsManager.Instance?.ReportEvent("catalog_opened", new() { ["catalogName"] = m_catalogName });
    }

    protected override void OnHide()
    {
        ClearPages();
        m_figure.Leave();
        if (initialized)
            Player.instance?.avatar?.StopSpecialAnimation();
    }

    private void ApplyZoneLook(string city)
    {
        m_logoSprite.Name = LOGO_NAME_PREFIX + city;
        m_headerBackground.Name = HEADER_NAME_PREFIX + city;
        StringManager.SetText(m_logoZoneLabel, $"ZONE_GROUP_{city.ToUpperInvariant()}");
        var shop = m_background.Child(city.ToLowerInvariant()) ?? m_background.Child(USUAL_BACKGROUND);
        foreach (var other in m_background.Children)
            other.Active = other == shop;
    }

    // ---- Building

    private void SetState(State state)
    {
        m_state = state;
        m_stateTimer = 0;
        switch (state)
        {
            case State.Loading:
                ClearPages();
                m_headlineLabel.Text = "";
                m_timerWidget.Object.Active = false;
                m_figure.Object.Active = m_corner.Object.Active = false;
                m_left.Active = m_right.Active = false;
                m_preloader.Active = true;
                m_pagesPanel.Alpha = 0;
                m_rotatingLoader.Init(1, true);
                break;
            case State.AssetRequests:
                ClearPages();
                m_bundleRequest = PackageManager.instance!.GetAsset($"{PACKAGE}:prefabs/ClothesCatalogBundle");
                m_pageRequests.Clear();
                foreach (var page in m_loader.Catalog!.pages)
                    m_pageRequests.Add(PackageManager.instance.GetAsset($"{PACKAGE}:prefabs/PageTemplates/{page.template}"));
                break;
            case State.Disabled:
                m_pagesToBuild = m_pagesToLoad = m_pageRequests.Count;
                if (m_pagesToBuild == 0)
                    GiveUp();
                break;
            case State.Idle:
                m_pagesGrid.Arrange();
                m_pagesRow.Center(FirstPage().Object, atOnce: true);
                ShowPage();
                m_preloader.Active = false;
                m_pagesPanel.Alpha = 1;
                break;
        }
    }

    protected override void OnFrameStep()
    {
        if (!initialized)
            return;
        m_stateTimer += App.Clock.Delta;
        ShowCoins();
        switch (m_state)
        {
            case State.Loading when m_stateTimer > TIMEOUT_LOADING:
                GiveUp();
                break;
            case State.AssetRequests when m_bundleRequest!.isComplete && m_pageRequests.TrueForAll(static request => request.isComplete):
                SetState(State.Disabled);
                break;
            case State.Disabled when m_pagesToBuild > 0:
                // One a frame: all at once would hold up the picture.
                BuildPage(m_pageRequests.Count - m_pagesToBuild--);
                break;
            case State.Loaded:
                SetState(State.Idle);
                break;
            case State.Idle when IsTimeLimited && m_timerWidget.expired:
                PopupManager.Instance?.Close(QUESTION_POPUP);
                // There may be no way back from here.
                if (!m_menuManager!.Back())
                    m_menuManager.SetScreen("HUD", true);
                Tell("CATALOG_TIMER_STORE_CLOSED");
                break;
        }
    }

    private void BuildPage(int number)
    {
        var (model, request) = (m_loader.Catalog!.pages[number], m_pageRequests[number]);
        if (request.result is not Template template || m_bundleRequest!.result is not Template bundleTemplate)
        {
            App.Log.Warning($"[ClothesCatalogScreen] The page {model.title} of {m_catalogName} is left out: {request.errorMessage ?? m_bundleRequest!.errorMessage}");
            OnPageReady();
            return;
        }
        var page = template.Make(Stage, m_pagesRow.Object).GetOrAdd<ClothesCatalogPage>();
        page.OnBundleClickedEvent += OnBuyButton;
        page.OnPageReadyEvent += OnPageReady;
        page.Init(model, m_pagesRow.Object, bundleTemplate);
        m_pages.Add(page);
    }

    private void OnPageReady()
    {
        if (--m_pagesToLoad > 0)
            return;
        if (m_pages.Count > 0)
            SetState(State.Loaded);
        else
            GiveUp();
    }

    private void ClearPages()
    {
        foreach (var page in m_pages)
            page.Object.Destroy();
        m_pages.Clear();
        m_currentPage = 0;
    }

    /// <summary>There is nothing to show: better a word than an empty shop.</summary>
    private void GiveUp()
    {
        m_menuManager!.SetScreen("HUD", true);
        Tell("CATALOG_NOT_THERE");
    }

    // ---- Turning pages

    /// <summary>Who comes from home looks for furniture.</summary>
    private ClothesCatalogPage FirstPage() =>
        (PlayerRoomManager.instance is { isEditable: true } ? m_pages.Find(static page => page.Template == "furniture") : null) ?? m_pages[0];

    private void OnPageCenter(SceneObject centered)
    {
        m_currentPage = Math.Max(0, m_pages.FindIndex(page => page.Object == centered));
        ShowPage();
    }

    private void FlipPage(PageDirection direction)
    {
        SoundEffectManager.Instance?.Play("Low Menu Move Left OR Right Or Choose");
        if (m_pages.Count > 0)
            m_pagesRow.Center(m_pages[Math.Clamp(m_currentPage - (int)direction, 0, m_pages.Count - 1)].Object);
    }

    private void ShowPage()
    {
        if (m_state != State.Idle)
            return;
        var (next, previous) = ReadingDirection.Sign > 0 ? (m_right, m_left) : (m_left, m_right);
        next.Active = m_currentPage < m_pages.Count - 1;
        previous.Active = m_currentPage > 0;
        m_headlineLabel.Text = m_pages[m_currentPage].HeadlineTitle;
        m_headlineLabel.Object.Active = !IsTimeLimited;
        m_timerWidget.Object.Active = IsTimeLimited;
        if (IsTimeLimited)
            m_timerWidget.Init(m_loader.Catalog!.catalogExpirationDate);
        m_figure.Show(m_pages[m_currentPage].bundles);
        m_corner.Show(m_pages[m_currentPage].bundles);
    }

    private void ShowCoins()
    {
        var coins = Player.instance?.avatar?.data?.GetCurrencyBalance("coins") ?? 0;
        if (coins == m_shownCoins)
            return;
        m_shownCoins = coins;
        m_coinsLabel.Text = coins.ToString("n0", CultureInfo.InvariantCulture);
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "Left")
            FlipPage(ReadingDirection.Sign > 0 ? PageDirection.Left : PageDirection.Right);
        else if (name == "Right")
            FlipPage(ReadingDirection.Sign > 0 ? PageDirection.Right : PageDirection.Left);
        else if (name == "AllCategoriesButton" && m_pages.Count > 0)
            m_pagesRow.Center(m_pages[0].Object);
        else if (name == "ExitButton")
            m_menuManager!.SetScreen("HUD", true);
    }

    // ---- Buying

    private void OnBuyButton(ClothesCatalogBundle bundle)
    {
        SoundEffectManager.Instance?.Play("Choosing clothes");
        var store = StoreManager.instance!;
        var errors = store.ValidateBundleRequirements(bundle);
        if (store.PlayerOwnsItemInBundle(bundle))
            Tell("BUY_ITEM_ALREADY_OWNED");
        else if (!errors.valid)
            PrerequisitesValidator.DisplayError(this, errors);
        else if (!bundle.isWhole)
            Tell("BUY_ITEM_NOT_WHOLE");
        else if (store.IsStoreRoomFull(bundle))
            Tell("BUY_ITEM_STORE_ROOM_FULL");
        else
        {
            m_figure.TryOn(bundle);
            PopupManager.Instance?.Show(QUESTION_POPUP, (canceled, _) => OnAnswer(bundle, canceled), $"{QUESTION}|{bundle.title}|{bundle.Price[0].balance.ToString("n0", CultureInfo.InvariantCulture)}", false);
        }
    }

    private void OnAnswer(ClothesCatalogBundle bundle, bool canceled)
    {
        SoundEffectManager.Instance?.Play("Choosing clothes");
        // The shop may have closed under the question.
        if (canceled || bundle.Destroyed)
            return;
        SoundEffectManager.Instance?.Play("Shop paid");
        bundle.MarkPurchased();
        m_figure.Celebrate(bundle);
        StoreManager.instance!.PurchaseBundle(bundle);
        foreach (var item in bundle.Items.Values)
        {
            OnItemPurchased?.Invoke(m_catalogName, item);
            AnalyticsManager.Instance?.ReportEvent("catalog_item_purchased", new()
            {
                ["catalogName"] = m_catalogName, ["itemName"] = item.name, ["itemDisplayName"] = item.displayName, ["itemCost"] = bundle.Price[0].balance.ToString(CultureInfo.InvariantCulture),
            });
        }
    }

    private static void Tell(string message) => PopupManager.Instance?.Show("OkNotificationPopup", null, message, false);
}
