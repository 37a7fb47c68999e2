using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// The shadow that everything standing throws on the ground: by the sun and, softly, by the sky. Figures that move have no
/// part in it; they carry a soft spot under their feet.
/// </summary>
[Element("groundShadow")]
public sealed class GroundShadow : Component
{
    /// <summary>Width and depth of the ground, in metres, with the object in the middle.</summary>
    [Field] public Vector2 Area { get; set; } = new(24, 24);

    /// <summary>How far above its object the ground lies.</summary>
    [Field] public float Height { get; set; }

    /// <summary>Pixels along each side.</summary>
    [Field] public int Size { get; set; } = 1536;

    /// <summary>
    /// The shadow itself. The packer works it out for each zone of the world, and calls it like the template that this stands
    /// in: "viz-landing:beach_shadow" for "viz-landing:beach". Without one that is done when it is first drawn, which takes a moment.
    /// </summary>
    [Field] public ShadowPicture? Picture { get; set; }
}
