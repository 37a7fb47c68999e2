namespace Nuvra.Bot.Tasks;

public class IdleTask : BotTask
{
    private const float SHORTEST = 0.25f;
    private const float LONGEST = 4;

    private float m_idleTime;

    public override string taskName => "Idle";

    protected override void OnRun() => m_idleTime = App.stage.Random.Range(SHORTEST, LONGEST);

    protected override void OnUpdate()
    {
        if (m_timer >= m_idleTime)
            Done();
    }

    public override string ToString() => $"timer={m_timer:0.0}, idle_time={m_idleTime:0.0}";
}

public class SpeakTask : BotTask
{
    private const int MOST_WORDS = 4;
    private const float DURATION = 3;

    // In the order of reading.
    private static readonly string[] WORDS =
    [
        "העולם", "הוא", "משחק", "אתרוג", "לולב", "נעליים", "כובע", "חתול", "שמונה", "עשר", "כן", "לא", "שחור", "לבן", "קלמר", "צהוב", "ירוק", "אדום",
        "מהר", "לאט", "טוב", "רע", "לונדון", "ריו", "קרוגר", "טוקיו", "אמוטיקון", "כסא", "חציל", "היפופוטם", "אינטגרל", "דטרמיננטה", "שלי", "שלך", "שלו",
        "שלהם", "לי", "לך", "עלי", "עליך", "הולך", "רץ", "מטפס", "רוקד",
    ];

    public override string taskName => "Speak";

    protected override void OnRun()
    {
        var words = Enumerable.Range(0, App.stage.Random.Range(1, MOST_WORDS + 1)).Select(static _ => Draw(WORDS) + " ");
        // Speech goes out in the order of drawing, whatever language this player's own screens have.
        avatar?.Speak(RightToLeft.Fix(string.Concat(words)));
    }

    protected override void OnUpdate()
    {
        if (m_timer >= DURATION)
            Done();
    }

    public override string ToString() => $"timer={m_timer:0.0}";
}

public class EmoteTask : BotTask
{
    private const float DURATION = 3;

    private static readonly string[] EMOTES = ["Hello", "Joy", "Dance1", "Love", "Laugh", "Victory", "Happy", "Dance2"];

    private string m_emote = "";

    public override string taskName => "Emote";

    protected override void OnRun()
    {
        m_emote = Draw(EMOTES);
        avatar?.Emote(m_emote);
    }

    protected override void OnUpdate()
    {
        if (m_timer >= DURATION)
            Done();
    }

    public override string ToString() => $"timer={m_timer:0.0}, emote={m_emote}";
}

public class EmoticonTask : BotTask
{
    private const float DURATION = 1;

    private static readonly string[] EMOTICONS =
    [
        .. Enumerable.Range(1, 13).Concat(Enumerable.Range(28, 6)).Concat(Enumerable.Range(67, 6)).Select(static number => $"emoticon_{number:000}"),
        "emoticon_pagaz", "emoticon_shalom",
    ];

    public override string taskName => "Emoticon";

    protected override void OnRun() => avatar?.PlayEmoticon(Draw(EMOTICONS));

    protected override void OnUpdate()
    {
        if (m_timer >= DURATION)
            Done();
    }

    public override string ToString() => $"timer={m_timer:0.0}";
}

/// <summary>Puts some of its clothes on or off, and is photographed in what comes of it.</summary>
public class EquipTask : BotTask
{
    private const int MOST_ACTIONS = 5;
    private const float INTERVAL = 1;

    private int m_phase;
    private int m_actions;

    public override string taskName => "Equip";

    private static InventoryWearableItemModel[] wearables => avatar?.data?.inventory.wearable ?? [];

    protected override void OnRun()
    {
        m_phase = 0;
        m_actions = App.stage.Random.Range(0, MOST_ACTIONS) + 1;
        if (wearables.Length == 0)
            Done();
    }

    protected override void OnUpdate()
    {
        if (m_timer < INTERVAL)
            return;
        m_timer = 0;
        if (++m_phase <= m_actions)
        {
            // Nobody is there any more while a session ends.
            if (wearables is { Length: > 0 } owned)
                Change(Draw(owned));
            return;
        }
        Player.instance?.GenerateProfilePicture();
        Player.instance?.Save();
        Done();
    }

    private static void Change(InventoryWearableItemModel item)
    {
        if (item.equipped)
            avatar!.UnequipItem(item.guid!);
        else
            avatar!.EquipItem(item.guid!, null);
    }

    public override string ToString() => $"timer={m_timer:0.0}, phase={m_phase}, actions={m_actions}";
}
