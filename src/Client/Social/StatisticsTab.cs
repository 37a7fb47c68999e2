namespace Nuvra.Client.Social;

/// <summary>NOT BUILT YET: medals, best scores and favourite games.</summary>
public class StatisticsTab : LuggageTabAbstract
{
    // Are copied for the rows of the three lists.
    public Template? TopGamesItem { get; set; }
    public Template? MultiplayerItem { get; set; }
    public Template? MostPlayedItem { get; set; }

    public override void Init(string? param, CurrentAvatar? avatar) { }

    public override void OnButtonClick() { }
}
