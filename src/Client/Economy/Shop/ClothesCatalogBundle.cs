using System.Globalization;
using System.Numerics;

namespace Nuvra.Client.Economy;

/// <summary>An offer: one item, or several that are sold together. The first one gives it name and stars.</summary>
public class ClothesCatalogBundle : Component
{
    [Bind] private PictureWidget m_itemIcon = null!;

    /// <summary>The two things of a set, one above the other, as they are worn.</summary>
    [Bind("Suit")] private PictureWidget m_suitIcon = null!;
    [Bind("Hood")] private PictureWidget m_hoodIcon = null!;
    [Bind] private SpriteWidget m_ground = null!;
    [Bind] private Button m_buyButton = null!;
    [Bind] private Label m_buyLabel = null!;
    [Bind] private SceneObject m_infoLabel = null!;
    [Bind] private Label m_itemInfo = null!;

    /// <summary>The mark on what the player has. Furniture may be had twice, so that its price stays in view.</summary>
    [Bind] private SceneObject m_owned = null!;
    [Bind] private SceneObject m_price = null!;
    [Bind] private SceneObject m_yoursLabel = null!;

    /// <summary>Places for stars, each with its star.</summary>
    [Bind] private SceneObject m_stars = null!;

    private readonly Dictionary<string, ItemModel> m_items = [];
    private readonly List<ItemRequest> m_itemRequests = [];
    private readonly List<(AssetRequest Request, PictureWidget Place)> m_iconRequests = [];
    private CatalogItemModel m_model = null!;
    private bool m_isReady;

    public event Action<ClothesCatalogBundle>? OnBuyButtonClickedEvent;

    /// <summary>Everything has come, or will not come any more.</summary>
    public event Action? OnAllItemsLoadedEvent;

    /// <summary>What has been loaded, by name.</summary>
    public IReadOnlyDictionary<string, ItemModel> Items => m_items;

    public CurrencyModel[] Price => m_model.price;

    /// <summary>As it is drawn.</summary>
    public string title => m_itemInfo.Text;

    /// <summary>Nothing of it is missing.</summary>
    public bool isWhole => m_itemRequests.Count == 0 && m_items.Count > 0 && Array.TrueForAll(m_model.items, m_items.ContainsKey);

    /// <summary>The pointer rests on it.</summary>
    public bool isLookedAt => m_buyButton.Area.Hovered;

    /// <exception cref="InvalidOperationException">It has no price.</exception>
    public void Init(CatalogItemModel model, SceneObject parent)
    {
        m_model = model;
        if (model.price.Length == 0)
            throw new InvalidOperationException($"The offer {model.id} has no price");
        Object.Name = $"Bundle: {model.id}";
        Object.SetParent(parent, Keep.Nothing);
        if (parent.Get<ClothesCatalogLocator>() is { Tint.Length: > 0 } place)
            m_ground.Name = place.Tint;
        m_buyLabel.Text = model.price[0].balance.ToString("n0", CultureInfo.InvariantCulture);
        // The coin and its number stand in the middle together.
        m_price.LocalPosition -= new Vector3(m_buyLabel.PrintedSize.X / 2, 0, 0);
        m_buyButton.Clicked.Add(() => OnBuyButtonClickedEvent?.Invoke(this));
        m_itemIcon.Object.Active = m_infoLabel.Active = model.showInfo;
        foreach (var name in model.items)
            if (ItemManager.instance?.RequestItem(name) is { } request)
                m_itemRequests.Add(request);
    }

    public void MarkPurchased()
    {
        m_owned.Active = true;
        // Furniture can be had more than once: its price stays, and the tick alone says that one has it.
        m_price.Active = m_items.Values.Any(static item => item.type == ItemModel.ItemType.Room);
        m_yoursLabel.Active = !m_price.Active;
    }

    public override string ToString() => $"{m_model.id} ({string.Join(", ", m_model.items)})";

    protected override void OnFrameStep()
    {
        if (m_isReady)
            return;
        for (var i = 0; i < m_itemRequests.Count; i++)
            if (m_itemRequests[i].isComplete)
            {
                var request = m_itemRequests[i];
                m_itemRequests.RemoveAt(i--);
                if (request.result is { } item)
                    Add(item);
            }
        for (var i = 0; i < m_iconRequests.Count; i++)
            if (m_iconRequests[i] is { Request.isComplete: true } icon)
            {
                m_iconRequests.RemoveAt(i--);
                icon.Place.Texture = icon.Request.result as Texture;
            }
        if (m_itemRequests.Count > 0 || m_iconRequests.Count > 0)
            return;
        m_isReady = true;
        OnAllItemsLoadedEvent?.Invoke();
    }

    private void Add(ItemModel item)
    {
        if (!m_items.TryAdd(item.name, item))
            App.Log.Warning($"Item already in bundle: {item.name}");
        else if (m_model.showInfo && m_items.Count <= 2)
        {
            var place = m_model.items.Length == 1 ? m_itemIcon : m_items.Count == 1 ? m_suitIcon : m_hoodIcon;
            m_iconRequests.Add((PackageManager.instance!.GetAsset(item.icon), place));
            if (m_items.Count == 1)
                Show(item);
        }
    }

    private void Show(ItemModel item)
    {
        m_itemInfo.Text = HebrewInput.HebrewFix(item.displayName);
        var player = Player.instance?.avatar?.data;
        if (Array.FindLast(item.prerequisites, static needed => needed.type == PrerequisiteModel.PrerequisiteType.Level && needed.guid != AvatarModel.GENERAL_LEVEL) is { } level)
            ShowStars((int)level.value, player?.GetLevelAtZone(level.guid) ?? 0);
        if (player?.inventory.HasWearableItem(item.name, null) == true)
            MarkPurchased();
    }

    /// <summary>Those that the player has are golden.</summary>
    private void ShowStars(int needed, int owned)
    {
        for (var i = 0; i < Math.Min(needed, m_stars.Children.Count); i++)
        {
            var star = m_stars.Children[i].Children[0];
            star.Active = true;
            star.Require<SpriteWidget>().Name = i < owned ? "star" : "star-empty";
        }
    }
}
