namespace Nuvra.Client.Ui;

/// <summary>Opens pages of ours below the strip of "WebScreen", and reports how long they were read.</summary>
public class WebViewManager : ManagerBase<WebViewManager>
{
    /// <summary>Our pages, by their places in the setting "web_navigation_links".</summary>
    public enum Page
    {
        Contact = 0,
        Questions = 1,
        Parents = 2,
        Blog = 4,
    }

    private const string SCREEN = "WebScreen";

    // Shares of the window that the page leaves free.
    private const float HEADER_PADDING = 0.12f;
    private const float FOOTER_PADDING = 0;
    private const float SIDE_PADDING = 0;

    private string m_url = "";
    private WebView? m_webView;
    private DateTime m_startTime;

    protected override void OnInit()
    {
        App.Log.Info("[WebViewManager] Initializing");
        SetReady();
    }

    public void Show(Page page)
    {
        var links = Config.Instance?.GetValue("web_navigation_links", "")?.Split('|') ?? [];
        var link = (int)page < links.Length ? links[(int)page] : "";
        Show($"{Config.Instance?.GetValue("web_protocol", "")}://{Config.Instance?.GetValue("web_homepage", "")}{link}");
    }

    public void Show(string url)
    {
        m_url = url;
        if (MenuManager.Instance is { } menus && menus.currentScreenName != SCREEN)
            menus.SetScreen(SCREEN, false);
        AnalyticsManager.Instance?.ReportEvent("webview_page_shown", new() { ["url"] = url });
        m_startTime = App.Clock.Now;
        App.Log.Info($"[WebViewManager] Showing {url}");
        m_webView ??= Stage.Create("Mobile", Object).Add<WebView>();
        m_webView.SetInsets(HEADER_PADDING, SIDE_PADDING, FOOTER_PADDING, SIDE_PADDING);
        m_webView.Load(url);
    }

    public void Hide()
    {
        if (m_url != "")
            AnalyticsManager.Instance?.ReportEvent("webview_page_hidden", new() { ["url"] = m_url, ["time_in_webview"] = $"{(int)(App.Clock.Now - m_startTime).TotalSeconds}" });
        m_webView?.Object.Destroy();
        m_webView = null;
        m_url = "";
    }
}
