using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// The top of an interface. Below it everything is measured in interface units from the centre of the window: 2731 across
/// its width, and 1536 high at 16:9. An orthographic camera with half height 1 sees it whole.
/// </summary>
[Element("root")]
[Order(-1000)]
public sealed class InterfaceRoot : Component, ILaidOut
{
    /// <summary>Of a window at 16:9.</summary>
    public const float UsualHeight = 1536;

    /// <summary>At 2:1. Screens need that much, so in flatter windows they get smaller, and there is room beside them.</summary>
    private const float LeastHeight = 1365;

    private Vector2 m_window;

    /// <summary>Width and height of the window in units.</summary>
    public Vector2 Size { get; private set; }

    /// <summary>Makes a root with its camera, for an interface that no template describes.</summary>
    public static InterfaceRoot Create(Stage stage, string name, int layer = Layers.Interface, int drawOrder = 100)
    {
        var top = stage.Create(name);
        top.Layer = layer;
        var seer = stage.Create(name + "Camera");
        seer.Layer = layer;
        seer.Position = new Vector3(0, 0, -100);
        var camera = seer.Add<Camera>();
        camera.Orthographic = true;
        camera.HalfHeight = 1;
        camera.DrawOrder = drawOrder;
        camera.LayerMask = Layers.Mask(layer);
        camera.Clear = Clear.Depth;
        return top.Add<InterfaceRoot>();
    }

    protected internal override void OnCreated() => Arrange();

    void ILaidOut.Arrange() => Arrange();

    private void Arrange()
    {
        var window = Stage.Size;
        if (window == m_window || window.X < 1 || window.Y < 1)
            return;
        m_window = window;
        var height = Math.Max(LeastHeight, MathF.Round(UsualHeight * (16 / 9f) * window.Y / window.X));
        Size = new Vector2(height * window.X / window.Y, height);
        Object.LocalScale = new Vector3(2 / height);
    }
}
