using ElementData = Nuvra.Screens.CustomItem.CustomItemsScreen.CustomItemElementData;

namespace Nuvra.Screens.CustomItem;

/// <summary>Tiles to choose from: it fetches their templates, makes them, and is ready once all of them have their pictures.</summary>
public abstract class CustomItemSelectorBase<T> : Component
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        Ready = 2,
        WaitingForElements = 3,
    }

    protected readonly List<CustomItemModelListElement> m_listElements = [];
    protected T[] m_elementsData = [];
    protected CustomItemsScreen.CustomItemConfig m_config = null!;
    private AssetRequest[] m_templateRequests = [];
    private State m_state;

    public Action<CustomItemModelListElement>? OnElementClickedAction { get; set; }

    public bool ready => m_state == State.Ready;

    /// <summary>It has been ready since the last <see cref="Init"/>.</summary>
    protected bool initialized { get; private set; }

    /// <summary>The first tile.</summary>
    public CustomItemModelListElement? defaultModel => m_listElements.FirstOrDefault();

    /// <summary>The templates that the tiles are made from, in the configuration's package.</summary>
    protected abstract string[] templateNames { get; }

    public void Init(T[] elementsData, CustomItemsScreen.CustomItemConfig config)
    {
        m_elementsData = elementsData;
        m_config = config;
        initialized = false;
        m_listElements.Clear();
        OnInit();
        m_templateRequests = Array.ConvertAll(templateNames, name => PackageManager.instance!.GetAsset($"{config.packageName}:{name}"));
        DestroyList();
        m_state = State.Init;
    }

    protected virtual void OnInit() { }

    protected abstract void OnReady();

    protected abstract void CreateList();

    protected abstract void DestroyList();

    protected Template GetTemplate(int index) => (Template)m_templateRequests[index].result!;

    protected void AddElement(SceneObject parent, int template, ElementData data)
    {
        var tile = GetTemplate(template).Make(Stage, parent).Require<CustomItemModelListElement>();
        tile.Init(data);
        tile.OnElementClicked = clicked => OnElementClickedAction?.Invoke(clicked);
        m_listElements.Add(tile);
    }

    protected override void OnFrameStep()
    {
        // Without a template there is no list, and whoever waits for it stays where there is a way out.
        if (m_state == State.Init && Array.TrueForAll(m_templateRequests, static request => request.result is Template))
        {
            CreateList();
            m_state = State.WaitingForElements;
        }
        else if (m_state == State.WaitingForElements && m_listElements.TrueForAll(static tile => tile.failed || tile.ready))
            DropFailed();
    }

    private void DropFailed()
    {
        var failed = m_listElements.FindAll(static tile => tile.failed);
        m_listElements.RemoveAll(static tile => tile.failed);
        foreach (var tile in failed)
            tile.Object.Destroy();
        if (failed.Count > 0)
            return;
        m_state = State.Ready;
        OnReady();
        initialized = true;
    }
}
