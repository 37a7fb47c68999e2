namespace Nuvra.Client.Avatar;

/// <summary>An item on its way: one of a catalogue by its name, or one that a player designed by its id and owner.</summary>
public sealed class ItemRequest(string guid, string? ownerId = null) : AsyncRequest<ItemModel>
{
    public string guid { get; } = guid;
    public string? ownerId { get; } = ownerId;
    public bool custom => !string.IsNullOrEmpty(ownerId);
}

/// <summary>
/// Fetches the records of items and keeps them. What several callers ask for in one frame leaves as one request.
/// </summary>
public class ItemManager : ManagerBase<ItemManager>
{
    private sealed class CachedItemData
    {
        public ItemModel? itemData { get; set; }

        /// <summary>Answers that came without this item.</summary>
        public int retryCount { get; set; }

        public List<ItemRequest> queuedRequests { get; } = [];
        public int lastAccess { get; set; }
    }

    private const int RETRY_COUNT = 3;
    private const int DEFAULT_CACHE_SIZE = 2048;

    private readonly Dictionary<string, CachedItemData> m_itemCache = [];
    private readonly List<string> m_queuedRequests = [];
    private int m_maxCacheSize;

    protected override void OnInit()
    {
        m_itemCache.Clear();
        m_queuedRequests.Clear();
        m_maxCacheSize = Math.Max(1, Config.Instance?.GetValue("max_item_size", DEFAULT_CACHE_SIZE) ?? DEFAULT_CACHE_SIZE);
        SetReady();
    }

    /// <summary>Calls back once, at once for an item that is known. Nothing is asked for without a name.</summary>
    public ItemRequest? RequestItem(string? name, Action<ItemModel?>? success = null, Action<string?>? error = null)
    {
        if (string.IsNullOrEmpty(name))
        {
            App.Log.Warning("[ItemManager] Cannot request empty item");
            return null;
        }
        var request = new ItemRequest(name) { successCallback = success, errorCallback = error };
        if (m_itemCache.TryGetValue(name, out var known))
        {
            known.lastAccess = App.Clock.Frame;
            if (known.itemData != null)
            {
                request.Resolve(known.itemData);
                return request;
            }
        }
        else
        {
            TrimCache();
            m_itemCache[name] = known = new CachedItemData { lastAccess = App.Clock.Frame };
            Queue(name);
        }
        request.state = AsyncState.Running;
        known.queuedRequests.Add(request);
        return request;
    }

    /// <summary>Fetches an item that a player designed, each time anew.</summary>
    public ItemRequest RequestCustomItem(string itemId, string ownerId, Action<ItemModel?>? success = null, Action<string?>? error = null)
    {
        var request = new ItemRequest(itemId, ownerId) { successCallback = success, errorCallback = error };
        ItemAPI.GetCustomItem(itemId, ownerId, (isFound, item) =>
        {
            if (isFound)
                request.Resolve(item);
            else
                request.Reject($"CustomItem {ownerId}:{itemId} could not be retrieved!");
        });
        return request;
    }

    protected override void OnLateStep()
    {
        if (initialized && m_queuedRequests.Count > 0 && GameClient.instance.isConnected)
            SendQueue();
    }

    private void SendQueue()
    {
        string[] names = [.. m_queuedRequests];
        m_queuedRequests.Clear();
        ItemAPI.GetItemBatch(names, (success, items) => TakeBatch(names, success ? items : null));
    }

    private void TakeBatch(string[] names, ItemModel[]? items)
    {
        var missing = names.ToList();
        foreach (var item in items ?? [])
        {
            missing.Remove(item.name);
            if (!m_itemCache.TryGetValue(item.name, out var known))
                continue;
            known.itemData = item;
            foreach (var request in TakeQueue(known))
                request.Resolve(item);
        }
        foreach (var name in missing)
            if (m_itemCache.TryGetValue(name, out var known))
            {
                if (++known.retryCount <= RETRY_COUNT)
                {
                    Queue(name);
                    continue;
                }
                m_itemCache.Remove(name);
                Reject(name, known);
            }
    }

    private void Queue(string name)
    {
        if (!m_queuedRequests.Contains(name))
            m_queuedRequests.Add(name);
    }

    /// <summary>Makes room for one more by forgetting what nobody asked for the longest.</summary>
    private void TrimCache()
    {
        while (m_itemCache.Count >= m_maxCacheSize)
        {
            // Of several from the same frame the last one goes.
            var (name, oldest) = m_itemCache.Reverse().MinBy(static entry => entry.Value.lastAccess);
            m_itemCache.Remove(name);
            // Its answer will find nobody, so whoever waits must hear of it now.
            Reject(name, oldest);
        }
    }

    private static void Reject(string name, CachedItemData item)
    {
        foreach (var request in TakeQueue(item))
            request.Reject($"Request for item {name} failed");
    }

    private static ItemRequest[] TakeQueue(CachedItemData item)
    {
        ItemRequest[] waiting = [.. item.queuedRequests];
        item.queuedRequests.Clear();
        return waiting;
    }
}
