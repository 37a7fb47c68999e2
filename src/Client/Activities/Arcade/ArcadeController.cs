namespace Nuvra.Client.Activities;

/// <summary>What a touch does: a message with a number, or with whoever was touched.</summary>
public abstract class ArcadeTouch
{
    private const string TOUCHED = "TouchTarget";

    [Field] public virtual string functionName { get; set; } = "";

    /// <summary>Who gets the message; "TouchTarget" is who touched, and is told whom.</summary>
    [Field] public virtual string targetTag { get; set; } = "";

    /// <summary>A number, as a text: it becomes whatever the operation takes.</summary>
    [Field] public string functionParameter { get; set; } = "0";

    /// <param name="own">What carries the function.</param>
    /// <param name="other">What has touched it.</param>
    public void Run(SceneObject own, SceneObject other)
    {
        if (functionName.Length == 0 || targetTag.Length == 0)
            return;
        if (targetTag == TOUCHED)
            other.Send(functionName, own);
        else
            FindTarget(own)?.Send(functionName, functionParameter);
    }

    protected virtual SceneObject? FindTarget(SceneObject own) => own.Stage.Lookup.ByTag(targetTag);
}

/// <summary>Something good that lasts a while: messages to the controller when it begins and when it ends.</summary>
public abstract class ArcadePowerup
{
    /// <summary>Seconds that are left; 0 while it does not run.</summary>
    [Field] public float duration { get; set; } = 10;
    [Field] public float durationMax { get; set; } = 10;

    /// <summary>Shows while it runs. It empties, or its child "FillAmount" does.</summary>
    [Field] public SceneObject? icon { get; set; }

    internal Coroutine? Course { get; set; }

    internal abstract void Begin(SceneObject controller);

    internal abstract void End(SceneObject controller);

    internal void Show(bool show)
    {
        if (icon != null)
            icon.Active = show;
    }

    internal void ShowRest()
    {
        if ((icon?.Child("FillAmount") ?? icon)?.Get<SpriteWidget>() is { } rest)
            rest.Fill = Math.Clamp(duration / durationMax, 0, 1);
    }

    protected static void Send(SceneObject controller, string function, string parameter)
    {
        if (function.Length > 0)
            controller.Send(function, parameter);
    }
}

/// <summary>Runs power-ups, and draws from lists in which some things lie more often than others.</summary>
public abstract class ArcadeController : Component
{
    protected abstract IEnumerable<ArcadePowerup> AllPowerups { get; }

    public void ActivatePowerup(int index)
    {
        if (AllPowerups.ElementAtOrDefault(index) is not { } powerup)
            return;
        if (powerup.duration > 0)
            powerup.duration = powerup.durationMax;
        else
            powerup.Course = Run(Follow(powerup));
    }

    private IEnumerator<Wait> Follow(ArcadePowerup powerup)
    {
        powerup.Show(true);
        powerup.Begin(Object);
        for (powerup.duration = powerup.durationMax; powerup.duration > 0; powerup.duration -= Stage.Clock.Delta)
        {
            powerup.ShowRest();
            yield return Wait.NextFrame;
        }
        End(powerup);
    }

    /// <summary>All that run end now, with their last messages.</summary>
    protected void EndPowerups()
    {
        foreach (var powerup in AllPowerups)
            if (powerup.Course is { Done: false })
            {
                powerup.Course.Stop();
                End(powerup);
            }
    }

    /// <summary>None runs yet.</summary>
    protected void ResetPowerups()
    {
        foreach (var powerup in AllPowerups)
        {
            powerup.duration = 0;
            powerup.Show(false);
        }
    }

    private void End(ArcadePowerup powerup)
    {
        powerup.duration = 0;
        powerup.End(Object);
        powerup.Show(false);
    }

    /// <summary>Each entry as often as its weight says, in order.</summary>
    public static List<T> Weigh<T>(IEnumerable<T> entries, Func<T, int> weight) =>
        [.. entries.SelectMany(entry => Enumerable.Repeat(entry, Math.Max(0, weight(entry))))];
}
