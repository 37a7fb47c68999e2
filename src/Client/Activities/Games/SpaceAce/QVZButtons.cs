namespace QVZ;

/// <summary>Sends a message, also when its key goes down.</summary>
public class QVZButtonFunction : ArcadeButtonFunction
{
    /// <summary>Name of the key; none without.</summary>
    [Field] public string buttonName { get; set; } = "";

    protected override void OnFrameStep()
    {
        if (Enum.TryParse<Key>(buttonName, out var key) && Stage.Input.WentDown(key))
            Press();
    }
}

/// <summary>Loads a scene in place of those that there are.</summary>
public class QVZButtonLoadLevel : ArcadeButton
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
public class QVZButtonOpenURL : ArcadeButton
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
