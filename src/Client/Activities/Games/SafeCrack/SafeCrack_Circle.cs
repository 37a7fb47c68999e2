using System.Numerics;

namespace Nuvra.Activities.SafeCrack;

/// <summary>A field of the wheel with a digit on it.</summary>
public class SafeCrack_Circle : Component
{
    /// <summary>From the edge to the digit.</summary>
    private const float LABEL_DEPTH = 50;

    private static readonly Color[] s_colors =
    [
        .. new[]
        {
            "dfe5e5", "a79c96", "353734", "4d515a", "aba49e", "bcbdc2", "8f8584", "c4cbd1", "e1d8d9", "8f9190",
            "979890", "6d6767", "cfc3c3", "cac9c7", "84888b", "343539", "d4d4de", "817f7c", "4f4d4b", "41333a",
        }.Select(static color => Color.Parse("#" + color)),
    ];

    [Bind(".")] private SpriteWidget m_texture = null!;
    [Bind] private Label m_label = null!;

    /// <param name="fillAmount">Its share of the wheel.</param>
    /// <param name="angle">Where it begins, in degrees from the top to the left.</param>
    public void Init(float fillAmount, float angle, string digit)
    {
        m_texture.Color = s_colors[Stage.Random.Range(0, s_colors.Length)];
        m_texture.Fill = fillAmount;
        var degrees = fillAmount * 360 * 0.5f;
        m_label.Text = digit;
        m_label.Object.LocalPosition = PointOnCircle(m_texture.Size.X / 2 - LABEL_DEPTH, degrees);
        m_label.Object.LocalEuler = new Vector3(0, 0, degrees);
        Object.LocalEuler = new Vector3(0, 0, angle);
    }

    private static Vector3 PointOnCircle(float radius, float angleInDegrees)
    {
        var (sin, cos) = MathF.SinCos(angleInDegrees * MathF.PI / 180);
        return new Vector3(-radius * sin, radius * cos, 0);
    }
}
