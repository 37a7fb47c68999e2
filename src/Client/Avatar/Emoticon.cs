/*
 * Runs one sticker's life as a state machine: Init picks the model and the first state, SetState
 * does the work of entering a state, and OnFrameStep moves the sticker and decides when to go on.
 * A moving sticker starts in LoadingAnimation, a still one in Appearing; then come Hover,
 * Disappearing and Unused, about 2.8 seconds from Appearing on. Movement runs from values stored
 * on entering a state, so states must change through SetState. Unused tells EmoticonManager that
 * the display can be given out again or destroyed.
 */
using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>A sticker that rises over an avatar, hovers and fades. Lengths count in the manager's space.</summary>
public class Emoticon : Component
{
    public enum State
    {
        /// <summary>
        /// A new display stays here until its first Init. The pool does not give it out in this
        /// state, only in Unused.
        /// </summary>
        Disabled = 0,
        LoadingAnimation = 1,
        Unused = 2,
        Appearing = 3,
        Hover = 4,
        Disappearing = 5,
    }

    /// <summary>
    /// Each height is where a state ends: the sticker starts at 250, reaches 350 after Appearing
    /// and 500 after Hover, and is gone at 600.
    /// </summary>
    private const float DEFAULT_HEIGHT = 250;
    private const float ANIMATION_HEIGHT_APPEARING = 350;
    private const float ANIMATION_TIME_APPEARING = 0.5f;
    private const float ANIMATION_HEIGHT_HOVER = 500;
    private const float ANIMATION_TIME_HOVER = 2;
    private const float ANIMATION_HEIGHT_DISAPPEARING = 600;
    private const float ANIMATION_TIME_DISAPPEARING = 0.3f;
    private const float FLAT = 0.01f;
    private const float HOVER_SCALE = 1.2f;

    private EmoticonModel? m_model;
    private SpriteWidget m_emoticon = null!;
    private SpriteAnimation? m_animation;
    private SceneObject? m_avatarTransform;
    private AssetRequest? m_atlasRequest;
    private float m_timer;

    // As they were when the state began.
    private float m_initialHeight;
    private float m_initialScale;
    private float m_initialAlpha;

    public State state { get; private set; }

    private float Height
    {
        get => Object.LocalPosition.Y;
        set => Object.LocalPosition = Object.LocalPosition with { Y = value };
    }

    private float Scale
    {
        get => Object.LocalScale.X;
        set => Object.LocalScale = new Vector3(value);
    }

    private float Alpha
    {
        get => m_emoticon.Color.A;
        set => m_emoticon.Color = m_emoticon.Color.WithAlpha(value);
    }

    protected override void OnCreated()
    {
        m_emoticon = Object.Require<SpriteWidget>();
        m_animation = Object.Get<SpriteAnimation>();
        m_emoticon.Enabled = false;
    }

    public void Init(SceneObject avatar, string name)
    {
        m_avatarTransform = avatar;
        // The last one to use this display may have moved.
        m_emoticon.Atlas = EmoticonManager.instance!.pictures;
        m_emoticon.Name = name.Trim();
        // A reused display may still be playing the moving pictures of its last sticker.
        if (m_animation != null)
            m_animation.Enabled = false;
        m_model = EmoticonManager.instance.GetEmoticon(name);
        // An unknown name, or a list that has not arrived, puts the display straight back to
        // Unused, so the pool can give it out again.
        if (m_model == null)
        {
            App.Log.Warning($"[Emoticon] Emoticon data not defined: {name}");
            SetState(State.Unused);
        }
        else
            SetState(m_model.animated && m_animation != null ? State.LoadingAnimation : State.Appearing);
    }

    /// <summary>The part of the picture through which it rises, in pixels.</summary>
    internal Rect FindWay(Camera camera)
    {
        // Half the size at the largest scale. A picture of 100 by 100 gives 60 each way, so the
        // way spans heights 290 (350 - 60) to 560 (500 + 60) before projection to the screen.
        var half = m_emoticon.Size / 2 * HOVER_SCALE;
        var (x, z) = (Object.LocalPosition.X, Object.LocalPosition.Z);
        var one = camera.ToScreen(Object.Parent!.ToWorld(new Vector3(x - half.X, ANIMATION_HEIGHT_APPEARING - half.Y, z)));
        var other = camera.ToScreen(Object.Parent.ToWorld(new Vector3(x + half.X, ANIMATION_HEIGHT_HOVER + half.Y, z)));
        return new Rect(Math.Min(one.X, other.X), one.Y, Math.Abs(other.X - one.X), other.Y - one.Y);
    }

    private void SetState(State next)
    {
        state = next;
        m_timer = 0;
        // Must follow the last movement of the old state and come before the first of the new one,
        // since Move counts from these values and from a timer at zero.
        Remember();
        switch (next)
        {
            case State.LoadingAnimation:
                m_atlasRequest = PackageManager.instance!.GetAsset(EmoticonManager.AssetId(m_model!.spriteName));
                break;
            // If the avatar is gone by now, nothing is switched on or played; the next frame step
            // passes the hidden sticker on to Disappearing and so to Unused.
            case State.Appearing when m_avatarTransform.Exists():
                m_emoticon.Enabled = true;
                Reset(m_avatarTransform);
                if (m_model!.sound.Length > 0)
                    SoundEffectManager.Instance?.Play(m_model.sound);
                break;
            case State.Unused:
                m_emoticon.Enabled = false;
                m_avatarTransform = null;
                break;
        }
    }

    private void Remember() => (m_initialHeight, m_initialScale, m_initialAlpha) = (Height, Scale, Alpha);

    private void Reset(SceneObject avatar)
    {
        Object.Position = avatar.Position;
        Object.LocalRotation = Quaternion.Identity;
        // Comes after Position, which has just overwritten Y with the avatar's own height.
        Height = DEFAULT_HEIGHT;
        Scale = FLAT;
        Alpha = 1;
        // SetState stored its values before this reset. Without storing them again, a reused
        // sticker would start its rise from about 600, where the last one ended.
        Remember();
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (state)
        {
            case State.LoadingAnimation when m_atlasRequest!.isComplete:
                // A failed load does not stop the sticker: it still appears, with the still
                // picture set in Init.
                if (m_atlasRequest.result is Atlas atlas)
                    m_animation!.Play(atlas);
                else
                    App.Log.Warning($"[Emoticon] Failed loading atlas: {m_atlasRequest.package}:{m_atlasRequest.asset}");
                SetState(State.Appearing);
                break;
            case State.Appearing when !m_avatarTransform.Exists():
                SetState(State.Disappearing);
                break;
            case State.Appearing:
                Move(ANIMATION_HEIGHT_APPEARING, 1, ANIMATION_TIME_APPEARING, EasingType.OUT_BACK, EasingType.OUT_BACK);
                // Follows the avatar sideways and in depth only. Y is read back after Move has set
                // it, so the rise is kept.
                Object.Position = m_avatarTransform.Position with { Y = Object.Position.Y };
                if (m_timer >= ANIMATION_TIME_APPEARING)
                    SetState(State.Hover);
                break;
            // No longer follows the avatar, so it may vanish without harm here. Halfway, after 1
            // second, a hover begun at height 350 and scale 1 is at 425 and 1.1.
            case State.Hover:
                Move(ANIMATION_HEIGHT_HOVER, HOVER_SCALE, ANIMATION_TIME_HOVER, EasingType.LINEAR, EasingType.LINEAR);
                if (m_timer >= ANIMATION_TIME_HOVER)
                    SetState(State.Disappearing);
                break;
            case State.Disappearing:
                // Starts from the stored values, so a sticker whose avatar vanished while it was
                // appearing shrinks from where it was, without a jump.
                Move(ANIMATION_HEIGHT_DISAPPEARING, FLAT, ANIMATION_TIME_DISAPPEARING, EasingType.IN_QUADRATIC, EasingType.IN_BACK);
                Alpha = Easing.Apply(m_initialAlpha, 0, m_timer, ANIMATION_TIME_DISAPPEARING, EasingType.IN_QUADRATIC);
                if (m_timer >= ANIMATION_TIME_DISAPPEARING)
                    SetState(State.Unused);
                break;
        }
    }

    private void Move(float height, float scale, float seconds, EasingType rising, EasingType growing)
    {
        Height = Easing.Apply(m_initialHeight, height, m_timer, seconds, rising);
        Scale = Easing.Apply(m_initialScale, scale, m_timer, seconds, growing);
    }
}
