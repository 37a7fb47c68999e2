using System.Globalization;

namespace Nuvra.Client.Social;

/// <summary>What somebody has won, and which games it plays.</summary>
public class StatisticsTab : LuggageTabAbstract
{
    private const string ALLTIME_SUFFIX = "_alltime";

    /// <summary>The first child of a box of cups or medals that tells a count: gold, then silver and bronze.</summary>
    private const int FIRST_COUNT = 2;

    [Bind("NameTagLabel")] private Label m_nameTagLabel = null!;
    [Bind("TopGames-Grid")] private Grid m_topGamesGrid = null!;
    [Bind("Multiplayer-Grid")] private Grid m_multiplayerGrid = null!;
    [Bind("MostPlayed-Grid")] private Grid m_mostPlayedGrid = null!;
    [Bind("TopGames-Nothing")] private Label m_noTopGames = null!;
    [Bind("Multiplayer-Nothing")] private Label m_noMultiplayer = null!;
    [Bind("MostPlayed-Nothing")] private Label m_noMostPlayed = null!;
    [Bind("Trophies-AllTimes-Container")] private SceneObject m_allTimeTrophies = null!;
    [Bind("Medals-Weekly-Container")] private SceneObject m_weeklyMedals = null!;
    [Bind("Trophies-Explanation-Popup")] private SceneObject m_trophiesPopup = null!;
    [Bind("Medals-Explanation-Popup")] private SceneObject m_medalsPopup = null!;
    [Bind("Trophies-Explanation-Label")] private Label m_trophiesPopupLabel = null!;
    [Bind("Medals-Explanation-Label")] private Label m_medalsPopupLabel = null!;

    private CurrentAvatar? m_currentAvatar;

    /// <summary>What the page was filled with. Standings may come after it was opened, and bring the first medals with them.</summary>
    private (AvatarModel? Record, LeaderboardStatus[]? Alltime, LeaderboardStatus[]? Weekly) m_shown;

    // Are copied for the rows of the three lists. They may come after the page was opened, too.
    public Template? TopGamesItem { get; set => (field, m_shown) = (value, default); }
    public Template? MultiplayerItem { get; set => (field, m_shown) = (value, default); }
    public Template? MostPlayedItem { get; set => (field, m_shown) = (value, default); }

    public override void Init(string? param, CurrentAvatar? avatar)
    {
        m_currentAvatar = avatar ?? (Player.instance?.avatar is { } own ? new CurrentAvatar(own) : null);
        m_trophiesPopup.Active = m_medalsPopup.Active = false;
        Write("TROPHIES_EXPLANATION", m_trophiesPopupLabel);
        Write("MEDALS_EXPLANATION", m_medalsPopupLabel);
        Write("TOPGAMES_NOTHING", m_noTopGames);
        Write("MULTIPLAYER_NOTHING", m_noMultiplayer);
        Write("MOSTPLAYED_NOTHING", m_noMostPlayed);
        RegisterChildButtons();
        Fill();

        static void Write(string id, Label label) => HebrewInput.SetLabelReversed(StringManager.Format($"SCREEN_LUGGAGE__STATISTICS_TAB__{id}"), ref label);
    }

    public override void OnButtonClick()
    {
        switch (Stage.Interface.Sender?.Object.Name)
        {
            case "Trophies-Explanation-Button":
                m_trophiesPopup.Active = true;
                break;
            case "Trophies-Explanation-BackButton":
                m_trophiesPopup.Active = false;
                break;
            case "Medals-Explanation-Button":
                m_medalsPopup.Active = true;
                break;
            case "Medals-Explanation-BackButton":
                m_medalsPopup.Active = false;
                break;
            case var name:
                App.Log.Error($"[StatisticsTab] error in switch -- OnButtonClick for {name}");
                break;
        }
    }

    protected override void OnFrameStep()
    {
        if (m_currentAvatar != null && m_shown != FindShown())
            Fill();
    }

    private (AvatarModel? Record, LeaderboardStatus[]? Alltime, LeaderboardStatus[]? Weekly) FindShown() =>
        (m_currentAvatar?.data, LuggageScreen.instance?.alltimeLeaderboardStatus, LuggageScreen.instance?.weeklyLeaderboardStatus);

    // ---- Filling

    private void Fill()
    {
        m_shown = FindShown();
        var record = m_shown.Record ?? new AvatarModel();
        m_nameTagLabel.Text = HebrewInput.HebrewFix(record.name ?? "");
        ShowCounts(m_allTimeTrophies, record, "alltime");
        ShowCounts(m_weeklyMedals, record, "weekly");

        FillList(m_topGamesGrid, m_noTopGames, TopGamesItem, (m_shown.Alltime ?? []).OrderBy(static place => place.rank)
            .Select(static place => new[] { GetGameName(place.leaderboard?.Replace(ALLTIME_SUFFIX, "") ?? ""), Write(place.score), Write(place.rank) }));

        var played = record.GetTrackedMultiplayerTotalStatistics();
        FillList(m_multiplayerGrid, m_noMultiplayer, MultiplayerItem, record.GetTrackedMultiplayerWinsStatistics().Where(MayShow).OrderByDescending(static game => game.Value)
            .Select(game => new[] { Name(game.Key, MultiplayerActivityManager.instance?.GetDefinition(game.Key)?.hebrewName), Write(game.Value), Write(played.GetValueOrDefault(game.Key)) }));

        FillList(m_mostPlayedGrid, m_noMostPlayed, MostPlayedItem, record.GetTrackedMostPlayedStatistics().Where(MayShow).OrderByDescending(static game => game.Value)
            .Select(static game => new[] { GetGameName(game.Key), Write(game.Value) }));
    }

    /// <summary>An id that no catalogue lists is shown as it is, so of somebody else it could be any text.</summary>
    private bool MayShow(KeyValuePair<string, int> game) => m_currentAvatar is not { isRemote: true }
        || ActivityManager.instance?.activities.ContainsKey(game.Key) == true || MultiplayerActivityManager.instance?.GetDefinition(game.Key) != null;

    private static void ShowCounts(SceneObject box, AvatarModel record, string span)
    {
        string[] medals = ["gold", "silver", "bronze"];
        for (var i = 0; i < medals.Length; i++)
            box.Children[FIRST_COUNT + i].Children[1].Require<Label>().Text = Write(record.GetTrackedEvent($"statistics::{span}_{medals[i]}"));
    }

    /// <summary>Puts one row into each cell of a list, as far as both go.</summary>
    private void FillList(Grid list, Label nothing, Template? item, IEnumerable<string[]> rows)
    {
        foreach (var cell in list.Object.Children)
            cell.DestroyChildren();
        var count = 0;
        if (item != null)
            foreach (var values in rows.Take(list.Object.Children.Count))
            {
                var row = item.Make(Stage, list.Object.Children[count++]);
                for (var i = 0; i < values.Length; i++)
                {
                    var label = row.Children[i].Require<Label>();
                    HebrewInput.SetLabelReversed(values[i], ref label);
                }
            }
        list.Object.Parent!.Active = count > 0;
        nothing.Object.Active = count == 0;
    }

    private static string GetGameName(string id) => Name(id, ActivityManager.instance?.GetActivityHebrewName(id));

    /// <summary>A game that no catalogue lists shows its id.</summary>
    private static string Name(string id, string? name) => string.IsNullOrEmpty(name) ? id : HebrewInput.HebrewFix(name);

    private static string Write(int number) => number.ToString("n0", CultureInfo.InvariantCulture);
}
