using System.Numerics;

namespace Nuvra.Client.Startup;

/// <summary>
/// What the player sees of the loader. Everything is laid out for a picture of 1920 x 1080, counted from its upper left
/// corner, and scaled to the window's height.
/// </summary>
[Order(1)]
public class LoaderScreen : Component
{
    private const float LOADING_IMAGE_WIDTH = 1920;
    private const float LOADING_IMAGE_HEIGHT = 1080;
    private const float TIP_INTERVAL = 5;
    private const float SPINNER_DEGREES = 0.5f;

    private static readonly Vector2 PROGRESS_BAR_BACKGROUND_POS = new(700, 960);
    private static readonly Vector2 PROGRESS_BAR_FOREGROUND_POS = new(712, 968);
    private static readonly Vector2 SPINNER_OFFSET = new(0, -75);

    [Field] private Texture? m_splash;
    [Field] private Texture? m_logo;
    [Field] private Texture? m_background;
    [Field] private Texture? m_overlay;
    [Field] private Texture? m_barBackground;
    [Field] private Texture? m_barForeground;
    [Field] private Texture? m_spinner;
    [Field] private Texture? m_errorPanel;
    [Field] private Texture? m_updatePanel;
    [Field] private Texture? m_updatePicture;
    [Field] private Texture? m_button;
    [Field] private Texture? m_buttonPressed;
    [Field] private Font? m_bodyFont;

    private Loader m_loader = null!;
    private InstantScreen m_screen = null!;
    private float m_spinnerAngle;
    private float m_tipTimer;
    private string m_tip = "";

    private float scale => Stage.Size.Y / LOADING_IMAGE_HEIGHT;

    private static bool isHebrew => Config.Instance?.GetValue<string>("locale", null) == "he_IL";

    protected override void OnCreated()
    {
        m_loader = Object.Require<Loader>();
        m_screen = Object.GetOrAdd<InstantScreen>();
    }

    protected override void OnFrameStep()
    {
        if (m_bodyFont == null)
            return;
        var state = m_loader.state;
        if (state <= Loader.State.SPLASH_FADE_OUT)
            DrawFull(m_splash);
        else if (state is not (Loader.State.CHECK_STATUS or Loader.State.RECONNECTING_GATEWAY or Loader.State.CLEANUP))
            DrawLogo(turns: state < Loader.State.ERROR_CONNECTION);
        switch (state)
        {
            case >= Loader.State.LOADING_MAIN and <= Loader.State.INITIALIZING_REMOTE:
                DrawProgress();
                break;
            case Loader.State.ERROR_UPDATE_REQUIRED:
                DrawUpdatePanel();
                break;
            case Loader.State.ERROR_CONNECTION or Loader.State.ERROR_GENERAL or Loader.State.ERROR_SERVER_OFFLINE:
                DrawErrorPanel(state);
                break;
        }
        if (Darkness(state) is > 0 and var darkness)
            DrawFull(m_overlay, darkness);
    }

    /// <summary>How much of the dark cover lies over everything.</summary>
    private float Darkness(Loader.State state)
    {
        var (from, to) = state switch
        {
            Loader.State.FADING_IN or Loader.State.NUVRA_LOGO_FADING_IN => (1, 0),
            Loader.State.SPLASH_FADE_OUT or Loader.State.FADING_OUT => (0, 1),
            Loader.State.DONE => (1, 1),
            _ => (0, 0),
        };
        return Easing.Apply(from, to, m_loader.timer, Loader.FADING_DURATION, EasingType.IN_CUBIC);
    }

    // ---- Places

    /// <summary>A rectangle of the reference picture as pixels of the window.</summary>
    private Rect Place(float left, float top, float width, float height) => new(
        (Stage.Size.X - LOADING_IMAGE_WIDTH * scale) / 2 + left * scale, Stage.Size.Y - (top + height) * scale, width * scale, height * scale);

    private Rect Centered(float top, float width, float height) => Place((LOADING_IMAGE_WIDTH - width) / 2, top, width, height);

    private void Draw(Texture? texture, Rect place, float alpha = 1, float degrees = 0, float part = 1)
    {
        if (texture != null)
            m_screen.Picture(texture, place, alpha, degrees, part);
    }

    /// <summary>Over the whole window, whatever its shape.</summary>
    private void DrawFull(Texture? texture, float alpha = 1)
    {
        var width = Math.Max(Stage.Size.X, LOADING_IMAGE_WIDTH * scale);
        var height = width / LOADING_IMAGE_WIDTH * LOADING_IMAGE_HEIGHT;
        Draw(texture, new Rect((Stage.Size.X - width) / 2, (Stage.Size.Y - height) / 2, width, height), alpha);
    }

    private void Write(string text, float size, Rect place, TextAlign align = TextAlign.Center) =>
        m_screen.Text(text, m_bodyFont!, size * scale, place, align);

    // ---- Pieces

    private void DrawLogo(bool turns)
    {
        DrawFull(m_background);
        if (m_logo != null)
            Draw(m_logo, Centered((LOADING_IMAGE_HEIGHT - 1.35f * m_logo.Height) / 2, m_logo.Width, m_logo.Height));
        if (turns)
            m_spinnerAngle = (m_spinnerAngle - SPINNER_DEGREES) % 360;
        if (m_spinner != null)
            Draw(m_spinner, Place(
                LOADING_IMAGE_WIDTH / 2 + SPINNER_OFFSET.X - m_spinner.Width / 2f, LOADING_IMAGE_HEIGHT / 2 - SPINNER_OFFSET.Y - m_spinner.Height / 2f,
                m_spinner.Width, m_spinner.Height), degrees: m_spinnerAngle);
    }

    private void DrawProgress()
    {
        if (m_barBackground != null && m_barForeground != null)
        {
            Draw(m_barBackground, Place(PROGRESS_BAR_BACKGROUND_POS.X, PROGRESS_BAR_BACKGROUND_POS.Y, m_barBackground.Width, m_barBackground.Height));
            Draw(m_barForeground, Place(PROGRESS_BAR_FOREGROUND_POS.X, PROGRESS_BAR_FOREGROUND_POS.Y, m_barForeground.Width, m_barForeground.Height), part: m_loader.progress);
        }
        Write($"{Game.VERSION}/{GatewayClient.instance.selectedEnv}", 30, new Rect(Stage.Size.X - 420 * scale, Stage.Size.Y - 60 * scale, 400 * scale, 40 * scale), TextAlign.Right);
        m_tipTimer -= App.Clock.Delta;
        if (m_tipTimer <= 0)
        {
            var tips = isHebrew ? LoaderTexts.HebrewTips : LoaderTexts.Tips;
            m_tip = tips[Stage.Random.Range(0, tips.Length)];
            m_tipTimer = TIP_INTERVAL;
        }
        // Wide enough for the longest of them in one line; even two end above the bar.
        Write(m_tip, 45, Centered(PROGRESS_BAR_BACKGROUND_POS.Y - 130, 1200, 120));
    }

    private void DrawErrorPanel(Loader.State state)
    {
        const float top = (LOADING_IMAGE_HEIGHT - 756) / 2;
        var texts = LoaderTexts.For(state, isHebrew);
        var text = state == Loader.State.ERROR_SERVER_OFFLINE ? m_loader.offlineTitle : texts.Text;
        var details = state switch
        {
            Loader.State.ERROR_SERVER_OFFLINE => m_loader.offlineMessage,
            Loader.State.ERROR_CONNECTION => string.Format(texts.Details, m_loader.errorCode, m_loader.errorMessage),
            _ => "",
        };
        Draw(m_errorPanel, Centered(top, 940, 756));
        // What needs more lines than have room loses its end; here are four.
        Write(text, 45, Centered(top + 65, 846, 225));
        Write(details, 45 * 0.7f, Centered(top + 300, 846, 260));
        DrawButton(texts.Button, top + 618);
    }

    private void DrawUpdatePanel()
    {
        const float top = (LOADING_IMAGE_HEIGHT - 756) / 2;
        var texts = LoaderTexts.For(Loader.State.ERROR_UPDATE_REQUIRED, isHebrew);
        Draw(m_updatePanel, Centered(top, 1200, 756));
        if (m_logo != null)
            Draw(m_logo, Centered(top - m_logo.Height / 4f, m_logo.Width / 2f, m_logo.Height / 2f));
        Write(texts.Text, 56.25f, Centered(top + 90, 1040, 240));
        if (m_updatePicture != null)
            Draw(m_updatePicture, Centered(top + 340, m_updatePicture.Width / 2f, m_updatePicture.Height / 2f));
        if (m_loader.updateAddress.Length > 0)
            DrawButton(texts.Button, top + 615);
    }

    private void DrawButton(string text, float top)
    {
        if (m_button != null && m_buttonPressed != null && m_screen.Button(text, m_bodyFont!, 42 * scale, m_button, m_buttonPressed, Centered(top, 260, 115)))
            m_loader.PressButton();
    }
}
