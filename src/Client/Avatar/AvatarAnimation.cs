namespace Nuvra.Client.Avatar;

/// <summary>Plays an avatar's movements by their ids, and lets it stand naturally in between.</summary>
public class AvatarAnimation : Component
{
    public enum State
    {
        WaitingForManager = 0,
        Idle = 1,
        IdleUI = 2,
        Other = 3,
    }

    /// <summary>Who decides what it does when nobody asks.</summary>
    public enum AnimationMode
    {
        Game = 0,
        UI = 1,
        ManualOverride = 2,
    }

    private AvatarVisual? m_visual;
    private State m_state;
    private bool m_isInCar;
    private string m_walk = "";

    public bool ready { get; private set; }

    public AnimationMode mode { get; private set; }

    public bool isPlaying => player is { Playing: true };

    public bool isInCar
    {
        get => m_isInCar;
        set
        {
            if (m_isInCar == value)
                return;
            m_isInCar = value;
            PlayIdle(false);
            PlayUIIdle(false);
        }
    }

    private ClipPlayer? player => m_visual?.avatarAnimation;

    public void Init()
    {
        m_visual = Object.Get<AvatarVisual>();
        mode = AnimationMode.Game;
        ready = AvatarBodyManager.instance?.animations != null;
        if (!ready)
            m_state = State.WaitingForManager;
    }

    public void SetMode(AnimationMode next) => mode = next;

    public void SetState(State state) => m_state = state;

    /// <param name="id">Of the list of movements, or else the name of a clip.</param>
    /// <param name="isCrossfade">Goes over into it smoothly.</param>
    /// <param name="isSpecial">Belongs to standing or walking, and does not interrupt them.</param>
    public void PlayEmote(string id, bool isCrossfade, bool isSpecial = false)
    {
        if (!ready || mode == AnimationMode.ManualOverride || player == null)
            return;
        if (!isSpecial)
            m_state = State.Other;
        if (GetClipName(id) is { } clip)
            Play(clip, isCrossfade);
    }

    public void PlayIdle(bool crossfade)
    {
        if (!ready || mode != AnimationMode.Game)
            return;
        m_state = State.Idle;
        PlayEmote(m_isInCar ? "CarIdle" : "Idle", crossfade, true);
    }

    public void PlayUIIdle(bool crossfade)
    {
        if (!ready || mode != AnimationMode.UI)
            return;
        m_state = State.IdleUI;
        PlayEmote(m_isInCar ? "CarIdle" : "UIIdle", crossfade, true);
    }

    public void PlayMove()
    {
        if (!ready || mode != AnimationMode.Game || m_isInCar)
            return;
        m_state = State.Other;
        // Another of several ways to walk in each frame would make it stumble.
        if (player != null && !player.IsPlaying(m_walk) && GetClipName("WalkLoop") is { } clip)
            Play(m_walk = clip, true);
    }

    protected override void OnFrameStep()
    {
        if (m_state == State.WaitingForManager)
        {
            ready = AvatarBodyManager.instance?.animations != null;
            return;
        }
        if (player is not { Playing: false })
            return;
        if (m_state == State.Idle)
            PlayIdle(true);
        else if (m_state == State.IdleUI)
            PlayUIIdle(true);
    }

    private void Play(string clip, bool crossfade)
    {
        if (!player!.Has(clip))
            App.Log.Warning($"[AvatarAnimation] There is no clip '{clip}'");
        if (crossfade)
            player!.CrossFade(clip);
        else
            player!.Play(clip);
    }

    private string? GetClipName(string id)
    {
        if (AvatarBodyManager.instance!.animations!.TryGetValue(id, out var clips))
            return clips.Length == 0 ? null : clips[Stage.Random.Range(0, clips.Length)];
        App.Log.Warning($"[AvatarAnimation] Could not find clip id: {id}, trying to play as ad-hoc clip name (like animated item)");
        return id;
    }
}
