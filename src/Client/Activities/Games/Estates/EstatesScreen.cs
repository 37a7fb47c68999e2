namespace Nuvra.Activities.Estates;

/// <summary>Tells the player what to do, and leads out.</summary>
public class EstatesScreen : MenuScreen
{
    [Bind("InstructionLabel (1)")] private Label m_label1 = null!;
    [Bind("InstructionLabel (2)")] private Label m_label2 = null!;

    protected override void OnShow(string? param, string? guid) => HideCenterLabels();

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
            Object.GetAbove<EstatesActivity>()!.LeaveGame();
    }

    public void ShowRollDice() => Write(EstatesConfig.MyTurnMessage1, EstatesConfig.MyTurnMessage2);

    public void ShowPleaseWait() => Write(EstatesConfig.OtherTurnMessage, "");

    public void ShowDoubleRollDice() => Write(EstatesConfig.MyDoubleMessage, EstatesConfig.MyTurnMessage2);

    public void ShowDoublePleaseWait() => Write(EstatesConfig.OtherDoubleMessage, "");

    public void ShowDouble() => Write(EstatesConfig.DoubleMessage, "");

    public void HideCenterLabels() => Write("", "");

    private void Write(string first, string second)
    {
        m_label1.Text = HebrewInput.HebrewFix(first);
        m_label2.Text = HebrewInput.HebrewFix(second);
        m_label1.Object.GetAll<Tween>().ForEach(static tween => tween.Replay());
    }
}
