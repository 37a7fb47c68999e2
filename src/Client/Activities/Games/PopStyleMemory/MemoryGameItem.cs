/*
 * Loads a garment in three steps that depend on each other: the record names the asset of the
 * model and that of the icon. The constructor asks for the record, and Update has to be called
 * repeatedly, as each call takes at most one step. It ends in Ready or Failed, and neither is left
 * again.
 */
namespace Nuvra.Activities.PopStyleMemory;

/// <summary>A garment that one can choose in this round. Its record comes first, then what is worn, then its picture.</summary>
public sealed class MemoryGameItem
{
    public enum State
    {
        Uninitialized = 0,
        LoadingItem = 1,
        LoadingModel = 2,
        LoadingIcon = 3,
        Ready = 4,
        Failed = 5,
    }

    private readonly ItemRequest? m_itemRequest;
    private AssetRequest? m_modelRequest;
    private AssetRequest? m_iconRequest;
    private State m_state = State.LoadingItem;

    public MemoryGameItem(string itemId)
    {
        id = itemId;
        m_itemRequest = ItemManager.instance?.RequestItem(itemId);
    }

    public string id { get; }
    /// <summary>
    /// Null until its step is done, like model and icon; with ready, all three are set.
    /// </summary>
    public WearableItemModel data { get; private set; } = null!;
    public Template model { get; private set; } = null!;
    public Texture icon { get; private set; } = null!;

    public bool ready => m_state == State.Ready;
    public bool failed => m_state == State.Failed;

    public void Update()
    {
        switch (m_state)
        {
            // The order matters: Take changes the state, so it may run only once the request is
            // over.
            case State.LoadingItem when IsOver(m_itemRequest) && Take(m_itemRequest?.result as WearableItemModel, State.LoadingModel) is { } record:
                data = record;
                m_modelRequest = PackageManager.instance?.GetAsset(record.asset);
                break;
            case State.LoadingModel when IsOver(m_modelRequest) && Take(m_modelRequest?.Find<Template>(), State.LoadingIcon) is { } garment:
                model = garment;
                m_iconRequest = PackageManager.instance?.GetAsset(data.icon);
                break;
            case State.LoadingIcon when IsOver(m_iconRequest) && Take(m_iconRequest?.Find<Texture>(), State.Ready) is { } picture:
                icon = picture;
                break;
        }
    }

    /// <summary>
    /// A missing request counts as over, so Take finds nothing and the garment fails instead of
    /// waiting forever.
    /// </summary>
    private static bool IsOver<T>(AsyncRequest<T>? request) => request is not { isComplete: false };

    /// <summary>Without what it waited for, it can't be worn.</summary>
    private T? Take<T>(T? thing, State next) where T : class
    {
        m_state = thing == null ? State.Failed : next;
        return thing;
    }
}
