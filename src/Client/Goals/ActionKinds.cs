using System.Globalization;
using System.Numerics;

namespace Nuvra.Client.Goals;

/// <summary>Takes the player to another zone.</summary>
public class ActionEnterRoom : ActionBase
{
    private string m_roomId = "";
    private string m_spawnPoint = "";

    public override string nodeName => "EnterRoom";

    protected override void InvokeAction() => ChatManager.instance?.EnterRoom(m_roomId, m_spawnPoint);

    protected override List<string> PackData() => [m_roomId, m_spawnPoint];

    protected override void UnpackData(string[] fields) => (m_roomId, m_spawnPoint) = (Field(fields, 0), Field(fields, 1));
}

/// <summary>Takes the player to where new players begin.</summary>
public class ActionEnterDefaultLanding : ActionBase
{
    public override string nodeName => "EnterDefaultLanding";

    protected override void InvokeAction() => ChatManager.instance?.EnterRoom(Config.Instance?.GetValue<string>("landing-zone", null), null);
}

/// <summary>Takes the player to the own room in a city.</summary>
public class ActionEnterPlayerRoom : ActionBase
{
    private string m_zoneGroup = "";
    private string m_spawnPoint = "";

    public override string nodeName => "EnterPlayerRoom";

    protected override void InvokeAction() => PlayerRoomStore.instance?.EnterRoomOrUnlockFirst(m_zoneGroup, m_spawnPoint);

    protected override List<string> PackData() => [m_zoneGroup, m_spawnPoint];

    protected override void UnpackData(string[] fields) => (m_zoneGroup, m_spawnPoint) = (Field(fields, 0), Field(fields, 1));
}

/// <summary>Offers a larger room.</summary>
public class ActionUpgradePlayerRoom : ActionBase
{
    private string m_newRoomName = "";
    private string m_spawnPoint = "";

    public override string nodeName => "UpgradePlayerRoom";

    protected override void InvokeAction() => PlayerRoomStore.instance?.UpgradePlayerRoom(m_newRoomName, m_spawnPoint);

    protected override List<string> PackData() => [m_newRoomName, m_spawnPoint];

    protected override void UnpackData(string[] fields) => (m_newRoomName, m_spawnPoint) = (Field(fields, 0), Field(fields, 1));
}

/// <summary>Begins a story of missions.</summary>
public class ActionStartStoryline : ActionBase
{
    private string m_storyline = "";

    public override string nodeName => "StartStoryline";

    protected override void InvokeAction()
    {
        if (m_storyline.Length > 0)
            MissionManager.instance?.StartStoryline(m_storyline);
    }

    protected override List<string> PackData() => [m_storyline];

    protected override void UnpackData(string[] fields) => m_storyline = Field(fields, 0);
}

/// <summary>Offers a mini-game.</summary>
public class ActionStartActivity : ActionBase
{
    private string m_activity = "";

    public override string nodeName => "StartActivity";

    protected override void InvokeAction()
    {
        if (m_activity.Length > 0)
            ActivityManager.instance?.ShowStartActivityDialog(m_activity);
    }

    protected override List<string> PackData() => [m_activity];

    protected override void UnpackData(string[] fields) => m_activity = Field(fields, 0);
}

/// <summary>Lets something be heard.</summary>
public class ActionPlaySound : ActionBase
{
    private string m_soundName = "";

    public override string nodeName => "PlaySound";

    protected override void InvokeAction() => SoundEffectManager.Instance?.Play(m_soundName);

    protected override List<string> PackData() => [m_soundName];

    protected override void UnpackData(string[] fields) => m_soundName = Field(fields, 0);
}

/// <summary>Lets something be heard, seen, or both.</summary>
public class ActionPlayEffect : ActionBase
{
    private string m_sfx = "";
    private string m_vfx = "";
    private Vector3 m_effectPosition;

    public override string nodeName => "PlayEffect";

    protected override void InvokeAction()
    {
        if (m_sfx.Length > 0)
            SoundEffectManager.Instance?.Play(m_sfx);
        if (m_vfx.Length > 0)
            VisualEffectManager.Instance?.Play(m_vfx, m_effectPosition, Quaternion.Identity, null, true);
    }

    protected override List<string> PackData() => [m_sfx, m_vfx, StringSerializer.PackVector3(m_effectPosition)];

    protected override void UnpackData(string[] fields)
    {
        (m_sfx, m_vfx) = (Field(fields, 0), Field(fields, 1));
        m_effectPosition = StringSerializer.UnpackVector3(Field(fields, 2), Vector3.Zero);
    }
}

/// <summary>Notes something in the avatar's record.</summary>
public class ActionSetTrackedEvent : ActionBase
{
    private string m_eventId = "";
    private int m_eventValue;

    public override string nodeName => "SetTrackedEvent";

    protected override void InvokeAction() => Player.instance?.avatar?.data?.SetTrackedEvent(m_eventId, m_eventValue);

    protected override List<string> PackData() => [m_eventId, StringSerializer.PackValue(m_eventValue)];

    protected override void UnpackData(string[] fields)
    {
        m_eventId = Field(fields, 0);
        if (!int.TryParse(Field(fields, 1), NumberStyles.Integer, CultureInfo.InvariantCulture, out m_eventValue))
            App.Log.Error($"[ActionSetTrackedEvent] Could not unpack data: {Field(fields, 1)} error: it is not a number");
    }
}

/// <summary>Opens a screen.</summary>
public class ActionSetScreen : ActionBase
{
    private string m_screenName = "";
    private string m_param = "";
    private string m_guid = "";

    public override string nodeName => "ActionSetScreen";

    protected override void InvokeAction() => MenuManager.Instance?.SetScreen(m_screenName, m_param, false, m_guid);

    protected override List<string> PackData() => [m_screenName, m_param, m_guid];

    protected override void UnpackData(string[] fields) => (m_screenName, m_param, m_guid) = (Field(fields, 0), Field(fields, 1), Field(fields, 2));
}

/// <summary>Opens a popup.</summary>
public class ActionShowPopup : ActionBase
{
    private string m_popup = "";
    private string m_param = "";
    private string m_guid = "";
    private bool m_isResetNavigation;

    public override string nodeName => "ActionShowPopup";

    protected override void InvokeAction() => PopupManager.Instance?.Show(m_popup, null, m_param, m_isResetNavigation);

    protected override List<string> PackData() => [m_popup, m_param, m_guid, StringSerializer.PackValue(m_isResetNavigation)];

    protected override void UnpackData(string[] fields)
    {
        (m_popup, m_param, m_guid) = (Field(fields, 0), Field(fields, 1), Field(fields, 2));
        m_isResetNavigation = StringSerializer.UnpackBool(Field(fields, 3), false);
    }
}

/// <summary>Opens a page.</summary>
public class ActionShowWebPage : ActionBase
{
    private string m_url = "";

    public override string nodeName => "ActionShowWebPage";

    protected override void InvokeAction() => WebViewManager.instance?.Show(m_url);

    protected override List<string> PackData() => [m_url];

    protected override void UnpackData(string[] fields) => m_url = Field(fields, 0);
}

/// <summary>Lets the player choose one of up to three presents, once.</summary>
public class ActionGivePresent : ActionBase
{
    private string m_claimId = "";
    private readonly RewardModel[] m_rewards = [new(), new(), new()];

    public override string nodeName => "GivePresent";

    protected override void InvokeAction() => PresentsManager.instance?.GivePresent(m_claimId, [.. m_rewards.Where(static reward => !string.IsNullOrEmpty(reward.guid) && reward.count > 0)]);

    protected override List<string> PackData() => [m_claimId, .. m_rewards.SelectMany(static reward => new[] { StringSerializer.PackEnum(reward.rewardType), reward.guid ?? "", StringSerializer.PackValue(reward.count) })];

    protected override void UnpackData(string[] fields)
    {
        m_claimId = Field(fields, 0);
        for (var i = 0; i < m_rewards.Length; i++)
        {
            var reward = m_rewards[i];
            reward.rewardType = StringSerializer.UnpackEnum(Field(fields, 1 + i * 3), RewardModel.RewardType.Item);
            reward.guid = Field(fields, 2 + i * 3);
            reward.count = StringSerializer.UnpackInt(Field(fields, 3 + i * 3), 0);
        }
    }
}

/// <summary>Joins another player who waits for a partner.</summary>
public class ActionJoinMultiplayer : ActionBase
{
    public int session { get; set; }

    public override string nodeName => "JoinMultiplayer";

    protected override void InvokeAction() => MultiplayerActivityManager.instance?.JoinActivity(session);

    protected override List<string> PackData() => [StringSerializer.PackValue(session)];

    protected override void UnpackData(string[] fields) => session = StringSerializer.UnpackInt(Field(fields, 0), 0);
}
