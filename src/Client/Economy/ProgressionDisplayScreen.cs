/*
 * Fills a screen with the player's progress each time it is shown. OnInit writes the fixed texts
 * and collects the city rows from the scene; OnShow then reads the player's record and the level
 * tables of PlayerLevelManager, and passes them through ShowRank and ShowProgress for the general
 * level and through ShowProgress for each row. Two panels share the screen, current progress and
 * all ranks, and ShowPanel keeps one of them active at a time.
 */
using System.Globalization;

namespace Nuvra.Client.Economy;

/// <summary>All that the player has reached: rank, experience, days in the world, and the stars of each city.</summary>
public class ProgressionDisplayScreen : MenuScreen
{
    /// <summary>The row of a city.</summary>
    private sealed record LocalRankDisplay(string guid, ProgressBar progressbar, Label progressLabel, Label locationLabel, SceneObject[] progressTicks);

    [Bind] private Label m_headerLabel = null!;
    [Bind] private Label m_allRanksLabel = null!;
    [Bind("GlobalHeader")] private Label m_globalHeader = null!;
    [Bind("DaysInGamePrefix")] private Label m_daysInGamePrefix = null!;
    [Bind("LocalExpHeader")] private Label m_localExpHeader = null!;
    [Bind("PanelCurrent")] private SceneObject m_panelCurrent = null!;
    [Bind("PanelRanks")] private SceneObject m_panelRanks = null!;
    [Bind("CurrentRank")] private SpriteWidget m_currentRank = null!;
    [Bind("NextRank")] private SpriteWidget m_nextRank = null!;
    [Bind] private Label m_currentRankLabel = null!;
    [Bind] private Label m_nextRankLabel = null!;
    [Bind("GlobalExpProgress")] private Label m_globalExpProgress = null!;
    [Bind("ExpSlider")] private ProgressBar m_expSlider = null!;
    [Bind] private Label m_daysInGameLabel = null!;
    [Bind("LocalExpGrid")] private SceneObject m_localExpGrid = null!;
    private LocalRankDisplay[] m_rows = [];

    protected override void OnInit()
    {
        StringManager.SetText(m_headerLabel, "PROGRESSION_DISPLAY_SCREEN__HEADER_LABEL");
        StringManager.SetText(m_allRanksLabel, "PROGRESSION_DISPLAY_SCREEN__ALL_RANKS_LABEL");
        StringManager.SetText(m_globalHeader, "PROGRESSION_DISPLAY_SCREEN__GLOBAL_HEADER_LABEL");
        StringManager.SetText(m_daysInGamePrefix, "PROGRESSION_DISPLAY_SCREEN__DAYS_IN_GAME_LABEL");
        StringManager.SetText(m_localExpHeader, "PROGRESSION_DISPLAY_SCREEN__LOCAL_EXP_PREFIX_LABEL");
        // A badge called "gold" would have its label at "goldBadgeNameLabel" and its text under
        // "BADGE_GOLD".
        foreach (var badge in PlayerLevelManager.m_segmentsToSprites)
            StringManager.SetText(m_panelRanks.Find($"{badge}BadgeNameLabel")!.Get<Label>(), $"BADGE_{badge.ToUpperInvariant()}");
        // The name of a row's object becomes its guid, which serves as the zone for levels and
        // experience and as part of a text key: renaming the object in the scene breaks both. The
        // ticks light up in the order of the children.
        m_rows = [.. m_localExpGrid.Children.Select(static row => new LocalRankDisplay(
            row.Name, row.Find("LocationExpSlider")!.Require<ProgressBar>(), row.Find("LocationExpProgress")!.Require<Label>(),
            row.Find("LocationLabel")!.Require<Label>(), [.. row.Find("LocationExpTicks")!.Children]))];
    }

    protected override void OnShow(string? param, string? guid)
    {
        // Comes before the early return, so the screen opens on the current panel even without a
        // record, and not on the ranks where it may have been left.
        ShowPanel(m_panelCurrent);
        if (Player.instance?.avatar?.data is not { } record || PlayerLevelManager.instance is not { } manager)
            return;
        var level = record.GetRank();
        m_daysInGameLabel.Text = Write(record.GetAgeInDays());
        ShowRank(manager, m_currentRank, m_currentRankLabel, level);
        // With 50 levels, rank 49 still has a next one and rank 50 has none.
        m_nextRank.Object.Active = m_nextRankLabel.Object.Active = level < manager.GetLevelsAtZone(AvatarModel.GENERAL_LEVEL).Length;
        ShowRank(manager, m_nextRank, m_nextRankLabel, level + 1);
        ShowProgress(manager, record, AvatarModel.GENERAL_LEVEL, m_expSlider, m_globalExpProgress);
        foreach (var row in m_rows)
        {
            StringManager.SetText(row.locationLabel, $"ZONE_GROUP_{row.guid.ToUpperInvariant()}");
            // A zone level of 2 switches on ticks 0 and 1 and switches off the rest, which clears
            // what an earlier showing left on.
            for (var i = 0; i < row.progressTicks.Length; i++)
                row.progressTicks[i].Active = i < record.GetLevelAtZone(row.guid);
            ShowProgress(manager, record, row.guid, row.progressbar, row.progressLabel);
        }
    }

    private static void ShowRank(PlayerLevelManager manager, SpriteWidget badge, Label number, int level)
    {
        badge.Name = manager.GetBadgeSpriteName(level);
        badge.Object.Find("BadgeNameLabel")!.Require<Label>().Text = StringManager.Instance?.GetString(manager.GetBadgeName(level)) ?? "";
        number.Text = Write(level);
    }

    /// <summary>What is reached of a level; at the top only how much the last one took.</summary>
    private static void ShowProgress(PlayerLevelManager manager, AvatarModel record, string zone, ProgressBar bar, Label label)
    {
        var levels = manager.GetLevelsAtZone(zone);
        var level = record.GetLevelAtZone(zone);
        var share = record.GetExpAtZone(zone);
        // levels[level] is what the step up from this level takes, so a level equal to the length
        // has no entry. The test guards that index below.
        var isAtTop = level >= levels.Length;
        bar.Value = isAtTop ? 1 : share;
        // A share of 0.25 of 200 gives "50/200". MathF.Round takes halves to the even number, so
        // 0.5 of 25 reads "12/25".
        label.Text = isAtTop ? Write(levels[^1]) : $"{Write((int)MathF.Round(share * levels[level]))}/{Write(levels[level])}";
    }

    private static string Write(int number) => number.ToString(CultureInfo.InvariantCulture);

    private void ShowPanel(SceneObject panel)
    {
        m_panelCurrent.Active = panel == m_panelCurrent;
        m_panelRanks.Active = panel == m_panelRanks;
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "AllRanks")
            ShowPanel(m_panelRanks);
        else if (name == "RanksBack")
            ShowPanel(m_panelCurrent);
        else if (name == "Close")
            m_menuManager!.SetScreen("HUD", true);
    }
}
