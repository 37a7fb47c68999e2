using System.Numerics;

namespace Nuvra.Client.Goals;

/// <summary>Tells of the mission whose name it is shown with.</summary>
public abstract class MissionPopup : PopupBase
{
    [Bind] protected Label m_okLabel = null!;

    protected abstract void Tell(MissionModel mission);

    protected override void OnInit() { }

    protected override void OnShow(string? param)
    {
        if (string.IsNullOrEmpty(param))
            Refuse("param is empty");
        else if (MissionManager.instance?.FindMissionData(param) is { } mission)
            Tell(mission);
        else
            Refuse("mission not found");
    }

    protected override void OnHide() { }

    protected override void OnUpdate()
    {
        if (Stage.Input.WentDown(Key.Escape))
            Close(canceled: true);
    }

    protected override void OnButtonClicked(string name) => Close(canceled: name == "CloseButton");

    private void Refuse(string reason)
    {
        App.Log.Warning($"[{GetType().Name}] Cannot display popup, {reason}");
        m_popupManager?.Back();
    }

    private void Close(bool canceled)
    {
        var callback = m_callback;
        m_popupManager?.Back();
        callback?.Invoke(canceled, null);
        ShowRewards();
    }

    /// <summary>Lets the heads-up display count what was given; from other screens one comes back to it, and it does so then.</summary>
    internal static void ShowRewards() => (MenuManager.Instance?.GetCurrentScreen() as HUD)?.TriggerRewards();
}

/// <summary>Says what a new mission asks for, and may show a thing beside it.</summary>
public class MissionStartedPopup : MissionPopup
{
    /// <summary>Between the text and the thing's template.</summary>
    private const char SEPARATOR = '|';

    /// <summary>How wide and high a thing may be before it would leave its picture; it stands in the middle of the lower edge.</summary>
    private static readonly Vector2 ROOM = new(1.2f, 1.12f);

    [Bind] private SceneObject m_itemContainer = null!;
    [Bind] private SceneObject m_loader = null!;
    [Bind] private SceneObject m_itemPanel = null!;
    [Bind] private Label m_messageLabelWithItem = null!;
    [Bind] private Label m_messageLabelWithoutItem = null!;
    private AssetRequest? m_itemRequest;

    /// <summary>Others dance along: it may be done before one has read what to do. After the thanks, nobody is asked for it again.</summary>
    protected override void OnShow(string? param)
    {
        if (MissionManager.instance?.FindActiveMission(param ?? "") is { active: false })
            m_popupManager?.Back();
        else
            base.OnShow(param);
    }

    protected override void Tell(MissionModel mission)
    {
        var parts = mission.startMessageText.Split(SEPARATOR);
        var hasItem = parts.Length > 1;
        m_loader.Active = true;
        m_itemPanel.Active = m_messageLabelWithItem.Object.Active = hasItem;
        m_messageLabelWithoutItem.Object.Active = !hasItem;
        m_itemContainer.DestroyChildren();
        m_itemRequest = hasItem ? PackageManager.instance!.GetAsset(parts[1]) : null;
        HebrewInput.SetLabel(hasItem ? m_messageLabelWithItem : m_messageLabelWithoutItem, parts[0]);
        StringManager.SetText(m_okLabel, "OK_NOTIFICATION_POPUP__MESSAGE_BEGIN_LABEL");
    }

    protected override void OnHide() => m_loader.Active = true;

    protected override void OnUpdate()
    {
        if (m_itemRequest is { isComplete: true })
        {
            if (m_itemRequest.result is Template template)
                ShowItem(template.Make(Stage, m_itemContainer));
            m_itemRequest = null;
        }
        base.OnUpdate();
    }

    private void ShowItem(SceneObject item)
    {
        item.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
        item.SetLayer(m_itemContainer.Layer);
        m_loader.Active = false;
        if (MeshRenderer.BoundsOf(item) is { } around && Matrix4x4.Invert(m_itemContainer.World, out var inside))
        {
            around = around.Transform(inside);
            var width = 2 * Math.Max(around.Max.X, -around.Min.X);
            item.LocalScale = new Vector3(Math.Min(1, Math.Min(ROOM.X / width, ROOM.Y / around.Max.Y)));
        }
    }
}

/// <summary>Thanks for a mission.</summary>
public class MissionEndedPopup : MissionPopup
{
    [Bind] private Label m_messageLabel = null!;
    [Bind] private Label m_wellDoneLabel = null!;

    /// <summary>Shows the button behind which the reward can be claimed.</summary>
    [Bind] private SceneObject m_prizeWaits = null!;

    protected override void Tell(MissionModel mission)
    {
        // An event's mission, which belongs to no story, has paid already.
        m_prizeWaits.Active = mission is { rewards.Length: > 0, autoClaimMission: false, storyLine.Length: > 0 };
        HebrewInput.SetLabel(m_messageLabel, mission.endMessageText);
        StringManager.SetText(m_wellDoneLabel, "LEVEL_UP_POPUP_WELLDONE");
        StringManager.SetText(m_okLabel, "OK_NOTIFICATION_POPUP__MESSAGE_OK_LABEL");
    }
}

/// <summary>Shows what a day with all daily missions done has brought.</summary>
public class DailyMissionsRewardPopup : RewardPopup
{
    protected override void OnShow(string? param)
    {
        StringManager.SetText(m_messageLabel, "DAILY_COMPLETION_TITLE");
        StringManager.SetText(m_messageLabel2, "DAILY_COMPLETION_TITLE2");
        StringManager.SetText(m_okLabel, "DAILY_COMPLETION_BUTTON");
        ShowReward(MissionManager.instance?.GetLastCollectedRewardData()?.reward);
    }

    protected override void OnButtonClicked(string name)
    {
        base.OnButtonClicked(name);
        if (name == "OkButton")
            MissionPopup.ShowRewards();
    }
}
