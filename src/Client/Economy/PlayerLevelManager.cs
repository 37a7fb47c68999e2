using System.Globalization;
using System.Xml;

namespace Nuvra.Client.Economy;

/// <summary>
/// Turns the player's experience into levels: one for the whole world, and one for each city. The first belongs to a rank,
/// which has a badge.
/// </summary>
public class PlayerLevelManager : ManagerBase<PlayerLevelManager>
{
    /// <param name="expId">The zone group, or "general".</param>
    /// <param name="newLevel">The level reached.</param>
    public delegate void AvatarLevelUp(string expId, int newLevel);

    public enum State
    {
        Uninitialized = 0,
        LoadingConfig = 1,
        Initializing = 2,
        Ready = 3,
        Error = 4,
    }

    /// <summary>General levels from the first to the last.</summary>
    private readonly record struct Segment(int rank, float minimumLevel, float maximumLevel);

    internal static readonly string[] m_segmentsToSprites = ["Guest", "Visitor", "Tourist", "Guide", "Expert", "Adir", "Gibor", "Aluf", "Agadi", "Master"];

    private static readonly string[] m_segmentsToBadgeNames = Array.ConvertAll(m_segmentsToSprites, static rank => $"BADGE_{rank.ToUpperInvariant()}");

    /// <summary>For a zone group without levels: whoever asks reads the first entry, and divides by it.</summary>
    private static readonly int[] NO_LEVELS = [1];

    private Dictionary<string, int[]> m_levels = [];
    private Segment[] m_segments = [];
    private State m_state;
    private AssetRequest? m_configRequest;

    /// <summary>For each level that was more than filled.</summary>
    public static event AvatarLevelUp? OnAvatarLevelUp;

    /// <summary>Once for all experience that was added, with the level it led to.</summary>
    public static event AvatarLevelUp? OnXpChange;

    protected override void OnInit()
    {
        m_levels = [];
        m_configRequest = PackageManager.instance!.GetAsset(DataPaths.Find("levels"));
        m_state = State.LoadingConfig;
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.LoadingConfig || !m_configRequest!.isComplete)
            return;
        m_state = m_configRequest.result is TextAsset text && Read(text) ? State.Ready : State.Error;
        m_configRequest = null;
        // Without levels one can play, but not rise.
        SetReady();
    }

    private bool Read(TextAsset text)
    {
        m_state = State.Initializing;
        try
        {
            var root = XMLHelper.LoadFromTextAsset(text)!.Root!;
            foreach (var group in root.Elements("LevelGroup"))
                m_levels.TryAdd(XMLHelper.GetAttributeString(group, "id", "")!, [.. group.Elements().Select(static level => XMLHelper.GetAttributeInt(level, "xp"))]);
            m_segments = [.. root.Element("Segments")!.Elements("Segment").Select(static segment => new Segment(
                XMLHelper.GetAttributeInt(segment, "rank", -1),
                XMLHelper.GetAttributeInt(segment, "minimumLevel", int.MinValue), XMLHelper.GetAttributeInt(segment, "maximumLevel", int.MaxValue)))];
            return true;
        }
        catch (Exception fault) when (fault is XmlException or FormatException or OverflowException or NullReferenceException)
        {
            App.Log.Error($"[PlayerLevelManager] Could not read the levels ({fault.Message})");
            return false;
        }
    }

    // ---- Experience

    /// <summary>The experience that leads from each level to the next.</summary>
    public int[] GetLevelsAtZone(string zone) => m_levels.GetValueOrDefault(zone) is { Length: > 0 } levels ? levels : NO_LEVELS;

    /// <summary>What is over when a level is full counts for the next; at the top it is lost.</summary>
    /// <param name="expId">The zone group, or "general".</param>
    /// <param name="unscaledValue">With all boosts.</param>
    public void AddExpToCurrentPlayer(string expId, float unscaledValue)
    {
        if (Player.instance?.avatar?.data is not { } record)
            return;
        if (!m_levels.TryGetValue(expId, out var levels))
        {
            App.Log.Warning($"[PlayerLevelManager] Could not add exp to player, exp curve not defined (id={expId}, amount={unscaledValue.ToString(CultureInfo.InvariantCulture)})");
            return;
        }
        while (unscaledValue > 0 && record.GetLevelAtZone(expId) < levels.Length)
            unscaledValue = ApplyExp(record, expId, levels, unscaledValue);
        var level = record.GetLevelAtZone(expId);
        AnalyticsManager.Instance?.ReportEvent("player_xp_gained", new()
        {
            ["xpId"] = expId, ["playerLevel"] = level.ToString(CultureInfo.InvariantCulture),
            ["levelProgress"] = record.GetExpAtZone(expId).ToString("0.00", CultureInfo.InvariantCulture),
        });
        Player.instance.Save();
        OnXpChange?.Invoke(expId, level);
    }

    /// <summary>Fills the present level, and tells what is left over.</summary>
    private static float ApplyExp(AvatarModel record, string id, int[] levels, float amount)
    {
        var level = record.GetLevelAtZone(id);
        var done = record.GetExpAtZone(id);
        var share = amount / levels[level];
        if (done + share <= 1)
        {
            // Shares may add up to a hair less than a whole, but what is shown as full has to be full.
            var isFull = (1 - done - share) * levels[level] < 0.5f;
            record.SetExpAtZone(id, isFull ? level + 1 : level + done + share);
            return 0;
        }
        record.SetExpAtZone(id, level + 1);
        OnAvatarLevelUp?.Invoke(id, level + 1);
        return (share - (1 - done)) * levels[level];
    }

    // ---- Ranks

    /// <summary>Picture of the rank of a general level; none below the first rank.</summary>
    public string GetBadgeSpriteName(int level) => Find(m_segmentsToSprites, level);

    /// <summary>Key of that rank's name.</summary>
    public string GetBadgeName(int level) => Find(m_segmentsToBadgeNames, level);

    /// <summary>The rank of a general level, from 1; -1 for none.</summary>
    public int GetSegement(int level)
    {
        foreach (var segment in m_segments)
            if (segment.minimumLevel <= level && level <= segment.maximumLevel)
                return segment.rank;
        return -1;
    }

    private string Find(string[] names, int level)
    {
        var found = "";
        for (var rank = 1; rank <= names.Length; rank++)
            if (Array.Exists(m_segments, segment => segment.rank == rank && level >= segment.minimumLevel))
                found = names[rank - 1];
        return found;
    }
}
