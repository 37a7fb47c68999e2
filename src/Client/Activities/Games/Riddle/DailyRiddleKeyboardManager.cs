using System.Numerics;

namespace Nuvra.Activities.Riddle;

/// <summary>The game's own keyboard. It comes up while the answer is written.</summary>
public class DailyRiddleKeyboardManager : StateComponent<DailyRiddleKeyboardManager.State>
{
    public enum State
    {
        Disabled = 0,
        Open = 1,
        Closed = 2,
    }

    private static readonly Vector3 OPEN = new(0, -296, 0);
    private static readonly Vector3 CLOSED = new(0, -796, 0);

    [Bind("Keyboard")] private SoftKeyboard m_keyboard = null!;
    [Bind("../QuestionSign/AnswerInput")] private TextInput m_answerInput = null!;

    public bool isOpen => m_state == State.Open;

    public SoftKeyboard Keyboard => m_keyboard;

    public void Init()
    {
        // It begins with the letters of the player's language.
        m_keyboard.Init();
        m_keyboard.SoftKeyPressedEvent += OnKeyPressed;
        // Solutions are known in capitals, too.
        m_keyboard.Object.Find("Shift")?.Active = false;
        SetState(State.Closed);
    }

    public void Open() => SetState(State.Open);

    public void Close() => SetState(State.Closed);

    protected override void OnEnter(State state)
    {
        m_keyboard.SetClosed(state == State.Closed);
        m_keyboard.Object.LocalPosition = state == State.Open ? OPEN : CLOSED;
        m_keyboard.Object.Active = state == State.Open;
    }

    protected override void OnStep()
    {
        // While a key is pressed, that key is what is selected.
        var isWriting = m_answerInput.Running && (m_answerInput.Selected || isOpen && Stage.Interface.Selected is { } selected && IsPartOfKeyboard(selected));
        if (isWriting != isOpen)
            SetState(isWriting ? State.Open : State.Closed);
    }

    private bool IsPartOfKeyboard(SceneObject? thing)
    {
        while (thing != null && thing != m_keyboard.Object)
            thing = thing.Parent;
        return thing != null;
    }

    private void OnKeyPressed(SoftKey key)
    {
        m_answerInput.Selected = true;
        if (key.isCharacter)
            m_answerInput.Change(m_answerInput.Text + key.value);
        else if (key.value == "Enter")
        {
            m_answerInput.Submit();
            Close();
        }
        else if (key.value == "BackSpace")
            m_answerInput.Backspace();
        else if (key.value == "Space")
            m_answerInput.Change(m_answerInput.Text + " ");
    }
}
