namespace Nuvra.Client.Social;

/// <summary>A friend on a page: name, portrait, and whether it plays right now.</summary>
public class UIFriendItem : Component, IPageItem
{
    public const string ONLINE_SPRITE_NAME = "UI_Passport_Friends_Frame_Online";
    public const string OFFLINE_SPRITE_NAME = "UI_Passport_Friends_Frame_Offline";

    [Bind] private SpriteWidget m_status = null!;
    [Bind] private PictureWidget m_profileImage = null!;
    [Bind] private SpriteWidget m_defaultBlankPicture = null!;
    [Bind] private Label m_label = null!;
    [Bind] private SpinnerWidget m_loadingSpinner = null!;

    private PortraitLoader? m_portrait;

    public AvatarPartialName AvatarData { get; private set; } = new();
    public string guid => AvatarData.guid ?? "";

    /// <summary>As it is displayed.</summary>
    public string name => m_label.Text;

    /// <summary>None until it is known.</summary>
    public Photo? ProfilePicturePhoto => m_portrait?.photo;

    public void Init(AvatarPartialName avatar)
    {
        AvatarData = avatar;
        Object.Name = guid;
        m_label.Text = HebrewInput.HebrewFix(avatar.name ?? "");
        m_loadingSpinner.Init(StringManager.Format("SCREEN_LOADING_LABEL"));
        m_loadingSpinner.Stop();
        SetOnlineStatus(avatar.online);
        ShowPicture();
    }

    public void SetOnlineStatus(bool isOnline) => m_status.Name = isOnline ? ONLINE_SPRITE_NAME : OFFLINE_SPRITE_NAME;

    /// <summary>Fetches the portrait, unless it is there.</summary>
    public void LoadPicture()
    {
        if (m_portrait != null)
            return;
        m_portrait = new PortraitLoader(guid);
        m_loadingSpinner.Spin();
    }

    /// <summary>Also gives up what is still on its way.</summary>
    public void UnloadPicture()
    {
        m_portrait?.Unload();
        m_portrait = null;
        m_loadingSpinner.Stop();
        ShowPicture();
    }

    protected override void OnDestroyed() => m_portrait?.Unload();

    protected override void OnFrameStep()
    {
        if (m_portrait?.Step(App.Clock.Delta) != true)
            return;
        m_loadingSpinner.Stop();
        ShowPicture();
    }

    /// <summary>Without one the blank face shows.</summary>
    private void ShowPicture()
    {
        m_profileImage.Texture = m_portrait?.picture;
        m_profileImage.Object.Active = m_profileImage.Texture != null;
        m_defaultBlankPicture.Object.Active = m_profileImage.Texture == null;
    }
}
