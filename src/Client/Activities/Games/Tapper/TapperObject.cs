using System.Numerics;

namespace Nuvra.Activities.Tapper;

/// <summary>Something that is thrown. Each tap takes it to its next stage, and the last one out of the air.</summary>
public class TapperObject : Component
{
    public enum Type
    {
        Item = 0,
        Bomb = 1,
    }

    public delegate void Clicked(TapperObject thrown, bool isFinal);

    public delegate void Slipped(TapperObject thrown);

    /// <summary>Those that are thrown one after another fly before each other, and never through.</summary>
    private const int LAYERS = 4;
    private const float LAYER_DEPTH = 0.42f;

    [Bind(".")] private Body m_body = null!;
    [Bind(".")] private Collider m_collider = null!;
    private SceneObject[] m_children = [];
    private float m_heightToDestroy = -2;
    private int m_activeChildIndex;

    public event Clicked? OnTapperObjectClickedEvent;
    public event Slipped? OnTapperObjectSlippedEvent;

    [Field] public Type type { get; set; }
    [Field] public float probability { get; set; }

    /// <summary>Points for a tap.</summary>
    [Field] public float score { get; set; }

    /// <summary>Seconds of play before it comes for the first time.</summary>
    [Field] public float timeBeforeActive { get; set; }

    protected override void OnCreated()
    {
        m_children = [.. Object.Children.OrderBy(static child => child.Name, StringComparer.Ordinal)];
        m_collider.Pressed += _ => Tap();
    }

    /// <summary>Throws it.</summary>
    /// <param name="number">Of the throw.</param>
    /// <param name="point">From where.</param>
    /// <param name="heightToDestroy">Below that it has fallen down.</param>
    public void Init(int number, TapperSpawnPointData point, float heightToDestroy)
    {
        m_heightToDestroy = heightToDestroy;
        Show(0);
        var place = new Vector3(point.Position.X + Draw(-point.RandomRange.X, point.RandomRange.X), point.Position.Y + Draw(-point.RandomRange.Y, point.RandomRange.Y), (number % LAYERS - 1) * LAYER_DEPTH);
        Object.SetLocal(place, Quaternion.Identity, Vector3.One);
        (m_body.Velocity, m_body.Spin) = (Vector3.Zero, Vector3.Zero);
        m_body.Push(new Vector3(Draw(point.HorizontalForce), Draw(point.VerticalForce), 0));
        m_body.Spin = new Vector3(Draw(point.MinMaxTorqueX), Draw(point.MinMaxTorqueY), Draw(point.MinMaxTorqueZ));
    }

    private float Draw(Vector2 range) => Draw(range.X, range.Y);

    private float Draw(float from, float to) => Stage.Random.Range(from, to);

    private void Tap()
    {
        var isFinal = m_activeChildIndex == m_children.Length - 1;
        OnTapperObjectClickedEvent?.Invoke(this, isFinal);
        if (isFinal)
            Object.Active = false;
        else
            Show(m_activeChildIndex + 1);
    }

    private void Show(int index)
    {
        m_activeChildIndex = index;
        for (var i = 0; i < m_children.Length; i++)
            m_children[i].Active = i == index;
        m_children[index].Get<Tween>()?.Replay();
    }

    protected override void OnFrameStep()
    {
        if (Object.LocalPosition.Y >= m_heightToDestroy)
            return;
        Object.Active = false;
        OnTapperObjectSlippedEvent?.Invoke(this);
    }
}
