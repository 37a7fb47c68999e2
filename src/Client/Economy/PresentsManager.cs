namespace Nuvra.Client.Economy;

/// <summary>Hands out presents: of up to three things the player keeps one, once for each present.</summary>
public class PresentsManager : ManagerBase<PresentsManager>
{
    /// <summary>With the present's id behind it, the record's tracked event for one that was taken.</summary>
    private const string PRESENT_CLAIM_ID_PREFIX = "present::";

    private string m_claimId = "";

    /// <summary>What the last present offers.</summary>
    public IReadOnlyList<RewardModel> choices { get; private set; } = [];

    protected override void OnInit() => SetReady();

    public void GivePresent(string presentClaimId, IReadOnlyList<RewardModel> presentChoice)
    {
        if (presentClaimId.Length == 0)
            return;
        m_claimId = PRESENT_CLAIM_ID_PREFIX + presentClaimId;
        if (Player.instance?.avatar?.data?.GetTrackedEvent(m_claimId) != 0)
            PopupManager.Instance?.Show("OkNotificationPopup", null, "PRESENT_ALREADY_CLAIMED", false);
        else if (presentChoice.Count > 0)
        {
            choices = presentChoice;
            MenuManager.Instance?.SetScreen("PresentScreen", true);
        }
    }

    /// <summary>Notes that the last present is taken; whoever gives the reward saves it.</summary>
    public void SetPresentClaimed() => Player.instance?.avatar?.data?.SetTrackedEvent(m_claimId, 1);
}
