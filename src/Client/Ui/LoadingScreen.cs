using System.Globalization;

namespace Nuvra.Client.Ui;

/// <summary>Covers the way into the world, and tells the player something worth knowing meanwhile.</summary>
public class LoadingScreen : MenuScreen
{
    private const string TIPS = "LOADING_SCREEN_TIPS";
    private const char BETWEEN_TIPS = '_';
    private const char BETWEEN_PARTS = '|';
    private const string DEFAULT_SLIDE = "tip001";

    private SceneObject[] m_slides = [];
    private SceneObject[] m_icons = [];
    private PictureWidget? m_newsTexturePlacement;
    private Label? m_textBoxHeader;
    private Label? m_textBoxBody;
    private SceneObject? m_exitButton;
    private string[] m_tips = [];
    private DateTime m_loadingStartTime;

    protected override void OnInit()
    {
        // Screens are hidden once before they are ever shown, and that counts as a loading too.
        m_loadingStartTime = App.Clock.Now;
        Binding.BindComponent(this, ref m_textBoxHeader, "Headline");
        Binding.BindComponent(this, ref m_textBoxBody, "Body");
        Binding.BindComponent(this, ref m_newsTexturePlacement, "NewsTexture");
        Binding.BindGameObject(this, ref m_exitButton, "ExitButton");
        m_newsTexturePlacement!.Texture = null;
        m_textBoxHeader!.Text = "";
        m_textBoxBody!.Text = "";
        m_slides = TakeChildren("Slides");
        m_icons = TakeChildren("Icons");
        m_tips = StringManager.Instance?.GetString(TIPS)?.Split(BETWEEN_TIPS) ?? [];
    }

    protected override void OnShow(string? param, string? guid)
    {
        m_loadingStartTime = App.Clock.Now;
        OfferExit();
        m_textBoxHeader!.Object.Active = false;
        Show(m_icons, static _ => false);
        Show(m_slides, static _ => false);
        if (m_tips.Length > 0)
            ShowTip(m_tips[Stage.Random.Range(0, m_tips.Length)]);
    }

    protected override void OnFrameStep() => OfferExit();

    /// <summary>Before the player is ready there is no way into a zone.</summary>
    private void OfferExit() => m_exitButton!.Active = Game.instance?.state is Game.State.EnteringGame or Game.State.InGame;

    protected override void OnHide()
    {
        if (AnalyticsManager.Instance is { initialized: true } analytics)
            analytics.ReportEvent("loading_done", new() { ["loading_time"] = (App.Clock.Now - m_loadingStartTime).TotalSeconds.ToString(CultureInfo.InvariantCulture) });
    }

    /// <summary>Nothing is open yet.</summary>
    public override bool OnEscape() => true;

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton" && Player.instance?.avatar?.data != null)
            ChatManager.instance?.TurnBack();
    }

    /// <param name="tip">"icon|slide|headline|body". A Hebrew one stands in the order of drawing, so it is turned back before it is taken apart.</param>
    private void ShowTip(string tip)
    {
        var parts = HebrewInput.HebrewFix(tip).Split(BETWEEN_PARTS);
        var icon = parts[0].Trim();
        var slide = parts.Length > 1 ? parts[1] : DEFAULT_SLIDE;
        m_textBoxHeader!.Object.Active = true;
        m_textBoxHeader.Text = HebrewInput.HebrewFix(parts.Length > 2 ? parts[2] : "");
        HebrewInput.SetLabel(m_textBoxBody!, parts.Length > 3 ? parts[3] : "");
        Show(m_icons, thing => thing.Name == icon);
        Show(m_slides, thing => PictureName(thing) == slide);
    }

    /// <summary>The name of a slide's picture within its package.</summary>
    private static string? PictureName(SceneObject slide) => slide.Get<PictureWidget>()?.Texture?.Name is { } name ? name[(name.LastIndexOf(':') + 1)..] : null;

    private SceneObject[] TakeChildren(string name)
    {
        SceneObject? holder = null;
        Binding.BindGameObject(this, ref holder, name);
        SceneObject[] children = [.. holder?.Children.OrderBy(static child => child.Name, StringComparer.Ordinal) ?? Enumerable.Empty<SceneObject>()];
        Show(children, static _ => false);
        return children;
    }

    private static void Show(SceneObject[] things, Predicate<SceneObject> isShown)
    {
        foreach (var thing in things)
            thing.Active = isShown(thing);
    }
}
