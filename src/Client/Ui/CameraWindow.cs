namespace Nuvra.Client.Ui;

/// <summary>Lets a camera draw into the place of the widget beside it.</summary>
[Order(110)]
public class CameraWindow : Component
{
    [Field] private Camera m_camera = null!;

    protected override void OnLateStep()
    {
        // The screen's own camera, which shows the widgets around it.
        if (Object.GetAbove<InterfaceRoot>() is not { } root || Stage.Cameras.ForLayer(root.Object.Layer) is not { } screen)
            return;
        var rect = Object.Require<Widget>().LocalRect;
        var low = screen.ToScreen(Object.ToWorld(new(rect.X, rect.Y, 0)));
        var high = screen.ToScreen(Object.ToWorld(new(rect.Right, rect.Top, 0)));
        var window = Stage.Size;
        m_camera.Viewport = new Rect(low.X / window.X, low.Y / window.Y, (high.X - low.X) / window.X, (high.Y - low.Y) / window.Y);
    }
}
