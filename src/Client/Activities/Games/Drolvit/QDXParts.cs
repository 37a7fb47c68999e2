using System.Numerics;

namespace DrolvitGame;

/// <summary>Plays a clip, then another one for as long as it is there, and in between now and then one of several.</summary>
public class QDXIdleAnimation : Component
{
    [Field] public string firstAnimation { get; set; } = "";
    [Field] public string idleAnimation { get; set; } = "";
    [Field] public List<string> randomAnimations { get; set; } = [];
    [Field] public Vector2 randomAnimationDelay { get; set; } = new(3, 10);

    protected override void OnEnabled()
    {
        if (Object.Get<ClipPlayer>() is { } clips)
            Run(Live(clips));
    }

    private IEnumerator<Wait> Live(ClipPlayer clips)
    {
        if (firstAnimation.Length > 0)
        {
            clips.Play(firstAnimation);
            yield return Wait.Seconds(clips.LengthOf(firstAnimation));
        }
        clips.CrossFade(idleAnimation);
        while (randomAnimations.Count > 0)
        {
            yield return Wait.Seconds(Stage.Random.Range(randomAnimationDelay.X, randomAnimationDelay.Y));
            var drawn = randomAnimations[Stage.Random.Range(0, randomAnimations.Count)];
            clips.CrossFade(drawn);
            yield return Wait.Seconds(clips.LengthOf(drawn));
            clips.CrossFade(idleAnimation);
        }
    }
}

/// <summary>Sends a message when the widget beside it is pressed, or when it is told to.</summary>
public class QDXButtonFunction : Component
{
    [Field] public string targetTag { get; set; } = Tags.GameController;
    [Field] public SceneObject? targetObject { get; set; }
    [Field] public string mouseDownFunction { get; set; } = "ChangeLane";
    [Field] public int parameter { get; set; }

    protected override void OnCreated()
    {
        targetObject ??= Stage.Lookup.ByTag(targetTag);
        if (Object.Get<TouchArea>() is { } area)
            area.Pressed += ExecuteMouseDown;
    }

    public void ExecuteMouseDown()
    {
        if (mouseDownFunction.Length > 0)
            targetObject?.Send(mouseDownFunction, parameter);
    }
}

/// <summary>What one hears all the time, as loud as music.</summary>
public class QDXGlobalMusic : Component
{
    [Field] public string sound { get; set; } = "";

    protected override void OnEnabled() => SoundEffectManager.Instance?.Play(sound, default, null, true, MusicManager.instance?.GetVolume() ?? 1, 1);

    protected override void OnDisabled() => SoundEffectManager.Instance?.StopSound(sound);
}

/// <summary>Leads elsewhere, after a sound and an effect.</summary>
public class QDXLoadLevel : ArcadeSceneLoader
{
    [Field] public float loadDelay { get; set; } = 1;
    [Field] public string urlName { get; set; } = "";
    [Field] public string levelName { get; set; } = "";
    [Field] public SceneObject? transitionEffect { get; set; }
    [Field] public string soundLoad { get; set; } = "";

    public void LoadURL() => Leave(() => OpenPage(urlName));

    public void LoadLevel() => Leave(() => Open(levelName));

    public void RestartLevel() => Leave(() => Open(Stage.Scenes.Active.Name));

    private void Leave(Action go)
    {
        if (transitionEffect != null)
            transitionEffect.Copy(Object.Parent).Active = true;
        ActivityBase.PlaySound(soundLoad);
        Run(LeaveLater(go));
    }

    private IEnumerator<Wait> LeaveLater(Action go)
    {
        Stage.Clock.Scale = 1;
        yield return Wait.Seconds(loadDelay);
        go();
    }
}

/// <summary>Faces something, or turns its back on it.</summary>
public class QDXLookAt : Component
{
    [Field] public string lookAtTag { get; set; } = Tags.MainCamera;
    [Field] public SceneObject? lookAtObject { get; set; }
    [Field] public Vector3 lookAtPosition { get; set; }
    [Field] public bool alwaysLookAtTarget { get; set; }
    [Field] public bool lookAwayFromTarget { get; set; }

    protected override void OnStarted()
    {
        if (lookAtTag.Length > 0)
            lookAtObject ??= Stage.Lookup.ByTag(lookAtTag);
        Look();
    }

    protected override void OnFrameStep()
    {
        if (alwaysLookAtTarget)
            Look();
    }

    private void Look()
    {
        Object.LookAt(lookAtObject?.Position ?? lookAtPosition);
        if (lookAwayFromTarget)
            Object.Turn(new Vector3(0, 180, 0));
    }
}

/// <summary>Stops time, and lets it go on.</summary>
public class QDXPause : Component
{
    [Field] public float prevTimeScale { get; set; } = 1;
    [Field] public bool pauseOnStart { get; set; } = true;

    protected override void OnStarted()
    {
        if (pauseOnStart)
            Pause();
    }

    public void Pause()
    {
        if (prevTimeScale != 0)
            prevTimeScale = Stage.Clock.Scale;
        Stage.Clock.Scale = 0;
    }

    public void Resume() => Stage.Clock.Scale = prevTimeScale;
}

/// <summary>One sound, if need be a little later.</summary>
public class QDXPlaySound : ArcadeSound
{
    [Field] public string sound { get; set; } = "";
    [Field] public bool playOnStart { get; set; } = true;
    [Field] public float playDelay { get; set; }

    protected override bool soundsAtOnce => playOnStart;

    protected override string PickSound() => sound;

    public override void PlaySound()
    {
        if (playDelay > 0)
            Run(PlayLater());
        else
            base.PlaySound();
    }

    private IEnumerator<Wait> PlayLater()
    {
        yield return Wait.Seconds(playDelay);
        base.PlaySound();
    }
}

public class QDXRandomizeColor : ArcadeTint;

/// <summary>Goes with a clip, after which something else may show.</summary>
public class QDXRemoveAfterTime : Component
{
    [Field] public float removeAfterTime { get; set; } = 10;
    [Field] public string removeAnimation { get; set; } = "";
    [Field] public SceneObject? removeEffect { get; set; }

    protected override void OnEnabled() => Run(Go());

    private IEnumerator<Wait> Go()
    {
        var goodbye = removeAnimation.Length > 0 ? Object.Get<ClipPlayer>()?.LengthOf(removeAnimation) ?? 0 : 0;
        yield return Wait.Seconds(removeAfterTime - goodbye);
        Object.Get<ClipPlayer>()?.Play(removeAnimation);
        yield return Wait.Seconds(goodbye);
        RemoveImmediately();
    }

    public void RemoveImmediately()
    {
        if (removeEffect != null)
            removeEffect.Copy(Object.Parent, Object.Position).Active = true;
        Object.Destroy();
    }
}

public class QDXSelectButton : ArcadeSelection;

/// <summary>Shakes the camera, or what holds it.</summary>
public class QDXShakeCamera : ArcadeShake
{
    [Field] public SceneObject? cameraObject { get; set; }

    protected override SceneObject? FindPicture()
    {
        cameraObject ??= Stage.Lookup.ByTag(Tags.MainCamera);
        cameraOrigin = cameraObject?.LocalPosition ?? default;
        return cameraObject;
    }
}

/// <summary>Marks a text that other machines word otherwise.</summary>
public class QDXTextByPlatform : Component;

public class QDXToggleSound : ArcadeSoundSwitch;

/// <summary>Plays a clip in real time, also while the game's time stands still.</summary>
public class QDXAnimateUI : Component
{
    private ClipPlayer? m_clips;

    [Field] public string introAnimation { get; set; } = "";
    [Field] public bool playOnEnabled { get; set; } = true;

    protected override void OnEnabled()
    {
        m_clips = Object.Get<ClipPlayer>();
        if (playOnEnabled)
            PlayAnimation();
    }

    public void PlayAnimation()
    {
        if (m_clips == null || introAnimation.Length == 0)
            return;
        m_clips.RealTime = true;
        m_clips.Stop();
        m_clips.Play(introAnimation);
    }
}
