using System.Globalization;
using System.Numerics;
using System.Xml;
using System.Xml.Linq;
using Layer = Nuvra.Client.Data.CustomWearableItemModel.CustomItemLayer;
using Side = Nuvra.Client.Data.WearableTypeDataModel.Side;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Client.Account;

/// <summary>How an avatar looked when it was last saved, so that it can be drawn before anybody is logged in.</summary>
public sealed class StoredAppearance
{
    public AvatarModel.Gender gender { get; set; }
    public int skinTone { get; set; }

    /// <summary>What is worn where, as "package:asset".</summary>
    public Dictionary<Slot, (string asset, Side side)> items { get; } = [];

    /// <summary>Layers of the items that players designed, by the item's name.</summary>
    public Dictionary<string, Layer[]> customItems { get; } = [];

    public static StoredAppearance Of(AvatarVisual visual)
    {
        var look = new StoredAppearance { gender = visual.gender, skinTone = visual.skinTone };
        foreach (var (slot, item) in visual.allAttachedItems)
            if (item.package.Length > 0 && item.asset.Length > 0)
                look.items[slot] = ($"{item.package}:{item.asset}", item.side);
        foreach (var item in visual.attachedCustomItems)
            look.customItems[item.name] = item.layers;
        return look;
    }

    public static StoredAppearance Read(XElement root)
    {
        var look = new StoredAppearance { gender = XMLHelper.GetChildEnum(root, "gender", AvatarModel.Gender.Male), skinTone = XMLHelper.GetChildInt(root, "skin") };
        foreach (var item in root.Element("items")?.Elements() ?? [])
            if (XMLHelper.GetChildString(item, "asset", "") is { Length: > 0 } asset)
                look.items.TryAdd(XMLHelper.GetChildEnum(item, "slot", Slot.Costume), (asset, XMLHelper.GetChildEnum(item, "side", Side.Both)));
        foreach (var item in root.Element("customItems")?.Elements() ?? [])
            look.customItems[XMLHelper.GetChildString(item, "asset", "")!] = [.. (item.Element("layers")?.Elements() ?? []).Select(static layer => new Layer
            {
                texName = XMLHelper.GetChildString(layer, "textureName", ""), color = XMLHelper.GetChildColor(layer, "color"),
                texOffset = XMLHelper.GetChildVector2(layer, "offset"), texScale = XMLHelper.GetChildVector2(layer, "scale"),
            })];
        return look;
    }

    public void Write(XmlWriter writer)
    {
        writer.WriteStartElement("appearance");
        XMLHelper.PutChildEnum(writer, "gender", gender);
        XMLHelper.PutChildObject(writer, "skin", skinTone);
        writer.WriteStartElement("items");
        foreach (var (slot, (asset, side)) in items)
        {
            writer.WriteStartElement("item");
            XMLHelper.PutChildEnum(writer, "slot", slot);
            XMLHelper.PutChildObject(writer, "asset", asset);
            XMLHelper.PutChildEnum(writer, "side", side);
            writer.WriteEndElement();
        }
        writer.WriteEndElement();
        writer.WriteStartElement("customItems");
        foreach (var (name, layers) in customItems)
        {
            writer.WriteStartElement("customItem");
            XMLHelper.PutChildObject(writer, "asset", name);
            writer.WriteStartElement("layers");
            foreach (var layer in layers)
            {
                writer.WriteStartElement("layer");
                XMLHelper.PutChildObject(writer, "textureName", layer.texName);
                XMLHelper.PutChildObject(writer, "color", string.Create(CultureInfo.InvariantCulture, $"{layer.color.R:0.000}, {layer.color.G:0.000}, {layer.color.B:0.000}, {layer.color.A:0.000}"));
                XMLHelper.PutChildObject(writer, "offset", Format(layer.texOffset));
                XMLHelper.PutChildObject(writer, "scale", Format(layer.texScale));
                writer.WriteEndElement();
            }
            writer.WriteEndElement();
            writer.WriteEndElement();
        }
        writer.WriteEndElement();
        writer.WriteEndElement();
    }

    /// <summary>Exactly: in tenths, a sticker would lie elsewhere than on the real garment.</summary>
    private static string Format(Vector2 point) => string.Create(CultureInfo.InvariantCulture, $"{point.X}, {point.Y}");
}
