using System.Xml.Linq;

namespace Nuvra.Client.Social;

/// <summary>The sticker album. In one's own, stickers go onto the quick bar and off it.</summary>
public class StickersTab : LuggageTabAbstract
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        Creating = 2,
        Created = 3,
        Idle = 4,
        Loading = 5,
    }

    private readonly List<EmoticonsCatalogPage> m_pages = [];
    private readonly Dictionary<string, string> m_customEmoticonMessages = [];
    [Bind("Left")] private SceneObject m_pageLeft = null!;
    [Bind("Right")] private SceneObject m_pageRight = null!;
    [Bind("StickersCounterLabel")] private Label m_stickerCounterLabel = null!;
    [Bind("Pages")] private ScrollView m_emoticonScrollList = null!;
    [Bind] private CenterOnChild m_pagesGrid = null!;
    [Bind] private SceneObject m_preloader = null!;
    private State m_state;
    private AvatarModel? m_avatarModel;
    private int m_currentPage;
    private AssetRequest? m_messagesRequest;
    private AssetRequest? m_cellRequest;
    private AssetRequest[] m_albumPagesRequests = [];

    public State state => m_state;

    private static AvatarModel? own => Player.instance?.avatar?.data;

    private static EmoticonCatalogPageModel[] album => EmoticonManager.instance?.EmoticonAlbum?.pages ?? [];

    protected override void OnCreated() => m_pagesGrid.Changed += OnPageCenter;

    protected override void OnDestroyed() => m_pagesGrid.Changed -= OnPageCenter;

    public override void Init(string? param, CurrentAvatar? avatar)
    {
        SetState(State.Init);
        RegisterChildButtons();
        m_avatarModel = avatar?.data ?? own;
        SetState(State.Loading);
    }

    public override void OnButtonClick()
    {
        var step = Stage.Interface.Sender?.Object.Name switch { "Left" => -ReadingDirection.Sign, "Right" => ReadingDirection.Sign, _ => 0 };
        if (step == 0)
            return;
        SoundEffectManager.Instance?.Play("Menu Move left Or Right");
        GotoPage(m_currentPage + step);
    }

    private void SetState(State state)
    {
        m_state = state;
        switch (state)
        {
            case State.Init:
                m_preloader.Active = true;
                Clear();
                break;
            case State.Loading:
                var packages = PackageManager.instance!;
                m_messagesRequest = packages.GetAsset(EmoticonManager.AssetId("emoticons_custom_msg"));
                m_cellRequest = packages.GetAsset($"{LuggageScreen.PACKAGE_NAME}:prefabs/StickersTab/AlbumEmoticon");
                m_albumPagesRequests = Array.ConvertAll(album, page => packages.GetAsset($"{LuggageScreen.PACKAGE_NAME}:prefabs/StickersTab/PageTemplates/{page.template}"));
                break;
            case State.Creating:
                ReadMessages();
                CreatePages((Template)m_cellRequest!.result!);
                break;
            case State.Created:
                m_pagesGrid.Object.Require<Grid>().Arrange();
                GotoPage(0);
                break;
            case State.Idle:
                m_preloader.Active = false;
                break;
        }
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.Loading when m_cellRequest is { result: Template } && m_messagesRequest is { isComplete: true } && Array.TrueForAll(m_albumPagesRequests, static page => page.isComplete):
                SetState(State.Creating);
                break;
            case State.Creating:
                SetState(State.Created);
                break;
            case State.Created:
                SetState(State.Idle);
                break;
        }
    }

    // ---- Pages

    private void Clear()
    {
        m_stickerCounterLabel.Text = "";
        m_pagesGrid.Object.DestroyChildren();
        m_pages.Clear();
        m_currentPage = 0;
        UpdateArrows();
    }

    /// <summary>What is said of single stickers, as text or as the key of one. Without it they are explained like all others.</summary>
    private void ReadMessages()
    {
        m_customEmoticonMessages.Clear();
        foreach (var entry in XMLHelper.LoadFromTextAsset(m_messagesRequest!.result as TextAsset)?.Elements("Emoticons").Elements("Emoticon") ?? [])
            m_customEmoticonMessages[XMLHelper.GetAttributeString(entry, "id", "")!] = string.Concat(entry.Nodes());
    }

    private void CreatePages(Template cell)
    {
        m_emoticonScrollList.ToStart();
        for (var i = 0; i < m_albumPagesRequests.Length; i++)
        {
            App.Log.Info($"Creating catalog page with template: {album[i].template}");
            if (m_albumPagesRequests[i].result is not Template template)
            {
                App.Log.Warning("[StickersTab] Error fetching album page templates prefabs");
                continue;
            }
            var page = template.Make(Stage).GetOrAdd<EmoticonsCatalogPage>();
            page.OnPageReadyEvent += static () => App.Log.Info("Page ready event intercepted.");
            page.Init(album[i], m_pagesGrid.Object, m_avatarModel!, cell);
            page.Object.SetLayer(m_pagesGrid.Object.Layer);
            m_pages.Add(page);
        }
        if (m_avatarModel!.guid == own?.guid)
            foreach (var toggle in m_pagesGrid.Object.GetAll<Toggle>(withInactive: true))
                toggle.Changed.Replace(OnToggleButtonClicked);
        foreach (var button in m_pagesGrid.Object.GetAll<Button>(withInactive: true))
            button.Clicked.Replace(OnEmoticonClicked);
    }

    private void GotoPage(int page)
    {
        if (m_pages.Count == 0)
            return;
        m_currentPage = Math.Clamp(page, 0, m_pages.Count - 1);
        m_pagesGrid.Center(m_pages[m_currentPage].Object);
        ShowPlace();
    }

    /// <summary>Also by dragging.</summary>
    private void OnPageCenter(SceneObject centered)
    {
        m_currentPage = Math.Max(0, m_pages.FindIndex(page => page.Object == centered));
        ShowPlace();
    }

    private void ShowPlace()
    {
        m_stickerCounterLabel.Text = HebrewInput.HebrewFix(m_pages[m_currentPage].HeadlineTitle);
        UpdateArrows();
    }

    private void UpdateArrows()
    {
        var (back, on) = ReadingDirection.Sign > 0 ? (m_pageLeft, m_pageRight) : (m_pageRight, m_pageLeft);
        back.Active = m_currentPage > 0;
        on.Active = m_currentPage < m_pages.Count - 1;
    }

    // ---- Stickers

    private void OnEmoticonClicked()
    {
        if (Stage.Interface.Sender?.Object.Get<EmoticonCatalogItem>() is not { data: { } sticker })
            return;
        var param = sticker.acquisition.ToString();
        if (m_customEmoticonMessages.TryGetValue(sticker.name, out var message))
            param += $"|{StringManager.Instance?.GetString(message) ?? HebrewInput.HebrewFix(message)}";
        PopupManager.Instance?.Show("EmoticonObtainPopup", null, param, false);
    }

    private void OnToggleButtonClicked()
    {
        if (Stage.Interface.Sender is not Toggle toggle || toggle.Object.Parent?.Get<EmoticonCatalogItem>() is not { data: { } sticker } cell || own is not { } record)
            return;
        var entry = sticker.animated ? sticker.name : cell.spriteName;
        if (toggle.Value && !record.SelectedEmoticon(entry))
            record.inventory.emoticonbar = Utils.ArrayAdd(record.inventory.emoticonbar, entry);
        else if (!toggle.Value && record.SelectedEmoticon(entry))
            record.inventory.emoticonbar = Utils.ArrayRemove(record.inventory.emoticonbar, Array.IndexOf(record.inventory.emoticonbar, entry));
        Player.instance?.Save();
    }
}
