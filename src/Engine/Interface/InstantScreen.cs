using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// An immediate-mode screen, for the time before any package is loaded: it has no template, and whoever owns it says anew in
/// every frame step what it shows, from the lowest to the topmost. Places are pixels of the window from the lower left.
/// </summary>
[Element("instantScreen")]
public sealed class InstantScreen : Component, ILaidOut
{
    /// <summary>Above every other camera.</summary>
    private const int DrawOrder = 10000;

    private readonly List<PictureWidget> m_pictures = [];
    private readonly List<Label> m_labels = [];
    private readonly List<TouchArea> m_buttons = [];
    private SceneObject m_holder = null!;
    private TouchArea? m_clicked;
    private int m_pictureCount;
    private int m_labelCount;
    private int m_buttonCount;

    /// <summary>Shows a picture.</summary>
    /// <param name="alpha">0 to 1.</param>
    /// <param name="degrees">Turned about its middle, against the clock.</param>
    /// <param name="part">How much of it shows from the left, 0 to 1; the rest is cut off.</param>
    public void Picture(Texture texture, Rect place, float alpha = 1, float degrees = 0, float part = 1)
    {
        var picture = Take(m_pictures, ref m_pictureCount, place);
        picture.Texture = texture;
        picture.Color = Color.White.WithAlpha(alpha);
        picture.Fill = part;
        picture.Object.LocalEuler = new Vector3(0, 0, degrees);
    }

    /// <summary>Shows a text, given in the order of reading, in the middle of its place and broken into lines.</summary>
    /// <param name="size">Of the letters, in pixels.</param>
    public void Text(string text, Font font, float size, Rect place, TextAlign align = TextAlign.Center)
    {
        var label = Take(m_labels, ref m_labelCount, place);
        (label.Font, label.Points, label.Align) = (font, size, align);
        label.Text = RightToLeft.Fix(label.Wrap(text, place.Height));
    }

    /// <summary>Shows a button; true in the frame in which it is clicked.</summary>
    public bool Button(string text, Font font, float size, Texture normal, Texture pressed, Rect place)
    {
        if (m_buttonCount == m_buttons.Count)
        {
            var made = Stage.Create("Button", m_holder).Add<TouchArea>();
            made.Object.Add<PictureWidget>();
            made.Clicked += () => m_clicked = made;
            m_buttons.Add(made);
        }
        var button = Take(m_buttons, ref m_buttonCount, place);
        button.Object.Get<PictureWidget>()!.Texture = button is { Held: true, Hovered: true } ? pressed : normal;
        Text(text, font, size, place);
        return button == m_clicked;
    }

    protected internal override void OnCreated()
    {
        m_holder = Stage.Create("InstantScreen", Object);
        m_holder.Layer = Layers.Startup;
        var seer = Stage.Create("InstantCamera", Object);
        seer.LocalPosition = new Vector3(0, 0, -10);
        var camera = seer.Add<Camera>();
        (camera.Orthographic, camera.HalfHeight, camera.DrawOrder) = (true, 1, DrawOrder);
        (camera.LayerMask, camera.Clear) = (Layers.Mask(Layers.Startup), Clear.Depth);
        FitToWindow();
    }

    private T Take<T>(List<T> pool, ref int used, Rect place) where T : Component
    {
        if (used == pool.Count)
            pool.Add(Stage.Create(typeof(T).Name, m_holder).Add<T>());
        var taken = pool[used++];
        var widget = taken as Widget ?? taken.Object.Get<Widget>()!;
        widget.Object.Active = true;
        widget.Object.LocalPosition = new Vector3(place.Center, 0);
        widget.Size = new Vector2(place.Width, place.Height);
        widget.Depth = m_pictureCount + m_labelCount + m_buttonCount;
        return taken;
    }

    void ILaidOut.Arrange()
    {
        FitToWindow();
        HideRest(m_pictures, m_pictureCount);
        HideRest(m_labels, m_labelCount);
        HideRest(m_buttons, m_buttonCount);
        m_pictureCount = m_labelCount = m_buttonCount = 0;
        m_clicked = null;
    }

    private static void HideRest<T>(List<T> pool, int used) where T : Component
    {
        for (var i = used; i < pool.Count; i++)
            pool[i].Object.Active = false;
    }

    private void FitToWindow()
    {
        var window = Stage.Size;
        if (window.Y < 1)
            return;
        m_holder.LocalScale = new Vector3(2 / window.Y);
        m_holder.LocalPosition = new Vector3(-window.X / window.Y, -1, 0);
    }
}
