using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>
/// A copy of the player's own figure on a popup or a screen. The one in the world stays where it is. A tween beside it plays
/// as soon as the figure is dressed.
/// </summary>
public class OwnFigure : Component
{
    /// <summary>What it may do, separated by blanks.</summary>
    [Field] private string m_emotes = "Happy";

    /// <summary>Room for it with all that it wears, in units: a high hat makes the figure smaller.</summary>
    [Field] private float m_height = 1000;

    /// <summary>In metres: what is higher up stays above its place when the figure gets smaller. Where something stands before the rest, its face is still seen.</summary>
    [Field] private float m_neck;

    private RemotePaperdollAvatar? m_doll;
    private float m_scale;

    /// <summary>The figure, once it is dressed.</summary>
    public AvatarVisual? visual => m_doll is { Destroyed: false, visual.ready: true } ? m_doll.visual : null;

    protected override void OnCreated() => m_scale = Object.LocalScale.X;

    protected override void OnEnabled()
    {
        if (Player.instance?.avatar?.data is { } record)
            m_doll = RemotePaperdollAvatar.Create(record);
    }

    protected override void OnDisabled()
    {
        if (m_doll.Exists())
            m_doll.ReleasePaperdoll();
        m_doll = null;
    }

    /// <summary>Does something else from now on, once it is there.</summary>
    public void Play(string emote)
    {
        if (visual != null)
            m_doll!.avatarAnimation.PlayEmote(emote, true);
    }

    protected override void OnFrameStep()
    {
        if (m_doll is not { visual.ready: true } || m_doll.Object.Parent == Object)
            return;
        var emotes = m_emotes.Split(' ');
        if (m_doll.visual.IsCarEquipped)
            m_doll.visual.RemoveItem(WearableTypeDataModel.Slot.Car);
        m_doll.avatarAnimation.isInCar = false;
        m_doll.avatarAnimation.PlayEmote(emotes[Stage.Random.Range(0, emotes.Length)], true);
        var scale = Math.Min(m_scale, (m_height - m_neck * m_scale) / (m_doll.visual.top - m_neck));
        Object.LocalScale = new Vector3(scale);
        m_doll.AttachPaperdoll(Object, Object.Layer);
        m_doll.Object.LocalPosition = new Vector3(0, m_neck * (m_scale / scale - 1), 0);
        Object.Get<Tween>()?.Replay();
    }
}
