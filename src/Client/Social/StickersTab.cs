namespace Nuvra.Client.Social;

/// <summary>The sticker album.</summary>
public class StickersTab : LuggageTabAbstract
{
    public override void Init(string? param, CurrentAvatar? avatar) { }

    public override void OnButtonClick() { }
}
