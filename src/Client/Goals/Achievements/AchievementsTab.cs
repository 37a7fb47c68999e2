/*
 * Shows the achievements as rows in a grid, with a toggle for each category and a button to claim.
 * OnInit requests the row templates and OnShow only marks the page as due; OnFrameStep waits for
 * both templates and then calls ShowList. ShowList takes the list from the manager, updates or
 * makes a row for each achievement and ends in Filter, which hides rows by category. A claim goes
 * to the manager and then through ShowList again.
 */
using Category = Nuvra.Client.Goals.Achievement.Category;

namespace Nuvra.Client.UI.Missions;

/// <summary>What the player has achieved and can achieve. Its name is also that of a goal's count, so it has a namespace of its own.</summary>
public class AchievementState : MissionsScreenStateBase
{
    private readonly Dictionary<string, MissionScreenAchievementItem> m_achievmentItemList = [];
    private readonly Dictionary<Category, Toggle> m_categoryToggles = [];
    [Bind("AchievementsGrid")] private Grid m_itemsGrid = null!;
    [Bind("AchievementList")] private ScrollView m_itemsList = null!;
    [Bind("CategoryGrid")] private Grid m_categoryButtonsGrid = null!;
    [Bind] private SceneObject m_nothingYet = null!;
    [Bind] private Particles m_confetti = null!;
    private AssetRequest m_itemTemplate = null!;
    private AssetRequest m_rewardTemplate = null!;

    /// <summary>The page is open, but nothing is on it yet.</summary>
    private bool m_isDue;

    public override void OnInit()
    {
        // Tuples compare part by part and false sorts before true. A complete, unclaimed one
        // (false, false, Shopping) therefore stands before an unfinished one (true, false,
        // General); the category's number only settles ties.
        m_itemsGrid.Comparison = static (a, b) => Compare(a.Require<MissionScreenAchievementItem>().achievement, b.Require<MissionScreenAchievementItem>().achievement);
        foreach (var category in Enum.GetValues<Category>())
        {
            // The grid must hold a child named after each category, so a new category needs a
            // toggle there and a text for its key.
            var toggle = m_categoryToggles[category] = m_categoryButtonsGrid.Object.Find(category.ToString())!.Require<Toggle>();
            foreach (var label in toggle.Object.GetAll<Label>(withInactive: true))
                StringManager.SetText(label, $"SCREEN_ACHIEVEMENTS_CATEGORY_{category.ToString().ToUpperInvariant()}");
            toggle.Changed.Add(Filter);
        }
        var locale = Game.instance?.GetLocale(toLowerCase: true)?.Trim();
        // A failed load is only logged here. Without the item template ShowList makes no rows;
        // without the reward template rows are still made and get null for it.
        m_itemTemplate = PackageManager.instance!.GetAsset($"ui_missionsscreen:AchievementItem-{locale}", null, static error => App.Log.Error($"[AchievementState] Failed loading template: {error}"));
        m_rewardTemplate = PackageManager.instance.GetAsset($"ui_missionsscreen:UIRewardItem-{locale}", null, static error => App.Log.Warning($"[AchievementState] Failed loading reward template: {error}"));
        m_nothingYet.Active = false;
    }

    /// <summary>The screen itself comes up after its page, and no row comes to life before that.</summary>
    public override void OnShow(string? param) => m_isDue = true;

    protected override void OnFrameStep()
    {
        // m_isDue stays set while a template is loading, so the page is filled in the first frame
        // in which both requests are complete.
        if (!m_isDue || !m_itemTemplate.isComplete || !m_rewardTemplate.isComplete)
            return;
        m_isDue = false;
        ShowList();
    }

    /// <summary>Makes the rows anew when something has changed.</summary>
    private void ShowList()
    {
        if (m_itemTemplate.result is not Template template || AchievementManager.instance is not { } achievements)
            return;
        // If nothing is dirty, existing rows are kept and only shown again; achievements without a
        // row get one in the loop below.
        if (achievements.isDirty)
        {
            foreach (var row in m_achievmentItemList.Values)
                row.Object.Destroy();
            m_achievmentItemList.Clear();
        }
        foreach (var achievement in achievements.GetAchievementList())
            if (m_achievmentItemList.TryGetValue(achievement.id, out var row))
                row.Show(achievement);
            else
                MakeRow(template, achievement);
        achievements.Undirtify();
        Filter();
    }

    private void MakeRow(Template template, Achievement achievement)
    {
        var row = template.Make(Stage, m_itemsGrid.Object).Require<MissionScreenAchievementItem>();
        row.Init(m_itemsGrid.Object, achievement, m_rewardTemplate.result as Template);
        row.Object.Name = achievement.id;
        row.OnClaimButtonClicked = Claim;
        m_achievmentItemList[achievement.id] = row;
    }

    private void Claim(Achievement achievement)
    {
        AchievementManager.instance!.Claim(achievement.id);
        SoundEffectManager.Instance?.Play("Mission claimed");
        m_confetti.Play();
        // The manager's Claim does not mark the list dirty itself, so this normally refreshes the
        // rows in place and adds rows for achievements that the claim has begun.
        ShowList();
    }

    /// <summary>Shows the chosen category, or all if none is.</summary>
    private void Filter()
    {
        var isFiltered = m_categoryToggles.Values.Any(static toggle => toggle.Value);
        // Starts as true and turns false at the first visible row, so it also holds when there are
        // no rows.
        m_nothingYet.Active = true;
        foreach (var row in m_achievmentItemList.Values)
        {
            row.Object.Active = !isFiltered || m_categoryToggles[row.achievement.category].Value;
            m_nothingYet.Active &= !row.Object.Active;
        }
        m_itemsGrid.Arrange();
        m_itemsList.ToStart();
    }

    /// <summary>What can be claimed comes first.</summary>
    private static int Compare(Achievement a, Achievement b) =>
        (!a.IsComplete(), a.claimed, a.category).CompareTo((!b.IsComplete(), b.claimed, b.category));
}
