using System.Numerics;

namespace Nuvra.Client.Ui;

/// <summary>
/// Shows a page of our own server: its headings, paragraphs, pictures and links, one below the other. What lies elsewhere
/// opens in the system's browser.
/// </summary>
public class WebView : Component
{
    private const string TEMPLATE = "ui_sharedart:Prefabs/WebPage";

    /// <summary>Units between two parts of a page.</summary>
    private const float GAP = 36;

    /// <summary>Units that the paper's edges take, above and below.</summary>
    private const float EDGE = 24;

    private readonly List<Widget> m_parts = [];
    private readonly List<(AssetRequest Request, Action<Texture?> Show)> m_pictures = [];
    private AssetRequest? m_template;
    private SceneObject? m_page;
    private Widget? m_paper;
    private ScrollView? m_view;
    private SceneObject? m_content;
    private SceneObject? m_scrollBar;
    private SceneObject? m_wait;
    private Vector4 m_insets;
    private WebRequest? m_request;
    private string m_address = "";

    /// <summary>How much of the window stays free on each side, as shares of it.</summary>
    public void SetInsets(float top, float left, float bottom, float right)
    {
        m_insets = new Vector4(top, left, bottom, right);
        if (m_paper?.Object.Get<Anchors>() is not { } edges)
            return;
        edges.Top = new Vector2(1 - top, 0);
        edges.Left = new Vector2(left, 0);
        edges.Bottom = new Vector2(bottom, 0);
        edges.Right = new Vector2(1 - right, 0);
    }

    public void Load(string address)
    {
        m_request?.Cancel();
        m_request = null;
        m_address = address;
        Clear();
        if (m_page == null)
            return;
        if (IsOurs(address))
            m_request = App.platform.Web.Get(Game.instance?.GetLocale() == "he_IL" && !address.Contains('?') ? $"{address}?lang=he" : address);
        else
            Show([Text("WEB_PAGE_ELSEWHERE"), new WebPart(WebPartKind.Link, StringManager.Format("WEB_PAGE_OPEN_BROWSER"), address)]);
    }

    protected override void OnCreated() => m_template = PackageManager.instance!.GetAsset(TEMPLATE);

    protected override void OnDestroyed() => m_request?.Cancel();

    protected override void OnFrameStep()
    {
        if (m_template is { isComplete: true })
            TakeTemplate(m_template);
        if (m_page == null)
            return;
        m_view!.Size = m_paper!.Size - new Vector2(0, 2 * EDGE);
        m_scrollBar!.Active = m_view.ShownPart < 1;
        for (var i = m_pictures.Count - 1; i >= 0; i--)
            if (m_pictures[i] is { Request.isComplete: true } arrived)
            {
                m_pictures.RemoveAt(i);
                arrived.Show(arrived.Request.result as Texture);
            }
        if (m_request is not { Done: true } answer)
            return;
        m_request = null;
        if (answer.Succeeded && Uri.TryCreate(m_address, UriKind.Absolute, out var address) && WebPage.Read(answer.Text, address) is { Count: > 0 } parts)
            Show(parts);
        else
            Show([Text("WEB_PAGE_NOT_FOUND"), new WebPart(WebPartKind.Link, StringManager.Format("WEB_PAGE_TRY_AGAIN"), m_address)]);
    }

    private static WebPart Text(string id) => new(WebPartKind.Heading, StringManager.Format(id), "");

    private static bool IsOurs(string address) =>
        Uri.TryCreate(address, UriKind.Absolute, out var uri) && WebAddress.IsHttp(address)
        && Config.Instance?.GetValue("web_homepage", "")?.Split('/')[0].Equals(uri.Authority, StringComparison.OrdinalIgnoreCase) == true;

    private void TakeTemplate(AssetRequest request)
    {
        m_template = null;
        if (request.result is not Template template)
        {
            App.Log.Warning($"[WebView] Error fetching prefab: {request.errorMessage}");
            return;
        }
        m_page = template.Make(Stage, Object);
        Binding.BindComponent(this, ref m_paper, "Paper");
        Binding.BindComponent(this, ref m_view, "View");
        Binding.BindGameObject(this, ref m_content, "Content");
        Binding.BindGameObject(this, ref m_scrollBar, "ScrollBar");
        Binding.BindGameObject(this, ref m_wait, "Wait");
        SetInsets(m_insets.X, m_insets.Y, m_insets.Z, m_insets.W);
        Load(m_address);
    }

    private void Clear()
    {
        foreach (var part in m_parts)
            part.Object.Destroy();
        m_parts.Clear();
        m_pictures.Clear();
        if (m_wait != null)
            m_wait.Active = true;
    }

    private void Show(List<WebPart> parts)
    {
        m_wait!.Active = false;
        foreach (var part in parts)
            Add(part);
        Stack();
        m_view!.ToStart();
    }

    /// <summary>Each kind of part is a copy of the template's object of that name.</summary>
    private void Add(WebPart part)
    {
        var made = m_page!.Find($"Parts/{part.kind}")!.Copy(m_content);
        m_parts.Add(made.Require<Widget>());
        if (part.kind == WebPartKind.Picture)
        {
            FetchPicture(part.address, made.Require<PictureWidget>());
            return;
        }
        var label = made.Get<Label>() ?? made.Child("Label")!.Require<Label>();
        label.Text = RightToLeft.Fix(part.text);
        if (part.kind == WebPartKind.Paragraph)
            label.Align = RightToLeft.IsMostlyHebrew(part.text) ? TextAlign.Right : TextAlign.Left;
        if (part.kind == WebPartKind.Link)
            made.Require<Button>().Clicked.Add(() => Follow(part.address));
    }

    private void Follow(string address)
    {
        if (IsOurs(address))
            Load(address);
        else
            App.platform.OpenBrowser(address);
    }

    /// <summary>Makes room for a picture once it is there; one that cannot be had takes none.</summary>
    private void FetchPicture(string address, PictureWidget widget)
    {
        var widest = widget.Size.X;
        widget.Size = Vector2.Zero;
        if (IsOurs(address))
            App.platform.Web.Get(address, answer => Show(answer.Succeeded && PictureFile.Read(answer.Bytes) is { } picture ? new Texture(picture) : null));
        else if (!address.Contains('/'))
            m_pictures.Add((PackageManager.instance!.GetAsset(address), Show));

        void Show(Texture? picture)
        {
            if (!widget.Exists() || picture == null)
                return;
            widget.Texture = picture;
            widget.Size = new Vector2(picture.Width, picture.Height) * Math.Min(2, widest / picture.Width);
            Stack();
        }
    }

    private void Stack()
    {
        var height = 0f;
        foreach (var part in m_parts)
        {
            (part as Label)?.LayOut();
            part.Object.LocalPosition = new Vector3(0, -height, 0);
            if (part.Size.Y > 0)
                height += part.Size.Y + GAP;
        }
    }
}
