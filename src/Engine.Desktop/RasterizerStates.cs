using Microsoft.Xna.Framework.Graphics;

namespace Nuvra.Engine.Desktop;

/// <summary>Which sides of triangles show, with or without a clip rectangle.</summary>
internal sealed class RasterizerStates(bool clipped)
{
    private readonly RasterizerState m_front = new() { CullMode = CullMode.CullCounterClockwiseFace, ScissorTestEnable = clipped };
    private readonly RasterizerState m_back = new() { CullMode = CullMode.CullClockwiseFace, ScissorTestEnable = clipped };

    public RasterizerState Both { get; } = new() { CullMode = CullMode.None, ScissorTestEnable = clipped };

    /// <summary>Front sides run clockwise, but the other way round in a mirrored mesh.</summary>
    public RasterizerState Culling(bool mirrored) => mirrored ? m_back : m_front;
}
