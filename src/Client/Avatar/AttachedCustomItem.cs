using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>Paints a garment that a player designed, layer by layer: a base, a pattern and a sticker.</summary>
public class AttachedCustomItem : Component
{
    private const int STICKER = 2;

    /// <summary>How far an offset of 1 moves a texture, as a share of its first size: so a sticker never leaves the garment.</summary>
    private const float REACH = 0.4f;

    private static readonly Vector2 MIDDLE = new(0.5f);
    private static readonly Vector2 MOST = new(5);

    private CustomWearableItemModel.CustomItemLayer[] m_layers = [];
    private AssetRequest?[] m_assetRequests = [];

    /// <summary>An empty layer for a design.</summary>
    /// <param name="layer">Its number, from the cloth outwards.</param>
    public static Material CreateMaterial(int layer)
    {
        var material = (layer == 0 ? AvatarVisual.CUSTOM_ITEM_BASE_MATERIAL : AvatarVisual.CUSTOM_ITEM_LAYER_MATERIAL).Copy();
        // A pattern goes on all around, a sticker is there once.
        material.Wrap = layer != STICKER;
        material.EndsAtEdge = layer == STICKER;
        return material;
    }

    /// <summary>
    /// Shifts and scales a layer's texture about its own middle. The garment's mesh is made for patterns; where a sticker lies
    /// to begin with is said by the material that it brings.
    /// </summary>
    public static void Place(Material layer, MeshRenderer garment, Vector2 offset, Vector2 scale)
    {
        offset = Vector2.Clamp(offset, -Vector2.One, Vector2.One) * REACH;
        scale = Vector2.Clamp(scale, Vector2.One, MOST);
        if (layer.Wrap)
        {
            // Halves are whole all around the garment: there a pattern meets itself.
            layer.TextureScale = new Vector2(MathF.Round(scale.X * 2), MathF.Round(scale.Y * 2)) / 2;
            layer.TextureOffset = offset * layer.TextureScale;
            return;
        }
        var (ownScale, ownOffset) = garment.Mesh?.PartMaterials is [{ } own, ..] ? (own.TextureScale, own.TextureOffset) : (Vector2.One, Vector2.Zero);
        layer.TextureScale = ownScale * scale;
        layer.TextureOffset = (ownOffset - MIDDLE + offset) * scale + MIDDLE;
    }

    /// <summary>Asks for the picture of each layer that has one.</summary>
    public static AssetRequest?[] Request(CustomWearableItemModel.CustomItemLayer[] layers) => Array.ConvertAll(layers, static layer =>
        string.IsNullOrEmpty(layer.texName) ? null : PackageManager.instance!.GetAsset($"custom-items:source/textures/{layer.texName}"));

    /// <summary>None of them is still on its way.</summary>
    public static bool AreHere(AssetRequest?[] pictures) => !Array.Exists(pictures, static picture => picture is { isComplete: false } && picture.Find<Texture>() == null);

    public void Init(CustomWearableItemModel.CustomItemLayer[] layers)
    {
        m_layers = layers;
        m_assetRequests = Request(layers);
        PaintAll();
    }

    protected override void OnFrameStep() => PaintAll();

    private void PaintAll()
    {
        // All at once: a pattern that came before its base would take the base's place.
        if (m_layers.Length == 0 || !AreHere(m_assetRequests))
            return;
        if (Object.GetAll<MeshRenderer>(withInactive: true).FirstOrDefault() is { } renderer)
            renderer.Materials = [.. Paint(renderer)];
        m_layers = [];
    }

    private IEnumerable<Material> Paint(MeshRenderer garment)
    {
        for (var i = 0; i < m_layers.Length; i++)
        {
            var texture = m_assetRequests[i]?.Find<Texture>();
            if (texture == null && i > 0)
                continue;
            var material = CreateMaterial(i);
            material.Texture = texture;
            Place(material, garment, m_layers[i].texOffset, m_layers[i].texScale);
            yield return material;
        }
    }
}
