using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Screens.CustomItem;

/// <summary>What there is to design with, as the configuration lists it.</summary>
public partial class CustomItemsScreen
{
    /// <summary>A garment, or something to print on it.</summary>
    public sealed class CustomItemElementData
    {
        public enum Type
        {
            Model = 0,
            Texture = 1,
        }

        public Type type { get; init; }

        /// <summary>A garment's template; empty for others.</summary>
        public string modelObject { get; init; } = "";

        /// <summary>Its picture: a texture is its own.</summary>
        public string texture { get; init; } = "";
        public int price { get; init; }

        /// <summary>The overall level that it takes; 0 or less for none.</summary>
        public int level { get; init; }

        /// <summary>Of its tile.</summary>
        public Color backgroundColor { get; init; }

        /// <summary>Where the garment stands in the preview.</summary>
        public Vector3 offset { get; init; }
        public Vector3 customScale { get; init; }

        /// <summary>Seen from the garment.</summary>
        public Vector3 iconCameraPosition { get; init; }

        /// <summary>Degrees.</summary>
        public Vector3 iconCameraRotation { get; init; }

        /// <summary>Half the height of what the picture shows, in metres.</summary>
        public float iconCameraSize { get; init; }

        internal static CustomItemElementData ReadModel(XElement node) => new()
        {
            type = Type.Model,
            modelObject = XMLHelper.GetAttributeString(node, "prefabName", "")!,
            texture = XMLHelper.GetAttributeString(node, "iconName", "")!,
            backgroundColor = XMLHelper.GetAttributeColor(node, "backgroundColor"),
            offset = XMLHelper.GetAttributeVector3(node, "objectOffset"),
            customScale = XMLHelper.GetAttributeVector3(node, "objectCustomScale", 1, 1, 1),
            price = XMLHelper.GetAttributeInt(node, "price"),
            level = XMLHelper.GetAttributeInt(node, "levelPrerequisite"),
            iconCameraPosition = XMLHelper.GetAttributeVector3(node, "iconCameraPosition"),
            iconCameraRotation = XMLHelper.GetAttributeVector3(node, "iconCameraRotoation"),
            iconCameraSize = XMLHelper.GetAttributeFloat(node, "iconCameraSize"),
        };

        internal static CustomItemElementData ReadTexture(XElement node) => new()
        {
            type = Type.Texture,
            texture = XMLHelper.GetAttributeString(node, "textureName", "")!,
            price = XMLHelper.GetAttributeInt(node, "price"),
            level = XMLHelper.GetAttributeInt(node, "level"),
            backgroundColor = new Color(0.5f, 0.5f, 0.5f),
        };
    }

    public sealed class CustomItemTextureCategoryData(XElement node)
    {
        /// <summary>A text's key, or the name itself.</summary>
        public string categoryName { get; } = XMLHelper.GetAttributeString(node, "name", "")!;
        public CustomItemElementData[] textuers { get; } = [.. node.Elements("Texture").Select(CustomItemElementData.ReadTexture)];
    }

    public sealed class CustomItemLayerData(XElement node)
    {
        /// <summary>A text's key, or the name itself.</summary>
        public string layerName { get; } = XMLHelper.GetAttributeString(node, "name", "")!;
        public List<CustomItemTextureCategoryData> categories { get; } =
            [.. node.Elements("Categories").Elements("Category").Select(static category => new CustomItemTextureCategoryData(category))];
    }

    /// <exception cref="FormatException">A number is none.</exception>
    public sealed class CustomItemConfig(XDocument document)
    {
        /// <summary>Tiles in a line, unless that would make more than two lines.</summary>
        public int maximumTexturesPerLibe { get; } = XMLHelper.GetAttributeInt(document.Root, "maximumTexturesPerLine");

        /// <summary>The cloth of a new design.</summary>
        public string defaultTexture { get; } = XMLHelper.GetAttributeString(document.Root, "defaultTexture", "")!;

        /// <summary>For each layer of a random look.</summary>
        public int maximumRandomTriesBeforeGivingUp { get; } = XMLHelper.GetAttributeInt(document.Root, "maximumRandomTriesBeforeGivingUp", 100);

        public CustomItemElementData[] models { get; } = [.. document.Root!.Elements("Models").Elements("Model").Select(CustomItemElementData.ReadModel)];

        /// <summary>Colour, pattern and sticker.</summary>
        public CustomItemLayerData[] textureLayers { get; } =
            [.. document.Root!.Elements("Layers").Elements("Layer").Select(static layer => new CustomItemLayerData(layer))];

        /// <summary>Where the configuration came from; the templates of the lists are there, too.</summary>
        public string packageName { get; set; } = "";
    }
}
