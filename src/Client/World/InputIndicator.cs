using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>The mark on the ground to which the player's avatar walks, or at which there is no way to go.</summary>
public class InputIndicator : Component
{
    public enum State
    {
        Inactive = 0,
        Hidden = 1,
        ShowValidAppear = 2,
        ShowValidLoop = 3,
        ShowValidDisappear = 4,
        ShowInvalid = 5,
    }

    private const float TARGET_DISTANCE_SQR = 0.04f;

    private ClipPlayer? m_validAnimation;
    private ClipPlayer? m_invalidAnimation;
    private State m_state;

    public static InputIndicator? instance { get; private set; }

    protected override void OnCreated()
    {
        instance = this;
        Binding.BindComponent(this, ref m_validAnimation, "Valid");
        Binding.BindComponent(this, ref m_invalidAnimation, "Invalid");
        SetState(State.Inactive);
    }

    protected override void OnDestroyed()
    {
        if (instance == this)
            instance = null;
    }

    public void ShowValid(Vector3 position)
    {
        Object.Position = position;
        SetState(State.ShowValidAppear);
    }

    public void ShowInvalid(Vector3 position)
    {
        Object.Position = position;
        SetState(State.ShowInvalid);
    }

    public void Hide()
    {
        if (m_state is State.ShowValidAppear or State.ShowValidLoop)
            SetState(State.ShowValidDisappear);
        else if (m_state != State.ShowValidDisappear)
            SetState(State.Hidden);
    }

    private void SetState(State state)
    {
        m_state = state;
        if (m_validAnimation == null || m_invalidAnimation == null)
            return;
        m_validAnimation.Object.Active = state is State.ShowValidAppear or State.ShowValidLoop or State.ShowValidDisappear;
        m_invalidAnimation.Object.Active = state == State.ShowInvalid;
        var (player, clip) = state switch
        {
            State.ShowValidAppear => (m_validAnimation, "in"),
            State.ShowValidLoop => (m_validAnimation, "idle"),
            State.ShowValidDisappear => (m_validAnimation, "out"),
            State.ShowInvalid => (m_invalidAnimation, "idle"),
            _ => (null, ""),
        };
        player?.Stop();
        player?.Play(clip);
    }

    protected override void OnFrameStep()
    {
        if (Player.instance?.avatar is not { } avatar)
        {
            if (m_state != State.Inactive)
                SetState(State.Inactive);
            return;
        }
        switch (m_state)
        {
            case State.Inactive:
                SetState(State.Hidden);
                break;
            case State.ShowValidAppear when m_validAnimation is not { Playing: true }:
                SetState(State.ShowValidLoop);
                break;
            case State.ShowValidLoop when Vector3.DistanceSquared(avatar.Object.Position, Object.Position) <= TARGET_DISTANCE_SQR:
                SetState(State.ShowValidDisappear);
                break;
            case State.ShowValidDisappear when m_validAnimation is not { Playing: true }:
            case State.ShowInvalid when m_invalidAnimation is not { Playing: true }:
                SetState(State.Hidden);
                break;
        }
    }
}
