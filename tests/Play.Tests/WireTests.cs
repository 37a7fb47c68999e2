using System.Numerics;
using Nuvra.Client.API;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Startup;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

/// <summary>Client and server mean the same by each request: what goes in on one side comes out on the other.</summary>
[Collection("One game at a time")]
public sealed class WireTests : IDisposable
{
    private static readonly byte[] s_picture = [0xFF, 0xD8, 1, 2, 3];

    private readonly TestGame m_game = new();
    private readonly string m_me;

    public WireTests()
    {
        m_game.EnterWorld();
        m_me = Player.instance!.avatar!.data!.guid!;
    }

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Avatars_and_the_world()
    {
        var me = Ask<AvatarModel>(done => AvatarAPI.GetAvatar(m_me, done));
        Assert.Equal(me.name, Ask<AvatarPartialPassport>(done => AvatarAPI.GetAvatarPassport(m_me, done)).name);
        Assert.Equal((m_me, me.name), Ask<AvatarPartialName[]>(done => AvatarAPI.GetAvatarNames([m_me, "nobody"], done)).Select(static part => (part.guid, part.name)).Single());
        Assert.NotEmpty(Assert.Single(Ask<AvatarPartialVisual[]>(done => AvatarAPI.GetAvatarVisuals([m_me], done))).wearable!);
        Do(done => AvatarAPI.UpdateAvatarDelta(new Dictionary<string, string> { ["friends"] = """[{"guid":"somebody"}]""", ["inventory.emoticons"] = """["wave"]""" }, done));
        var changed = Ask<AvatarModel>(done => AvatarAPI.GetAvatar(m_me, done));
        Assert.Equal(["somebody"], changed.GetFriends());
        Assert.Equal(["wave"], changed.inventory.emoticons);
        Do(done => AvatarAPI.UpdateAvatar(me, done));

        var zone = Ask<ZoneHeaderModel[]>(ZoneAPI.GetZoneHeaders)[0].name!;
        Assert.Equal(zone, Ask<ZoneModel>(done => ZoneAPI.GetZone(zone, done)).name);
        Ask<EventModel[]>(EventAPI.GetEvents);
        Ask<MissionModel[]>(static done => MissionAPI.GetMissionData((success, missions, stories) => done(success && stories != null, missions)));
        Assert.True(Ask<object>(static done => BlogAPI.GetPost((success, post) => done(success, post))) is > 0);
    }

    [Fact]
    public void Items_and_designs()
    {
        var shorts = Assert.IsType<WearableItemModel>(Ask<ItemModel>(static done => ItemAPI.GetItem("shorts", done)));
        var picture = PackageManager.instance!.GetAsset(shorts.icon);
        m_game.RunUntil(() => picture.isComplete, 5);
        Assert.Equal("avatar-icons:Icon_shorts", Assert.IsType<Texture>(picture.result).Name);
        Assert.Equal("shorts", Assert.Single(Ask<ItemModel[]>(static done => ItemAPI.GetItemBatch(["shorts", "nothing"], done))).name);
        var layer = new CustomWearableItemModel.CustomItemLayer { texName = "dots", texOffset = new Vector2(0.25f, 0), texScale = new Vector2(2, 3) };
        var id = Ask<ItemAPI.NewCustomItemId>(done => ItemAPI.CreateCustomItem("tee-heart", [layer], s_picture, done)).itemId!;
        var design = Ask<CustomWearableItemModel>(done => ItemAPI.GetCustomItem(id, m_me, done));
        Assert.Equal((id, m_me, "dots", layer.texScale), (design.guid, design.ownerId, design.layers[0].texName, design.layers[0].texScale));
        var icon = ItemAPI.GetCustomItemIcon(design.customIcon!);
        m_game.RunUntil(() => icon.Done, 1);
        Assert.Equal(s_picture, icon.Bytes);

        var look = Player.instance!.avatar!.visual;
        look.AttachCustomItem(id, m_me);
        m_game.RunUntil(() => look.allAttachedItems[WearableTypeDataModel.Slot.TopBody].obj[0].Get<MeshRenderer>()!.Materials is [{ Texture.Name: "custom-items:dots" }], 2);
        Do(done => ItemAPI.DeleteCustomItem(id, done));
        Ask<EmoticonModel[]>(EmoticonAPI.GetEmoticons);
    }

    [Fact]
    public void Photos()
    {
        var place = new PhotoModel { location = "חוף ויז", zoneGroup = "viz" }.WriteScriptData();
        Do(done => PhotoAPI.UploadPhotoBinary(s_picture, s_picture, PhotoModel.PictureType.Photo, place, done));
        var photo = Assert.Single(Ask<PhotoModel[]>(done => PhotoAPI.GetPhotosForUser(m_me, done)));
        Assert.Equal((m_me, "חוף ויז", "viz", PhotoModel.PictureType.Photo), (photo.owner, photo.location, photo.zoneGroup, photo.pictureType));
        Do(done => PhotoAPI.Delete(photo.guid!, done));

        Do(done => PhotoAPI.UploadPhotoBinary(s_picture, null, PhotoModel.PictureType.Profile, null, done));
        var profile = Ask<PhotoModel>(done => PhotoAPI.GetProfilePicture(m_me, done));
        Do(done => PhotoAPI.UpdateProfilePhotoBinary(profile.guid, s_picture, done));
        Assert.Equal(profile.guid, Assert.Single(Ask<PhotoModel[]>(done => PhotoAPI.GetProfilePictures([m_me], done))).guid);
        Assert.Equal(PhotoModel.PictureType.Profile, Ask<PhotoModel>(done => PhotoAPI.GetPhoto(profile.guid!, done)).pictureType);
    }

    [Fact]
    public void Mail_likes_and_manners()
    {
        var sent = new MailMessageModel();
        Do(done => sent = MailAPI.SendMessage(m_me, "D:hello:", done));
        var mail = Assert.Single(Ask<MailMessageModel[]>(static done => MailAPI.GetMessages(0, done)), mail => mail.body == "D:hello:");
        Assert.Equal((m_me, m_me, "D:hello:"), (mail.from, sent.to, sent.body));
        Do(done => MailAPI.MarkRead(mail.guid!, done));
        Do(done => MailAPI.Delete(mail.guid!, done));

        // Only a room that is there can be liked.
        Do(static done => AvatarAPI.UpdateAvatarDelta(new Dictionary<string, string> { ["rooms"] = """[{"zoneId":"viz-landing"}]""" }, done));
        Do(done => LikeAPI.LikeRoom(m_me, "viz", done));
        var status = Ask<LikeStatusModel>(done => LikeAPI.StatusRoom(m_me, "viz", done));
        Assert.Equal((1, true), (status.likes, status.liked));
        Do(done => LikeAPI.UnlikeRoom(m_me, "viz", done));

        Assert.True(Ask<UserReportingAPI.CanReport>(UserReportingAPI.GetStatus).canReport);
        var other = m_game.Network.Server.Avatars.Create("other", "Female", 0, isRegistered: false);
        Do(done => UserReportingAPI.Report(other, UserReportingAPI.Reason.Other, done));
        Ask<ModerationModel>(static done => ModerationAPI.ReportViolation(ModerationAPI.ViolationType.Forbidden, "a b", "b", "chat", done));
        Ask<ModerationModel>(ModerationAPI.GetModerationStatus);
    }

    [Fact]
    public void Scores_and_the_bonus_of_the_day()
    {
        Do(done => LeaderboardAPI.SubmitScore(m_me, "kruger-runner", 70, done));
        foreach (var timespan in Enum.GetValues<LeaderboardAPI.Timespan>())
        {
            var board = LeaderboardAPI.MakeQualifiedLeaderboardName("kruger-runner", timespan);
            var status = Assert.Single(Ask<LeaderboardStatus[]>(done => LeaderboardAPI.GetMyStatus(m_me, [board], done)));
            Assert.Equal((board, 1, 70), (status.leaderboard, status.rank, status.score));
            Assert.Equal(m_me, Assert.Single(Ask<GameScore[]>(done => LeaderboardAPI.GetLeaderboard("kruger-runner", timespan, 10, done))).owner);
            Assert.Equal(70, Assert.Single(Ask<GameScore[]>(done => LeaderboardAPI.GetAroundMe("kruger-runner", timespan, 10, done))).score);
        }
        Do(DailyBonusAPI.SetClaimed);
        Assert.True(Ask<Client.Economy.DailyBonusModel>(DailyBonusAPI.GetStatus).claimed);
    }

    /// <summary>Plays until the answer is there, which must be a good one.</summary>
    private T Ask<T>(Action<Action<bool, T?>> request)
    {
        (bool Success, T? Record)? answer = null;
        request((success, record) => answer = (success, record));
        m_game.RunUntil(() => answer != null, 5);
        Assert.True(answer!.Value.Success, string.Join('\n', m_game.Log.TakeLast(3)));
        return answer.Value.Record ?? throw new InvalidOperationException("The answer is empty");
    }

    private void Do(Action<Action<bool>> request) => Ask<object>(done => request(success => done(success, success)));
}
