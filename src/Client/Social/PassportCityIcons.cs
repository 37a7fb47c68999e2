using System.Globalization;

namespace Nuvra.Client.Social;

/// <summary>The six cities, with what the avatar of the passport has reached there.</summary>
public class PassportCityIcons : Component
{
    [Bind("CityObjectLondon")] private PassportCityIcon m_london = null!;
    [Bind("CityObjectViz")] private PassportCityIcon m_viz = null!;
    [Bind("CityObjectKruger")] private PassportCityIcon m_krueger = null!;
    [Bind("CityObjectDevad")] private PassportCityIcon m_devad = null!;
    [Bind("CityObjectRuvuzizur")] private PassportCityIcon m_ruvuzizur = null!;
    [Bind("CityObjectHollywood")] private PassportCityIcon m_hollywood = null!;

    public void Init(CurrentAvatar avatar)
    {
        if (avatar.data is not { } record)
            return;
        foreach (var (city, zoneGroup) in new[]
        {
            (m_london, "london"), (m_viz, "viz"), (m_krueger, "kruger"), (m_devad, "devad"), (m_ruvuzizur, "ruvuzizur"), (m_hollywood, "hollywood"),
        })
            city.Init(record, zoneGroup, StringManager.Format($"ZONE_GROUP_{zoneGroup.ToUpperInvariant()}"));
    }
}

/// <summary>A city: its stars, and the way into the avatar's room there.</summary>
public class PassportCityIcon : Component
{
    [Bind("Star1")] private SceneObject m_star1 = null!;
    [Bind("Star2")] private SceneObject m_star2 = null!;
    [Bind("Star3")] private SceneObject m_star3 = null!;
    [Bind] private Button m_homeButton = null!;
    [Bind("NameLabel")] private Label m_cityName = null!;
    [Bind("Likes")] private PassportCityIconLikes m_likes = null!;
    private AvatarModel? m_avatar;
    private string m_zoneGroup = "";

    protected override void OnCreated() => m_homeButton.Clicked.Add(OnEnterRoomClicked);

    public void Init(AvatarModel avatar, string zoneGroup, string displayName)
    {
        (m_avatar, m_zoneGroup) = (avatar, zoneGroup);
        m_cityName.Text = displayName;
        var hasRoom = avatar.HasRoomInZoneGroup(zoneGroup);
        m_homeButton.Enabled = hasRoom;
        SetStars(avatar.GetLevelAtZone(zoneGroup));
        m_likes.Object.Active = hasRoom;
        if (hasRoom)
            m_likes.Init(avatar.guid!, zoneGroup);
    }

    public void SetStars(int count) => (m_star1.Active, m_star2.Active, m_star3.Active) = (count >= 1, count >= 2, count >= 3);

    public void OnEnterRoomClicked()
    {
        // Rooms of one size share a name, whoever they belong to.
        var isThere = PlayerRoomManager.instance?.owner == m_avatar?.guid && Player.instance?.avatar?.data?.zone == m_avatar?.GetRoom(m_zoneGroup)?.name;
        if (!isThere)
            ChatManager.instance?.EnterPlayerRoom(m_avatar, m_zoneGroup, null);
    }
}

/// <summary>How many like the room.</summary>
public class PassportCityIconLikes : Component
{
    [Bind("LikesLabel")] private Label m_counter = null!;
    [Bind] private SpriteWidget m_heart = null!;

    /// <summary>Answers for a passport that was closed since are dropped.</summary>
    private string m_roomOwner = "";

    public void Init(string roomOwner, string zoneGroup)
    {
        m_roomOwner = roomOwner;
        Show(0);
        LikeAPI.StatusRoom(roomOwner, zoneGroup, (success, status) =>
        {
            if (m_roomOwner == roomOwner)
                OnStatusReceived(success, status);
        });
    }

    public void OnStatusReceived(bool success, LikeStatusModel? status)
    {
        if (success)
            Show(status!.likes);
    }

    private void Show(int likes)
    {
        m_counter.Text = likes.ToString(CultureInfo.InvariantCulture);
        (m_heart.Name, m_counter.Color) = RoomLikeWidget.LookOf(likes);
    }
}
