/*
 * Puts the choice of a present before the player in two ways, both built on PresentChoice and fed
 * from the choices that PresentsManager holds. Frame steps drive the loading of pictures, and each
 * click is offered to Press before the other buttons are looked at. The screen gives the reward
 * itself and marks the present as claimed; the popup hands the chosen index to its callback.
 */
using System.Globalization;
using Type = Nuvra.Client.Data.RewardModel.RewardType;

namespace Nuvra.Client.Economy;

/// <summary>Lets the player open a present and keep one of the things in it.</summary>
public class PresentScreen : MenuScreen
{
    [Bind] private Label m_headerText = null!;
    [Bind] private Label m_selectLabel = null!;
    [Bind] private Label m_okLabel = null!;
    [Bind] private Button m_acceptButton = null!;
    private PresentChoice m_choice = null!;

    protected override void OnInit()
    {
        // Types named here wait for their picture to load; the rest, such as Currency, are drawn
        // at once.
        m_choice = new PresentChoice(Object, m_acceptButton, static type => type is Type.Item or Type.Furniture or Type.Buff);
        StringManager.SetText(m_headerText, "PRESENT_SCREEN__HEADER_TEXT");
        StringManager.SetText(m_selectLabel, "SELECT_PRESENT_LABEL");
        HebrewInput.SetLabelReversed(StringManager.Format("ACCEPT_PRESENT_BUTTON"), ref m_okLabel);
    }

    protected override void OnShow(string? param, string? guid) => m_choice.Show(PresentsManager.instance?.choices ?? []);

    protected override void OnHide() => m_choice.Hide();

    protected override void OnFrameStep() => m_choice.Step();

    protected override void OnButtonClicked(string name)
    {
        if (m_choice.Press(name))
            return;
        // Accepting without a selection falls to the next test and does nothing. ExitButton skips
        // this block, so the present stays unclaimed and can be offered again.
        if (name == "AcceptButton" && m_choice.Selected is { } reward)
        {
            PresentChoice.Report(reward);
            Player.instance?.GiveRewards([reward]);
            PresentsManager.instance?.SetPresentClaimed();
        }
        else if (name != "ExitButton")
            return;
        m_menuManager!.SetScreen("HUD", true);
    }
}

/// <summary>The same choice over any screen. It gives nothing, but tells whoever asked what was chosen.</summary>
public class PresentPopup : PopupBase
{
    [Bind] private Label m_headerLabel = null!;
    [Bind] private Label m_selectLabel = null!;
    [Bind] private Label m_okLabel = null!;
    [Bind] private Button m_acceptButton = null!;
    private PresentChoice m_choice = null!;

    protected override void OnInit()
    {
        m_choice = new PresentChoice(Object, m_acceptButton, static type => type == Type.Item);
        HebrewInput.SetLabelReversed(StringManager.Format("PRESENT_SCREEN__HEADER_TEXT"), ref m_headerLabel);
        StringManager.SetText(m_selectLabel, "SELECT_PRESENT_LABEL");
        HebrewInput.SetLabelReversed(StringManager.Format("ACCEPT_PRESENT_BUTTON"), ref m_okLabel);
    }

    protected override void OnShow(string? param) => m_choice.Show(PresentsManager.instance?.choices ?? []);

    protected override void OnHide() => m_choice.Hide();

    protected override void OnUpdate() => m_choice.Step();

    protected override void OnButtonClicked(string name)
    {
        if (m_choice.Press(name) || name != "AcceptButton" || m_choice.Selected is not { } reward)
            return;
        PresentChoice.Report(reward);
        // Copied before Back, because OnHide ends in PresentChoice.Hide, which sets SelectedIndex
        // to -1.
        var (callback, index) = (m_callback, m_choice.SelectedIndex);
        m_popupManager?.Back();
        // The index counts from 0, so "Option2" arrives as "1"; false says that the popup was not
        // canceled.
        callback?.Invoke(false, [index.ToString(CultureInfo.InvariantCulture)]);
    }
}
