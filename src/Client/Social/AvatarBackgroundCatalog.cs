using System.Numerics;

namespace Nuvra.Client.Social;

/// <summary>All backgrounds for the passport. It stays open while one tries them.</summary>
public class AvatarBackgroundCatalog : PopupBase
{
    [Bind("ItemGrid")] private Grid m_itemsGrid = null!;
    [Bind("item_prefab")] private AvatarBackgroundItem m_itemPrefab = null!;
    private AvatarBackgroundItem? m_lastItemClicked;

    public Action<AvatarBackgroundItem>? OnItemClickedAction { get; set; }

    protected override void OnInit() => m_itemPrefab.Object.Active = false;

    protected override void OnShow(string? param)
    {
        m_lastItemClicked = null;
        m_itemsGrid.Object.DestroyChildren();
        foreach (var background in AvatarBackgroundManager.instance?.config?.backgrounds ?? [])
        {
            var item = m_itemPrefab.Object.Copy().Require<AvatarBackgroundItem>();
            item.Init(background, m_itemsGrid.Object).Clicked.Replace(() => OnItemClicked(item));
        }
        m_itemsGrid.ArrangeLater();
    }

    protected override void OnHide() { }

    protected override void OnUpdate()
    {
        if (Stage.Input.WentDown(Key.Escape))
            m_popupManager?.Back();
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "PopupExitButton")
            m_popupManager?.Back();
    }

    private void OnItemClicked(AvatarBackgroundItem item)
    {
        if (OnItemClickedAction == null)
            return;
        m_lastItemClicked?.SetSelected(false);
        item.SetSelected(true);
        m_lastItemClicked = item;
        OnItemClickedAction(item);
    }
}

/// <summary>A background to choose.</summary>
public class AvatarBackgroundItem : Component
{
    [Bind(".")] private Button m_button = null!;
    [Bind(".")] private PictureWidget m_picture = null!;
    [Bind("Background")] private SceneObject m_backgroundOutline = null!;
    private AssetRequest? m_backgroundRequest;

    public AvatarBackgroundManager.AvatarBackgroundData itemData { get; private set; } = new(0, "");

    /// <summary>None until it has arrived.</summary>
    public Texture? texture => m_picture.Texture;

    public Button Init(AvatarBackgroundManager.AvatarBackgroundData data, SceneObject parent)
    {
        itemData = data;
        Object.Name = data.textureName;
        Object.SetParent(parent);
        Object.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
        Object.Active = true;
        m_backgroundRequest = PackageManager.instance!.GetAsset(AvatarBackgroundManager.AssetId(data.textureName));
        SetSelected(false);
        return m_button;
    }

    public void SetSelected(bool isActive) => m_backgroundOutline.Active = isActive;

    protected override void OnFrameStep()
    {
        if (m_backgroundRequest is not { isComplete: true } request)
            return;
        m_backgroundRequest = null;
        m_picture.Texture = request.result as Texture;
    }
}
