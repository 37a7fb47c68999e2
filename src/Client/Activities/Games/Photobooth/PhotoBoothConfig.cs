using System.Xml.Linq;

namespace Nuvra.Activities.Photobooth;

/// <summary>What the booth's document says.</summary>
public sealed class PhotoBoothConfig(XElement? root)
{
    /// <summary>Names of movements, in their order.</summary>
    public string[] AvatarPoses { get; } = XMLHelper.GetAttributeString(root, "AvatarPoses", "")!.Split(',');

    public Color BackgroundsBackgroundColor { get; } = XMLHelper.GetAttributeColor(root, "BackgroundsBackgroundColor");
    public Color DecorationsBackgroundColor { get; } = XMLHelper.GetAttributeColor(root, "DecorationsBackgroundColor");
    public Color StickersBackgroundColor { get; } = XMLHelper.GetAttributeColor(root, "StickersBackgroundColor");
    public Color UnderlayColor { get; } = XMLHelper.GetAttributeColor(root, "BackgroundUnderlayColor");

    /// <summary>Where its photos were taken, as the album tells it.</summary>
    public string LocationName { get; } = XMLHelper.GetAttributeString(root, "LocationName", "")!;
    public string ZoneGroup { get; } = XMLHelper.GetAttributeString(root, "ZoneGroup", "")!;

    public int ScreenShotWidth { get; } = XMLHelper.GetAttributeInt(root, "ScreenShotWidth");
    public int ScreenShotHeight { get; } = XMLHelper.GetAttributeInt(root, "ScreenShotHeight");
    public int PhotoPrice { get; } = XMLHelper.GetAttributeInt(root, "PhotoPrice");

    /// <summary>0 puts all on one page.</summary>
    public int StickersPerPage { get; } = XMLHelper.GetAttributeInt(root, "StickersPerPage");

    /// <summary>Metres from one end of the slider to the other.</summary>
    public float HorizontalWidth { get; } = XMLHelper.GetAttributeFloat(root, "HorizontalScalar");
    public float MaximumRotationDegrees { get; } = XMLHelper.GetAttributeFloat(root, "RotationDegrees");
}
