using System.Numerics;
using System.Runtime.InteropServices;

namespace Nuvra.Engine;

/// <summary>Lays widgets out, gives them the player's input, and draws them.</summary>
public sealed class InterfaceSystem
{
    /// <summary>Seconds between the two halves of a double click, as long as a computer's own; frames, where the first one takes long.</summary>
    public const float DoubleClick = 0.5f;
    public const int DoubleClickFrames = 3;

    /// <summary>How far shadows and the like reach out of a widget, in units: further outside a clip it is not drawn.</summary>
    private const float Overhang = 64;

    /// <summary>What is left of an icon on a button that is switched off. Letters turn grey instead, to stay readable.</summary>
    private const float FadedIcon = 0.5f;

    private readonly Stage m_stage;
    private readonly Touches m_touches;
    private readonly Typing m_typing;

    internal InterfaceSystem(Stage stage)
    {
        m_stage = stage;
        Order = new DrawOrder(stage);
        m_touches = new Touches(stage, Order);
        m_typing = new Typing(stage, m_touches);
    }

    internal DrawOrder Order { get; }

    /// <summary>The button, toggle or slider whose click or change is being handled; null at other times.</summary>
    public Component? Sender { get; internal set; }

    /// <summary>
    /// What the player chose last: a press selects the object it hits and a press elsewhere selects nothing. Text is
    /// typed into the selected input.
    /// </summary>
    public SceneObject? Selected
    {
        get => m_touches.Selected;
        set => m_touches.Selected = value;
    }

    /// <summary>
    /// The line in which the player was writing when something else asked for attention, such as a popup. It is not
    /// selected, but what is typed goes on into it.
    /// </summary>
    public TextInput? Interrupted
    {
        get => m_typing.Interrupted;
        set => m_typing.Interrupt(value);
    }

    /// <summary>The pointer went down in this frame, on nothing that lay over the world then.</summary>
    public bool WorldWentDown => m_touches.PressedNothing;

    /// <summary>
    /// The click that is being handled is the second half of a double click, whatever the first one hit. What switches
    /// something on and off again leaves it out: many players click everything twice.
    /// </summary>
    public bool IsSecondClick => m_touches.IsSecondClick;

    /// <summary>The topmost thing that a press at a point of the window would hit.</summary>
    public TouchArea? AreaAt(Vector2 screenPoint) => m_touches.Find(screenPoint, out _);

    /// <summary>Where the pointer is in an object's own space, on its plane; null when the object is not in view.</summary>
    public Vector2? PointerOn(SceneObject thing) =>
        CameraOf(thing) is { } camera ? Touches.PointOn(camera, m_stage.Input.Pointer, thing) : null;

    /// <summary>The camera through which the player touches an object: the last one that draws it.</summary>
    internal Camera? CameraOf(SceneObject thing)
    {
        var cameras = m_stage.Cameras.InOrder;
        for (var i = cameras.Count - 1; i >= 0; i--)
            if (cameras[i].Sees(thing.Layer))
                return cameras[i];
        return null;
    }

    /// <summary>A picture of a later camera hides all that this one sees.</summary>
    public bool Hides(Camera camera)
    {
        var pictures = m_stage.Lookup.All<PictureWidget>();
        for (var i = 0; i < pictures.Count; i++)
            if (pictures[i] is { HidesWorld: true, Running: true } picture && StrengthOf(picture) >= 1 && CameraOf(picture.Object) is { } over && over.DrawOrder > camera.DrawOrder)
                return true;
        return false;
    }

    /// <summary>What panels and widgets above leave of a widget.</summary>
    private static float StrengthOf(Widget widget)
    {
        var strength = 1f;
        for (var place = widget.Object; place != null; place = place.Parent)
            strength *= (place.Get<Panel>()?.Alpha ?? 1) * (place.Get<Widget>()?.Color.A ?? 1);
        return strength;
    }

    internal void HandleInput()
    {
        m_touches.Step();
        m_typing.Step();
    }

    internal void Layout()
    {
        var parts = m_stage.Lookup.All<ILaidOut>();
        for (var i = 0; i < parts.Count; i++)
        {
            try
            {
                parts[i].Arrange();
            }
            catch (Exception fault)
            {
                m_stage.Log.Error($"[InterfaceSystem] {parts[i]} cannot be laid out: {fault}");
            }
        }
    }

    /// <summary>Adds everything flat that a camera sees, in the order of drawing.</summary>
    /// <param name="picture">Width and height in pixels when the camera draws into a picture of its own, not the window.</param>
    public void Draw(Camera camera, DrawList list, Vector2? picture = null)
    {
        Order.Refresh();
        var view = new View(camera, picture);
        var nodes = Order.Nodes;
        Prepare(nodes, view);
        foreach (var (widget, number) in CollectionsMarshal.AsSpan(Order.Widgets))
        {
            ref readonly var node = ref nodes[number];
            if (!widget.Running || node.Alpha <= 0 || !camera.Sees(node.Object.Layer))
                continue;
            var pixelsPerUnit = view.PixelsPerUnit(node.Object.World);
            if (pixelsPerUnit <= 0)
                continue;
            // How far a figure reaches is not known here.
            if (node.Clip is { } clip && (clip.Width <= 0 || clip.Height <= 0 || widget is not ModelSlot && !view.Touches(clip, widget, Overhang)))
                continue;
            list.SetClip(node.Clip);
            var first = list.VertexCount;
            widget.Draw(list, node.Faded && widget is not Label ? node.Alpha * FadedIcon : node.Alpha, pixelsPerUnit);
            if (node.Faded && widget is Label { TurnsGrey: true })
                list.TurnGrey(first);
            if (node.Scale != 1 || node.Shift != Vector3.Zero)
                list.Move(first, node.Scale, node.Shift);
        }
        list.SetClip(null);
    }

    /// <summary>Works out what each object inherits. Those above come first in the list.</summary>
    private static void Prepare(Span<DrawOrder.Node> nodes, in View view)
    {
        for (var i = 0; i < nodes.Length; i++)
        {
            ref var node = ref nodes[i];
            node.Alpha = 1;
            node.Scale = 1;
            node.Shift = default;
            node.Sinking = default;
            node.Clip = null;
            node.Faded = false;
            if (node.Parent >= 0)
            {
                ref readonly var parent = ref nodes[node.Parent];
                node.Alpha = parent.Alpha * (parent.Widget?.Color.A ?? 1);
                node.Scale = parent.Scale;
                node.Shift = parent.Shift + parent.Sinking;
                node.Clip = parent.Clip;
                node.Faded = node.Panel == null && (parent.Faded || parent.Button is { Enabled: false });
            }
            if (node.Panel is { } panel)
            {
                node.Alpha *= panel.Alpha;
                if (panel.Clips)
                {
                    var clip = view.ToPixels(panel.Clip, panel.Object.World);
                    node.Clip = node.Clip is { } outer ? outer.Intersect(clip) : clip;
                }
            }
            if (node.Button is { } button && (button.Growth != 1 || button.Sunk))
            {
                var world = node.Object.World;
                var middle = node.Widget?.LocalRect.Center ?? Vector2.Zero;
                var center = Vector3.Transform(new Vector3(middle, 0), world);
                node.Shift += center * (1 - button.Growth) * node.Scale;
                node.Scale *= button.Growth;
                if (button.Sunk)
                    node.Sinking = new Vector3(world.M21, world.M22, world.M23) * (-Button.Sinking * node.Scale);
            }
        }
    }

    /// <summary>A camera's way from the world to pixels, worked out once for a picture.</summary>
    private readonly struct View
    {
        private readonly Matrix4x4 m_toClip;
        private readonly Rect m_pixels;
        private readonly Vector3 m_position;
        private readonly Vector3 m_forward;
        private readonly float m_near;

        /// <summary>Pixels that one unit of the world takes up; with perspective, at distance 1.</summary>
        private readonly float m_scale;
        private readonly bool m_flat;

        public View(Camera camera, Vector2? picture)
        {
            m_pixels = picture is { } size ? new Rect(0, 0, size.X, size.Y) : camera.PixelRect;
            m_toClip = camera.View * camera.Projection(m_pixels.Height > 0 && m_pixels.Width > 0 ? m_pixels.Width / m_pixels.Height : 1);
            m_position = camera.Object.Position;
            m_forward = camera.Object.Forward;
            m_near = camera.Near;
            m_flat = camera.Orthographic;
            m_scale = m_pixels.Height / 2 / (m_flat ? camera.HalfHeight : MathF.Tan(camera.Angle * Poses.DegreesToRadians / 2));
        }

        /// <summary>0 for what lies behind the camera.</summary>
        public float PixelsPerUnit(in Matrix4x4 world)
        {
            var size = new Vector3(world.M21, world.M22, world.M23).Length() * m_scale;
            if (m_flat)
                return size;
            var distance = Vector3.Dot(world.Translation - m_position, m_forward);
            return distance <= m_near ? 0 : size / distance;
        }

        public Rect ToPixels(Rect rect, in Matrix4x4 world)
        {
            var toClip = world * m_toClip;
            var a = ToPixel(rect.X, rect.Y, toClip);
            var b = ToPixel(rect.Right, rect.Top, toClip);
            var c = ToPixel(rect.X, rect.Top, toClip);
            var d = ToPixel(rect.Right, rect.Y, toClip);
            var low = Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d));
            var high = Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d));
            return new Rect(low.X, low.Y, high.X - low.X, high.Y - low.Y);
        }

        public bool Touches(Rect clip, Widget widget, float overhang)
        {
            var rect = widget.LocalRect;
            var shown = ToPixels(new Rect(rect.X - overhang, rect.Y - overhang, rect.Width + 2 * overhang, rect.Height + 2 * overhang), widget.Object.World);
            return shown.X < clip.Right && shown.Right > clip.X && shown.Y < clip.Top && shown.Top > clip.Y;
        }

        private Vector2 ToPixel(float x, float y, in Matrix4x4 toClip)
        {
            var point = Vector4.Transform(new Vector4(x, y, 0, 1), toClip);
            var w = point.W == 0 ? 1e-6f : point.W;
            return new Vector2(m_pixels.X + (point.X / w + 1) / 2 * m_pixels.Width, m_pixels.Y + (point.Y / w + 1) / 2 * m_pixels.Height);
        }
    }
}
