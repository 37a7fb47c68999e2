using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Light and air of a scene. A surface is its colour × (ambient + key + fill + rim). Directions are those in which light travels.</summary>
public sealed class Lighting
{
    public Vector3 Ambient { get; set; } = new(0.60f, 0.565f, 0.60f);
    public Vector3 KeyDirection { get; set; } = new(0.42f, -0.72f, -0.72f);
    public Vector3 KeyColor { get; set; } = new(0.56f, 0.51f, 0.43f);

    /// <summary>From low in front, so that chins stay warm.</summary>
    public Vector3 FillDirection { get; set; } = new(-0.45f, 0.55f, -0.70f);
    public Vector3 FillColor { get; set; } = new(0.24f, 0.18f, 0.17f);

    /// <summary>From behind, to lift figures off their background.</summary>
    public Vector3 RimDirection { get; set; } = new(-0.3f, -0.35f, 0.9f);
    public Vector3 RimColor { get; set; } = new(0.22f, 0.22f, 0.24f);

    public bool Fog { get; set; } = true;
    public Vector3 FogColor { get; set; } = new(0.72f, 0.91f, 1);

    /// <summary>Where fog begins and where it hides all, in metres from the camera.</summary>
    public float FogStart { get; set; } = 22;
    public float FogEnd { get; set; } = 110;

    /// <summary>Above 0, fog grows from the camera on instead, by this share of what is still clear in each metre.</summary>
    public float FogDensity { get; set; }

    /// <summary>Colour of shadows on the ground; its alpha is their strength.</summary>
    public Color Shadow { get; set; } = new(0.48f, 0.23f, 0.56f, 0.40f);

    /// <summary>What outlines lean towards.</summary>
    public Vector3 Outline { get; set; } = new(0.204f, 0.133f, 0.329f);
}
