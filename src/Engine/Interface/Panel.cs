namespace Nuvra.Engine;

/// <summary>
/// Holds everything below its object together: it is dimmed, clipped and put in order as one. The scale of a panel is
/// its object's.
/// </summary>
[Element("panel")]
public sealed class Panel : Component
{
    private int m_depth;

    [Field] public float Alpha { get; set; } = 1;

    /// <summary>
    /// Its place among the widgets and panels of the panel around it. The interface's own: screens 0, backdrop 100,
    /// popups 200, fader 300.
    /// </summary>
    [Field]
    public int Depth
    {
        get => m_depth;
        set
        {
            if (m_depth == value)
                return;
            m_depth = value;
            Object?.Stage.Interface.Order.Change();
        }
    }

    /// <summary>The part of its object's space outside which nothing shows or can be touched; without size there is no limit.</summary>
    [Field] public Rect Clip { get; set; }

    internal bool Clips => Clip.Width > 0 && Clip.Height > 0;
}
