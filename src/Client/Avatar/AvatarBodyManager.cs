using System.Xml.Linq;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Client.Avatar;

/// <summary>
/// Loads once what every avatar is made of: the body, skins and faces, the clothes under which nobody is bare, and the
/// list of movements.
/// </summary>
public class AvatarBodyManager : ManagerBase<AvatarBodyManager>
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        LoadingDefaultItems = 2,
        LoadingAvatarPrefab = 3,
        Ready = 4,
        LoadingMaterials = 5,
    }

    /// <summary>What a gender wears where nothing else is worn.</summary>
    private sealed record DefaultAppearance(Dictionary<Slot, Template?> objects);

    private const string PATH_TO_ANIMATIONS = "avatar-model:avatar-animations";
    private const string PATH_TO_AVATAR_PREFAB = "avatar-model:Body/avatar";

    private static readonly string[] SKINS = ["avatar-model:Body/MAT_Skin_1", "avatar-model:Body/MAT_Skin_2", "avatar-model:Body/MAT_Skin_3"];
    private static readonly string[] FACES = ["avatar-model:Body/MAT_Face_Boy", "avatar-model:Body/MAT_Face_Girl"];
    private static readonly string[] FACE_RENDERERS = [.. Enumerable.Range(1, 10).Select(static number => $"Face{number}")];
    private static readonly string[] BODY_RENDERERS = ["Body"];
    private static readonly string[] GENDERS = ["Boy", "Girl"];
    private static readonly (Slot Slot, string Name)[] DEFAULT_ITEMS =
        [(Slot.Hair, "Hair"), (Slot.TopBody, "TopBody"), (Slot.LowerBody, "LowerBody"), (Slot.Shoes, "Shoe")];

    private readonly Material?[] m_skinTones = new Material?[SKINS.Length];
    private readonly Material?[] m_faces = new Material?[FACES.Length];
    private readonly DefaultAppearance[] m_defaultAppearances = [new([]), new([])];
    private AssetRequest[] m_requests = [];
    private Template? m_avatarPrefab;
    private State m_state;

    /// <summary>Names of clips by their id; each id has one or several that look alike. None until the list is there.</summary>
    public IReadOnlyDictionary<string, string[]>? animations { get; private set; }

    protected override void OnInit() => SetState(State.Init);

    /// <summary>Makes a body with skin and face, wearing nothing.</summary>
    public SceneObject? CreateAvatarBody(AvatarModel.Gender gender, int skinTone)
    {
        var body = m_avatarPrefab?.Make(Stage);
        if (body == null)
            return null;
        Cover(body, FACE_RENDERERS, m_faces[IndexOf(gender)]);
        Cover(body, BODY_RENDERERS, m_skinTones[Math.Clamp(skinTone, 0, SKINS.Length - 1)]);
        return body;
    }

    public Template? GetDefaultClothing(AvatarModel.Gender gender, Slot slot) => m_defaultAppearances[IndexOf(gender)].objects.GetValueOrDefault(slot);

    protected override void OnFrameStep()
    {
        if (m_state is State.Disabled or State.Ready || !Array.TrueForAll(m_requests, static request => request.isComplete))
            return;
        switch (m_state)
        {
            case State.Init:
                if (m_requests[0].result is TextAsset list)
                    ParseAnimations(XMLHelper.LoadFromTextAsset(list));
                else
                    App.Log.Error($"[AvatarBodyManager] Could not load animations config: {m_requests[0].errorMessage}");
                SetState(State.LoadingMaterials);
                break;
            case State.LoadingMaterials:
                for (var i = 0; i < m_requests.Length; i++)
                    (i < SKINS.Length ? ref m_skinTones[i] : ref m_faces[i - SKINS.Length]) = m_requests[i].result as Material;
                SetState(State.LoadingDefaultItems);
                break;
            case State.LoadingDefaultItems:
                for (var i = 0; i < m_requests.Length; i++)
                    m_defaultAppearances[i / DEFAULT_ITEMS.Length].objects[DEFAULT_ITEMS[i % DEFAULT_ITEMS.Length].Slot] = m_requests[i].result as Template;
                SetState(State.LoadingAvatarPrefab);
                break;
            case State.LoadingAvatarPrefab:
                m_avatarPrefab = m_requests[0].result as Template;
                if (m_avatarPrefab == null)
                    App.Log.Error("[AvatarBodyManager] Could not load avatar prefab");
                SetState(State.Ready);
                break;
        }
    }

    private void SetState(State state)
    {
        m_state = state;
        m_requests = Array.ConvertAll(state switch
        {
            State.Init => [PATH_TO_ANIMATIONS],
            State.LoadingMaterials => [.. SKINS, .. FACES],
            State.LoadingDefaultItems =>
                [.. GENDERS.SelectMany(static gender => DEFAULT_ITEMS.Select(item => $"avatar-model:DefaultClothes/Default_{gender}_{item.Name}"))],
            State.LoadingAvatarPrefab => (string[])[PATH_TO_AVATAR_PREFAB],
            _ => [],
        }, static path => PackageManager.instance!.GetAsset(path));
        if (state == State.Ready)
            SetReady();
    }

    private void ParseAnimations(XDocument? document)
    {
        var found = new Dictionary<string, string[]>();
        foreach (var animation in document?.Root?.Elements("Animation") ?? [])
        {
            var id = XMLHelper.GetAttributeString(animation, "id", "")!;
            if (!found.TryAdd(id, [.. animation.Elements("Clip").Select(static clip => XMLHelper.GetAttributeString(clip, "name", "")!)]))
                App.Log.Warning($"[AvatarBodyManager] Trying to add duplicate animation id, skipping: {id}");
        }
        animations = found;
    }

    private static int IndexOf(AvatarModel.Gender gender) => gender == AvatarModel.Gender.Female ? 1 : 0;

    private static void Cover(SceneObject body, string[] parts, Material? material)
    {
        if (material == null)
            return;
        foreach (var part in parts)
            if (body.FindFromHere(part)?.Get<MeshRenderer>() is { } renderer)
                renderer.Materials = [material];
    }
}
