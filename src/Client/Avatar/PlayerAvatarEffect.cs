using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>Shows an effect on an avatar: for a while, or until it gets another.</summary>
public class PlayerAvatarEffect : Component
{
    public enum State
    {
        Idle = 0,
        Loading = 1,
        Playing = 2,
    }

    /// <summary>The only package of which something may be shown: the names of effects come from other players.</summary>
    private const string PACKAGE = "avatar-effects:";

    private AssetRequest? m_assetRequest;
    private SceneObject? m_asset;
    private State m_state;
    private float m_timer;
    private float m_duration = float.PositiveInfinity;

    /// <summary>The others must hear of a change; whoever tells them clears it.</summary>
    public bool resync { get; set; }

    /// <summary>Its asset, or none.</summary>
    public string? effect { get; private set; }

    public void SetEffect(string? name)
    {
        m_duration = float.PositiveInfinity;
        if (name?.StartsWith(PACKAGE, StringComparison.Ordinal) == false)
            name = null;
        if (name == effect)
            return;
        Clear();
        effect = name;
        if (name == null)
            return;
        // The others hear of it once it begins.
        resync = false;
        m_state = State.Loading;
        m_assetRequest = PackageManager.instance!.GetAsset(name);
    }

    public void PlayEffect(string effectName, float durationSeconds)
    {
        SetEffect(effectName);
        m_duration = durationSeconds;
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        if (m_state == State.Loading && m_assetRequest!.isComplete)
            Begin(m_assetRequest.result as Template);
        else if (m_state == State.Playing && m_timer >= m_duration)
            Clear();
    }

    private void Begin(Template? template)
    {
        if (template == null)
        {
            App.Log.Warning($"[PlayerAvatarEffect] Could not load effect asset: {effect}");
            Clear();
            return;
        }
        m_asset = template.Make(Stage, Object);
        m_asset.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
        m_assetRequest = null;
        m_state = State.Playing;
        m_timer = 0;
        resync = true;
    }

    private void Clear()
    {
        m_assetRequest?.Abort();
        m_assetRequest = null;
        m_asset?.Destroy();
        m_asset = null;
        effect = null;
        m_state = State.Idle;
        m_timer = 0;
        resync = true;
    }
}

/// <summary>An avatar's look, lent to a game that moves it itself.</summary>
public sealed record PlayerAvatarOverride(SceneObject sceneObject, ClipPlayer? animation, AvatarVisual visual);

/// <summary>Keeps a shadow on the ground while its avatar jumps.</summary>
public class PlayerAvatarShadow : Component
{
    private float m_height;

    protected override void OnCreated() => m_height = Object.Position.Y;

    protected override void OnLateStep() => Object.Position = Object.Position with { Y = m_height };
}
