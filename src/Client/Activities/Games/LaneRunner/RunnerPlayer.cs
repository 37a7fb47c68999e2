using System.Numerics;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Activities.LaneRunner;

/// <summary>The figure that runs: the player's own, borrowed while a run lasts.</summary>
public class RunnerPlayer : StateComponent<RunnerPlayer.State>
{
    public enum State
    {
        Idle = 0,
        Turn = 1,
        Run = 2,

        /// <summary>It lies there, and one sees what has happened.</summary>
        PostDeath = 3,
        GameOver = 4,

        /// <summary>It falls.</summary>
        Death = 5,
    }

    public enum JumpState
    {
        Idle = 0,
        JumpStart = 1,
        JumpMid = 2,
        JumpEnd = 3,
    }

    public enum SlideState
    {
        Idle = 0,
        SlideStart = 1,
        SlideMid = 2,
        SlideEnd = 3,
    }

    private const string ANIM_IDLE = "runner_start_idle";
    private const string ANIM_TURN = "runner_start";
    private const string ANIM_RUN = "runner_run";
    private const string ANIM_LEFT = "runner_move_left";
    private const string ANIM_RIGHT = "runner_move_right";
    private const string ANIM_JUMP = "runner_jump";
    private const string ANIM_AIRBORNE = "runner_jump_fly";
    private const string ANIM_LAND = "runner_fall";
    private const string ANIM_SLIDE_START = "runner_slide_start";
    private const string ANIM_SLIDE_LOOP = "runner_slide_loop";
    private const string ANIM_SLIDE_END = "runner_slide_end";
    private const string ANIM_DEATH_FWD = "runner_death_1";
    private const string ANIM_DEATH_BACK = "runner_death_2";

    // What else moves around the figure, by the clips beside this component.
    private const string STORY_BEGIN = "Begin";
    private const string STORY_RUN = "Run";
    private const string STORY_END = "End";

    // Seconds.
    private const float TURN_LENGTH = 0.1f;
    private const float STRAFE_LENGTH = 0.2f;
    private const float LAND_LENGTH = 0.15f;
    private const float DROP_LENGTH = 0.5f;
    private const float DEATH_LENGTH = 1.5f;
    private const float POST_DEATH_LENGTH = 2;

    /// <summary>How far before and behind the figure a neighbour is in the way.</summary>
    private const float SIDE = 0.5f;

    [Bind(".")] private BoxCollider m_collider = null!;
    [Bind(".")] private ClipPlayer m_story = null!;
    [Bind("Figure")] private SceneObject m_figure = null!;
    [Bind("Rider")] private SceneObject m_rider = null!;
    [Bind("placeholder")] private SceneObject m_placeholder = null!;
    [Bind("PWUP_X2")] private SceneObject m_powerupEffect2X = null!;
    [Bind("PWUP_MagnetEffect")] private SceneObject m_powerupEffectMagnet = null!;
    [Bind("PWUP_ShieldEffect")] private SceneObject m_powerupEffectShield = null!;
    [Bind("PWUP_Superman")] private SceneObject m_powerupEffectSuperman = null!;

    private RunnerParameters m_params = null!;
    private RunnerProgression m_progression = null!;
    private RunnerGamePowerups m_powerUps = null!;
    private PlayerAvatarOverride? m_avatar;
    private SceneObject? m_shoulders;
    private JumpState m_jumpState;
    private SlideState m_slideState;
    private float m_jumpTimer, m_jumpWay, m_slideTimer, m_strafeTimer, m_lastLanePosition, m_targetLanePosition, m_lastHeight, m_savedColliderHeight;

    /// <summary>It touches something.</summary>
    public event Action<Collider>? PlayerCollision;

    /// <summary>It has fallen, and everybody has seen it.</summary>
    public Action? OnPlayerDeathSequenceComplete { get; set; }

    /// <summary>Units a frame.</summary>
    public float Speed => m_progression.Speed * m_powerUps.speedMultiplier;
    public bool jumping => m_jumpState != JumpState.Idle;
    public bool sliding => m_slideState != SlideState.Idle;
    public bool strafing { get; private set; }
    public bool running => m_state == State.Run && !sliding && !jumping && !strafing;

    public void Init(RunnerParameters parameters, RunnerProgression progression, RunnerGamePowerups powerups)
    {
        (m_params, m_progression, m_powerUps) = (parameters, progression, powerups);
        m_savedColliderHeight = m_collider.Center.Y;
        m_collider.Entered += other => PlayerCollision?.Invoke(other);
    }

    /// <summary>Waits at the start for a new run.</summary>
    public void PutAtStart()
    {
        Object.LocalPosition = new Vector3(0, 0, m_params.PlayerStartDistance);
        m_jumpState = JumpState.Idle;
        m_slideState = SlideState.Idle;
        strafing = false;
        LowerCollider(0);
        m_avatar = Player.instance?.avatar?.GetAvatarOverride();
        m_placeholder.Active = m_avatar == null;
        if (m_avatar != null)
        {
            m_avatar.sceneObject.SetParent(m_figure, Keep.Nothing);
            m_avatar.sceneObject.SetLayer(Object.Layer);
            m_avatar.visual.Show();
            m_avatar.visual.HideItem(Slot.Car);
            m_shoulders = m_avatar.sceneObject.Find("Chest");
        }
        SetState(State.Idle);
    }

    public void ReleaseAvatar()
    {
        if (m_avatar == null)
            return;
        m_avatar.visual.ShowItem(Slot.Car);
        Player.instance?.avatar?.ReleaseAvatarOverride();
        m_avatar = null;
        m_shoulders = null;
    }

    /// <summary>However a run ends, the figure goes back before the result is shown.</summary>
    protected override void OnDisabled() => ReleaseAvatar();

    public void Die(bool forwardDeath)
    {
        m_avatar?.animation?.Play(forwardDeath ? ANIM_DEATH_FWD : ANIM_DEATH_BACK);
        SetState(State.Death);
    }

    public void Jump()
    {
        if (m_state != State.Run || jumping)
            return;
        ActivityBase.PlaySound(m_params.sounds.Jump);
        SetJump(JumpState.JumpStart, ANIM_JUMP);
    }

    public void Slide()
    {
        if (m_state != State.Run || sliding)
            return;
        ActivityBase.PlaySound(m_params.sounds.Slide);
        SetSlide(SlideState.SlideStart, ANIM_SLIDE_START);
    }

    public void MoveLeft() => Strafe(-1);

    public void MoveRight() => Strafe(1);

    /// <summary>Changes the lane, unless there is none or something stands beside the figure.</summary>
    private void Strafe(int side)
    {
        var x = Object.LocalPosition.X;
        var target = x + side * m_params.DistanceBetweenLanes;
        var last = m_params.NumberOfLanes - 1;
        if (m_state != State.Run || strafing || target < m_params.GetLanePosition(0) - SIDE || target > m_params.GetLanePosition(last) + SIDE || IsBlocked(side))
            return;
        (m_lastLanePosition, m_targetLanePosition, m_strafeTimer, strafing) = (x, target, 0, true);
        if (!jumping)
            CrossFade(side < 0 ? ANIM_LEFT : ANIM_RIGHT);
    }

    private bool IsBlocked(int side)
    {
        foreach (var ahead in (ReadOnlySpan<float>)[SIDE, -SIDE])
            if (Stage.Physics.Raycast(new Ray(Object.Position + new Vector3(0, 0, ahead), new Vector3(side, 0, 0)), out var hit, m_params.DistanceBetweenLanes, 1u << Object.Layer))
                return hit.Collider.Object.Get<RunnerObstacle>() != null;
        return false;
    }

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.Idle:
                CrossFade(ANIM_IDLE);
                m_story.Play(STORY_BEGIN);
                break;
            case State.Turn:
                CrossFade(ANIM_TURN);
                m_story.CrossFade(STORY_RUN);
                break;
            case State.Run:
                CrossFade(ANIM_RUN);
                break;
            case State.Death:
                m_lastHeight = Object.LocalPosition.Y;
                m_jumpState = JumpState.Idle;
                m_slideState = SlideState.Idle;
                strafing = false;
                m_story.CrossFade(STORY_END);
                break;
            case State.PostDeath:
                ActivityBase.PlaySound(m_params.sounds.Fail);
                break;
        }
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.Turn when m_timer >= TURN_LENGTH:
                SetState(State.Run);
                break;
            case State.Run:
                Object.LocalPosition += new Vector3(0, 0, Speed);
                m_avatar?.animation?.SetSpeed(ANIM_RUN, m_params.MinimumVisualSpeed + (m_params.SpeedStart + Speed) / m_params.MaximumLogicalSpeed * m_params.MaximumVisualSpeed);
                break;
            case State.Death:
                SetHeight(Easing.Apply(m_lastHeight, 0, m_timer, DROP_LENGTH, EasingType.IN_CUBIC));
                if (m_timer >= DEATH_LENGTH)
                    SetState(State.PostDeath);
                break;
            case State.PostDeath when m_timer >= POST_DEATH_LENGTH:
                OnPlayerDeathSequenceComplete?.Invoke();
                SetState(State.GameOver);
                break;
        }
        StepStrafe();
        StepJump();
        StepSlide();
        m_powerupEffect2X.Active = m_powerUps.State == Powerup.ScoreBonus;
        m_powerupEffectMagnet.Active = m_powerUps.State == Powerup.Magnet;
        m_powerupEffectShield.Active = m_powerUps.State == Powerup.Shield;
        m_powerupEffectSuperman.Active = m_powerUps.State == Powerup.Superman;
    }

    /// <summary>Who sits on its shoulders goes along, until it falls.</summary>
    protected override void OnLateStep()
    {
        if (m_shoulders == null || m_state is State.Death or State.PostDeath or State.GameOver)
            return;
        m_rider.Position = m_shoulders.Position;
        m_rider.Rotation = m_shoulders.Rotation;
    }

    private void StepStrafe()
    {
        if (!strafing)
            return;
        m_strafeTimer += App.Clock.Delta;
        Object.LocalPosition = Object.LocalPosition with { X = Easing.Apply(m_lastLanePosition, m_targetLanePosition, m_strafeTimer, STRAFE_LENGTH, EasingType.OUT_CUBIC) };
        if (m_strafeTimer < STRAFE_LENGTH)
            return;
        strafing = false;
        if (!jumping)
            CrossFade(ANIM_RUN);
    }

    /// <summary>Both halves are measured in the way that is run meanwhile, so quick figures jump quicker.</summary>
    private void StepJump()
    {
        m_jumpTimer += App.Clock.Delta;
        m_jumpWay += Speed;
        switch (m_jumpState)
        {
            case JumpState.JumpStart:
                SetHeight(Easing.Apply(0, m_params.JumpHeight, m_jumpWay, m_params.JumpDistance, EasingType.OUT_CUBIC));
                if (m_jumpWay >= m_params.JumpDistance)
                    SetJump(JumpState.JumpMid, ANIM_AIRBORNE);
                break;
            case JumpState.JumpMid:
                SetHeight(Easing.Apply(m_params.JumpHeight, 0, m_jumpWay, m_params.JumpDistance, EasingType.IN_CUBIC));
                if (m_jumpWay >= m_params.JumpDistance)
                    SetJump(JumpState.JumpEnd, ANIM_LAND);
                break;
            case JumpState.JumpEnd when m_jumpTimer >= LAND_LENGTH:
                SetJump(JumpState.Idle, ANIM_RUN);
                break;
        }
    }

    /// <summary>Only the middle of its box goes down.</summary>
    private void StepSlide()
    {
        m_slideTimer += App.Clock.Delta;
        switch (m_slideState)
        {
            case SlideState.SlideStart:
                LowerCollider(m_slideTimer / m_params.SlideStartLength);
                if (m_slideTimer > m_params.SlideStartLength)
                    SetSlide(SlideState.SlideMid, ANIM_SLIDE_LOOP);
                break;
            case SlideState.SlideMid when m_slideTimer > m_params.SlideLoopLength:
                SetSlide(SlideState.SlideEnd, ANIM_SLIDE_END);
                break;
            case SlideState.SlideEnd:
                LowerCollider(1 - m_slideTimer / m_params.SlideEndLength);
                if (m_slideTimer > m_params.SlideEndLength)
                    SetSlide(SlideState.Idle, ANIM_RUN);
                break;
        }
    }

    private void SetJump(JumpState state, string clip)
    {
        (m_jumpState, m_jumpTimer, m_jumpWay) = (state, 0, 0);
        CrossFade(clip);
    }

    private void SetSlide(SlideState state, string clip)
    {
        (m_slideState, m_slideTimer) = (state, 0);
        CrossFade(clip);
    }

    private void SetHeight(float height) => Object.LocalPosition = Object.LocalPosition with { Y = height };

    private void LowerCollider(float part) => m_collider.Center = m_collider.Center with { Y = m_savedColliderHeight * (1 - Math.Clamp(part, 0, 1)) };

    private void CrossFade(string clip) => m_avatar?.animation?.CrossFade(clip, 0.1f);
}
