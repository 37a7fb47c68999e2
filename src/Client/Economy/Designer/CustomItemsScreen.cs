using System.Globalization;

namespace Nuvra.Screens.CustomItem;

/// <summary>
/// Where players make clothes of their own: a garment, a colour, a pattern and a sticker, each with its price. What they buy
/// hangs in their wardrobe, and others see it on them.
/// </summary>
public partial class CustomItemsScreen : MenuScreen
{
    public enum State
    {
        Disabled = 0,
        LoadingConfig = 1,
        InitWithConfig = 2,
        Ready = 3,
        LoadingDefaultTexture = 4,
        Init = 5,
    }

    /// <summary>What the price is made of. The first three are layers of the design, too.</summary>
    public enum Layer
    {
        Base = 0,
        Texture = 1,
        Sticker = 2,
        Model = 11,
    }

    private const string USUAL_PACKAGE = "ui_custom-items";

    /// <summary>Of what is shown here. While the screen is open it need not be fetched again.</summary>
    private static readonly string[] PACKAGES = [USUAL_PACKAGE, "custom-items", "avatar-icons"];

    /// <summary>Where the configuration and the templates of the lists are.</summary>
    [Field] private string m_configPackageName = "";

    [Bind("ResultItemDisplay")] private CustomItemsResultWidget m_resultWidget = null!;
    [Bind("OwnFigure")] private CustomItemsFigure m_figure = null!;
    [Bind("ModelSelector")] private CustomItemModelSelector m_modelSelectorWidget = null!;
    [Bind("TextureSelector")] private CustomItemTextureSelector m_textureSelectorWidget = null!;
    [Bind("CoinsHeaderLabel")] private Label m_coinHeaderLabel = null!;
    [Bind("CoinsCounterLabel")] private Label m_coinBalanceLabel = null!;
    [Bind("CostHeaderLabel")] private Label m_costHeaderLabel = null!;
    [Bind("CostCounterLabel")] private Label m_costLabel = null!;
    [Bind("PurchaseButtonLabel")] private Label m_purchaseLabel = null!;
    [Bind("LayerLabel1")] private Label m_baseLabel = null!;
    [Bind("LayerLabel2")] private Label m_textureLabel = null!;
    [Bind("LayerLabel3")] private Label m_stickerLabel = null!;
    [Bind("BaseColorButton")] private Toggle m_baseButton = null!;
    [Bind("TextureButton")] private Toggle m_textureButton = null!;
    [Bind("StickerButton")] private Toggle m_stickerButton = null!;
    [Bind("PleaseWait")] private SceneObject m_pleaseWait = null!;

    private readonly Dictionary<Layer, int> m_currentlyUsedItemCosts = [];
    private readonly Dictionary<Layer, CustomItemModelListElement> m_chosen = [];
    private CustomItemConfig? m_config;
    private AssetRequest? m_configRequest;
    private AssetRequest? m_defaultTextureRequest;
    private string[] m_packages = [];
    private int m_currentCost;
    private int m_shownCost;
    private float m_shownBalance;

    public State state { get; private set; }

    private Toggle[] textureLayerButtons => [m_baseButton, m_textureButton, m_stickerButton];

    private Label[] layerNameButtons => [m_baseLabel, m_textureLabel, m_stickerLabel];

    private static AvatarModel? record => Player.instance?.avatar?.data;

    // ---- Getting ready

    protected override void OnInit() => SetState(State.Init);

    protected override void OnShow(string? param, string? guid)
    {
        m_packages = PackageManager.instance!.HoldInstead(m_packages, PACKAGES);
        // What did not come the last time may come now.
        if (state != State.Ready)
            SetState(State.Init);
        // A popup that ended with the connection has not brought it back.
        if (!m_pleaseWait.Active)
            m_resultWidget.SetVisible(true);
    }

    protected override void OnHide() => m_packages = PackageManager.instance?.HoldInstead(m_packages, []) ?? [];

    private void SetState(State next)
    {
        state = next;
        switch (next)
        {
            case State.Init:
                ResetCosts();
                m_currentlyUsedItemCosts[Layer.Model] = 0;
                m_shownCost = -1;
                m_shownBalance = -1;
                m_pleaseWait.Active = true;
                break;
            case State.LoadingConfig:
                if (m_configPackageName.Length == 0)
                    m_configPackageName = USUAL_PACKAGE;
                m_configRequest = PackageManager.instance!.GetAsset($"{m_configPackageName}:custom_items_config");
                break;
            case State.LoadingDefaultTexture:
                m_defaultTextureRequest = PackageManager.instance!.GetAsset(m_config!.defaultTexture);
                break;
            case State.InitWithConfig:
                InitWithConfig();
                break;
            case State.Ready:
                m_pleaseWait.Active = false;
                break;
        }
    }

    protected override void OnFrameStep()
    {
        switch (state)
        {
            case State.Init:
                SetState(State.LoadingConfig);
                break;
            case State.LoadingConfig when m_configRequest is { isComplete: true } request:
                m_configRequest = null;
                TakeConfig(request);
                break;
            case State.LoadingDefaultTexture when m_defaultTextureRequest!.isComplete:
                if (m_defaultTextureRequest.result is not Texture)
                    App.Log.Warning($"[CustomItemScreen] Could not load default texture: {m_config!.defaultTexture}");
                SetState(State.InitWithConfig);
                break;
            case State.InitWithConfig when m_modelSelectorWidget is { ready: true, defaultModel: { } model } && m_textureSelectorWidget.ready:
                Choose(model);
                ResetItem();
                SetState(State.Ready);
                break;
            case State.Ready:
                ShowCost();
                m_figure.Wear(m_resultWidget.modelName, m_resultWidget.materials);
                break;
        }
    }

    private void TakeConfig(AssetRequest request)
    {
        try
        {
            if (XMLHelper.LoadFromTextAsset(request.result as TextAsset) is { } document)
            {
                m_config = new CustomItemConfig(document) { packageName = m_configPackageName };
                SetState(State.LoadingDefaultTexture);
                return;
            }
        }
        catch (Exception fault) when (fault is FormatException or OverflowException or System.Xml.XmlException)
        {
            App.Log.Warning($"[CustomItemScreen] {fault.Message}");
        }
        App.Log.Warning($"[CustomItemScreen] Could not load config: {m_configPackageName}:custom_items_config");
    }

    private void InitWithConfig()
    {
        m_modelSelectorWidget.OnElementClickedAction = OnElementClicked;
        m_textureSelectorWidget.OnElementClickedAction = OnElementClicked;
        m_modelSelectorWidget.Init(m_config!.models, m_config);
        m_textureSelectorWidget.Init(m_config.textureLayers, m_config);
        m_resultWidget.Init(m_defaultTextureRequest!.result as Texture);
        ResetLayerToggles(Layer.Base);
        StringManager.SetText(m_coinHeaderLabel, "CUSTOM_ITEM_SCREEN_BALANCE_LABEL");
        StringManager.SetText(m_costHeaderLabel, "CUSTOM_ITEM_SCREEN_COST_LABEL");
        StringManager.SetText(m_purchaseLabel, "CUSTOM_ITEM_SCREEN_PURCHASE_LABEL");
        foreach (var (label, layer) in layerNameButtons.Zip(m_config.textureLayers))
            StringManager.SetText(label, layer.layerName);
    }

    // ---- The price

    private void ResetCosts()
    {
        foreach (var layer in (ReadOnlySpan<Layer>)[Layer.Base, Layer.Texture, Layer.Sticker])
        {
            m_currentlyUsedItemCosts[layer] = 0;
            if (m_chosen.Remove(layer, out var tile))
                tile.chosen = false;
        }
    }

    private void ShowCost()
    {
        if (record?.currencies is [{ balance: var balance }, ..] && balance != m_shownBalance)
        {
            m_shownBalance = balance;
            m_coinBalanceLabel.Text = balance.ToString("n0", CultureInfo.InvariantCulture);
        }
        m_currentCost = 0;
        foreach (var price in m_currentlyUsedItemCosts.Values)
            m_currentCost += price;
        if (m_currentCost == m_shownCost)
            return;
        m_shownCost = m_currentCost;
        m_costLabel.Text = m_currentCost.ToString("n0", CultureInfo.InvariantCulture);
    }

    // ---- Buttons

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
            m_menuManager!.Back();
        if (state != State.Ready)
            return;
        if (Array.FindIndex(textureLayerButtons, toggle => toggle.Object.Name == name) is >= 0 and var layer)
            SetLayer(layer);
        else if (name == "ResetButton")
            Ask("OkCancelPopup", "CUSTOM_ITEM_SCREEN_RESET_CONFIRM", ResetItem);
        else if (name == "PurchaseButton")
            StartPurchase();
        else if (name == "RandomButton")
            Randomize();
    }

    private void OnLayerToggleChange()
    {
        if (Stage.Interface.Sender is Toggle { Value: true } toggle)
            OnButtonClicked(toggle.Object.Name);
    }

    private void SetLayer(int layer)
    {
        m_resultWidget.SetLayer(layer);
        m_textureSelectorWidget.SetLayer(layer);
    }

    /// <summary>Shows a popup in place of the preview, which would stand before it.</summary>
    private void Ask(string popup, string? message, Action? onOk = null)
    {
        m_resultWidget.SetVisible(false);
        PopupManager.Instance?.Show(popup, (canceled, _) =>
        {
            m_resultWidget.SetVisible(true);
            // The screen may have gone under the question.
            if (!canceled && Running)
                onOk?.Invoke();
        }, message, false);
    }

    // ---- Designing

    private void OnElementClicked(CustomItemModelListElement tile)
    {
        if (state != State.Ready)
            return;
        var errors = PrerequisitesValidator.Validate(MayUse(tile.data) ? [] :
            [new PrerequisiteModel { type = PrerequisiteModel.PrerequisiteType.Level, guid = AvatarModel.GENERAL_LEVEL, value = tile.data.level }]);
        if (errors.valid)
        {
            SoundEffectManager.Instance?.Play("Choosing clothes");
            Choose(tile);
            return;
        }
        m_resultWidget.SetVisible(false);
        PrerequisitesValidator.DisplayError(this, errors, (_, _) => m_resultWidget.SetVisible(true));
    }

    private static bool MayUse(CustomItemElementData element) => element.level <= 0 || record?.GetRank() >= element.level;

    private void Choose(CustomItemModelListElement tile)
    {
        var isModel = tile.data.type == CustomItemElementData.Type.Model;
        if (isModel)
            m_resultWidget.SetModel(tile);
        else
            m_resultWidget.SetCurrentTexture(tile);
        var layer = isModel ? Layer.Model : (Layer)m_textureSelectorWidget.currentLayer;
        m_currentlyUsedItemCosts[layer] = tile.data.price;
        if (m_chosen.TryGetValue(layer, out var earlier))
            earlier.chosen = false;
        m_chosen[layer] = tile;
        tile.chosen = true;
    }

    private void Randomize()
    {
        SoundEffectManager.Instance?.Play("Choosing clothes");
        for (var layer = 0; layer < m_config!.textureLayers.Length; layer++)
        {
            m_textureSelectorWidget.SetLayer(layer);
            if (Draw(m_config.textureLayers[layer]) is not { } texture)
                App.Log.Warning($"[CustomItemsScreen] failed to randomize texture for layer {layer}");
            else if (m_textureSelectorWidget.GetListElementFromData(texture) is not { } tile)
                App.Log.Warning($"[CustomItemsScreen] failed to get UI element from random texture {texture.texture}");
            else
            {
                m_resultWidget.SetLayer(layer);
                Choose(tile);
                m_resultWidget.SetRandomModification();
            }
        }
        ResetLayerToggles(Layer.Sticker);
    }

    private CustomItemElementData? Draw(CustomItemLayerData layer)
    {
        for (var tries = 0; tries < m_config!.maximumRandomTriesBeforeGivingUp && layer.categories.Count > 0; tries++)
        {
            var textures = layer.categories[Stage.Random.Range(0, layer.categories.Count)].textuers;
            if (textures.Length > 0 && textures[Stage.Random.Range(0, textures.Length)] is var drawn && MayUse(drawn))
                return drawn;
        }
        return null;
    }

    private void ResetItem()
    {
        m_resultWidget.ResetSliders();
        m_resultWidget.ResetMaterials();
        m_resultWidget.InitModel();
        m_textureSelectorWidget.SetLayer(0);
        ResetCosts();
        ResetLayerToggles(Layer.Base);
    }

    private void ResetLayerToggles(Layer layer)
    {
        textureLayerButtons[(int)layer].Value = true;
        foreach (var toggle in textureLayerButtons)
            toggle.Changed.Replace(OnLayerToggleChange);
    }

    // ---- Buying

    private void StartPurchase()
    {
        if (record is not { } buyer)
            return;
        if (buyer.inventory.wearable.Count(item => item.custom && item.ownerId == buyer.guid) >= Config.Instance?.GetValue("design_limit_max", int.MaxValue))
        {
            Ask("OkNotificationPopup", "CUSTOM_ITEM_SCREEN_WARDROBE_FULL");
            return;
        }
        // What is agreed to is what will be paid.
        var cost = m_currentCost;
        if (buyer.GetCurrencyBalance("coins") < cost)
            Ask("MissingCurrencyPopup", null);
        else
            Ask("OkCancelPopup", $"CUSTOM_ITEM_SCREEN_PURCHASE_CONFIRM|{cost.ToString("n0", CultureInfo.InvariantCulture)}", () => Buy(buyer, cost));
    }

    private void Buy(AvatarModel buyer, int cost)
    {
        m_pleaseWait.Active = true;
        var icon = PictureFile.WritePng(m_resultWidget.TakeIconSnapshot());
        m_resultWidget.SetVisible(false);
        ItemAPI.CreateCustomItem(m_resultWidget.modelName, [.. m_resultWidget.layers], icon, (success, created) =>
        {
            m_pleaseWait.Active = false;
            var isBought = success && !string.IsNullOrEmpty(created?.itemId);
            if (isBought)
                Take(buyer, created!.itemId!, cost);
            PopupManager.Instance?.Show(isBought ? "OkNotificationPopup" : "ErrorNotificationPopup", (_, _) =>
            {
                m_resultWidget.SetModel(m_resultWidget.currentModelData!);
                m_resultWidget.SetVisible(true);
            }, isBought ? "CUSTOM_ITEM_SCREEN_PURCHASE_SUCCESS" : "CUSTOM_ITEM_SCREEN_PURCHASE_FAILED", false);
        });
    }

    private static void Take(AvatarModel buyer, string itemId, int cost)
    {
        buyer.SubtractCurrency("coins", cost);
        buyer.inventory.AddWearableItem(new InventoryWearableItemModel { guid = itemId, ownerId = buyer.guid, custom = true, equipped = false });
        Player.instance?.Save();
    }
}
