using System.Numerics;
using Layer = Nuvra.Client.Data.CustomWearableItemModel.CustomItemLayer;

namespace Nuvra.Screens.CustomItem;

/// <summary>
/// Shows the design on its garment, which can be turned by dragging. Three sliders shift and scale the texture of the current
/// layer.
/// </summary>
public class CustomItemsResultWidget : Component
{
    private const int LAYERS = 3;
    private const float TEXTURE_SCALE_SCALAR = 3;
    private static readonly Vector3 SHOWN_FROM = new(0, 150, 0);

    /// <summary>Far from the world, of which nothing shall get into the picture.</summary>
    private static readonly Vector3 STUDIO = new(0, -1000, 0);

    /// <summary>Takes the picture for the wardrobe.</summary>
    [Field] private Template m_iconCamera = null!;

    /// <summary>Degrees for each unit that the pointer moves.</summary>
    [Field] private float m_rotationSmoother = 1;

    [Bind("3DItem")] private SceneObject m_3dItemContainer = null!;
    [Bind("TouchArea")] private TouchArea m_touchArea = null!;
    [Bind("VerticalOffset")] private Slider m_verticalOffsetSlider = null!;
    [Bind("HorizontalOffset")] private Slider m_horizontalOffsetSlider = null!;
    [Bind("Scale")] private Slider m_scaleSlider = null!;

    private readonly Dictionary<int, (float horizontal, float vertical, float scale)> m_sliderSavedValues = [];
    private Layer[] m_layers = [];
    private List<Material> m_materials = [];
    private Texture? m_defaultBaseTexture;
    private SceneObject? m_currentModelObject;
    private Vector2 m_lastMousePosition;

    public int currentMaterialIndex { get; private set; }

    /// <summary>The tile of the garment on show.</summary>
    public CustomItemModelListElement? currentModelData { get; private set; }

    public MeshRenderer? currentItemMesh => m_currentModelObject.Exists() ? m_currentModelObject.GetAll<MeshRenderer>(withInactive: true).FirstOrDefault() : null;

    /// <summary>The garment's name, under which the server knows it, too.</summary>
    public string modelName => m_currentModelObject?.Name ?? "";

    /// <summary>What the garment is covered with, a material for each layer.</summary>
    public List<Material> materials => m_materials;

    /// <summary>The design, from the cloth outwards.</summary>
    public IReadOnlyList<Layer> layers => m_layers;

    protected override void OnCreated()
    {
        m_touchArea.Pressed += OnPress;
        m_touchArea.Dragged += OnDrag;
    }

    public void Init(Texture? defaultTexture)
    {
        m_defaultBaseTexture = defaultTexture;
        currentMaterialIndex = 0;
        foreach (var slider in (Slider[])[m_horizontalOffsetSlider, m_scaleSlider, m_verticalOffsetSlider])
            slider.Changed.Replace(OnSliderChange);
        ResetSliders();
        m_3dItemContainer.DestroyChildren();
        m_currentModelObject = null;
        ResetMaterials();
    }

    // ---- The garment

    public void SetVisible(bool visible) => Object.Active = visible;

    /// <summary>Puts the design onto another garment.</summary>
    public void SetModel(CustomItemModelListElement tile)
    {
        currentModelData = tile;
        m_3dItemContainer.DestroyChildren();
        m_currentModelObject = tile.model!.Make(Stage, m_3dItemContainer);
        m_currentModelObject.SetLocal(tile.data.offset, Poses.Euler(SHOWN_FROM), tile.data.customScale);
        m_currentModelObject.SetLayer(Layers.Interface);
        InitModel();
    }

    public void InitModel()
    {
        if (currentItemMesh is not { } garment)
            return;
        garment.Materials = m_materials;
        for (var i = 0; i < m_materials.Count; i++)
            Refresh(i);
    }

    private void Refresh(int layer)
    {
        if (currentItemMesh is { } garment)
            AttachedCustomItem.Place(m_materials[layer], garment, m_layers[layer].texOffset, m_layers[layer].texScale);
    }

    private void OnPress() => m_lastMousePosition = Stage.Input.Pointer;

    private void OnDrag(Vector2 way)
    {
        var pointer = Stage.Input.Pointer;
        if (m_currentModelObject.Exists())
            m_currentModelObject.Turn(new Vector3(0, (m_lastMousePosition.X - pointer.X) * m_rotationSmoother + m_currentModelObject.LocalRotation.Y, 0));
        m_lastMousePosition = pointer;
    }

    // ---- The layers

    /// <summary>Plain cloth. The garment takes it on with <see cref="InitModel"/>.</summary>
    public void ResetMaterials()
    {
        m_materials = [.. Enumerable.Range(0, LAYERS).Select(AttachedCustomItem.CreateMaterial)];
        m_layers = [.. m_materials.Select(static _ => new Layer { texName = "", texScale = Vector2.One, color = Color.White })];
        for (var i = 1; i < LAYERS; i++)
            m_materials[i].Color = Color.White.WithAlpha(0);
        SetTexture(0, m_defaultBaseTexture);
    }

    public void SetLayer(int index)
    {
        SaveLayerSliderValues(currentMaterialIndex);
        currentMaterialIndex = index;
        LoadLayerSliderValues(index);
    }

    /// <summary>Prints a tile's texture onto the current layer.</summary>
    public void SetCurrentTexture(CustomItemModelListElement tile) => SetTexture(currentMaterialIndex, tile.texture);

    private void SetTexture(int layer, Texture? texture)
    {
        m_materials[layer].Texture = texture;
        m_materials[layer].Color = Color.White;
        m_layers[layer].texName = texture?.Name.Split(':')[^1] ?? "";
    }

    // ---- The sliders

    public void ResetSliders()
    {
        for (var i = 0; i < LAYERS; i++)
            m_sliderSavedValues[i] = (0.5f, 0.5f, 0);
        for (var i = 0; i < LAYERS; i++)
            LoadLayerSliderValues(i);
    }

    public void SaveLayerSliderValues(int index) =>
        m_sliderSavedValues[index] = (m_horizontalOffsetSlider.Value, m_verticalOffsetSlider.Value, m_scaleSlider.Value);

    public void LoadLayerSliderValues(int index) =>
        (m_horizontalOffsetSlider.Value, m_verticalOffsetSlider.Value, m_scaleSlider.Value) = m_sliderSavedValues[index];

    public void SetRandomModification()
    {
        m_horizontalOffsetSlider.Value = Stage.Random.Range(0f, 1f);
        m_verticalOffsetSlider.Value = Stage.Random.Range(0f, 1f);
        m_scaleSlider.Value = Stage.Random.Range(0f, 1f);
    }

    private void OnSliderChange()
    {
        if (m_layers.Length == 0 || Stage.Interface.Sender is not Slider slider)
            return;
        var layer = m_layers[currentMaterialIndex];
        if (slider == m_verticalOffsetSlider)
            layer.texOffset = layer.texOffset with { Y = (slider.Value - 0.5f) * 2 };
        else if (slider == m_horizontalOffsetSlider)
            layer.texOffset = layer.texOffset with { X = (slider.Value - 0.5f) * 2 };
        else
            layer.texScale = new Vector2(slider.Value + slider.Value * TEXTURE_SCALE_SCALAR + 1);
        Refresh(currentMaterialIndex);
    }

    // ---- The picture

    /// <summary>The design as the wardrobe will show it, before nothing.</summary>
    public Picture TakeIconSnapshot()
    {
        var (garment, data) = (m_currentModelObject!, currentModelData!.data);
        var (place, turn, scale) = (garment.LocalPosition, garment.LocalRotation, garment.LocalScale);
        // A camera sees nothing of what lies among widgets.
        garment.SetParent(null, Keep.Nothing);
        garment.LocalPosition = STUDIO;
        garment.SetLayer(Layers.Background3D);
        var camera = m_iconCamera.Make(Stage, garment).Require<Camera>();
        camera.Object.SetLocal(data.iconCameraPosition, Poses.Euler(data.iconCameraRotation), Vector3.One);
        camera.HalfHeight = data.iconCameraSize;
        var (width, height) = ((int)Stage.Size.X, (int)Stage.Size.Y);
        var picture = Stage.Offscreen.Render(camera, width - width / 3, height);
        camera.Object.Destroy();
        garment.SetParent(m_3dItemContainer, Keep.Nothing);
        garment.SetLocal(place, turn, scale);
        garment.SetLayer(Layers.Interface);
        return picture;
    }
}
