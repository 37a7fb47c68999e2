using Nuvra.Bot;
using Nuvra.Bot.Tasks;
using Nuvra.Client.Avatar;
using Nuvra.Client.Economy;
using Nuvra.Client.Foundation;
using Nuvra.Client.Social;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;
using Nuvra.Server.Tests;

namespace Nuvra.Play.Tests;

/// <summary>The game plays by itself.</summary>
[Collection("One game at a time")]
public sealed class BotTests
{
    [Fact]
    public void It_logs_in_takes_its_gift_and_does_all_that_it_can()
    {
        using var game = new TestGame(arguments: ["-username", "Nora", "-password", "sand castle", "-nosound"]) { IsGiftNew = true };
        game.Expect("NuvratPlayer: ");
        Register(game, "nora", "sand castle");
        game.RunUntil(static () => NuvratPlayer.instance is { state: NuvratPlayer.State.Playing }, 40);
        Assert.Equal((0, "nora", false), (game.Stage.Audio.Volume, Player.instance!.avatar!.avatarName, DailyBonusManager.instance!.shouldDisplay));
        game.RunUntil(() => game.Output.Count(static line => line.Contains("] Start task - ", StringComparison.Ordinal)) > 3, 60);
        Assert.Contains("State: Playing (", game.TextOf("NuvratPlayer/Text"), StringComparison.Ordinal);
        // From here on the test says what comes next.
        NuvratPlayer.instance!.Enabled = false;
        MenuManager.Instance!.SetScreen("HUD", true);
        var other = game.Meet();

        Do<IdleTask>("");
        Do<MoveTask>("move");
        Do<SpeakTask>("chat");
        Do<EmoteTask>("emote");
        Do<EmoticonTask>("emoticon");
        Do<EquipTask>("equip");
        Do<OpenOtherPassportTask>("");
        Do<OpenPassportTask>("");
        Do<SelfieTask>("");
        var album = PhotosManager.instance!.GetPhotosForUser(Player.instance.avatar.guid);
        game.RunUntil(() => album.isComplete, 5);
        Assert.Single(album.result!);
        // A full album takes no more, and says nothing.
        PhotosManager.instance.OnPhotoCountReceived(int.MaxValue);
        Do<SelfieTask>("");

        Player.instance.avatar.data!.AddRoom("viz-room-1");
        ChatManager.instance!.EnterPlayerRoom(Player.instance.avatar.data, "viz", null);
        game.RunUntil(static () => ChatManager.instance is { ready: true }, 20);
        var home = game.Room;
        Do<TravelByInteractionTask>("");
        game.RunUntil(() => game.Room != home && ChatManager.instance is { ready: true }, 20);
        // Now and then the map leads to where one is.
        for (var landing = game.Room; game.Room == landing;)
            Do<TravelByMapTask>("");

        void Do<T>(string news) where T : BotTask, new()
        {
            other.Heard();
            var task = new T();
            task.Start();
            game.RunUntil(task.Update, 60, task.taskName);
            game.Run(0.5f);
            Assert.Equal((task.taskName, "HUD"), (task.taskName, task is TravelByInteractionTask ? "HUD" : game.Screen));
            if (news.Length > 0)
                Assert.Contains(other.Heard(), message => (string?)message["message"] == news);
        }
    }

    [Theory]
    [InlineData("-username nora", "needs -username and -password")]
    [InlineData("-password secret-8812 -username", "needs -username and -password")]
    [InlineData("-username nora -password secret-0000", "Auth error - Wrong user name or password (code=1)")]
    [InlineData("-username nobody -username nora -password secret-8812", "Client disconnected, quitting - Error, ")]
    public void It_quits_when_it_cannot_go_on(string line, string reason)
    {
        using var game = new TestGame(arguments: line.Split(' '));
        game.Expect("NuvratPlayer");
        game.Expect("Client deauthorized");
        Register(game, "nora", "secret-8812");
        game.RunUntil(() => game.Stage.Ended || NuvratPlayer.instance is { state: NuvratPlayer.State.Playing }, 40);
        if (!game.Stage.Ended)
            game.Network.Stop();
        game.RunUntil(() => game.Stage.Ended, 1);
        Assert.Contains(game.Output.Concat(game.Log), text => text.Contains(reason, StringComparison.Ordinal));
        Assert.DoesNotContain(game.Output.Concat(game.Log), static text => text.Contains("secret", StringComparison.Ordinal));
    }

    [Fact]
    public void It_idles_most_and_does_nothing_twice_in_a_row()
    {
        const int draws = 20_000;
        App.Start(new Stage(), null!);
        var tasks = new RandomTaskSelector();
        var counts = new Dictionary<string, int>();
        for (var i = 0; i < draws; i++)
        {
            var name = tasks.SelectTask(null).taskName;
            counts[name] = counts.GetValueOrDefault(name) + 1;
        }
        Assert.Equal(11, counts.Count);
        Assert.InRange(counts["Idle"] * 92f / draws, 30, 34);
        Assert.InRange(counts["Selfie"] * 92f / draws, 0.5f, 1.5f);
        BotTask? last = null;
        for (var i = 0; i < draws; i++)
            Assert.NotSame(last, last = tasks.SelectTask(last));
    }

    private static void Register(TestGame game, string name, string password) =>
        new TestClient(game.Network.Server, "/gateway", new() { ["x-nuvra-version"] = "1.3.50", ["x-nuvra-fingerprint"] = Convert.ToBase64String(new byte[18]) })
            .Get("auth/register", new { username = name, password, gender = "female", skinTone = 1 });
}
