/*
 * Shows one element of the designer with its picture, price and level, and passes clicks on to its
 * owner. Init fills in the texts and starts the requests; OnFrameStep takes each result once and
 * sets either the asset or failed. The selector that made the tile polls ready and failed to learn
 * when its list is complete.
 */
using System.Globalization;
using ElementData = Nuvra.Screens.CustomItem.CustomItemsScreen.CustomItemElementData;

namespace Nuvra.Screens.CustomItem;

/// <summary>A tile with something to choose.</summary>
public class CustomItemModelListElement : Component
{
    [Bind("ElementIcon")] private PictureWidget m_texture = null!;
    [Bind("ItemPriceLabel")] private Label m_priceLabel = null!;
    [Bind("Tick")] private SceneObject m_tick = null!;
    [Bind("LockIcon")] private SceneObject m_lockIcon = null!;
    [Bind("LockIconLabel")] private Label m_lockIconLabel = null!;

    private AssetRequest? m_iconRequest;
    private AssetRequest? m_modelRequest;

    public Action<CustomItemModelListElement>? OnElementClicked { get; set; }

    public ElementData data { get; private set; } = null!;

    /// <summary>The garment; none for a texture.</summary>
    public Template? model { get; private set; }

    public Texture? texture => m_texture.Texture;

    /// <summary>Something of it could not be had.</summary>
    public bool failed { get; private set; }

    /// <summary>It is part of the design.</summary>
    public bool chosen { set => m_tick.Active = value; }

    /// <summary>
    /// A texture needs only its picture; a garment needs its template as well.
    /// </summary>
    public bool ready => texture != null && (data.type == ElementData.Type.Texture || model != null);

    public void Init(ElementData element)
    {
        data = element;
        // The assignment to chosen also hides the tick.
        failed = chosen = false;
        model = null;
        // Cleared so that ready stays false until the new picture has arrived.
        m_texture.Texture = null;
        m_lockIcon.Active = element.level > 0;
        m_lockIconLabel.Text = element.level.ToString(CultureInfo.InvariantCulture);
        // Groups the thousands: 1500 reads "1,500".
        m_priceLabel.Text = element.price.ToString("n0", CultureInfo.InvariantCulture);
        // Not every tile has a ground of its own.
        if (Object.Find("ColorBackground")?.Get<SpriteWidget>() is { } background)
            background.Color = element.backgroundColor;
        m_iconRequest = PackageManager.instance!.GetAsset(element.texture);
        m_modelRequest = element.modelObject.Length > 0 ? PackageManager.instance.GetAsset(element.modelObject) : null;
        // The handler is looked up at the click, so the owner may set OnElementClicked after Init,
        // as AddElement does.
        Object.GetAll<Button>().ForEach(button => button.Clicked.Replace(() => OnElementClicked?.Invoke(this)));
    }

    protected override void OnFrameStep()
    {
        if (m_iconRequest is { isComplete: true } icon)
        {
            m_iconRequest = null;
            // The cast gives null for a missing result and for an asset of another kind, and both
            // count as failed.
            m_texture.Texture = icon.result as Texture;
            failed |= texture == null;
        }
        if (m_modelRequest is { isComplete: true } template)
        {
            m_modelRequest = null;
            model = template.result as Template;
            failed |= model == null;
        }
    }
}
