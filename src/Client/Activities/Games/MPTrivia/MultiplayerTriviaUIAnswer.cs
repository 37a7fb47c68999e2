using static Nuvra.Activities.MPTrivia.MultiplayerTriviaActivity;

namespace Nuvra.Activities.MPTrivia;

/// <summary>A place for an answer. The first player's mark comes from the left, the second one's from the right, like their desks.</summary>
public class MultiplayerTriviaUIAnswer : Component
{
    private static readonly Color s_correct = new(0, 1, 0, 1);
    private static readonly Color s_wrong = new(1, 0, 0, 1);

    [Bind(".")] private Button m_button = null!;
    [Bind("AnswerLabel")] private Label m_label = null!;
    [Bind("Player1")] private SceneObject m_player1Selection = null!;
    [Bind("Player2")] private SceneObject m_player2Selection = null!;
    [Bind("Player1Color")] private SpriteWidget m_player1Color = null!;
    [Bind("Player2Color")] private SpriteWidget m_player2Color = null!;

    /// <summary>Says it to those who don't see green and red.</summary>
    [Bind("Right")] private SceneObject m_right = null!;
    [Bind("Wrong")] private SceneObject m_wrong = null!;
    private MultiplayerTriviaActivity m_activity = null!;
    private string m_originalText = "";
    private bool m_isCorrect;

    /// <summary>As it is written.</summary>
    public string text => m_originalText;

    public void Init(MultiplayerTriviaActivity activity)
    {
        m_activity = activity;
        InitVisuals();
    }

    public void OnShow(string text, bool isCorrect)
    {
        m_originalText = text;
        HebrewInput.SetLabel(m_label, text);
        InitVisuals();
        m_isCorrect = isCorrect;
    }

    public void InitVisuals()
    {
        SetButtonEnabled(true);
        m_player1Selection.Active = m_player2Selection.Active = m_right.Active = m_wrong.Active = false;
        m_player1Color.Color = m_player2Color.Color = Color.White;
        m_button.Disabled = m_button.Normal;
    }

    public void SetButtonEnabled(bool isEnabled) => m_button.Enabled = isEnabled;

    public void SetPlayerSelection(int playerIndex, Color color, bool isSelected)
    {
        var (mark, tint) = playerIndex == 0 ? (m_player1Selection, m_player1Color) : (m_player2Selection, m_player2Color);
        tint.Color = color;
        mark.Active = isSelected;
    }

    /// <summary>Shows and sounds whether it is right.</summary>
    public void SetAnswerColor()
    {
        m_button.Disabled = m_isCorrect ? s_correct : s_wrong;
        (m_isCorrect ? m_right : m_wrong).Active = true;
        ActivityBase.PlaySound(m_activity.config.m_soundIds[m_isCorrect ? MultiplayerTriviaConfig.Sound.SOUND_right_answer : MultiplayerTriviaConfig.Sound.SOUND_wrong_answer]);
        SetButtonEnabled(false);
    }
}
