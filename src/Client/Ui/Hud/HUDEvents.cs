using System.Globalization;

namespace Nuvra.Client.Ui;

// What has changed since the player was last told: levels, stickers, clothes.
public partial class HUD
{
    private const int UNKNOWN = -1;
    private const string LEVEL_UP = "LevelUpPopup";

    private static readonly string[] CITIES = ["kruger", "london", "viz", "devad", "ruvuzizur", "hollywood"];

    /// <summary>Whose counts these are.</summary>
    private string? m_avatarName;

    /// <summary>The last general level that was told.</summary>
    private int m_level;

    /// <summary>Where it was noted. Each session has a record of its own: when the last one broke off, a level may not have been paid.</summary>
    private AvatarModel? m_record;
    private readonly Dictionary<string, int> m_zoneLevels = [];
    private int m_emoticonCount;
    private int m_wearablesCount;

    /// <summary>The popup of a new level calls this when it closes, so that the next one follows.</summary>
    public void TriggerRewards()
    {
        m_currency!.UpdateCurrency();
        CheckHUDEvents();
    }

    /// <summary>Tells the player one new thing; the popup that does so calls this again when it closes.</summary>
    public void CheckHUDEvents()
    {
        if (Avatar?.data is not { } avatar)
            return;
        if (avatar.name != m_avatarName)
            ResetSessionCounters();
        m_avatarName = avatar.name;
        if (Player.instance!.shouldShowSilencedPopup)
        {
            Player.instance.ShowSilencePopup();
            return;
        }
        var rank = avatar.GetRank();
        if (m_level == UNKNOWN || avatar != m_record)
            m_level = RecallLevel(avatar);
        m_record = avatar;
        if (rank > m_level)
            ShowLevelPopup(null);
        else
            FinishCheckingHUDEvents(avatar);
    }

    private void ResetSessionCounters()
    {
        m_level = m_emoticonCount = m_wearablesCount = UNKNOWN;
        m_currency!.ResetCurrency();
        m_zoneLevels.Clear();
        foreach (var city in CITIES)
            m_zoneLevels[city] = UNKNOWN;
        m_progressionBar!.Reset();
        m_localXpProgressionBar!.Reset();
    }

    /// <summary>The level last told. Whoever rose in a game and left from there still has to hear of it.</summary>
    private static int RecallLevel(AvatarModel avatar)
    {
        if (!avatar.HasTrackedEvent(GradeUpPopup.LAST_LEVEL))
            avatar.SetTrackedEvent(GradeUpPopup.LAST_LEVEL, avatar.GetRank());
        return avatar.GetTrackedEvent(GradeUpPopup.LAST_LEVEL);
    }

    /// <summary>Tells the next level. When that popup closes, it asks for the one after.</summary>
    private void ShowLevelPopup(PopupBase.ClosedCallback? callback)
    {
        if (PopupManager.Instance is { } popups && !popups.IsOpen(LEVEL_UP))
            popups.Show(LEVEL_UP, callback, (++m_level).ToString(CultureInfo.InvariantCulture), false);
    }

    private static void AskForRating()
    {
        if (RateUsPopupManager.Instance is { Running: true } rating)
            rating.ShowPopup();
    }

    private void FinishCheckingHUDEvents(AvatarModel avatar)
    {
        HighlightChange(m_emojiHighlight!, ref m_emoticonCount, avatar.GetEmoticonCount());
        HighlightChange(m_luggageHighlight!, ref m_wearablesCount, avatar.inventory.wearable.Length);
        UpdateMissionNotifications();
        if (MissionManager.instance?.activeMissions.Any(static mission => mission.state.state == MissionStateModel.MissionStatus.Complete) == true)
            m_missionHighlight!.Highlight();
        m_progressionBar!.UpdateData();
        m_localXpProgressionBar!.CheckForChangeXp();
        foreach (var zoneGroup in m_zoneLevels.Keys.ToArray())
        {
            var known = m_zoneLevels[zoneGroup];
            var level = m_zoneLevels[zoneGroup] = avatar.GetLevelAtZone(zoneGroup);
            if (known == UNKNOWN || known == level || level < 1)
                continue;
            ShowLocalLevelPopup(zoneGroup);
            break;
        }
        MissionManager.instance?.LoadRankedGlobalMissions();
    }

    private static void HighlightChange(HUDButtonHighlight button, ref int known, int count)
    {
        if (known != UNKNOWN && known != count)
            button.Highlight();
        known = count;
    }

    private void ShowLocalLevelPopup(string zoneGroup) => PopupManager.Instance?.Show("LocalLevelUpPopup", (_, _) => CheckHUDEvents(), zoneGroup, false);

    private void OnAvatarLevelUp(string expId, int newLevel)
    {
        if (expId == AvatarModel.GENERAL_LEVEL)
        {
            if (Avatar?.data is not { } avatar || m_level == UNKNOWN)
                return;
            ShowLevelPopup(static (_, _) => AskForRating());
            FinishCheckingHUDEvents(avatar);
            return;
        }
        ShowLocalLevelPopup(expId);
        m_zoneLevels[expId] = newLevel;
    }

    private void OnXpChange(string expId, int newLevel)
    {
        if (expId == AvatarModel.GENERAL_LEVEL)
            m_progressionBar!.UpdateData();
    }

    private void OnLootboxClaimed()
    {
        CheckHUDEvents();
        m_currency!.UpdateCurrency();
    }
}
