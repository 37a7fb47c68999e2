using System.Runtime.CompilerServices;
using Nuvra.Client.Avatar;
using Nuvra.Client.Social;
using Nuvra.Client.Ui;
using Nuvra.Engine;
using Nuvra.Server;

namespace Nuvra.Life.Tests;

/// <summary>Passport and letters of a child who has many friends and photos are as light as a newcomer's.</summary>
[Collection("One game at a time")]
public sealed class LightTests
{
    private int m_photos;
    private int m_friends;

    /// <summary>How each page is opened, and when all that one sees of it is there.</summary>
    private (string Name, Action<TestGame> Open, Func<TestGame, bool> IsThere)[] Pages =>
    [
        ("photos", game => game.Click("PhotosTabButton"), game => All<UIPhotoElement>(game).Count(static photo => photo.Data.thumbnail != null) >= Math.Min(12, m_photos)),
        ("friends", game => game.Click("FriendsTabButton"), game => All<UIFriendItem>(game).Count(static friend => friend.ProfilePicturePhoto?.picture != null) >= Math.Min(6, m_friends)),
        ("letters", game => MenuManager.Instance!.SetScreen("MailScreen", true), game => All<SenderListItem>(game).Count(static sender => sender.ProfileTexture != null) >= 3),
        ("recipients", game =>
        {
            game.Click("NewMailMessageButton");
            game.Click("ChooseRecipientButton");
        }, game => All<UIFriendItem>(game).Count(static friend => friend.ProfilePicturePhoto?.picture != null) >= Math.Min(6, m_friends)),
        ("postcards", game =>
        {
            game.Click("BackButton");
            game.Click("PostcardSelectButton");
        }, game => All<DefaultMailImage>(game).Count >= 7 + Math.Min(5, m_photos) && game.Network.Fetched.Count(static address => address.EndsWith("_thumb", StringComparison.Ordinal)) >= Math.Min(5, m_photos)),
    ];

    /// <summary>Measures the machine: dotnet run -c Release --project tests/Life.Tests -- -explicit only</summary>
    [Fact(Explicit = true)]
    public void Two_hundred_photos_and_sixty_friends_open_in_less_than_twice_the_time_of_three()
    {
        using var game = new TestGame { FrameSeconds = 1 / 60f };
        game.EnterWorld();
        Give(game, photos: 3, friends: 3, letters: 3);
        var few = Measure(game);
        Give(game, photos: 200, friends: 60, letters: 100);
        var many = Measure(game);
        foreach (var (name, _, _) in Pages)
            TestContext.Current.SendDiagnosticMessage($"{name}: {few[name].Milliseconds:0} ms (work {few[name].Work:0.0}) with three of each, {many[name].Milliseconds:0} ms (work {many[name].Work:0.0}) with many, fetched {many[name].Fetched}");
        Assert.All(Pages, page => Assert.InRange(many[page.Name].Milliseconds / few[page.Name].Milliseconds, 0, 2));
    }

    [Fact]
    public void Who_leafs_through_all_pages_holds_no_more_pictures_than_after_the_first_round()
    {
        using var game = new TestGame();
        game.EnterWorld();
        Give(game, photos: 30, friends: 12, letters: 12);
        var seen = new ConditionalWeakTable<Texture, object>();
        Round();
        var first = Count();
        for (var round = 1; round < 10; round++)
            Round();
        Assert.InRange(Count(), 0, first);

        void Round()
        {
            MenuManager.Instance!.SetScreen("LuggageScreen", true);
            Look();
            foreach (var tab in new[] { "StatisticsTabButton", "StickersTabButton", "PhotosTabButton", "PhotosTab/Right", "InventoryTabButton", "FriendsTabButton", "FriendsTab/Right" })
            {
                game.Click(tab);
                Look();
            }
            foreach (var page in Pages[2..])
            {
                page.Open(game);
                Look();
            }
            MenuManager.Instance.SetScreen("HUD", true);
            game.Run(0.2f);
        }

        void Look()
        {
            game.Run(0.4f);
            foreach (var picture in All<PictureWidget>(game))
                if (picture.Texture is { } texture)
                    seen.AddOrUpdate(texture, texture.Name);
            foreach (var photo in All<UIPhotoElement>(game))
                if (photo.Data.thumbnail is { } texture)
                    seen.AddOrUpdate(texture, texture.Name);
        }

        // What nobody holds is gone from the table, as it is from the graphics card.
        int Count()
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
            GC.Collect();
            return seen.Count();
        }
    }

    private Dictionary<string, (double Milliseconds, double Work, int Fetched)> Measure(TestGame game)
    {
        var best = new Dictionary<string, (double Milliseconds, double Work, int Fetched)>();
        // The first rounds are still being compiled.
        for (var round = 0; round < 8; round++)
        {
            MenuManager.Instance!.SetScreen("LuggageScreen", true);
            game.Run(1);
            foreach (var (name, open, isThere) in Pages)
            {
                game.Network.Fetched.Clear();
                var start = TimeProvider.System.GetTimestamp();
                open(game);
                // Each frame lasts until the next picture of the display, or as long as it takes.
                var work = TimeProvider.System.GetElapsedTime(start).TotalMilliseconds;
                var time = Math.Max(work, 1000 / 60.0);
                for (var frames = 0; !isThere(game); frames++)
                {
                    Assert.True(frames < 300, $"The page of {name} does not come");
                    game.Step(new FrameInput());
                    work += game.LastStep.TotalMilliseconds;
                    time += Math.Max(game.LastStep.TotalMilliseconds, 1000 / 60.0);
                }
                game.Run(0.5f);
                if (!best.TryGetValue(name, out var known) || time < known.Milliseconds)
                    best[name] = (time, work, game.Network.Fetched.Count);
            }
            MenuManager.Instance.SetScreen("HUD", true);
            game.Run(0.5f);
        }
        return best;
    }

    private static List<T> All<T>(TestGame game) where T : Component => [.. game.Stage.Lookup.All<T>()];

    /// <summary>Fills the world's books up to so many photos of the player, friends with faces, and letters from them.</summary>
    private void Give(TestGame game, int photos, int friends, int letters)
    {
        var world = game.Network.Server;
        var me = Player.instance!.avatar!.data!;
        var (large, small) = (PictureFile.WriteJpg(new Picture(1280, 800), 50), PictureFile.WriteJpg(new Picture(240, 150), 50));
        for (; m_photos < photos; m_photos++)
            AddPicture(me.guid!, 0, large, small);
        for (; m_friends < friends; m_friends++)
        {
            var friend = world.Avatars.Create($"Friend {m_friends}", "Female", 1, isRegistered: true);
            AddPicture(friend, Pictures.Profile, PictureFile.WriteJpg(new Picture(256, 256), 70), default);
            me.AddFriend(friend);
        }
        for (var i = 0; i < letters; i++)
            world.Database.Change("INSERT INTO mail (guid, sender, recipient, body, read, time) VALUES (?1, ?2, ?3, 'D:hello:3', 0, ?4)",
                Guid.NewGuid().ToString("N"), me.friends[i % me.friends.Length].guid!, me.guid!, world.NowMilliseconds - i);
        Player.instance.Save();
        MailMessageManager.instance!.Teardown();
        MailMessageManager.instance.Poll();
        game.RunUntil(() => MailMessageManager.instance.MessageCount >= letters, 60);

        void AddPicture(string owner, int type, byte[] image, byte[]? thumbnail)
        {
            var guid = Guid.NewGuid().ToString("N");
            world.Pictures.Write(new Upload(guid, image, thumbnail, null));
            world.Database.Change("INSERT INTO photos (guid, avatar, type, script, time) VALUES (?1, ?2, ?3, '', ?4)", guid, owner, type, world.NowMilliseconds);
        }
    }
}
