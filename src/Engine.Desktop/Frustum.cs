using System.Numerics;

namespace Nuvra.Engine.Desktop;

/// <summary>The space that a camera sees.</summary>
internal readonly struct Frustum(in Matrix4x4 toClip)
{
    private readonly Vector4 m_left = Column(toClip, 4) + Column(toClip, 1);
    private readonly Vector4 m_right = Column(toClip, 4) - Column(toClip, 1);
    private readonly Vector4 m_bottom = Column(toClip, 4) + Column(toClip, 2);
    private readonly Vector4 m_top = Column(toClip, 4) - Column(toClip, 2);
    private readonly Vector4 m_near = Column(toClip, 3);
    private readonly Vector4 m_far = Column(toClip, 4) - Column(toClip, 3);

    /// <summary>False only for what surely lies outside.</summary>
    public bool MaySee(Bounds box)
    {
        var center = new Vector4(box.Center, 1);
        var half = new Vector4(box.Size / 2, 0);
        return Reaches(m_left, center, half) && Reaches(m_right, center, half) && Reaches(m_bottom, center, half)
            && Reaches(m_top, center, half) && Reaches(m_near, center, half) && Reaches(m_far, center, half);
    }

    private static bool Reaches(Vector4 plane, Vector4 center, Vector4 half) => Vector4.Dot(plane, center) + Vector4.Dot(Vector4.Abs(plane), half) >= 0;

    private static Vector4 Column(in Matrix4x4 m, int number) => number switch
    {
        1 => new Vector4(m.M11, m.M21, m.M31, m.M41),
        2 => new Vector4(m.M12, m.M22, m.M32, m.M42),
        3 => new Vector4(m.M13, m.M23, m.M33, m.M43),
        _ => new Vector4(m.M14, m.M24, m.M34, m.M44),
    };
}
