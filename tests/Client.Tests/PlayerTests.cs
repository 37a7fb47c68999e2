/*
 * Tests a logged-in player against scripted answers: fetching a record, fetching the moderation
 * status, and receiving rewards. Both kinds of request are tried three times, but they end
 * differently: a missing record brings up a popup, while a missing status still lets the player
 * become ready. The constructor starts a popup manager with one registered popup, which notes its
 * parameter so that tests can read what the player was told.
 */
using Nuvra.Client.Data;
using Nuvra.Client.Ui;

namespace Nuvra.Client.Tests;

/// <summary>How the player gets ready, what the server may say against it, and what rewards leave.</summary>
public sealed class PlayerTests : IDisposable
{
    private const string Status = "moderation/status";

    /// <summary>
    /// The hat and the hug are owned from the start, so that the rewards test has something to
    /// refuse.
    /// </summary>
    private readonly LoggedInPlayer m_game = new("""{"inventory":{"wearable":[{"guid":"hat"}],"emoticons":["hug"]}}""");
    private readonly PopupManager m_popups;

    public PlayerTests()
    {
        m_popups = m_game.Start<Popups>();
        var popup = m_popups.Stage.Create("ErrorNotificationPopup").Add<PopupTests.NotedPopup>();
        // Initialised and hidden before it is registered, so that nothing shows until a test
        // causes it.
        popup.Init();
        popup.Hide(false);
        m_popups.Register("ErrorNotificationPopup", popup);
    }

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void A_record_that_cannot_be_had_ends_the_session()
    {
        m_game.Player.SetPlayerAvatar("other");
        for (var i = 0; i < 3; i++)
        {
            // Checked before each failure, so the first two must pass unnoticed and only the third
            // brings the popup.
            Assert.False(m_popups.showing);
            m_game.Answer("avatar/get", null);
        }
        Assert.Empty(m_game.Waiting("avatar/get"));
        Assert.True(m_popups.showing);
    }

    [Fact]
    public void A_status_that_cannot_be_had_keeps_nobody_waiting()
    {
        m_game.Player.RefreshModerationStatus();
        // A second call while the first is still unanswered joins it instead of sending another
        // request.
        m_game.Player.RefreshModerationStatus();
        Assert.Single(m_game.Waiting(Status));
        for (var i = 0; i < 3; i++)
        {
            Assert.False(m_game.Player.ready);
            m_game.Answer(Status, null);
        }
        Assert.True(m_game.Player.ready);
        Assert.Empty(m_game.Waiting(Status));
    }

    /// <summary>Without a server's clock it is 1970, so the end of the silence is what is left of it.</summary>
    [Theory]
    [InlineData(300, 6)]
    [InlineData(299, 5)]
    [InlineData(10, 1)]
    [InlineData(-100, 1)]
    [InlineData(7500, 126)]
    public void The_silenced_hear_how_many_minutes_are_left(int seconds, int minutes)
    {
        m_game.Player.RefreshModerationStatus();
        // The three zeros turn seconds into the milliseconds of expireTime.
        m_game.Answer(Status, $$"""{"type":"Silenced","expireTime":{{seconds}}000}""");
        Assert.True(m_game.Player is { ready: true, shouldShowSilencedPopup: true });
        m_game.Player.ShowSilencePopup();
        // Showing the popup uses up the request for it, so it is not shown again for the same
        // answer.
        Assert.False(m_game.Player.shouldShowSilencedPopup);
        Assert.Equal($"ERROR_NOTIFICATION_POPUP__USER_SILENCE|{minutes}", ((PopupTests.NotedPopup)m_popups.GetCurrentPopup()!).Param);
    }

    [Fact]
    public void Rewards_are_given_unless_one_has_them_already()
    {
        var wearable = new WearableItemModel();
        // Loaded item data outweighs the reward's type: the tie is called Furniture but is a
        // wearable. Without data the type decides. A null entry is passed over, and furniture may
        // be owned twice, unlike wearables and emoticons.
        RewardModel?[] rewards =
        [
            new() { rewardType = RewardModel.RewardType.Item, guid = "hat", itemData = wearable }, new() { rewardType = RewardModel.RewardType.Furniture, guid = "tie", itemData = wearable },
            new() { rewardType = RewardModel.RewardType.Item, guid = "never loaded" }, null,
            new() { rewardType = RewardModel.RewardType.Furniture, guid = "chair", itemData = new RoomItemModel() }, new() { rewardType = RewardModel.RewardType.Furniture, guid = "chair" },
            new() { rewardType = RewardModel.RewardType.Emoticon, guid = "hug" }, new() { rewardType = RewardModel.RewardType.Emoticon, guid = "star" },
            new() { rewardType = RewardModel.RewardType.Currency, guid = "coins", count = 7 },
        ];
        // The result holds only what was really given, in the order offered, so the hat and the
        // hug are missing.
        Assert.Equal(["tie", "never loaded", "chair", "chair", "star", "coins"], m_game.Player.GiveRewards(rewards)!.Select(static reward => reward.guid));
        var record = m_game.Player.avatar!.data!;
        Assert.Equal(["hat", "tie", "never loaded"], record.inventory.wearable.Select(static item => item.guid));
        Assert.Equal(["chair", "chair"], record.inventory.room.Select(static item => item.guid));
        Assert.True(record.HasEmoticon("star") && record.HasCurrency("coins", 7));
    }

    /// <summary>Without templates of their own.</summary>
    public class Popups : PopupManager
    {
        /// <summary>
        /// The base version is not called, so the manager is ready at once with nothing but the
        /// popup registered above.
        /// </summary>
        protected override void OnInit() => SetReady();
    }
}
