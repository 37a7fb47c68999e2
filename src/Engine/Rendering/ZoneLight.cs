using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Light and air of a place, for as long as its object is there. What is not said stays as it is everywhere.</summary>
[Element("zoneLight")]
public sealed class ZoneLight : Component
{
    private readonly Lighting m_light = new();

    [Field] public Vector3 Ambient { get => m_light.Ambient; set => m_light.Ambient = value; }
    /// <summary>
    /// Where the main light travels; the others keep their places beside it. It comes from where the world's camera stands, so
    /// a scene that is seen along +z needs another.
    /// </summary>
    [Field]
    public Vector3 KeyDirection
    {
        get => m_light.KeyDirection;
        set
        {
            var plain = new Lighting();
            var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, Heading(value) - Heading(plain.KeyDirection));
            m_light.KeyDirection = value;
            m_light.FillDirection = Vector3.Transform(plain.FillDirection, turn);
            m_light.RimDirection = Vector3.Transform(plain.RimDirection, turn);

            static float Heading(Vector3 way) => MathF.Atan2(way.X, way.Z);
        }
    }

    [Field] public Vector3 KeyColor { get => m_light.KeyColor; set => m_light.KeyColor = value; }
    [Field] public Vector3 FillColor { get => m_light.FillColor; set => m_light.FillColor = value; }
    [Field] public Vector3 RimColor { get => m_light.RimColor; set => m_light.RimColor = value; }
    [Field] public Vector3 FogColor { get => m_light.FogColor; set => m_light.FogColor = value; }
    [Field] public float FogStart { get => m_light.FogStart; set => m_light.FogStart = value; }
    [Field] public float FogEnd { get => m_light.FogEnd; set => m_light.FogEnd = value; }
    [Field] public float FogDensity { get => m_light.FogDensity; set => m_light.FogDensity = value; }

    /// <summary>Colour of shadows on the ground; its alpha is their strength.</summary>
    [Field] public Color Shadow { get => m_light.Shadow; set => m_light.Shadow = value; }

    protected internal override void OnEnabled() => Stage.Lighting = m_light;

    protected internal override void OnDisabled()
    {
        // The next place may have brought its own light already. A game leaves the light of the place in which it was played.
        if (Stage.Lighting == m_light)
            Stage.Lighting = Stage.Lookup.All<ZoneLight>().FirstOrDefault(other => other.Running && other != this)?.m_light ?? new Lighting();
    }
}
