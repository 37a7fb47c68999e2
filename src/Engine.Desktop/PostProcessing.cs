using System.Numerics;
using Microsoft.Xna.Framework.Graphics;

namespace Nuvra.Engine.Desktop;

/// <summary>Shows finished pictures once more, through the look of a camera's effect.</summary>
internal sealed class PostProcessing
{
    /// <summary>Distances in the picture are told in such shares of its height.</summary>
    private const float Steps = 400;

    private static readonly DrawVertex[] s_corners =
    [
        new() { Position = new(-1, 1, 0), Uv = new(0, 0) }, new() { Position = new(1, 1, 0), Uv = new(1, 0) },
        new() { Position = new(-1, -1, 0), Uv = new(0, 1) }, new() { Position = new(1, -1, 0), Uv = new(1, 1) },
    ];

    private readonly GraphicsDevice m_device;
    private readonly Effect m_effect;

    public PostProcessing(GraphicsDevice device, byte[] program)
    {
        m_device = device;
        m_effect = new Effect(device, program);
    }

    /// <summary>Fills the part of the window or picture that is being drawn.</summary>
    public void Draw(Texture2D picture, Look look)
    {
        m_effect.Parameters["Surface"].SetValue(picture);
        m_effect.Parameters["Step"].SetValue(new Vector2(picture.Height / (float)picture.Width, 1) / Steps);
        m_device.SamplerStates[0] = SamplerState.LinearClamp;
        m_effect.Techniques[look.ToString()].Passes[0].Apply();
        m_device.DrawUserPrimitives(PrimitiveType.TriangleStrip, s_corners, 0, 2, FlatDrawing.Corner);
    }
}
