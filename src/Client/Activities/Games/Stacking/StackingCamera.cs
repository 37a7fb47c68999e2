using System.Numerics;

namespace Nuvra.Activities.Stacking;

/// <summary>Climbs with the tower, and steps back in the end. The city behind it is seen from the same place.</summary>
public class StackingCamera : StateComponent<StackingCamera.State>
{
    public enum State
    {
        Init = 0,
        Moving = 1,
    }

    private const float SMOOTH_TIME = 0.15f;
    private const float SLOW_SMOOTH_TIME = 0.5f;
    private const float SIZE_SMOOTH_TIME = 0.5f;
    private const float NEAR_ENOUGH = 0.01f;

    [Bind(".")] private Camera m_camera = null!;
    [Bind("/Place/Eye")] private Camera m_eye = null!;
    private Vector3 m_targetPosition;
    private float m_targetSize;
    private float m_startingSize;
    private bool m_isSlow;
    private float m_velocity;
    private float m_sizeVelocity;

    /// <summary>It stands where it shall.</summary>
    public bool IsStill => Object.Position == m_targetPosition;

    public void Init()
    {
        m_startingSize = m_targetSize = m_camera.HalfHeight;
        SetState(State.Init);
    }

    public void MoveTo(float y, bool immediate, bool slow)
    {
        m_isSlow = slow;
        m_targetPosition = Object.Position with { Y = y };
        if (!immediate)
            return;
        Object.Position = m_targetPosition;
        m_velocity = 0;
    }

    public void ResetSize()
    {
        m_camera.HalfHeight = m_targetSize = m_startingSize;
        m_sizeVelocity = 0;
    }

    public void SizeTo(float size) => m_targetSize = size;

    protected override void OnEnter(State state)
    {
        if (state != State.Init)
            return;
        Object.LocalRotation = Quaternion.Identity;
        m_targetPosition = Object.Position;
        SetState(State.Moving);
    }

    protected override void OnStep()
    {
        var seconds = App.Clock.Delta;
        if (!IsStill)
        {
            var height = Smoothing.Towards(Object.Position.Y, m_targetPosition.Y, ref m_velocity, m_isSlow ? SLOW_SMOOTH_TIME : SMOOTH_TIME, seconds);
            Object.Position = m_targetPosition with { Y = MathF.Abs(height - m_targetPosition.Y) < NEAR_ENOUGH ? m_targetPosition.Y : height };
        }
        if (m_camera.HalfHeight != m_targetSize)
        {
            var size = Smoothing.Towards(m_camera.HalfHeight, m_targetSize, ref m_sizeVelocity, SIZE_SMOOTH_TIME, seconds);
            m_camera.HalfHeight = MathF.Abs(size - m_targetSize) < NEAR_ENOUGH ? m_targetSize : size;
        }
        // So far away, its picture is as high as the tower's.
        m_eye.Object.Position = new Vector3(0, Object.Position.Y, m_camera.HalfHeight / MathF.Tan(m_eye.Angle * Poses.DegreesToRadians / 2));
    }
}
