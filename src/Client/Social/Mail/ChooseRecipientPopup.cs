namespace Nuvra.Client.Social;

/// <summary>Shows the player's friends, the newest first, to choose one for a letter.</summary>
public class ChooseRecipientPopup : MailChooser
{
    public delegate void OnRecipientChosen(string guid, string name, Photo? photo);

    [Field] private Template m_friendItemPrefab = null!;
    [Bind] private Label m_friendCountLabel = null!;

    /// <summary>Says how one gets friends, to those who have none.</summary>
    [Bind] private SceneObject m_noFriends = null!;
    [Bind] private Label m_noFriendsLabel = null!;

    private string[] m_friendsList = [];

    public event OnRecipientChosen? OnRecipientChosenEvent;

    public override void OnInit() => HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_MAIL_NO_FRIENDS"), ref m_noFriendsLabel);

    public override void OnShow()
    {
        if (Player.instance?.avatar?.data is { } record)
            m_friendsList = [.. record.GetFriends().Reverse()];
        m_noFriends.Active = m_friendsList.Length == 0;
        HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_LUGGAGE__FRIENDS_LABEL", m_friendsList.Length), ref m_friendCountLabel);
        if (m_friendsList.Length > 0)
            AvatarAPI.GetAvatarNames(m_friendsList, OnAvatarNamesReceived);
    }

    private void OnAvatarNamesReceived(bool success, AvatarPartialName[]? avatars)
    {
        if (!success || Destroyed || !Object.Active)
            return;
        m_pages.Clear();
        for (var i = 0; i < m_friendsList.Length; i++)
            if (Array.Find(avatars!, avatar => avatar.guid == m_friendsList[i]) is { } friend)
                CreateItem(friend, i);
        m_pages.Show(0, atOnce: true);
    }

    private void CreateItem(AvatarPartialName friend, int number)
    {
        var item = m_friendItemPrefab.Make(Stage, Object).Require<UIFriendItem>();
        item.Init(friend);
        m_pages.Add(item.Object, number);
        item.Object.Require<Button>().Clicked.Add(() => OnFriendClicked(item));
    }

    private void OnFriendClicked(UIFriendItem friend)
    {
        SoundEffectManager.Instance?.Play("mail-buttons");
        OnRecipientChosenEvent?.Invoke(friend.guid, friend.name, friend.ProfilePicturePhoto);
    }
}
