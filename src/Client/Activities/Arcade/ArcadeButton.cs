namespace Nuvra.Client.Activities;

/// <summary>A thing that does something as soon as it is pressed.</summary>
public abstract class ArcadeButton : Component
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

/// <summary>Sends a message.</summary>
public abstract class ArcadeButtonFunction : ArcadeButton
{
    [Field] public SceneObject? functionTarget { get; set; }
    [Field] public string functionName { get; set; } = "";

    /// <summary>It becomes whatever the operation takes.</summary>
    [Field] public string functionParameter { get; set; } = "0";

    protected override void OnPressed() => ExecuteFunction();

    public void ExecuteFunction()
    {
        if (functionName.Length > 0)
            functionTarget?.Send(functionName, functionParameter);
    }
}

/// <summary>Leads to another scene, or to a page in the system's browser, which refuses all that is no web address.</summary>
public abstract class ArcadeSceneLoader : Component
{
    protected void Open(string scene)
    {
        Stage.Clock.Scale = 1;
        if (scene.Length > 0)
            Stage.Scenes.Load(scene);
    }

    protected static void OpenPage(string url)
    {
        if (url.Length > 0)
            App.platform.OpenBrowser(url);
    }
}
