namespace Nuvra.Client.Social;

/// <summary>A garment on the shelves of the wardrobe. Its record comes at once, its picture only while its page is near.</summary>
public class UIInventoryItem : Component, IPageItem
{
    public const string NAME_PREFIX = "inventoryitem_";

    private static readonly Color WORN = Color.FromBytes(216, 216, 216);
    private static readonly Color FORBIDDEN = new(1, 0, 0, 0.3f);

    [Bind("Picture")] private PictureWidget m_sprite = null!;
    [Bind("Worn")] private SceneObject m_worn = null!;
    [Bind("Tick")] private SceneObject m_tick = null!;
    [Bind("Lock")] private SceneObject m_lock = null!;
    [Bind("LoadingSpinner")] private SpinnerWidget m_spinnerWidget = null!;
    private ItemRequest? m_itemRequest;
    private AssetRequest? m_iconRequest;
    private WebRequest? m_customItemIconRequest;

    /// <summary>The picture was wanted before anybody knew which one it is.</summary>
    private bool m_iconRequested;
    private bool m_mayBeWorn = true;

    /// <summary>The player's own entry.</summary>
    public InventoryWearableItemModel inventoryModel { get; private set; } = null!;

    /// <summary>None until it has come.</summary>
    public ItemModel? model { get; private set; }

    public WearableTypeDataModel? typeData { get; private set; }

    /// <summary>Something else that is worn hides it.</summary>
    public bool occluded { get; set; }

    public void Init(InventoryWearableItemModel inputModel)
    {
        inventoryModel = inputModel;
        var guid = inputModel.guid ?? "";
        Object.Name = NAME_PREFIX + (inputModel.custom ? $"{guid}:{inputModel.ownerId}" : guid);
        m_spinnerWidget.Init(StringManager.Format("SCREEN_LOADING_LABEL"));
        m_spinnerWidget.Stop();
        m_itemRequest = inputModel.custom ? ItemManager.instance?.RequestCustomItem(guid, inputModel.ownerId ?? "") : ItemManager.instance?.RequestItem(guid);
        TakeModel();
        UpdateDisplay();
    }

    /// <summary>Fetches the picture, unless it is there or on its way.</summary>
    public void LoadIcon()
    {
        if (m_sprite.Texture != null || m_iconRequest != null || m_customItemIconRequest != null)
            return;
        m_spinnerWidget.Spin();
        m_iconRequested = model == null;
        if (model is CustomWearableItemModel custom)
            m_customItemIconRequest = ItemAPI.GetCustomItemIcon(custom.customIcon ?? "");
        else if (model != null)
            m_iconRequest = PackageManager.instance?.GetAsset(model.icon);
    }

    /// <summary>Also gives up what is still on its way.</summary>
    public void UnLoadIcon()
    {
        m_customItemIconRequest?.Cancel();
        m_customItemIconRequest = null;
        m_iconRequest = null;
        m_iconRequested = false;
        m_spinnerWidget.Stop();
        m_sprite.Texture = null;
    }

    void IPageItem.LoadPicture() => LoadIcon();

    void IPageItem.UnloadPicture() => UnLoadIcon();

    public void UpdateDisplay()
    {
        var shows = inventoryModel.equipped && !occluded;
        m_sprite.Color = !m_mayBeWorn ? FORBIDDEN : shows ? WORN : Color.White;
        m_worn.Active = m_tick.Active = shows;
        m_lock.Active = !m_mayBeWorn;
    }

    protected override void OnDestroyed() => m_customItemIconRequest?.Cancel();

    protected override void OnFrameStep()
    {
        TakeModel();
        TakeIcon();
        TakeCustomIcon();
    }

    private void TakeModel()
    {
        if (m_itemRequest is not { isComplete: true } request)
            return;
        m_itemRequest = null;
        if (request.state != AsyncState.Success)
            return;
        model = request.result;
        typeData = (model as WearableItemModel)?.typeData;
        m_mayBeWorn = PrerequisitesValidator.Validate(model?.prerequisites).valid;
        if (m_iconRequested)
            LoadIcon();
    }

    private void TakeIcon()
    {
        if (m_iconRequest is not { isComplete: true } request)
            return;
        m_iconRequest = null;
        if (request.result is Texture icon)
            Show(icon);
        else
            App.Log.Warning($"Failed to load inventory item icon: {model!.icon}");
    }

    private void TakeCustomIcon()
    {
        if (m_customItemIconRequest is not { Done: true } request)
            return;
        m_customItemIconRequest = null;
        if (request.Succeeded && PictureFile.Read(request.Bytes) is { } picture)
            Show(new Texture(picture.WithMipmaps()) { IsFixed = true });
        else
            App.Log.Info($"[UIINvnetoryItem] custom item icon error: {request.Status} message: {request.Error}");
    }

    private void Show(Texture icon)
    {
        m_spinnerWidget.Stop();
        m_sprite.Texture = icon;
        // Pictures of players' own designs are as wide as the window was.
        m_sprite.Size = m_sprite.Size with { X = m_sprite.Size.Y * icon.Width / icon.Height };
    }
}
