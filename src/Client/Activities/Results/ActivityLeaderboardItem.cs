namespace Nuvra.Client.Activities;

/// <summary>A row of a leaderboard, with the player's face. Whoever makes it fills it.</summary>
public class ActivityLeaderboardItem : Component
{
    [Bind("ProfilePicture")] private PictureWidget m_profilePicture = null!;
    [Bind("Ribbon")] private SpriteWidget m_ribbon = null!;
    [Bind("Medal")] private SpriteWidget m_medal = null!;
    [Bind("Number")] private Label m_number = null!;
    [Bind("Name")] private Label m_name = null!;
    [Bind("Score")] private Label m_score = null!;
    [Bind("MediumRotatingLoader")] private RotatingLoader m_loader = null!;
    [Bind("NoProfilePicture")] private SceneObject m_noProfilePicture = null!;
    [Bind("ProfilePictureBackground")] private SceneObject m_profilePictureBackground = null!;
    [Bind("Back")] private SpriteWidget m_back = null!;
    private Photo? m_photo;

    public PictureWidget ProfilePicture => m_profilePicture;
    public SpriteWidget RibbonSprite => m_ribbon;
    public SpriteWidget MedalSprite => m_medal;
    public Label RibbonLabel => m_number;
    public Label NameLabel => m_name;
    public Label ScoreLabel => m_score;

    public string OwnerGUID
    {
        get;
        set
        {
            field = value;
            m_back.Name = value == Player.instance?.avatar?.guid ? "row-own" : "row";
        }
    } = "";

    /// <summary>Whose photo is to be shown.</summary>
    public ProfilePicture? ProfilePictureData { get; set; }

    public void Init()
    {
        ProfilePictureData = null;
        m_photo = null;
        m_loader.Init(1, true);
        m_loader.Object.Active = true;
        m_profilePictureBackground.Active = true;
        m_noProfilePicture.Active = m_profilePicture.Object.Active = m_medal.Object.Active = false;
    }

    protected override void OnFrameStep()
    {
        if (ProfilePictureData is { ready: true } data)
        {
            ProfilePictureData = null;
            m_photo = data.photo;
            m_photo?.LoadPicture();
            if (m_photo == null)
                Show(null);
        }
        if (m_photo is not { pictureState: Photo.LoadState.Loaded or Photo.LoadState.Failed })
            return;
        Show(m_photo.picture);
        m_photo = null;
    }

    private void Show(Texture? face)
    {
        m_loader.Object.Active = false;
        m_profilePicture.Texture = face;
        m_profilePicture.Object.Active = face != null;
        m_noProfilePicture.Active = face == null;
    }
}
