namespace Nuvra.Client.Avatar;

/// <summary>NOT BUILT YET: the bar of stickers. It stays hidden.</summary>
public class HudEmojiSelection : Component
{
    public bool Visible => false;

    public void Init(Action<string> onEmoticonClicked) => Object.Active = false;

    public void Hide(bool immediate) { }

    public void Toggle() => ComingSoon.Tell();

    public void UpdateList() { }
}
