using System.Xml.Linq;

namespace Nuvra.Client.Activities;

/// <summary>A setting that grows or falls with a game's progress, up to a limit.</summary>
public sealed class ScaledParameter(XElement? node)
{
    private readonly bool m_ascending = XMLHelper.GetAttributeFloat(node, "cap") > XMLHelper.GetAttributeFloat(node, "initial");

    public float initial { get; set; } = XMLHelper.GetAttributeFloat(node, "initial");
    public float increase { get; set; } = XMLHelper.GetAttributeFloat(node, "increase");
    public float cap { get; set; } = XMLHelper.GetAttributeFloat(node, "cap");

    /// <param name="t">The game's own measure of progress: seconds, a level, a wave.</param>
    public float GetValue(float t)
    {
        var value = initial + increase * t;
        return m_ascending ? Math.Min(value, cap) : Math.Max(value, cap);
    }

    public int GetValueRounded(float t) => (int)MathF.Round(GetValue(t));
}
