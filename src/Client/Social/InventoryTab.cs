using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Client.Social;

/// <summary>
/// The player's wardrobe, the newest clothes first. A tap puts something on or takes it off; what would hide it comes off
/// as well. It is always one's own, whoever's passport is open.
/// </summary>
public class InventoryTab : LuggageTabAbstract
{
    public enum Categories
    {
        All = 0,
        Shirts = 1,
        Pants = 2,
        Hats = 3,
        Hair = 4,
        Costumes = 5,
        Props = 6,
        Masks = 7,
        Bags = 8,
        Cars = 9,
        Shoes = 10,
    }

    /// <summary>What pictures and clothes come from. It is at hand while the passport is open: who tries things on shall not wait.</summary>
    private static readonly string[] PACKAGES = ["avatar-icons", "wearables"];

    private static InventoryTab? instance;

    [Bind("PagesGrid")] private PageStrip m_inventoryPages = null!;
    [Bind("Stars")] private SceneObject m_stars = null!;

    /// <summary>The player's own figure, where the passport shows somebody else's.</summary>
    [Bind("OwnFigure")] private SceneObject m_ownFigure = null!;
    [Bind("NothingLabel")] private Label m_nothingLabel = null!;
    [Bind("PageLabel")] private SceneObject m_pageLabel = null!;
    [Bind("Overlay")] private SceneObject m_overlay = null!;
    [Bind("Categories")] private TweenScale m_categoryList = null!;
    [Bind("SelectedCategoryLabel")] private Label m_selectedCategoryLabel = null!;
    [Bind("SelectedCategoryIcon")] private SpriteWidget m_selectedCategoryIcon = null!;

    private readonly List<UIInventoryItem> m_inventoryItems = [];
    private UIInventoryCategoryButton[] m_buttons = [];
    private Categories m_category;
    private bool m_wasAvatarVisualChanged;
    private bool m_isHolding;
    private AvatarVisual? m_hiddenFigure;

    /// <summary>The player put something on or off since this was last asked.</summary>
    public static bool wasAvatarVisualChanged
    {
        get
        {
            var changed = instance is { m_wasAvatarVisualChanged: true };
            if (changed)
                instance!.m_wasAvatarVisualChanged = false;
            return changed;
        }
    }

    /// <summary>Is copied for each garment. It may come after the page was opened.</summary>
    public Template? InventoryItemPrefab
    {
        get;
        set
        {
            field = value;
            if (Running)
                Fill();
        }
    }

    private static InventoryWearableItemModel[] owned => Player.instance?.avatar?.data?.inventory.wearable ?? [];

    private bool isListOpen => m_overlay.Active;

    public static Categories GetCategoryBySlot(Slot slot) => slot switch
    {
        Slot.Costume or Slot.CostumeHead or Slot.CostumeBody => Categories.Costumes,
        Slot.Hair => Categories.Hair,
        Slot.Hat => Categories.Hats,
        Slot.HairProp or Slot.Earring or Slot.Sunglasses or Slot.Mustache or Slot.Bracelet => Categories.Props,
        Slot.FullMask or Slot.ShortMask => Categories.Masks,
        Slot.FullBody or Slot.TopBody => Categories.Shirts,
        Slot.LowerBody => Categories.Pants,
        Slot.Shoes => Categories.Shoes,
        Slot.Back => Categories.Bags,
        Slot.Car => Categories.Cars,
        _ => Categories.All,
    };

    protected override void OnCreated()
    {
        instance = this;
        MenuScreen.OnMenuScreenShown += OnScreenShown;
        MenuScreen.OnMenuScreenHidden += OnScreenHidden;
    }

    protected override void OnDestroyed()
    {
        MenuScreen.OnMenuScreenShown -= OnScreenShown;
        MenuScreen.OnMenuScreenHidden -= OnScreenHidden;
        if (instance == this)
            instance = null;
    }

    private void OnScreenShown(MenuScreen screen) => Hold(screen, true);

    private void OnScreenHidden(MenuScreen screen) => Hold(screen, false);

    private void Hold(MenuScreen screen, bool isOpen)
    {
        if (screen is not LuggageScreen || isOpen == m_isHolding || PackageManager.instance is not { } packages)
            return;
        m_isHolding = isOpen;
        foreach (var name in PACKAGES)
            if (isOpen)
            {
                packages.Hold(name);
                packages[name]?.Get();
            }
            else
                packages.Release(name);
        if (isOpen)
            foreach (var entry in owned)
                if (!entry.custom)
                    ItemManager.instance?.RequestItem(entry.guid);
    }

    // ---- The figure before the mirror

    private void ShowFigure(CurrentAvatar? shown)
    {
        HideFigure();
        if (shown is not { isRemote: true } || Player.instance?.avatar is not { } own)
            return;
        m_hiddenFigure = shown.visual;
        m_hiddenFigure.Hide();
        own.AttachPaperdoll(m_ownFigure, m_ownFigure.Layer);
    }

    private void HideFigure()
    {
        if (m_hiddenFigure.Exists())
            m_hiddenFigure.Show();
        m_hiddenFigure = null;
        // The passport may have taken it already.
        if (Player.instance?.avatar is { } own && own.visual.Exists() && own.visual.Object.Parent == m_ownFigure)
            own.ReleasePaperdoll();
    }

    protected override void OnDisabled() => HideFigure();

    // ---- Filling

    public override void Init(string? param, CurrentAvatar? avatar)
    {
        Fill();
        ShowFigure(avatar);
    }

    private void Fill()
    {
        foreach (var item in m_inventoryItems)
            item.Object.Destroy();
        m_inventoryItems.Clear();
        foreach (var entry in owned.Reverse())
            if (InventoryItemPrefab?.Make(Stage, m_inventoryPages.Object).Require<UIInventoryItem>() is { } item)
            {
                item.Init(entry);
                m_inventoryItems.Add(item);
            }
        RegisterChildButtons();
        m_wasAvatarVisualChanged = false;
        CloseCategoryButtonsGrid(true);
        Choose(m_buttons[0]);
    }

    public override void RegisterChildButtons()
    {
        base.RegisterChildButtons();
        if (m_buttons.Length > 0)
            return;
        m_buttons = [.. m_categoryList.Object.GetAll<UIInventoryCategoryButton>(withInactive: true)];
        foreach (var button in m_buttons)
            button.Init();
        HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_LUGGAGE_INVENTORY_TAB_NOTHING"), ref m_nothingLabel);
    }

    private void Choose(UIInventoryCategoryButton chosen)
    {
        foreach (var button in m_buttons)
            button.chosen = button == chosen;
        m_category = chosen.category;
        m_selectedCategoryLabel.Text = chosen.text;
        (m_selectedCategoryIcon.Atlas, m_selectedCategoryIcon.Name) = (chosen.icon.Atlas, chosen.icon.Name);
        Filter();
    }

    /// <summary>Lays the clothes of the chosen kind out anew, and those of which nobody knows yet what they are.</summary>
    private void Filter()
    {
        foreach (var item in m_inventoryItems)
            item.Object.SetParent(m_inventoryPages.Object, Keep.Nothing);
        m_inventoryPages.Clear();
        var count = 0;
        foreach (var item in m_inventoryItems)
        {
            item.Object.Active = m_category == Categories.All || item.typeData is not { } type || GetCategoryBySlot(type.slot) == m_category;
            if (item.Object.Active)
                m_inventoryPages.Add(item.Object, count++);
            else
                item.UnLoadIcon();
        }
        m_nothingLabel.Object.Active = count == 0;
        m_pageLabel.Active = m_inventoryPages.pages.Count > 1;
        m_inventoryPages.Show(0, atOnce: true);
    }

    protected override void OnFrameStep()
    {
        if (Player.instance?.avatar?.visual is not { } look)
            return;
        foreach (var item in m_inventoryItems)
            if (item.typeData is { } type)
            {
                item.occluded = look.IsOccluded(type.slot);
                item.UpdateDisplay();
            }
    }

    // ---- Buttons

    public override void OnButtonClick()
    {
        if (Stage.Interface.Sender is not Button clicked)
            return;
        var name = clicked.Object.Name;
        if (name is "Left" or "Right" && !isListOpen)
        {
            SoundEffectManager.Instance?.Play("Menu Move left Or Right");
            m_inventoryPages.Turn(name == "Left" ? -1 : 1);
        }
        // The second click would take off what the first one put on, or fold up the list that it opened.
        else if (Stage.Interface.IsSecondClick)
            return;
        else if (name is "Left" or "Right" or "Overlay")
            CloseCategoryButtonsGrid(false);
        else if (name == "SelectedCategory")
            ToggleList();
        else if (clicked.Object.Get<UIInventoryCategoryButton>() is { } category)
        {
            Choose(category);
            CloseCategoryButtonsGrid(false);
        }
        else if (clicked.Object.Get<UIInventoryItem>() is { } item)
            Try(item);
    }

    private void ToggleList()
    {
        if (isListOpen)
        {
            CloseCategoryButtonsGrid(false);
            return;
        }
        m_overlay.Active = m_categoryList.Object.Active = true;
        m_categoryList.Finished = null;
        m_categoryList.PlayForward();
    }

    /// <summary>Folds the list of categories up.</summary>
    public void CloseCategoryButtonsGrid(bool atOnce)
    {
        m_overlay.Active = false;
        m_categoryList.Finished = () => m_categoryList.Object.Active = false;
        if (atOnce)
        {
            m_categoryList.ToStart();
            m_categoryList.Object.Active = false;
        }
        else
            m_categoryList.PlayReverse();
    }

    // ---- Dressing

    private void Try(UIInventoryItem item)
    {
        if (item is not { model: { } model, typeData.slot: var slot } || Player.instance?.avatar is not { } avatar)
            return;
        var covers = avatar.visual.GetOccluders(slot);
        SoundEffectManager.Instance?.Play("Choosing clothes");
        m_wasAvatarVisualChanged = true;
        // Not only on leaving: others may come, and the window may be closed, while the player stands here.
        Player.instance.Save();
        if (item.inventoryModel.equipped)
        {
            if (covers.Length == 0)
                avatar.UnequipItem(model);
            else
                TakeOff(avatar, covers);
            return;
        }
        var mayBeWorn = PrerequisitesValidator.Validate(model.prerequisites, target: avatar.data).valid;
        TakeOff(avatar, [slot, .. mayBeWorn ? avatar.visual.GetCovers(slot) : covers]);
        if (!mayBeWorn)
            return;
        avatar.EquipItem(model);
        m_stars.Get<TweenScale>()!.Replay();
        m_stars.Get<TweenAlpha>()!.Replay();
    }

    private void TakeOff(PlayerAvatar avatar, Slot[] slots)
    {
        foreach (var item in m_inventoryItems)
            if (item is { inventoryModel.equipped: true, model: { } model, typeData: { } type } && slots.Contains(type.slot))
                avatar.UnequipItem(model);
    }
}
