using System.Xml.Linq;

namespace Nuvra.Client.Social;

/// <summary>The picture before which the figure stands in its passport. Everybody may choose among all.</summary>
public class AvatarBackgroundManager : Component
{
    public sealed record AvatarBackgroundData(int id, string textureName);

    public sealed record AvatarBackgroundConfig(IReadOnlyList<AvatarBackgroundData> backgrounds);

    private const string CHOICE = "passport_background_index";

    [Bind("AvatarModelBackground")] private PictureWidget m_avatarBackground = null!;
    private CurrentAvatar? m_currentAvatar;
    private AssetRequest? m_configRequest;
    private AssetRequest? m_backgroundRequest;

    public static AvatarBackgroundManager? instance { get; private set; }

    /// <summary>None before the list was read.</summary>
    public AvatarBackgroundConfig? config { get; private set; }

    /// <summary>The picture of a background, also as it is offered.</summary>
    public static string AssetId(string textureName) => $"{LuggageScreen.PACKAGE_NAME}:art/{textureName}";

    public void Init(CurrentAvatar currentAvatar)
    {
        instance = this;
        m_currentAvatar = currentAvatar;
        m_backgroundRequest = null;
        m_configRequest = PackageManager.instance!.GetAsset($"in-app-store:background_store-{Game.instance?.GetLocale(toLowerCase: true)}");
    }

    public void CatalogItemClicked(AvatarBackgroundItem itemClicked)
    {
        if (itemClicked.texture is { } texture)
        {
            m_backgroundRequest = null;
            m_avatarBackground.Texture = texture;
        }
        else
            Request(itemClicked.itemData);
        if (m_currentAvatar is not { isRemote: false, data: { } own })
            return;
        own.SetTrackedEvent(CHOICE, itemClicked.itemData.id);
        Player.instance?.Save();
    }

    protected override void OnDestroyed()
    {
        if (instance == this)
            instance = null;
    }

    protected override void OnFrameStep()
    {
        if (m_configRequest is { isComplete: true } list)
        {
            m_configRequest = null;
            if (list.result is TextAsset text)
            {
                config = Parse(text);
                RequestSaved();
            }
            else
                App.Log.Warning($"[AvatarBackgroundManager] Could not load config: {list.errorMessage}");
        }
        if (m_backgroundRequest is not { isComplete: true } picture)
            return;
        m_backgroundRequest = null;
        if (picture.result is Texture texture)
            m_avatarBackground.Texture = texture;
        else
            App.Log.Warning($"[AvatarBackgroundManager] Error requesting avatar background texture: {picture.errorMessage}");
    }

    private static AvatarBackgroundConfig Parse(TextAsset text) => new([.. XMLHelper.LoadFromTextAsset(text)!.Elements("StoreConfig").Elements("Backgrounds").Elements("Background")
        .Select(static entry => new AvatarBackgroundData(XMLHelper.GetAttributeInt(entry, "id"), XMLHelper.GetAttributeString(entry, "textureName", "")!))]);

    private void RequestSaved()
    {
        var index = m_currentAvatar?.data?.GetTrackedEvent(CHOICE) ?? 0;
        if (config!.backgrounds.FirstOrDefault(background => background.id == index) is { } saved)
            Request(saved);
    }

    private void Request(AvatarBackgroundData background)
    {
        var id = AssetId(background.textureName);
        App.Log.Info($"[AvatarBackgroundManager] Requesting: {id}");
        m_backgroundRequest = PackageManager.instance!.GetAsset(id);
    }
}
