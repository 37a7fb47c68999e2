using System.Numerics;

namespace Nuvra.Activities.LaneRunner;

/// <summary>Sees the start from before the figure, the run from behind it, and the end again from elsewhere.</summary>
public class RunnerCameraController : Component
{
    public enum State
    {
        INITIAL = 0,
        GAME = 1,
        OUTRO = 2,
    }

    /// <summary>One of its views.</summary>
    public sealed class Params
    {
        [Field] public Vector3 Position { get; set; }

        /// <summary>Degrees.</summary>
        [Field] public Vector3 Rotation { get; set; }
        [Field] public float FieldOfView { get; set; } = 50;
    }

    [Bind(".")] private Camera m_camera = null!;
    private State m_state;
    private Vector3 m_rotation, m_positionVelocity, m_rotationVelocity;
    private float m_fieldOfViewVelocity, m_sidewaysVelocity;
    private SceneObject? m_target;

    /// <summary>In the order of the states.</summary>
    [Field] public List<Params> Views { get; set; } = [];

    /// <summary>Seconds that it lags behind on its way to another view.</summary>
    [Field] public float TransitionTime { get; set; } = 1.25f;

    /// <summary>Frames that it lags behind to the sides.</summary>
    [Field] public float SidewaysDamping { get; set; } = 6;

    /// <summary>How far it has come along the street.</summary>
    public float Distance => Object.Parent!.LocalPosition.Z + Object.LocalPosition.Z;

    public void SetTarget(SceneObject target) => m_target = target;

    /// <summary>At once; the other views are reached by and by.</summary>
    public void SetIntro()
    {
        m_state = State.INITIAL;
        m_positionVelocity = m_rotationVelocity = default;
        m_fieldOfViewVelocity = m_sidewaysVelocity = 0;
        var view = Views[0];
        Object.LocalPosition = view.Position;
        Object.LocalRotation = Poses.Euler(m_rotation = view.Rotation);
        m_camera.Angle = view.FieldOfView;
        Follow();
    }

    public void SetIngame() => m_state = State.GAME;

    public void SetOutro() => m_state = State.OUTRO;

    protected override void OnLateStep()
    {
        Follow();
        var seconds = App.Clock.Delta;
        if (m_state == State.INITIAL || seconds <= 0)
            return;
        var view = Views[(int)m_state];
        var now = Object.LocalPosition;
        var next = Smoothing.Towards(now with { X = 0 }, view.Position with { X = 0 }, ref m_positionVelocity, TransitionTime, seconds);
        next.X = Smoothing.Towards(now.X, m_target?.LocalPosition.X ?? 0, ref m_sidewaysVelocity, seconds * SidewaysDamping, seconds);
        m_rotation = Smoothing.Towards(m_rotation, view.Rotation, ref m_rotationVelocity, TransitionTime, seconds);
        Object.LocalPosition = next;
        Object.LocalRotation = Poses.Euler(m_rotation);
        m_camera.Angle = Smoothing.Towards(m_camera.Angle, view.FieldOfView, ref m_fieldOfViewVelocity, TransitionTime, seconds);
    }

    private void Follow()
    {
        if (m_target != null)
            Object.Parent!.LocalPosition = Object.Parent.LocalPosition with { Z = m_target.LocalPosition.Z };
    }
}

/// <summary>A piece of the street with what stands beside it. It begins at its own place.</summary>
public class RunnerBackgroundTile : Component
{
    [Field] public float Length { get; set; } = 24;
}

/// <summary>Lays pieces of street end to end, and puts those that were passed before the others again.</summary>
public class RunnerBackgroundManager : Component
{
    private readonly List<RunnerBackgroundTile> m_backgroundTiles = [];
    private int m_count;

    /// <summary>Where the first piece begins: the start is seen from before, so there is street behind it.</summary>
    [Field] public float Begin { get; set; }

    /// <summary>Where the next piece will begin.</summary>
    public float Furthest { get; private set; }

    public void Fill(IReadOnlyList<RunnerBackgroundTile> templates, RunnerParameters parameters)
    {
        m_count = parameters.LookaheadBackgroundTiles;
        for (var i = 0; i < Math.Max(m_count, parameters.BackgroundPoolSize); i++)
            m_backgroundTiles.Add(templates[i % templates.Count].Object.Copy(Object).Require<RunnerBackgroundTile>());
    }

    public void GenerateBackground()
    {
        foreach (var tile in m_backgroundTiles)
            tile.Object.Active = false;
        Furthest = Begin;
        for (var i = 0; i < m_count; i++)
            Append();
    }

    /// <param name="distance">Of the camera along the street.</param>
    public void ManageBackgroundTiles(float distance)
    {
        foreach (var tile in m_backgroundTiles)
            if (tile.Object.Active && tile.Object.LocalPosition.Z + tile.Length < distance)
            {
                tile.Object.Active = false;
                Append();
                return;
            }
    }

    private void Append()
    {
        Utils.ShuffleList(m_backgroundTiles);
        var tile = m_backgroundTiles.Find(static tile => !tile.Object.Active)!;
        tile.Object.LocalPosition = new Vector3(0, 0, Furthest);
        tile.Object.Active = true;
        Furthest += tile.Length;
    }
}
