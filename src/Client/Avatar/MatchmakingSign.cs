using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>Shows over an avatar for which game it waits for a partner, and lets others join by tapping it.</summary>
internal sealed class MatchmakingSign(PlayerAvatar avatar)
{
    private static readonly Vector3 ICON_POSITION = new(0, 1.6f, 0);
    private static readonly Vector3 ICON_SCALE = new(0.2f);

    /// <summary>Where the bubble floats up and down, in metres above the feet.</summary>
    private static readonly (Vector3 Middle, float Radius) BUBBLE = (new(0, 2.25f, 0), 0.4f);

    private readonly Dictionary<string, AssetRequest> m_indicators = [];
    private SceneObject? m_multiplayerIcon;
    private InteractiveObject? m_matchmakingTarget;
    private ActionJoinMultiplayer? m_matchmakingAction;
    private SphereCollider? m_bubble;

    /// <summary>A game whose sign cannot be had is waited for without one.</summary>
    public bool isLoading => m_indicators.Values.Any(static request => !request.isComplete);

    public void Load()
    {
        foreach (var id in MultiplayerActivityManager.instance?.activityIds ?? [])
            m_indicators[id] = PackageManager.instance!.GetAsset($"general-props:multiplayer-indicator_{id}");
    }

    public void ShowIcon(string activityId)
    {
        HideIcon();
        if (m_indicators.GetValueOrDefault(activityId)?.result is not Template indicator)
            return;
        m_multiplayerIcon = indicator.Make(avatar.Stage, avatar.visual.Object);
        m_multiplayerIcon.SetLocal(ICON_POSITION, Quaternion.Identity, ICON_SCALE);
        m_multiplayerIcon.SetLayer(Layers.Signs);
        // Also while they play: whoever comes too late still means the friend, not the wall behind the bubble.
        if (!avatar.emitMessages)
        {
            m_bubble = avatar.Object.Add<SphereCollider>();
            (m_bubble.Center, m_bubble.Radius) = BUBBLE;
        }
        // Whoever furnishes a room sees no guests meanwhile.
        SetVisible(!avatar.visual.hidden);
    }

    public void HideIcon()
    {
        m_multiplayerIcon?.Destroy();
        m_multiplayerIcon = null;
        if (m_bubble != null)
            avatar.Object.Remove(m_bubble);
        m_bubble = null;
    }

    /// <summary>It shows and hides with its avatar.</summary>
    public void SetVisible(bool isVisible)
    {
        if (m_multiplayerIcon != null)
            m_multiplayerIcon.Active = isVisible;
    }

    public void LetJoin(int session)
    {
        var eventName = $"matchmaking::{avatar.guid}";
        m_matchmakingTarget = avatar.Object.Add<InteractiveObject>();
        (m_matchmakingTarget.interactionRadius, m_matchmakingTarget.eventName) = (1, eventName);
        m_matchmakingAction = avatar.Object.Add<ActionJoinMultiplayer>();
        (m_matchmakingAction.trigger, m_matchmakingAction.repeating, m_matchmakingAction.session) = (eventName, true, session);
    }

    /// <summary>Makes it an avatar like all others again.</summary>
    public void ClearMatchmakingTarget()
    {
        if (m_matchmakingTarget == null)
            return;
        avatar.Object.Remove(m_matchmakingTarget);
        avatar.Object.Remove(m_matchmakingAction!);
        avatar.Object.Get<Collider>()!.Trigger = false;
        avatar.Object.SetLayer(Layers.Avatar);
        m_matchmakingTarget = null;
    }

    /// <summary>What came to show since then flashes along.</summary>
    public void FetchRenderers() => m_matchmakingTarget?.FetchRenderers();
}
