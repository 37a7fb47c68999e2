using System.Numerics;
using Microsoft.Xna.Framework.Graphics;
using Matrix = Microsoft.Xna.Framework.Matrix;

namespace Nuvra.Engine.Desktop;

/// <summary>How a mesh is drawn: the techniques of the shader "surface".</summary>
internal enum Pass
{
    Lit,
    Unlit,
    Outline,
}

/// <summary>Sets the values of the shader "surface", and only those that changed.</summary>
internal sealed class SurfaceShader
{
    public const int MostBones = 32;

    private readonly DeviceAssets m_assets;
    private readonly Effect m_effect;
    private readonly EffectPass[] m_rigid;
    private readonly EffectPass[] m_bent;
    private readonly Matrix[][] m_bones = new Matrix[MostBones + 1][];

    private readonly EffectParameter m_viewProjection, m_world, m_bonePoses, m_eye, m_tint, m_textureArea, m_seeThrough, m_glow, m_twoSided;
    private readonly EffectParameter m_outlineWidth, m_shine, m_ambient, m_toKey, m_keyColor, m_toFill, m_fillColor, m_toRim, m_rimColor;
    private readonly EffectParameter m_outlineColor, m_fogColor, m_fogRange, m_surface;

    private Material? m_material;
    private Vector3 m_fog;

    public SurfaceShader(GraphicsDevice device, DeviceAssets assets, byte[] program)
    {
        m_assets = assets;
        m_effect = new Effect(device, program);
        EffectPass Find(string name) => m_effect.Techniques[name].Passes[0];
        m_rigid = [Find("Lit"), Find("Unlit"), Find("Outline")];
        m_bent = [Find("LitBones"), Find("UnlitBones"), Find("OutlineBones")];
        var values = m_effect.Parameters;
        m_viewProjection = values["ViewProjection"];
        m_world = values["World"];
        m_bonePoses = values["BonePoses"];
        m_eye = values["Eye"];
        m_tint = values["Tint"];
        m_textureArea = values["TextureArea"];
        m_seeThrough = values["SeeThrough"];
        m_glow = values["Glow"];
        m_twoSided = values["TwoSided"];
        m_outlineWidth = values["OutlineWidth"];
        m_shine = values["Shine"];
        m_ambient = values["Ambient"];
        m_toKey = values["ToKey"];
        m_keyColor = values["KeyColor"];
        m_toFill = values["ToFill"];
        m_fillColor = values["FillColor"];
        m_toRim = values["ToRim"];
        m_rimColor = values["RimColor"];
        m_outlineColor = values["OutlineColor"];
        m_fogColor = values["FogColor"];
        m_fogRange = values["FogRange"];
        m_surface = values["Surface"];
    }

    public void SetView(Vector3 eye, in Matrix4x4 viewProjection)
    {
        m_eye.SetValue(eye);
        m_viewProjection.SetValue(viewProjection);
    }

    /// <param name="light">What shines.</param>
    /// <param name="turn">Turns the directions, for figures that are seen from elsewhere than a scene.</param>
    /// <param name="fog">Whether there is any.</param>
    public void SetLight(Lighting light, Quaternion turn, bool fog)
    {
        m_ambient.SetValue(light.Ambient);
        m_toKey.SetValue(Towards(light.KeyDirection));
        m_keyColor.SetValue(light.KeyColor);
        m_toFill.SetValue(Towards(light.FillDirection));
        m_fillColor.SetValue(light.FillColor);
        m_toRim.SetValue(Towards(light.RimDirection));
        m_rimColor.SetValue(light.RimColor);
        m_outlineColor.SetValue(light.Outline);
        m_fogColor.SetValue(light.FogColor);
        m_fog = !fog || !light.Fog ? Vector3.Zero
            : light.FogDensity > 0 ? new Vector3(0, light.FogDensity, 1)
            : new Vector3(light.FogStart, 1 / Math.Max(0.001f, light.FogEnd - light.FogStart), 0);
        m_material = null;

        Vector3 Towards(Vector3 direction) => direction == Vector3.Zero ? Vector3.Zero : Vector3.Transform(-Vector3.Normalize(direction), turn);
    }

    public void SetMaterial(Material material)
    {
        if (m_material == material)
            return;
        m_material = material;
        m_tint.SetValue(new Vector4(material.Color.R, material.Color.G, material.Color.B, material.Color.A));
        m_textureArea.SetValue(new Vector4(material.TextureScale, material.TextureOffset.X, material.TextureOffset.Y));
        m_seeThrough.SetValue(material.IsSolid() ? 0f : 1);
        m_glow.SetValue(material.Surface == Surface.Glow ? 1f : 0);
        m_twoSided.SetValue(material.TwoSided ? 1f : 0);
        m_outlineWidth.SetValue(material.Outline);
        m_shine.SetValue(new Vector2(material.Shine, material.ShinePower));
        m_fogRange.SetValue(material.Fog ? m_fog : Vector3.Zero);
        m_surface.SetValue(m_assets.Find(material.Texture));
    }

    /// <summary>Readies the card to draw a mesh at a place, or bent by bones if there are any.</summary>
    public void Apply(Pass pass, in Matrix4x4 world, ReadOnlySpan<Matrix4x4> bones)
    {
        m_world.SetValue(world);
        if (bones.Length == 0)
        {
            m_rigid[(int)pass].Apply();
            return;
        }
        // The library takes the length of the array for the number of bones.
        var poses = m_bones[bones.Length] ??= new Matrix[bones.Length];
        for (var i = 0; i < poses.Length; i++)
            poses[i] = bones[i];
        m_bonePoses.SetValue(poses);
        m_bent[(int)pass].Apply();
    }
}

internal static class MaterialExtensions
{
    /// <summary>Hides what lies behind.</summary>
    public static bool IsSolid(this Material material) => material.Surface is Surface.Lit or Surface.Unlit;

    public static bool IsLit(this Material material) => material.Surface is Surface.Lit or Surface.LitTransparent;
}
