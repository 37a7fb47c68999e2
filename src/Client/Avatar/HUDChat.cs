namespace Nuvra.Client.Avatar;

/// <summary>NOT BUILT YET: the line in which players write. It stays hidden.</summary>
public class HUDChat : Component
{
    public bool IsWide => false;

    public void Init() => Object.Active = false;

    public void OnShow() { }

    public void SetNormal() { }

    public static void ResetChatLockingStatus() { }
}
