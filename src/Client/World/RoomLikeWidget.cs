using System.Globalization;

namespace Nuvra.Client.World;

/// <summary>A heart that tells how many like the room in which one stands, and likes it when pressed.</summary>
public class RoomLikeWidget : Component
{
    private const int LEVEL_TWO_LIKE_THRESHOLD = 200;
    private const int LEVEL_THREE_LIKE_THRESHOLD = 400;

    private static readonly Color RED_COLOR = new(0.9882f, 0.2708f, 0);
    private static readonly Color BLUE_COLOR = new(0, 0.525f, 0.98f);
    private static readonly Color YELLOW_COLOR = new(0.9882f, 0.6784f, 0);
    private static readonly Color LIKED_COLOR = new(0, 0, 0, 0.35f);

    private Label? m_counter;
    private SpriteWidget? m_heart;

    /// <summary>The player likes the room, or it is not known yet, or is being told to the server.</summary>
    private bool m_isLiked;

    /// <summary>Answers for a room that was left since are dropped.</summary>
    private int m_visit;

    public void Init(string roomOwner, string zoneGuid)
    {
        Binding.BindComponent(this, ref m_counter, "LikesCounter");
        Binding.BindComponent(this, ref m_heart, "Heart");
        Show(0);
        m_heart!.Object.DestroyChildren();
        Object.Require<Button>().Clicked.Replace(OnLikeButtonClicked);
        m_isLiked = true;
        var visit = ++m_visit;
        LikeAPI.StatusRoom(roomOwner, zoneGuid, (success, status) =>
        {
            if (success && visit == m_visit)
                OnStatusReceived(status!);
        });
    }

    private void OnStatusReceived(LikeStatusModel status)
    {
        Show(status.likes);
        m_isLiked = status.liked;
        if (status.liked)
            SetButtonLiked();
    }

    private void Show(int likes)
    {
        m_counter!.Text = likes.ToString(CultureInfo.InvariantCulture);
        (m_heart!.Name, m_counter.Color) = LookOf(likes);
    }

    /// <summary>The heart's picture and the colour of the number, which tell from afar how much a room is liked.</summary>
    internal static (string Heart, Color Number) LookOf(int likes) => likes switch
    {
        > LEVEL_THREE_LIKE_THRESHOLD => ("heart_003", YELLOW_COLOR),
        > LEVEL_TWO_LIKE_THRESHOLD => ("heart_002", BLUE_COLOR),
        _ => ("heart_001", RED_COLOR),
    };

    private void OnLikeButtonClicked()
    {
        if (m_isLiked)
            return;
        MenuManager.Instance?.GetCurrentScreen()?.OnClick();
        m_isLiked = true;
        var visit = m_visit;
        LikeAPI.LikeRoom(PlayerRoomManager.instance?.owner ?? "", ZoneManager.instance?.data?.zoneGroup ?? "", success =>
        {
            if (visit == m_visit)
                OnLikeResponse(success);
        });
    }

    private void OnLikeResponse(bool success)
    {
        m_isLiked = success;
        if (!success)
            return;
        IncrementLikeCounter();
        SetButtonLiked();
        ChatClient.instance?.SendMessage(new MessageRoomLiked());
    }

    /// <summary>The heart keeps its level until the next visit.</summary>
    public void IncrementLikeCounter()
    {
        if (m_counter != null)
            m_counter.Text = (int.Parse(m_counter.Text, CultureInfo.InvariantCulture) + 1).ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>Darkens the heart.</summary>
    private void SetButtonLiked()
    {
        m_isLiked = true;
        var shade = m_heart!.Object.Copy(m_heart.Object, m_heart.Object.Position);
        shade.LocalScale = System.Numerics.Vector3.One;
        shade.Require<SpriteWidget>().Color = LIKED_COLOR;
    }
}
