using System.Numerics;

namespace QVZ;

/// <summary>Shakes the whole picture. The strength falls with each frame, however long it is.</summary>
public class QVZShakeCamera : Component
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

    protected override void OnCreated() => m_picture = Object.GetAbove<QVZGameController>()?.Object;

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
        if (isShaking && m_picture != null)
            m_picture.LocalPosition = cameraOrigin;
        isShaking = false;
    }
}

/// <summary>Strews copies of a star over a field.</summary>
public class QVZStarfield : Component
{
    [Field] public float fieldWidth { get; set; } = 10;
    [Field] public float fieldHeight { get; set; } = 10;
    [Field] public Vector2 starSizeRange { get; set; } = new(0.1f, 1);
    [Field] public int starCount { get; set; } = 100;
    [Field] public SceneObject starObject { get; set; } = null!;

    protected override void OnCreated()
    {
        for (; starCount > 0; starCount--)
        {
            var star = starObject.Copy(Object);
            star.LocalPosition = new Vector3(Stage.Random.Range(-fieldWidth, fieldWidth) / 2, Stage.Random.Range(-fieldHeight, fieldHeight) / 2, 0);
            var size = Stage.Random.Range(starSizeRange.X, starSizeRange.Y);
            star.LocalScale = new Vector3(size, size, star.LocalScale.Z);
            star.Active = true;
        }
    }
}

/// <summary>Debris: it flies off along its own axis and comes to rest.</summary>
public class QVZThrowObject : Component
{
    private float m_speed;
    private float m_left;

    [Field] public Vector2 pushSpeedRange { get; set; } = new(8, 10);
    [Field] public Vector2 pushTimeRange { get; set; } = new(0.5f, 1);
    [Field] public bool randomDirection { get; set; }

    protected override void OnEnabled()
    {
        if (randomDirection)
            Object.LocalEuler = new Vector3(0, 0, Stage.Random.Range(0f, 360f));
        m_speed = Stage.Random.Range(pushSpeedRange.X, pushSpeedRange.Y);
        m_left = Stage.Random.Range(pushTimeRange.X, pushTimeRange.Y);
    }

    protected override void OnFrameStep()
    {
        if (m_left <= 0)
            return;
        Object.LocalPosition += QVZCraft.Way(Object.LocalEuler.Z) * (m_speed * m_left * Stage.Clock.Delta);
        m_left -= Stage.Clock.Delta;
    }
}

/// <summary>Sounds as soon as it appears.</summary>
public class QVZPlaySound : Component
{
    [Field] public string audioId { get; set; } = "";

    protected override void OnEnabled() => ActivityBase.PlaySound(audioId);
}

/// <summary>Goes by itself.</summary>
public class QVZRemoveAfter : Component
{
    private float m_left;

    /// <summary>Seconds.</summary>
    [Field] public float removeAfter { get; set; } = 1;

    protected override void OnEnabled() => m_left = removeAfter;

    protected override void OnFrameStep()
    {
        if ((m_left -= Stage.Clock.Delta) <= 0)
            Object.Active = false;
    }
}

/// <summary>Leads the widget beside it through a list of colours.</summary>
public class QVZAnimateColors : Component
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
        Show(1);
    }

    protected override void OnFrameStep()
    {
        if (isPaused)
        {
            Show(1);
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

/// <summary>Strings and rods hang straight, however their thing leans.</summary>
public class QVZUpright : Component
{
    protected override void OnLateStep() => Object.Rotation = Quaternion.Identity;
}
