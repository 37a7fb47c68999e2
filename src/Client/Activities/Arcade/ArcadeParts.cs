using System.Globalization;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Text;

namespace Nuvra.Client.Activities;

// Small things that several games have under names of their own.

/// <summary>Sounds as soon as it appears, or when it is told to.</summary>
public abstract class ArcadeSound : Component
{
    protected virtual bool soundsAtOnce => true;

    protected abstract string PickSound();

    protected override void OnEnabled()
    {
        if (soundsAtOnce)
            PlaySound();
    }

    public virtual void PlaySound() => ActivityBase.PlaySound(PickSound());
}

/// <summary>Goes by itself after some seconds.</summary>
public abstract class ArcadeRemoval : Component
{
    private float m_left;

    [Field] public float removeAfter { get; set; } = 1;

    protected override void OnEnabled() => m_left = removeAfter;

    protected override void OnFrameStep()
    {
        if ((m_left -= Stage.Clock.Delta) <= 0)
            Remove();
    }

    protected virtual void Remove() => Object.Destroy();
}

/// <summary>Leads the widget beside it through a list of colours.</summary>
public abstract class ArcadeColors : Component
{
    private Widget? m_widget;
    private float m_changeTimeCount;

    [Field] public List<Color> colorList { get; set; } = [Color.White];
    [Field] public int colorIndex { get; set; }

    /// <summary>Seconds for each; 0 keeps the first.</summary>
    [Field] public float changeTime { get; set; } = 1;
    [Field] public float changeSpeed { get; set; } = 1;
    [Field] public bool isPaused { get; set; }
    [Field] public bool isLooping { get; set; } = true;

    protected override void OnCreated()
    {
        m_widget = Object.Get<Widget>();
        SetColor();
    }

    public void SetColor() => Show(1);

    protected override void OnFrameStep()
    {
        if (isPaused)
        {
            SetColor();
            return;
        }
        if (changeTime > 0 && m_changeTimeCount < changeTime)
            m_changeTimeCount += Stage.Clock.Delta;
        else if (changeTime > 0)
        {
            m_changeTimeCount = 0;
            if (colorIndex < colorList.Count - 1)
                colorIndex++;
            else if (isLooping)
                colorIndex = 0;
        }
        Show(Math.Min(1, changeSpeed * Stage.Clock.Delta));
    }

    private void Show(float part)
    {
        if (m_widget != null)
            m_widget.Color = Color.Lerp(m_widget.Color, colorList[colorIndex], part);
    }
}

/// <summary>Gives all meshes of a thing one colour out of several.</summary>
public abstract class ArcadeTint : Component
{
    /// <summary>For each plain material one in each colour that was needed: all who wear it share it. They go with the plain one.</summary>
    private static readonly ConditionalWeakTable<Material, Dictionary<Color, Material>> s_tinted = [];

    [Field] public List<Color> colorList { get; set; } = [];

    protected override void OnCreated()
    {
        if (colorList.Count == 0)
            return;
        var color = colorList[Stage.Random.Range(0, colorList.Count)];
        foreach (var mesh in Object.GetAll<MeshRenderer>(withInactive: true))
            mesh.Materials = [.. Enumerable.Range(0, mesh.Mesh?.PartMaterials.Length ?? 0).Select(slot => Tint(mesh.MaterialOf(slot), color))];
    }

    private static Material Tint(Material plain, Color color)
    {
        var colors = s_tinted.GetOrCreateValue(plain);
        if (!colors.TryGetValue(color, out var tinted))
        {
            colors[color] = tinted = plain.Copy();
            tinted.Color = color;
        }
        return tinted;
    }
}

/// <summary>Shakes a picture. The strength falls with each frame, however long it is.</summary>
public abstract class ArcadeShake : Component
{
    private SceneObject? m_picture;
    private Vector3 m_strength;
    private float m_left;

    [Field] public Vector3 cameraOrigin { get; set; }
    [Field] public Vector3 strength { get; set; }
    [Field] public float decay { get; set; } = 0.8f;
    [Field] public float shakeTime { get; set; } = 1;
    [Field] public bool playOnAwake { get; set; } = true;
    [Field] public float delay { get; set; }

    public bool isShaking { get; private set; }

    /// <summary>What is shaken, from where it stands.</summary>
    protected abstract SceneObject? FindPicture();

    protected override void OnCreated() => m_picture = FindPicture();

    protected override void OnEnabled()
    {
        if (playOnAwake)
            Run(ShakeLater());
    }

    protected override void OnDisabled() => Stop();

    public void StartShake()
    {
        isShaking = true;
        m_strength = strength;
        m_left = shakeTime;
    }

    protected override void OnFrameStep()
    {
        if (!isShaking || m_picture == null)
            return;
        if (m_left <= 0)
        {
            Stop();
            return;
        }
        m_left -= Stage.Clock.Delta;
        m_picture.LocalPosition = cameraOrigin + m_strength * new Vector3(Stage.Random.Range(-1f, 1f), Stage.Random.Range(-1f, 1f), Stage.Random.Range(-1f, 1f));
        m_strength *= decay;
    }

    private IEnumerator<Wait> ShakeLater()
    {
        if (delay > 0)
            yield return Wait.Seconds(delay);
        StartShake();
    }

    private void Stop()
    {
        if (isShaking && m_picture.Exists())
            m_picture.LocalPosition = cameraOrigin;
        isShaking = false;
    }
}

/// <summary>A button that switches the music on and off, and remembers it on this machine.</summary>
public abstract class ArcadeSoundSwitch : Component
{
    private const float OFF_ALPHA = 0.5f;

    private float m_plainVolume = 1;

    /// <summary>Name of the file that remembers it.</summary>
    [Field] public string playerPref { get; set; } = "SoundVolume";

    /// <summary>1 is on, 0 off.</summary>
    [Field] public float currentState { get; set; } = 1;

    protected override void OnCreated()
    {
        m_plainVolume = MusicManager.instance?.GetVolume() ?? currentState;
        currentState = App.platform.Files.Read(playerPref) is { } stored && float.TryParse(Encoding.ASCII.GetString(stored), CultureInfo.InvariantCulture, out var state)
            ? state
            : m_plainVolume;
        SetSound();
    }

    /// <summary>The world's music is as loud as before.</summary>
    protected override void OnDestroyed() => MusicManager.instance?.SetVolume(m_plainVolume);

    public void ToggleSound()
    {
        currentState = 1 - currentState;
        SetSound();
    }

    public void SetSound()
    {
        App.platform.Files.Write(playerPref, Encoding.ASCII.GetBytes(currentState.ToString(CultureInfo.InvariantCulture)));
        if (Object.Get<Widget>() is { } picture)
            picture.Color = picture.Color.WithAlpha(currentState == 1 ? 1 : OFF_ALPHA);
        MusicManager.instance?.SetVolume(currentState);
    }

    /// <summary>The present tune, from its beginning.</summary>
    public void StartSound() => MusicManager.instance?.currentTrack?.Play();
}

/// <summary>Makes something the selected one as soon as it shows, for who plays without a pointer.</summary>
public abstract class ArcadeSelection : Component
{
    [Field] public SceneObject? selectedButton { get; set; }

    protected override void OnEnabled()
    {
        if (selectedButton != null)
            Stage.Interface.Selected = selectedButton;
    }
}
