namespace Nuvra.Client.Social;

/// <summary>The first page: who this is, and the way to this avatar's rooms.</summary>
public class PassportTab : LuggageTabAbstract
{
    public override void Init(string? param, CurrentAvatar? avatar) { }

    public override void OnButtonClick() { }

    public void ShowBackgroundCatalog() { }
}
