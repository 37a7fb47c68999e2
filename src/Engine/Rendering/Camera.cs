using System.Numerics;

namespace Nuvra.Engine;

/// <summary>What a camera wipes out before it draws.</summary>
public enum Clear
{
    /// <summary>Everything, with the background colour.</summary>
    Color,

    /// <summary>Only the depth, so that the picture so far stays behind.</summary>
    Depth,
}

/// <summary>Draws the layers of its mask into its part of the window. It looks along its object's z axis.</summary>
[Element("camera")]
public sealed class Camera : Component
{
    private const float SmallestAngle = 1;
    private const float LargestAngle = 170;
    private const float NearestNear = 0.01f;

    private float m_angle = 60;
    private float m_near = 0.3f;

    [Field] public bool Orthographic { get; set; }

    /// <summary>Vertical angle in degrees, with perspective. One that shows nothing, or is no number, becomes the next that does.</summary>
    [Field] public float Angle { get => m_angle; set => m_angle = AtLeast(value, SmallestAngle, LargestAngle); }

    /// <summary>Width by height: a narrower picture shows as much from side to side as one of this shape, and more above and below.</summary>
    [Field] public float LeastAspect { get; set; }

    /// <summary>Half the height of what is seen, without perspective.</summary>
    [Field] public float HalfHeight { get; set; } = 5;

    /// <summary>Cameras with lower numbers draw first.</summary>
    [Field] public int DrawOrder { get; set; }

    [Field] public uint LayerMask { get; set; } = Layers.All;
    [Field] public Clear Clear { get; set; }
    [Field] public Color Background { get; set; } = Color.Black;

    /// <summary>Its part of the window, 0 to 1 from the lower left corner.</summary>
    [Field] public Rect Viewport { get; set; } = new(0, 0, 1, 1);

    /// <summary>What is nearer than this, or farther than <see cref="Far"/>, does not show.</summary>
    [Field] public float Near { get => m_near; set => m_near = AtLeast(value, NearestNear); }
    [Field] public float Far { get; set; } = 400;

    /// <summary>What its finished picture goes through, if one is switched on.</summary>
    public CameraEffect? Effect { get; internal set; }

    public bool Sees(int layer) => (LayerMask & 1u << layer) != 0;

    /// <summary>Its part of the window in pixels.</summary>
    public Rect PixelRect => new(Viewport.X * Stage.Size.X, Viewport.Y * Stage.Size.Y, Viewport.Width * Stage.Size.X, Viewport.Height * Stage.Size.Y);

    public Matrix4x4 View
    {
        get
        {
            // Only the pose counts: a scale above the camera must not stretch the picture.
            Matrix4x4.Invert(Poses.Matrix(Object.Position, Object.Rotation, Vector3.One), out var view);
            return view;
        }
    }

    public Matrix4x4 Projection(float aspect) => Orthographic
        ? Matrix4x4.CreateOrthographicLeftHanded(HalfHeight * 2 * aspect, HalfHeight * 2, Near, Far)
        : Matrix4x4.CreatePerspectiveFieldOfViewLeftHanded(2 * MathF.Atan(HalfHeightAt(1, aspect)), aspect, Near, End);

    private float HalfHeightAt(float depth, float aspect) => MathF.Tan(Angle * Poses.DegreesToRadians / 2) * Math.Max(1, LeastAspect / aspect) * depth;

    private float End => AtLeast(Far, Near * 2);

    private static float AtLeast(float value, float least, float most = float.MaxValue) => value > least ? Math.Min(value, most) : least;

    private float Aspect
    {
        get
        {
            var rect = PixelRect;
            return rect.Height > 0 && rect.Width > 0 ? rect.Width / rect.Height : 1;
        }
    }

    /// <summary>The ray from the camera through a point of the window.</summary>
    public Ray RayThrough(Vector2 screenPoint)
    {
        var near = ToWorld(screenPoint, Near);
        var far = ToWorld(screenPoint, End);
        return new Ray(near, Vector3.Normalize(far - near));
    }

    /// <summary>Where a point of the world shows in the window: pixels from the lower left, and its distance in z.</summary>
    public Vector3 ToScreen(Vector3 point)
    {
        var seen = Vector3.Transform(point, View);
        var clip = Vector4.Transform(new Vector4(seen, 1), Projection(Aspect));
        var rect = PixelRect;
        var w = clip.W == 0 ? 1e-6f : clip.W;
        return new Vector3(rect.X + (clip.X / w + 1) / 2 * rect.Width, rect.Y + (clip.Y / w + 1) / 2 * rect.Height, seen.Z);
    }

    /// <summary>The point of the world that shows at a point of the window, so far before the camera.</summary>
    public Vector3 ToWorld(Vector2 screenPoint, float depth)
    {
        var rect = PixelRect;
        return FromViewport(new Vector2((screenPoint.X - rect.X) / rect.Width, (screenPoint.Y - rect.Y) / rect.Height), depth);
    }

    /// <summary>The same for a point given as 0 to 1 of the camera's part of the window.</summary>
    public Vector3 FromViewport(Vector2 viewportPoint, float depth)
    {
        var half = Orthographic ? HalfHeight : HalfHeightAt(depth, Aspect);
        var seen = new Vector3((viewportPoint.X * 2 - 1) * half * Aspect, (viewportPoint.Y * 2 - 1) * half, depth);
        return Object.Position + Vector3.Transform(seen, Object.Rotation);
    }
}

/// <summary>Finds the cameras that are at work.</summary>
public sealed class Cameras
{
    private readonly Stage m_stage;
    private readonly List<Camera> m_inOrder = [];

    internal Cameras(Stage stage) => m_stage = stage;

    /// <summary>The running cameras in the order in which they draw.</summary>
    public IReadOnlyList<Camera> InOrder => Order();

    /// <summary>The camera tagged as the main one, or else the first that draws.</summary>
    public Camera? Main
    {
        get
        {
            foreach (var camera in Order())
                if (camera.Object.Tag == Tags.MainCamera)
                    return camera;
            return m_inOrder.Count > 0 ? m_inOrder[0] : null;
        }
    }

    /// <summary>The first camera that draws a layer.</summary>
    public Camera? ForLayer(int layer)
    {
        foreach (var camera in Order())
            if (camera.Sees(layer))
                return camera;
        return null;
    }

    private List<Camera> Order()
    {
        m_inOrder.Clear();
        var all = m_stage.Lookup.All<Camera>();
        for (var i = 0; i < all.Count; i++)
            if (all[i] is { Running: true } camera)
            {
                // Few cameras: putting each in its place keeps equal ones in hierarchy order.
                var place = m_inOrder.Count;
                while (place > 0 && m_inOrder[place - 1].DrawOrder > camera.DrawOrder)
                    place--;
                m_inOrder.Insert(place, camera);
            }
        return m_inOrder;
    }
}
