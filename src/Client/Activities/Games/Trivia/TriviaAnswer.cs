/*
 * Shows an answer's button and text and passes a click on to whoever listens. Init must come
 * first, as it stores the text, sprite and colours that Color and the first frame step read. The
 * answer starts invisible; TriviaQuestion fades it in through Alpha, and the activity later uses
 * Enable and Color to show the result.
 */
namespace Nuvra.Activities.Trivia;

/// <summary>One answer to choose.</summary>
public class TriviaAnswer : Component
{
    public enum AnswerStatus
    {
        NotCheckedYet = 0,
        Correct = 1,
        Wrong = 2,
    }

    public delegate void OnButtonClicked(TriviaAnswer answer);

    private const string CORRECT = "_Green_Button_Right";
    private const string WRONG = "Red_Number_Button";

    [Bind("TriviaAnswerLabel")] private Label m_answerText = null!;
    [Bind("TriviaAnswerButton")] private Button m_answerButton = null!;
    [Bind("TriviaAnswerButton")] private SpriteWidget m_sprite = null!;
    [Bind("Tick")] private SceneObject m_tick = null!;
    [Bind("Cross")] private SceneObject m_cross = null!;
    [Bind(".")] private Panel m_panel = null!;
    private Color[] m_colors = [];
    private string m_answerSpriteName = "";
    private string m_text = "";
    private bool m_setText;

    public event OnButtonClicked? ButtonClickedEvent;

    /// <summary>Its place among the answers.</summary>
    public int AnswerId { get; private set; }

    public bool IsAnswerCorrect { get; private set; }

    public float Alpha { set => m_panel.Alpha = value; }

    /// <param name="colors">Of the text: before it is known, right, wrong.</param>
    public void Init(int slot, string text, bool isCorrect, string spriteName, Color[] colors)
    {
        (AnswerId, m_text, IsAnswerCorrect, m_answerSpriteName, m_colors) = (slot, text, isCorrect, spriteName, colors);
        // Each call adds a handler, so Init is meant for a fresh copy, once; a second call would
        // raise the event twice for one click.
        m_answerButton.Clicked.Add(() => ButtonClickedEvent?.Invoke(this));
        Alpha = 0;
        Color(AnswerStatus.NotCheckedYet);
    }

    public void Color(AnswerStatus status)
    {
        m_sprite.Name = status switch { AnswerStatus.Correct => CORRECT, AnswerStatus.Wrong => WRONG, _ => m_answerSpriteName };
        // The value of the status is the index, so the array needs three colours in the order of
        // AnswerStatus.
        m_answerText.Color = m_colors[(int)status];
        m_tick.Active = status == AnswerStatus.Correct;
        m_cross.Active = status == AnswerStatus.Wrong;
    }

    /// <summary>Switched off it stays down, as it was pressed.</summary>
    public void Enable(bool isOn) => m_answerButton.Enabled = isOn;

    protected override void OnFrameStep()
    {
        // The label is filled only once, from the text that Init has stored by then.
        if (m_setText)
            return;
        m_setText = true;
        HebrewInput.SetLabel(m_answerText, m_text);
    }
}
