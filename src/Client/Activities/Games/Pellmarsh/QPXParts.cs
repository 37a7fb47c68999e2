using System.Numerics;

namespace Pellmarsh;

/// <summary>Goes for good after some seconds.</summary>
public class QPXRemoveAfter : ArcadeRemoval;

/// <summary>Marks a place to stand on.</summary>
public class QPXPlatform : Component;

/// <summary>Marks a text that other machines word otherwise.</summary>
public class QPXTextByPlatform : Component;

public class QPXSelectButton : ArcadeSelection;

public class QPXAnimateColors : ArcadeColors;

public class QPXRandomizeColor : ArcadeTint;

/// <summary>No two trees are alike.</summary>
public class QPXRandomizeTransform : ArcadeTint
{
    [Field] public Vector2 rotationRangeX { get; set; } = new(0, 360);
    [Field] public Vector2 rotationRangeY { get; set; } = new(0, 360);
    [Field] public Vector2 rotationRangeZ { get; set; } = new(0, 360);
    [Field] public Vector2 scaleRangeX { get; set; } = new(1, 1.3f);
    [Field] public Vector2 scaleRangeY { get; set; } = new(1, 1.3f);
    [Field] public Vector2 scaleRangeZ { get; set; } = new(1, 1.3f);

    /// <summary>One range for all axes; each still draws for itself.</summary>
    [Field] public bool uniformScale { get; set; } = true;

    protected override void OnCreated()
    {
        if (uniformScale)
            scaleRangeY = scaleRangeZ = scaleRangeX;
        Object.LocalEuler = new Vector3(Draw(rotationRangeX), Draw(rotationRangeY), Draw(rotationRangeZ));
        Object.LocalScale = new Vector3(Draw(scaleRangeX), Draw(scaleRangeY), Draw(scaleRangeZ));
        base.OnCreated();
    }

    private float Draw(Vector2 range) => Stage.Random.Range(range.X, range.Y);
}

/// <summary>One of several sounds.</summary>
public class QPXPlaySound : ArcadeSound
{
    [Field] public List<string> audioList { get; set; } = [];
    [Field] public bool playOnStart { get; set; } = true;

    protected override bool soundsAtOnce => playOnStart;

    protected override string PickSound() => audioList.Count > 0 ? audioList[Stage.Random.Range(0, audioList.Count)] : "";

    public void PlaySound(int index) => ActivityBase.PlaySound(audioList.ElementAtOrDefault(index) ?? "");
}

/// <summary>Sends its message in each frame in which it is held.</summary>
public class QPXButtonFunction : ArcadeButtonFunction
{
    private TouchArea m_area = null!;

    protected override void OnCreated()
    {
        base.OnCreated();
        m_area = Object.Require<TouchArea>();
    }

    protected override void OnFrameStep()
    {
        if (m_area.Held && Stage.Clock.Delta > 0)
            ExecuteFunction();
    }
}

public class QPXToggleSound : ArcadeSoundSwitch;

public class QPXLoadLevel : ArcadeSceneLoader
{
    public void LoadURL(string url) => OpenPage(url);

    public void LoadLevel(string name) => Open(name);

    public void RestartLevel() => Open(Stage.Scenes.Active.Name);
}
