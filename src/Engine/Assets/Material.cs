using System.Numerics;

namespace Nuvra.Engine;

/// <summary>How a material's surface is worked out.</summary>
public enum Surface : byte
{
    /// <summary>With the light of the scene.</summary>
    Lit,

    /// <summary>With its own colours only.</summary>
    Unlit,

    /// <summary>Like <see cref="Lit"/>, but see-through where texture or colour are.</summary>
    LitTransparent,

    /// <summary>Like <see cref="Unlit"/>, but see-through where texture or colour are.</summary>
    Transparent,

    /// <summary>Added to what lies behind it: lamps, halos, sparks.</summary>
    Glow,
}

/// <summary>
/// What a mesh is covered with. A material out of a package is shared by all who use it; take a <see cref="Copy"/>
/// before changing one for a single object.
/// </summary>
public sealed class Material : Asset
{
    public Surface Surface { get; set; }

    /// <summary>Multiplies texture and vertex colours.</summary>
    public Color Color { get; set; } = Color.White;

    public Texture? Texture { get; set; }

    /// <summary>The texture's id as the content names it; the texture is found when the package is loaded.</summary>
    public string TextureName { get; set; } = "";

    public Vector2 TextureOffset { get; set; }
    public Vector2 TextureScale { get; set; } = Vector2.One;

    /// <summary>The texture repeats outside 0..1; otherwise its edge goes on.</summary>
    public bool Wrap { get; set; } = true;

    /// <summary>
    /// Outside 0..1 there is nothing at all: for a print that is smaller than its surface. From afar a texture's edge is a
    /// mixture of all of it, and would go on as a stripe. Only code sets it.
    /// </summary>
    public bool EndsAtEdge { get; set; }

    /// <summary>Lower numbers are drawn first; transparent surfaces still come after all others.</summary>
    public int Order { get; set; }

    /// <summary>Strength of the highlight: cloth 0.05, hair 0.2, plastic 0.5.</summary>
    public float Shine { get; set; } = 0.05f;

    /// <summary>How sharp the highlight is.</summary>
    public float ShinePower { get; set; } = 12;

    /// <summary>Width of the dark outline in metres; 0 for none.</summary>
    public float Outline { get; set; }

    public bool Fog { get; set; } = true;

    /// <summary>Drawn from both sides.</summary>
    public bool TwoSided { get; set; }

    /// <summary>Takes part in the shadow that is laid on a zone's ground.</summary>
    public bool CastsShadow { get; set; } = true;

    public Material Copy() => (Material)MemberwiseClone();
}
