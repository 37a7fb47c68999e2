namespace Nuvra.Client.Avatar;

/// <summary>Another player's avatar for screens and games, made from nothing but its id.</summary>
public class RemotePaperdollAvatar : Component
{
    public enum State
    {
        Inactive = 0,
        FetchingData = 1,
        InitializingVisual = 2,
        Ready = 3,
    }

    private State m_state;

    public AvatarModel? data { get; private set; }
    public AvatarVisual visual { get; private set; } = null!;
    public AvatarAnimation avatarAnimation { get; private set; } = null!;

    /// <summary>The record is there; clothes may still be loading.</summary>
    public bool ready => m_state >= State.InitializingVisual;

    /// <summary>Of somebody whose record is there already.</summary>
    public static RemotePaperdollAvatar Create(AvatarModel record)
    {
        var doll = Make(record.guid);
        doll.Dress(record);
        return doll;
    }

    public static RemotePaperdollAvatar Create(string guid)
    {
        var doll = Make(guid);
        var known = AvatarManager.instance!.cachedAvatars.GetValueOrDefault(guid);
        if (known != null && (App.Clock.UtcNow - known.timeCached).TotalSeconds < (Config.Instance?.GetValue("avatar_cache_duration", 0) ?? 0))
            doll.Dress(known.data);
        else
            AvatarAPI.GetAvatar(guid, doll.OnAvatarReceived);
        return doll;
    }

    private static RemotePaperdollAvatar Make(string? guid)
    {
        var doll = App.stage.Create($"paperdoll:{guid}").Add<RemotePaperdollAvatar>();
        // Until a screen takes it, it waits where nobody looks.
        doll.Object.Position = AvatarManager.instance!.visualContainer.Position;
        return doll;
    }

    protected override void OnCreated()
    {
        var look = Stage.Create("Visual", AvatarManager.instance!.visualContainer);
        visual = look.Add<AvatarVisual>();
        avatarAnimation = look.Add<AvatarAnimation>();
        avatarAnimation.Init();
        m_state = State.FetchingData;
    }

    protected override void OnDestroyed() => visual.Object.Destroy();

    private void OnAvatarReceived(bool success, AvatarModel? record)
    {
        if (Destroyed || !success)
            return;
        // Only news from the server count as fresh: who looks at a friend again and again would never see the new house.
        AvatarManager.instance?.CacheAvatar(record!);
        Dress(record!);
    }

    private void Dress(AvatarModel record)
    {
        data = record;
        visual.InitializeVisual(record);
        m_state = State.InitializingVisual;
    }

    protected override void OnFrameStep()
    {
        if (m_state == State.InitializingVisual && visual.ready)
        {
            m_state = State.Ready;
            Take(visual.Object, Object, Object.Layer);
        }
        if (m_state != State.Ready)
            return;
        avatarAnimation.isInCar = visual.IsCarEquipped;
        foreach (var indicator in visual.buffIndicators.Values)
            indicator.Active = false;
    }

    public void AttachPaperdoll(SceneObject node, int layer) => Take(Object, node, layer);

    public void ReleasePaperdoll() => Object.Destroy();

    public void PlayIdle()
    {
        avatarAnimation.SetMode(AvatarAnimation.AnimationMode.UI);
        avatarAnimation.PlayUIIdle(true);
    }

    private static void Take(SceneObject thing, SceneObject node, int layer)
    {
        thing.SetParent(node, Keep.Nothing);
        thing.SetLayer(layer);
    }
}
