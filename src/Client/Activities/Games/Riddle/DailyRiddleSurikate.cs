using System.Numerics;

namespace Nuvra.Activities.Riddle;

/// <summary>One meerkat: it comes out, ducks, nods, and thinks in pictures.</summary>
public class DailyRiddleSurikate : StateComponent<DailyRiddleSurikate.State>
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        Idle = 2,
        Appearing = 3,
        Visible = 4,
        Hiding = 5,
        Hidden = 6,
        HalfHiding = 7,
        HalfHidden = 8,
        Reappear = 9,
        StartHeadBob = 10,
        BobUp = 11,
        BobDown = 12,
    }

    public enum BaloonType
    {
        Correct = 0,
        Incorrect = 1,
        EmoticonCorrect = 2,
        EmoticonWrong = 3,
    }

    private const EasingType APPEARING_EASING = EasingType.OUT_BACK;
    private const EasingType DISAPPEARING_EASING = EasingType.IN_BACK;
    private const EasingType HALF_EASING = EasingType.OUT_CUBIC;

    private static readonly string[] SPRITE_CORRECT = ["right answer_001", "right answer_002", "right answer_003", "right answer_004", "right answer_005"];
    private static readonly string[] SPRITE_WRONG = ["rong answer_001", "rong answer_002", "rong answer_003", "rong answer_004"];
    private static readonly string[] EMOTICONS_CORRECT = ["emoticon_004", "emoticon_005", "emoticon_006", "emoticon_007"];
    private static readonly string[] EMOTICONS_WRONG = ["emoticon_002", "emoticon_031", "emoticon_032", "emoticon_033"];

    [Bind("Baloon")] private SceneObject m_baloon = null!;
    [Bind("BaloonText")] private SpriteWidget m_baloonText = null!;
    [Bind("Head")] private SceneObject m_head = null!;
    private Vector3 m_lastPosition;
    private Vector3 m_lastHeadPosition;

    /// <summary>Places of the whole, and of its head.</summary>
    [Field] public Vector3 FullyVisiblePosition { get; set; }
    [Field] public Vector3 HalfVisiblePosition { get; set; }
    [Field] public Vector3 FullyHiddenPosition { get; set; }
    [Field] public Vector3 OriginalHeadPosition { get; set; }
    [Field] public Vector3 DownHeadPosition { get; set; }
    [Field] public Vector3 UpHeadPosition { get; set; }

    [Field] public float ANIM_APPEARING_TIME { get; set; } = 0.45f;
    [Field] public float ANIM_HIDING_TIME { get; set; } = 0.4f;
    [Field] public float ANIM_HALFHIDING_TIME { get; set; } = 0.35f;
    [Field] public float ANIM_BOB { get; set; } = 0.16f;

    public bool isIdle => m_state == State.Idle;

    public void Init() => SetState(State.Hidden);

    public void Show() => SetState(State.Appearing);

    public void Hide() => SetState(State.Hiding);

    public void HalfHide() => SetState(State.HalfHiding);

    public void ReShow() => SetState(State.Reappear);

    public void Bob() => SetState(State.StartHeadBob);

    public void Speak(BaloonType type)
    {
        var pictures = type switch { BaloonType.Correct => SPRITE_CORRECT, BaloonType.Incorrect => SPRITE_WRONG, BaloonType.EmoticonCorrect => EMOTICONS_CORRECT, _ => EMOTICONS_WRONG };
        m_baloonText.Name = pictures[Stage.Random.Range(0, pictures.Length)];
        m_baloonText.SizeToPicture();
        m_baloon.Active = true;
        m_baloon.GetAll<Tween>().ForEach(static tween => tween.Replay());
    }

    public void ShutUp() => m_baloon.Active = false;

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.Visible:
                Stand(FullyVisiblePosition);
                ShutUp();
                break;
            case State.Hidden:
                Stand(FullyHiddenPosition);
                ShutUp();
                break;
            case State.HalfHidden:
                Stand(HalfVisiblePosition);
                break;
            case State.Reappear:
                ShutUp();
                break;
            case State.StartHeadBob:
                m_lastHeadPosition = OriginalHeadPosition;
                break;
            case State.BobUp or State.BobDown:
                m_lastHeadPosition = m_head.LocalPosition;
                break;
        }
        if (state is not (State.StartHeadBob or State.BobUp or State.BobDown))
            m_head.LocalPosition = OriginalHeadPosition;
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.Appearing:
                Move(FullyVisiblePosition, ANIM_APPEARING_TIME, APPEARING_EASING, 0.5f, State.Visible);
                break;
            case State.Reappear:
                Move(FullyVisiblePosition, ANIM_HALFHIDING_TIME, HALF_EASING, 0.5f, State.Visible);
                break;
            case State.Hiding:
                Move(FullyHiddenPosition, ANIM_HIDING_TIME, DISAPPEARING_EASING, 1, State.Hidden);
                break;
            case State.HalfHiding:
                Move(HalfVisiblePosition, ANIM_HALFHIDING_TIME, HALF_EASING, 1, State.HalfHidden);
                break;
            case State.Visible or State.Hidden or State.HalfHidden:
                SetState(State.Idle);
                break;
            case State.StartHeadBob:
                SetState(State.BobDown);
                break;
            case State.BobDown:
                Nod(DownHeadPosition, State.BobUp);
                break;
            case State.BobUp:
                Nod(UpHeadPosition, State.BobDown);
                break;
        }
    }

    private void Stand(Vector3 place) => Object.LocalPosition = m_lastPosition = place;

    private void Move(Vector3 to, float seconds, EasingType easing, float strength, State next)
    {
        Object.LocalPosition = Vector3.Lerp(m_lastPosition, to, Easing.Apply(0, 1, m_timer, seconds, easing, strength));
        if (m_timer > seconds)
            SetState(next);
    }

    private void Nod(Vector3 to, State next)
    {
        m_head.LocalPosition = Vector3.Lerp(m_lastHeadPosition, to, Easing.Apply(0, 1, m_timer, ANIM_BOB, EasingType.IN_OUT_SINE));
        if (m_timer >= ANIM_BOB)
            SetState(next);
    }
}
