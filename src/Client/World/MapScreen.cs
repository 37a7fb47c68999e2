namespace Nuvra.Client.World;

/// <summary>The world with its six cities: one travels by touching one.</summary>
public class MapScreen : MenuScreen
{
    private MapScreenClouds? m_cloudsController;
    private List<MapScreenCityButton> m_buttons = [];

    private static string? currentGroup => ZoneManager.instance?.data?.zoneGroup;

    protected override void OnInit()
    {
        SetText("LogoLabel", "MAP_SCREEN__LOGO_LABEL");
        SetTextReversed("EuropeLabel", "MAP_SCREEN_EUROPE");
        SetTextReversed("AsiaLabel", "MAP_SCREEN_ASIA");
        SetTextReversed("AustraliaLabel", "MAP_SCREEN_AUSTRALIA");
        SetTextReversed("AfricaLabel", "MAP_SCREEN_AFRICA");
        SetTextReversed("NorthAmericaLabel", "MAP_SCREEN_NORTHAMERICA");
        SetTextReversed("SouthAmericaLabel", "MAP_SCREEN_SOUTHAMERICA");
        Binding.BindComponent(this, ref m_cloudsController, "CloudsContainer");
        m_cloudsController!.Init();
        m_buttons = Object.GetAll<MapScreenCityButton>(withInactive: true);
        foreach (var button in m_buttons)
            button.Init($"MAP_SCREEN_{button.city.ToString().ToUpperInvariant()}_BUTTON");
    }

    protected override void OnShow(string? param, string? guid) => UpdateLocators();

    private void UpdateLocators()
    {
        if (currentGroup is { } group)
            foreach (var button in m_buttons)
                button.SetCityAsCurrent(GroupOf(button.city) == group);
    }

    private static string GroupOf(MapScreenCityButton.City city) => city.ToString().ToLowerInvariant();

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
        {
            MenuManager.Instance!.SetScreen("HUD", true);
            return;
        }
        if (!name.Contains("CityButton", StringComparison.Ordinal))
            return;
        var chosen = name.Replace("CityButton", "", StringComparison.Ordinal);
        AnalyticsManager.Instance?.ReportEvent("map_screen_clicked", new() { ["origin"] = currentGroup ?? "", ["destination"] = chosen.ToLowerInvariant() });
        if (m_buttons.Find(button => button.city.ToString() == chosen) is { } target && GroupOf(target.city) != currentGroup)
            ChatManager.instance!.EnterRoom($"{GroupOf(target.city)}-landing", null);
    }
}

/// <summary>One city on the map, or the sign that the player is there.</summary>
public class MapScreenCityButton : Component
{
    public enum City
    {
        London = 0,
        Viz = 1,
        Kruger = 2,
        Devad = 3,
        Ruvuzizur = 4,
        Hollywood = 5,
    }

    [Field] private City m_city;
    private Button? m_cityButton;
    private Label? m_cityButtonLabel;

    /// <summary>The sign that the player is there.</summary>
    private SceneObject? m_locator;

    public City city => m_city;

    public void Init(string labelKey)
    {
        Binding.BindComponent(this, ref m_cityButton, $"{m_city}CityButton");
        Binding.BindComponent(this, ref m_cityButtonLabel, $"{m_city}Label");
        Binding.BindGameObject(this, ref m_locator, "Locator");
        StringManager.SetText(m_cityButtonLabel, labelKey);
    }

    public void SetCityAsCurrent(bool isCurrent)
    {
        m_locator!.Active = isCurrent;
        m_cityButton!.Object.Active = !isCurrent;
    }
}

/// <summary>Lets clouds drift over the map, each at its own pace.</summary>
public class MapScreenClouds : Component
{
    private const float MINIMUM_CLOUD_SPEED = 0.1f;
    private const float MAXIMUM_CLOUD_SPEED = 1;
    private const int OFF_SCREEN_OFFSET_MIN = 200;
    private const int OFF_SCREEN_OFFSET_MAX = 1000;
    private const string SPRITE_NAME_PREFIX = "cloud0";

    /// <summary>From the middle of the map to its edge.</summary>
    private const int WIDTH = 1366;

    private List<SpriteWidget> m_clouds = [];
    private float[] m_cloudSpeeds = [];

    public void Init()
    {
        m_clouds = Object.GetAll<SpriteWidget>(withInactive: true);
        m_cloudSpeeds = new float[m_clouds.Count];
        for (var i = 0; i < m_clouds.Count; i++)
            RandomizeCloud(i, isFirstTime: true);
    }

    private void RandomizeCloud(int index, bool isFirstTime)
    {
        m_cloudSpeeds[index] = Stage.Random.Range(MINIMUM_CLOUD_SPEED, MAXIMUM_CLOUD_SPEED);
        m_clouds[index].Name = SPRITE_NAME_PREFIX + Stage.Random.Range(1, 4);
        MoveTo(m_clouds[index], isFirstTime ? Stage.Random.Range(-WIDTH, WIDTH) : WIDTH + OFF_SCREEN_OFFSET_MIN);
    }

    protected override void OnFrameStep()
    {
        for (var i = 0; i < m_clouds.Count; i++)
        {
            var x = m_clouds[i].Object.LocalPosition.X - m_cloudSpeeds[i];
            MoveTo(m_clouds[i], x);
            if (x < -(WIDTH + Stage.Random.Range(OFF_SCREEN_OFFSET_MIN, OFF_SCREEN_OFFSET_MAX)))
                RandomizeCloud(i, isFirstTime: false);
        }
    }

    private static void MoveTo(SpriteWidget cloud, float x) => cloud.Object.LocalPosition = cloud.Object.LocalPosition with { X = x };
}

/// <summary>Says why the way is closed. Its parameter is the text itself.</summary>
public class NoZoneAccessPopup : MessagePopup
{
    private Label? m_title;
    private Label? m_OkLabel;

    protected override void OnInit()
    {
        Binding.BindComponent(this, ref m_title, "MessageLabel");
        Binding.BindComponent(this, ref m_OkLabel, "OkLabel");
    }

    protected override void OnShow(string? param)
    {
        HebrewInput.SetLabelReversed(param ?? "", ref m_title!);
        StringManager.SetText(m_OkLabel, "OK_NOTIFICATION_POPUP__MESSAGE_OK_LABEL");
    }

    protected override void OnButtonClicked(string name) => Close(canceled: false);
}
