/*
 * Open sets the picture, the colour, the starting place and a random drift; each frame then works
 * out height and swing until the figure reaches GROUND, where it stands upright and stays.
 */
using System.Numerics;

namespace Nuvra.Activities.Stacking;

/// <summary>Somebody who has moved out comes down softly.</summary>
public class StackingUmbrella : Component
{
    private const float GROUND = 0.75f;
    private const float JUMP = 7;
    private const float SINKING = 5;

    private static readonly Color[] s_colors = [Color.Parse("#FF7BA4"), Color.Parse("#FFD24A"), Color.Parse("#5CC3FF"), Color.Parse("#7BE08C"), Color.Parse("#B79BFF")];

    [Bind("Look/Tenant")] private SpriteWidget m_tenant = null!;
    [Bind("Look/Umbrella")] private SpriteWidget m_umbrella = null!;
    private Vector3 m_start;
    private float m_side;
    private float m_speed;
    private float m_time;

    public void Open(string tenant, Vector3 place)
    {
        m_tenant.Name = tenant;
        m_umbrella.Color = s_colors[Stage.Random.Range(0, s_colors.Length)];
        m_start = place;
        m_side = Stage.Random.Range(-1.6f, 1.6f);
        m_speed = JUMP;
        m_time = 0;
        Object.Position = place;
    }

    protected override void OnFrameStep()
    {
        var seconds = App.Clock.Delta;
        m_time += seconds;
        // Starting at 7 and losing 16 a second, it rises for about 0.44 seconds and reaches the
        // steady sinking speed of 5 after 0.75.
        m_speed = Math.Max(m_speed - 16 * seconds, -SINKING);
        var height = Math.Max(GROUND, Object.Position.Y + m_speed * seconds);
        if (height <= GROUND)
        {
            Object.LocalRotation = Quaternion.Identity;
            return;
        }
        var swing = MathF.Sin(m_time * 2.4f + m_side * 3);
        // X comes from the start and the whole time, so the swing never adds up; only the height
        // builds on the last frame.
        Object.Position = m_start with { X = m_start.X + m_side * m_time + swing * 0.5f, Y = height };
        Object.LocalRotation = Poses.Euler(0, 0, swing * 12);
    }
}
