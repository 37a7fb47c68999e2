using System.Numerics;

namespace QVZ;

/// <summary>Shakes the whole picture.</summary>
public class QVZShakeCamera : ArcadeShake
{
    protected override SceneObject? FindPicture() => Object.GetAbove<QVZGameController>()?.Object;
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
public class QVZPlaySound : ArcadeSound
{
    [Field] public string audioId { get; set; } = "";

    protected override string PickSound() => audioId;
}

/// <summary>Is free to be used again after some seconds.</summary>
public class QVZRemoveAfter : ArcadeRemoval
{
    protected override void Remove() => Object.Active = false;
}

public class QVZAnimateColors : ArcadeColors;

/// <summary>Strings and rods hang straight, however their thing leans.</summary>
public class QVZUpright : Component
{
    protected override void OnLateStep() => Object.Rotation = Quaternion.Identity;
}
