namespace Nuvra.Client.Social;

/// <summary>Covers the mail screen while the player chooses something for a letter, from pages.</summary>
public abstract class MailChooser : Component
{
    [Bind("Grid")] protected PageStrip m_pages = null!;

    /// <summary>Writes the texts that stay, once.</summary>
    public abstract void OnInit();

    /// <summary>Fetches anew what there is to choose from.</summary>
    public abstract void OnShow();

    public void OnHide() => m_pages.Clear();

    /// <summary>Takes the arrows, by the ends of their names.</summary>
    public void OnButtonClicked(string name)
    {
        if (name.EndsWith("LeftButton", StringComparison.Ordinal))
            m_pages.Turn(-1);
        else if (name.EndsWith("RightButton", StringComparison.Ordinal))
            m_pages.Turn(1);
    }
}
