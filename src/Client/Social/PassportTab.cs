using System.Globalization;

namespace Nuvra.Client.Social;

/// <summary>The first page: who this is, and the way to this avatar's rooms.</summary>
public class PassportTab : LuggageTabAbstract
{
    /// <summary>The popup in which one chooses the passport's background.</summary>
    internal const string BACKGROUNDS = "ChangePassportBackgroundPopup";

    private const float CITY_ICON_SCROLL_STRENGTH = 2;

    [Bind("Coins")] private PassportCoins m_coinsLabel = null!;
    [Bind] private Label m_nameTagLabel = null!;
    [Bind] private Label m_gameTimePassed = null!;
    [Bind("CityIconsList")] private PassportCityIcons m_cityIconsController = null!;
    [Bind] private ScrollView m_cityIconsList = null!;
    [Bind(".")] private AvatarBackgroundManager m_backgroundManager = null!;
    [Bind] private SceneObject m_backgroundCatalogButton = null!;
    [Bind] private SceneObject m_cityButtons = null!;
    [Bind("CityButtons/Left")] private SceneObject m_left = null!;
    [Bind("CityButtons/Right")] private SceneObject m_right = null!;
    private CurrentAvatar? m_currentAvatar;
    private string? m_shownName;

    public override void Init(string? param, CurrentAvatar? avatar)
    {
        if (avatar == null && Player.instance?.avatar is { } own)
            avatar = new CurrentAvatar(own);
        m_currentAvatar = avatar;
        if (avatar == null)
            return;
        m_coinsLabel.Init(avatar);
        m_gameTimePassed.Text = (avatar.data?.GetAgeInDays() ?? 0).ToString(CultureInfo.InvariantCulture);
        m_backgroundManager.Init(avatar);
        m_backgroundCatalogButton.Active = !avatar.isRemote;
        foreach (var button in m_cityButtons.GetAll<Button>(withInactive: true))
            button.Clicked.Add(OnButtonClick);
        foreach (var frame in Object.GetAll<NuvraUIFrame>(withInactive: true))
            frame.SetElementColors(NuvraUIElementBase.GetNormalizedColorFromIntArray(NuvraUIFrame.BLUE_FRAME));
        m_cityIconsList.ToStart();
        m_cityIconsController.Init(avatar);
        ShowChanges();
    }

    public override void OnButtonClick()
    {
        switch (Stage.Interface.Sender?.Object.Name)
        {
            case "Right":
                m_cityIconsList.Step(ReadingDirection.Sign * CITY_ICON_SCROLL_STRENGTH);
                break;
            case "Left":
                m_cityIconsList.Step(-ReadingDirection.Sign * CITY_ICON_SCROLL_STRENGTH);
                break;
            default:
                App.Log.Error("[PassportTab] error in switch -- OnButtonClick");
                break;
        }
    }

    protected override void OnFrameStep()
    {
        ShowChanges();
        var (back, on) = ReadingDirection.Sign > 0 ? (m_left, m_right) : (m_right, m_left);
        (back.Active, on.Active) = (m_cityIconsList.Position > 0, m_cityIconsList.Position < 1);
    }

    /// <summary>Name and coins may change while one looks.</summary>
    private void ShowChanges()
    {
        if (m_currentAvatar == null)
            return;
        if (m_currentAvatar.data?.name is var name && name != m_shownName)
            m_nameTagLabel.Text = HebrewInput.HebrewFix((m_shownName = name) ?? "");
        m_coinsLabel.SetAmount(m_coinsLabel.GetBalance());
    }

    public void ShowBackgroundCatalog()
    {
        PopupManager.Instance?.Show(BACKGROUNDS, null, false);
        if (PopupManager.Instance?.GetCurrentPopup() is AvatarBackgroundCatalog catalog)
            catalog.OnItemClickedAction = OnCatalogBackgroundClicked;
    }

    public void OnCatalogBackgroundClicked(AvatarBackgroundItem item) => m_backgroundManager.CatalogItemClicked(item);
}
