/*
 * Lets callers read either kind of avatar the same way: each constructor fills one of two fields,
 * and the members ask isRemote, which tests the remote one, where to read.
 */
namespace Nuvra.Client.Avatar;

/// <summary>Whose passport is open: the player's own avatar, or another player's doll.</summary>
public sealed class CurrentAvatar
{
    private readonly PlayerAvatar? m_localAvatar;

    public CurrentAvatar(PlayerAvatar local) => m_localAvatar = local;

    public CurrentAvatar(RemotePaperdollAvatar remote)
    {
        remotePaperdoll = remote;
        remote.PlayIdle();
    }

    public RemotePaperdollAvatar? remotePaperdoll { get; }

    public bool isRemote => remotePaperdoll != null;

    /// <summary>
    /// The field not chosen is null, hence the test first.
    /// </summary>
    public AvatarModel? data => isRemote ? remotePaperdoll!.data : m_localAvatar!.data;

    public AvatarVisual visual => isRemote ? remotePaperdoll!.visual : m_localAvatar!.visual;

    public override string ToString() => data?.name ?? "null";
}
