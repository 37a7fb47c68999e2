namespace Nuvra.Client.Ui;

/// <summary>Asks for patience while the client connects again.</summary>
public class GenericPleaseWaitScreen : MenuScreen
{
    private Label? m_label;

    protected override void OnInit() => Binding.BindComponent(this, ref m_label, "PleaseWaitLabel");

    protected override void OnShow(string? param, string? guid)
    {
        if (!string.IsNullOrEmpty(param))
            m_label!.Text = param;
    }
}

/// <summary>A small cover with a text that screens show while a request runs.</summary>
public class PleaseWaitOverlay : Component
{
    private Label? m_label;

    public string LabelText
    {
        set
        {
            Bind();
            m_label!.Text = value;
        }
    }

    protected override void OnEnabled() => Bind();

    private void Bind()
    {
        if (m_label == null)
            Binding.BindComponent(this, ref m_label, "PleaseWaitLabel");
    }
}
