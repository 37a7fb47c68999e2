namespace QVZ;

/// <summary>A thing that does something as soon as it is pressed.</summary>
public abstract class QVZButton : Component
{
    [Field] public string soundClick { get; set; } = "";

    protected override void OnCreated() => Object.Require<TouchArea>().Pressed += Press;

    protected void Press()
    {
        ActivityBase.PlaySound(soundClick);
        OnPressed();
    }

    protected abstract void OnPressed();
}

/// <summary>Sends a message, also when its key goes down.</summary>
public class QVZButtonFunction : QVZButton
{
    /// <summary>Name of the key; none without.</summary>
    [Field] public string buttonName { get; set; } = "";
    [Field] public SceneObject? functionTarget { get; set; }
    [Field] public string functionName { get; set; } = "";

    /// <summary>A number, as a text: it becomes whatever the operation takes.</summary>
    [Field] public string functionParameter { get; set; } = "0";

    protected override void OnFrameStep()
    {
        if (Enum.TryParse<Key>(buttonName, out var key) && Stage.Input.WentDown(key))
            Press();
    }

    protected override void OnPressed() => ExecuteFunction();

    public void ExecuteFunction()
    {
        if (functionName.Length > 0)
            functionTarget?.Send(functionName, functionParameter);
    }
}

/// <summary>Loads a scene in place of those that there are.</summary>
public class QVZButtonLoadLevel : QVZButton
{
    private static readonly string[] s_progress = ["currentWave", "repeatCount", "score", "speed", "weapon", "backgroundColor", "itemIndex"];

    [Field] public string levelName { get; set; } = "";
    [Field] public float delay { get; set; } = 0.5f;
    [Field] public bool clearProgress { get; set; }

    protected override void OnPressed() => Run(Load());

    private IEnumerator<Wait> Load()
    {
        Stage.Clock.Scale = 1;
        yield return Wait.Seconds(delay);
        if (clearProgress)
            ClearProgress();
        if (levelName.Length > 0)
            Stage.Scenes.Load(levelName);
    }

    public void ClearProgress()
    {
        foreach (var key in s_progress)
            App.platform.Files.Delete(levelName + key);
    }
}

/// <summary>Opens a page in the system's browser, which refuses all that is no web address.</summary>
public class QVZButtonOpenURL : QVZButton
{
    [Field] public string urlName { get; set; } = "";
    [Field] public float delay { get; set; } = 0.5f;

    protected override void OnPressed() => Run(Open());

    private IEnumerator<Wait> Open()
    {
        yield return Wait.Seconds(delay);
        if (urlName.Length > 0)
            App.platform.OpenBrowser(urlName);
    }
}
