using System.Numerics;

namespace Nuvra.Activities.Flight;

/// <summary>What is so far away that it goes along: the night, which gets lighter above the clouds, and the moon, which comes nearer.</summary>
public class SiderunnerSky : Component
{
    /// <summary>Units over which one sky becomes the other.</summary>
    private const float FADE = 70;

    /// <summary>Units after which the moon has grown by half of what it can.</summary>
    private const float HALF_WAY = 1200;
    private const float GROWTH = 1.3f;

    [Bind("High")] private Widget m_high = null!;
    [Bind("Moon")] private SceneObject m_moon = null!;
    [Bind("/")] private SiderunnerActivity m_activity = null!;

    protected override void OnLateStep()
    {
        var reached = m_activity.PlayerPosition.X;
        m_high.Color = Color.White.WithAlpha(Math.Clamp((reached - m_activity.SkyChange) / FADE + 0.5f, 0, 1));
        m_moon.LocalScale = new Vector3(1 + GROWTH * reached / (reached + HALF_WAY));
    }
}
