using System.Globalization;

namespace Nuvra.Activities.QuickDraw;

/// <summary>What to do, and how both players did.</summary>
public class QuickDrawScreen : MenuScreen
{
    [Bind("P1Stat")] private Label m_playerResultLabel1 = null!;
    [Bind("P2Stat")] private Label m_playerResultLabel2 = null!;
    [Bind("P1Score")] private Label m_playerScore1 = null!;
    [Bind("P2Score")] private Label m_playerScore2 = null!;
    [Bind("Left/Mine")] private SceneObject m_mine1 = null!;
    [Bind("Right/Mine")] private SceneObject m_mine2 = null!;
    [Bind("OSF_Ready")] private SceneObject m_OSF_Ready = null!;
    [Bind("OSF_Set")] private SceneObject m_OSF_Set = null!;
    [Bind("OSF_Draw")] private SceneObject m_OSF_Draw = null!;
    [Bind("OSF_Round")] private SceneObject m_OSF_Round = null!;
    [Bind("OSFRoundLabel")] private Label m_OSF_RoundLabel = null!;
    [Bind("ReadyButton")] private SceneObject m_readyButton = null!;
    private string m_roundText = "";
    private int m_roundCount;

    protected override void OnShow(string? param, string? guid) => Instruction(QuickDrawActivity.Instruction.Clear);

    /// <summary>Who has had enough goes, and the other one wins.</summary>
    protected override void OnButtonClicked(string name)
    {
        if (name == "QuickDrawExitButton")
            Object.GetAbove<QuickDrawActivity>()!.Leave();
    }

    public void Instruction(QuickDrawActivity.Instruction instruction)
    {
        Show(m_OSF_Ready, instruction == QuickDrawActivity.Instruction.Ready);
        Show(m_OSF_Set, instruction == QuickDrawActivity.Instruction.Set);
        Show(m_OSF_Draw, instruction == QuickDrawActivity.Instruction.Draw);
        if (instruction == QuickDrawActivity.Instruction.RoundCount)
            m_OSF_RoundLabel.Text = Game.instance?.GetLocale() == "he_IL" ? $"{m_roundCount}{m_roundText}" : $"{m_roundText}{m_roundCount}";
        Show(m_OSF_Round, instruction == QuickDrawActivity.Instruction.RoundCount);
        m_readyButton.Active = instruction == QuickDrawActivity.Instruction.AreYouReady;
    }

    public void ShowAsMine(int player) => (player == 0 ? m_mine1 : m_mine2).Active = true;

    public void PlayerResultLabel(int player, string text) => (player == 0 ? m_playerResultLabel1 : m_playerResultLabel2).Text = text;

    public void PlayerScore(int player, int score)
    {
        var label = player == 0 ? m_playerScore1 : m_playerScore2;
        var text = score.ToString(CultureInfo.InvariantCulture);
        if (label.Text == text)
            return;
        label.Text = text;
        label.Object.GetAll<Tween>().ForEach(static tween => tween.Replay());
    }

    /// <param name="text">In the order of drawing.</param>
    public void SetRound(string text, int number) => (m_roundText, m_roundCount) = (text, number);

    private static void Show(SceneObject sign, bool isShown)
    {
        sign.Active = isShown;
        if (isShown)
            sign.GetAll<Tween>().ForEach(static tween => tween.Replay());
    }
}
