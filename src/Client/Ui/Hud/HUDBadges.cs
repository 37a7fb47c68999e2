/*
 * Turns incoming events into the state of the HUD's badges. Missions and likes are passed on to
 * their own widgets, while mail is counted here. The blog works with two ids: the last post read,
 * kept in the avatar's tracked events, and the last one received. OnBlogPostReceived fills both,
 * and OpenBlog makes them equal again, which puts the badge out.
 */
using System.Globalization;

namespace Nuvra.Client.Ui;

// What it counts: letters, missions, hearts, and news of the blog.
public partial class HUD
{
    private const float BLOG_CHECK_INTERVAL_SECONDS = 600;

    private float m_blogCheckTimer;
    private int m_lastUserBlogPostRead;
    private int m_lastReceivedBlogPostId;

    public void UpdateMissionNotifications() => m_missionNotifications!.UpdateNotifications();

    /// <summary>New coins still fly to the others.</summary>
    public bool isPaying => m_currency!.isCelebrating;

    /// <summary>Hides the badge of the blog and asks anew.</summary>
    public void InitBlogCounter()
    {
        m_newPostNotification!.Active = false;
        m_blogCheckTimer = BLOG_CHECK_INTERVAL_SECONDS;
    }

    public void IncrementRoomLikeCounter() => m_likes?.IncrementLikeCounter();

    private void OnPlayerRoomLiked(MessageRoomLiked message) => IncrementRoomLikeCounter();

    private void OnMailMessageReceived(MailMessageModel message) => ShowUnreadMail();

    private void OnMissionChanged(Mission mission) => UpdateMissionNotifications();

    private void OnAchievementComplete(Achievement achievement) => UpdateMissionNotifications();

    private void ShowUnreadMail()
    {
        var count = MailMessageManager.instance?.UnreadMessageCount ?? 0;
        // Badge and number share one condition, so both go when there are no letters or no mail
        // manager.
        m_messagesNotification!.Enabled = m_messagesNumber!.Enabled = count > 0;
        if (count > 0)
            m_messagesNumber.Text = count.ToString(CultureInfo.InvariantCulture);
    }

    private void OnBlogPostReceived(bool success, int postId)
    {
        // The answer may come when this HUD is already gone, and then its widgets must not be
        // touched.
        if (!success || Destroyed)
            return;
        m_lastUserBlogPostRead = Avatar?.data?.GetTrackedEvent("blogPostId") ?? 0;
        m_lastReceivedBlogPostId = postId;
        m_newPostNotification!.Active = postId != m_lastUserBlogPostRead;
        // The distance between the ids, but at least 1: read 12 and received 15 shows 3, received
        // 10 shows 1.
        m_postNumber!.Text = Math.Max(postId - m_lastUserBlogPostRead, 1).ToString(CultureInfo.InvariantCulture);
    }

    private void OpenBlog()
    {
        // Both ids are 0 before the first answer, so an early click saves nothing and just opens
        // the page.
        if (m_lastReceivedBlogPostId != m_lastUserBlogPostRead)
        {
            Avatar?.data?.SetTrackedEvent("blogPostId", m_lastReceivedBlogPostId);
            Player.instance?.Save();
            m_lastUserBlogPostRead = m_lastReceivedBlogPostId;
            m_newPostNotification!.Active = false;
        }
        Avatar?.Stop();
        WebViewManager.instance?.Show(WebViewManager.Page.Blog);
    }
}
