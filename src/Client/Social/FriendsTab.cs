namespace Nuvra.Client.Social;

/// <summary>The friends, the newest first, and a field to find one by its name.</summary>
public class FriendsTab : LuggageTabAbstract
{
    public delegate void FriendItemClickedEvent(UIFriendItem item);

    [Bind("Grid")] private PageStrip m_pages = null!;
    [Bind] private Label m_friendCountLabel = null!;
    [Bind] private TextInput m_searchInput = null!;
    [Bind("SearchInput")] private HebrewInput m_typing = null!;
    [Bind] private Button m_searchButton = null!;
    [Bind] private Label m_noResultsLabel = null!;

    /// <summary>Says how one gets friends, to those who have none.</summary>
    [Bind] private SceneObject m_noFriends = null!;
    [Bind] private Label m_noFriendsLabel = null!;

    /// <summary>Holds the friends that a search does not show.</summary>
    [Bind] private SceneObject m_others = null!;

    private readonly List<UIFriendItem> m_friendsList = [];
    private string[] m_friendsGUIDs = [];

    /// <summary>Waits to be shown.</summary>
    private AvatarPartialName[]? m_received;
    private CurrentAvatar? m_currentAvatar;

    public event FriendItemClickedEvent? FriendItemClicked;

    /// <summary>Is copied for each friend.</summary>
    public Template? FriendItemPrefab { get; set; }

    public override void Init(string? param, CurrentAvatar? avatar)
    {
        m_currentAvatar = avatar;
        RegisterChildButtons();
        HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_LUGGAGE__FRIENDS_TAB_SEARCH_NO_RESULTS"), ref m_noResultsLabel);
        HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_LUGGAGE__FRIENDS_TAB_NO_FRIENDS"), ref m_noFriendsLabel);
        m_searchInput.DefaultText = StringManager.Format("SCREEN_LUGGAGE__FRIENDS_TAB_SEARCH_FRIEND_INPUT_LABEL");
        m_typing.Reset();
        m_searchInput.ShowDefault();
        ShowAll();
    }

    public override void OnButtonClick()
    {
        var sender = Stage.Interface.Sender?.Object;
        if (sender?.Get<UIFriendItem>() is { } item)
            FriendItemClicked?.Invoke(item);
        else if (sender?.Name == "SearchButton")
            Search(m_typing.RawValue);
        else if (sender?.Name is "Left" or "Right")
        {
            SoundEffectManager.Instance?.Play("Menu Move left Or Right");
            m_pages.Turn(sender.Name == "Left" ? -1 : 1);
        }
    }

    /// <summary>Asks the server anew who the friends are.</summary>
    private void ShowAll()
    {
        m_searchButton.Enabled = m_noResultsLabel.Object.Active = false;
        m_pages.Clear();
        foreach (var item in m_friendsList)
            item.Object.Destroy();
        m_friendsList.Clear();
        m_received = null;
        var friends = m_friendsGUIDs = [.. (m_currentAvatar?.data ?? Player.instance?.avatar?.data)?.GetFriends().Reverse() ?? []];
        ShowCount(friends.Length);
        // Whom somebody else knows stays private: that is no reason to call them lonely.
        m_noFriends.Active = friends.Length == 0 && m_currentAvatar is not { isRemote: true };
        if (friends.Length > 0)
            AvatarAPI.GetAvatarNames(friends, (success, avatars) =>
            {
                if (success && friends == m_friendsGUIDs)
                    m_received = avatars;
            });
    }

    protected override void OnFrameStep()
    {
        if (m_received is not { } avatars || FriendItemPrefab == null)
            return;
        m_received = null;
        for (var i = 0; i < m_friendsGUIDs.Length; i++)
            if (Array.Find(avatars, avatar => avatar.guid == m_friendsGUIDs[i]) is { } friend)
            {
                var item = FriendItemPrefab.Make(Stage, Object).Require<UIFriendItem>();
                item.Init(friend);
                item.Object.Require<Button>().Clicked.Add(OnButtonClick);
                m_friendsList.Add(item);
                m_pages.Add(item.Object, i);
            }
        m_pages.Show(0, atOnce: true);
        m_searchButton.Enabled = true;
    }

    /// <summary>Shows only those with this in their names.</summary>
    private void Search(string name)
    {
        if (name == "")
        {
            ShowAll();
            return;
        }
        AnalyticsManager.Instance?.ReportEvent("friend_searched", []);
        // A page takes what lies on it along when it goes.
        foreach (var item in m_friendsList)
            item.Object.SetParent(m_others, Keep.Nothing);
        m_pages.Clear();
        var found = 0;
        foreach (var item in m_friendsList)
            if (item.AvatarData.name?.Contains(name, StringComparison.OrdinalIgnoreCase) == true)
                m_pages.Add(item.Object, found++);
            else
                item.UnloadPicture();
        m_noResultsLabel.Object.Active = found == 0;
        if (found > 0)
            ShowCount(found);
        m_pages.Show(0, atOnce: true);
    }

    private void ShowCount(int count) => HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_LUGGAGE__FRIENDS_LABEL", count), ref m_friendCountLabel);
}
