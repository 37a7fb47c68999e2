namespace Nuvra.Client.Avatar;

/// <summary>NOT BUILT YET: how an avatar looks. It wears nothing.</summary>
public class AvatarVisual
{
    public bool IsCarEquipped => false;

    public bool hasAnimatedItem => false;
}

/// <summary>NOT BUILT YET: an avatar in a zone. It is a record without a body.</summary>
public class PlayerAvatar
{
    public AvatarModel? data { get; internal set; }
    public bool ready => data != null;
    public AvatarVisual? visual { get; } = new();

    public void SyncState() { }

    public void Stop() { }

    public void Emote(string clip) => ComingSoon.Tell();

    public void PlayAnimatedItem() { }

    public void PlayEmoticon(string name) { }
}
