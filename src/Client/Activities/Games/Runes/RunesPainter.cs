namespace Nuvra.Activities.Runes;

/// <summary>The chameleon who has painted the stones. He takes the colour of whichever is turned up.</summary>
public class RunesPainter : Onlooker
{
    /// <summary>How much of the way to another colour is left after a second.</summary>
    private const float SLOWNESS = 0.002f;

    /// <summary>In the order of the families.</summary>
    private static readonly Color[] s_colors = [Color.Parse("#6CCBFF"), Color.Parse("#FF9080"), Color.Parse("#FFE25A"), Color.Parse("#93F060")];

    private Material m_skin = null!;
    private Color m_color;

    public void Paint(RunesType.FamilyType family) => m_color = s_colors[(int)family];

    protected override void OnCreated()
    {
        base.OnCreated();
        foreach (var part in Object.GetAll<MeshRenderer>(withInactive: true))
        {
            // What is skin comes first in each of his parts.
            m_skin ??= part.MaterialOf(0).Copy();
            part.Materials = [m_skin];
        }
        m_color = m_skin.Color;
    }

    protected override void OnFrameStep()
    {
        if (m_skin.Color != m_color)
            m_skin.Color = Color.Lerp(m_skin.Color, m_color, 1 - MathF.Pow(SLOWNESS, App.Clock.Delta));
    }
}
