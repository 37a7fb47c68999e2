namespace Nuvra.Client.Social;

/// <summary>One who has written to the player, with face, name and number of letters.</summary>
public class SenderListItem : Component
{
    public const string INTRO_SENDER = "message from miravo";

    private const string UNREAD_MESSAGE_BACKGROUND_SPRITE_NAME = "unread_001";
    private const string READ_MESSAGE_BACKGROUND_SPRITE_NAME = "read_001";
    private const string READING_MESSAGE_BACKGROUND_SPRITE_NAME = "readnow_001";
    private const string WRITING_MESSAGE_BACKGROUND_SPRITE_NAME = "newmassage_001";

    [Bind] private Label m_counterLabel = null!;
    [Bind] private SpriteWidget m_senderOnlineStatus = null!;
    [Bind] private Button m_addFriendButton = null!;
    [Bind] private PictureWidget m_profilePhoto = null!;
    [Bind] private Label m_senderNameLabel = null!;
    [Bind] private SpriteWidget m_senderItemBackground = null!;
    [Bind] private SceneObject m_pictureLoadingRotator = null!;
    [Bind] private SceneObject m_newMark = null!;

    /// <summary>The host's own face.</summary>
    [Field] private Texture m_introImage = null!;

    private AvatarPartialName m_sender = new();
    private ScrollView? m_list;
    private PortraitLoader? m_portrait;

    public string SenderGUID => m_sender.guid ?? "";

    /// <summary>As it is displayed.</summary>
    public string SenderName => m_senderNameLabel.Text;

    /// <summary>The newest first.</summary>
    public IReadOnlyList<MailMessageModel> Messages { get; private set; } = [];

    /// <summary>None while it is not there.</summary>
    public Texture? ProfileTexture => m_profilePhoto.Texture;

    public bool isIntro => SenderGUID == INTRO_SENDER;

    private static AvatarModel? Me => Player.instance?.avatar?.data;

    public void Init(AvatarPartialName sender, IReadOnlyList<MailMessageModel> messages, MailScreen screen)
    {
        m_sender = sender;
        Messages = messages;
        Object.Name = $"Sender:{SenderGUID}";
        m_list = Object.GetAbove<ScrollView>();
        screen.RegisterButton(Object.Require<Button>());
        m_addFriendButton.Clicked.Add(AddFriend);
        m_addFriendButton.Object.Active = !isIntro && !IsFriend();
        m_counterLabel.Text = $"{messages.Count}";
        m_senderNameLabel.Text = isIntro ? StringManager.Format("SCREEN_MAIL_INTRO_NAME") : HebrewInput.HebrewFix(sender.name ?? "");
        m_profilePhoto.Texture = isIntro ? m_introImage : null;
        m_pictureLoadingRotator.Active = false;
        SetOnlineStatus(sender.online);
        SetBackground(false);
    }

    /// <param name="isWriting">An answer to this sender is being written.</param>
    public void SetBackground(bool isWriting)
    {
        m_newMark.Active = Messages.Any(static message => !message.read);
        m_senderItemBackground.Name =
            isWriting ? WRITING_MESSAGE_BACKGROUND_SPRITE_NAME
            : m_newMark.Active ? UNREAD_MESSAGE_BACKGROUND_SPRITE_NAME
            : READ_MESSAGE_BACKGROUND_SPRITE_NAME;
    }

    public void SetReading(bool isReading)
    {
        SetBackground(false);
        if (isReading)
            m_senderItemBackground.Name = READING_MESSAGE_BACKGROUND_SPRITE_NAME;
    }

    public void SetOnlineStatus(bool isOnline) =>
        m_senderOnlineStatus.Name = isOnline ? UIFriendItem.ONLINE_SPRITE_NAME : UIFriendItem.OFFLINE_SPRITE_NAME;

    public void SetMessageRead(MailMessageModel message)
    {
        MailMessageManager.instance?.MarkRead(message);
        // The host's letter is in no mailbox.
        message.read = true;
        SetReading(true);
    }

    public bool IsFriend() => Me?.IsFriend(SenderGUID) == true;

    public void AddFriend()
    {
        if (Me is not { } me || IsFriend())
            return;
        me.AddFriend(SenderGUID);
        Player.instance!.Save();
        m_addFriendButton.Object.Active = false;
        PopupManager.Instance?.Show("OkNotificationPopup", null, "SCREEN_MAIL_FRIEND_ADDED", false);
    }

    protected override void OnDestroyed() => m_portrait?.Unload();

    /// <summary>Holds the face only while one can see it in the list.</summary>
    protected override void OnFrameStep()
    {
        if (isIntro)
            return;
        var isVisible = IsVisible();
        if (isVisible && m_portrait == null)
        {
            m_portrait = new PortraitLoader(SenderGUID);
            m_pictureLoadingRotator.Active = true;
        }
        else if (!isVisible && m_portrait != null)
        {
            m_portrait.Unload();
            m_portrait = null;
            m_profilePhoto.Texture = null;
            m_pictureLoadingRotator.Active = false;
        }
        if (m_portrait?.Step(App.Clock.Delta) != true)
            return;
        m_profilePhoto.Texture = m_portrait.picture;
        m_pictureLoadingRotator.Active = false;
    }

    private bool IsVisible() =>
        m_list != null && Math.Abs(m_list.Object.FromWorld(Object.Position).Y) < (m_list.Size.Y + m_senderItemBackground.Size.Y) / 2;
}
