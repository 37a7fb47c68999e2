namespace Nuvra.Client.Avatar;

/// <summary>An item on its way.</summary>
public sealed class ItemRequest : AsyncRequest<ItemModel>;

/// <summary>NOT BUILT YET: fetches and keeps items. It is ready at once and finds none.</summary>
public class ItemManager : ManagerBase
{
    public static ItemManager? instance { get; private set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    /// <summary>Calls back once, at once for an item that is known. Nothing is asked for without a name.</summary>
    public ItemRequest? RequestItem(string name, Action<ItemModel?>? success, Action<string?>? error)
    {
        if (name.Length == 0)
        {
            App.Log.Warning("[ItemManager] Cannot request empty item");
            return null;
        }
        var request = new ItemRequest { successCallback = success, errorCallback = error };
        request.Reject($"Request for item {name} failed");
        return request;
    }
}
