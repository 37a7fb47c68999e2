using Nuvra.Client.Avatar;
using Nuvra.Client.Social;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Life.Tests;

/// <summary>The friends in the passport.</summary>
[Collection("One game at a time")]
public sealed class FriendsTests
{
    [Fact]
    public void Friends_are_found_by_their_names_and_their_passports_open()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var me = Player.instance!.avatar!.data!;
        string[] names = ["Dana", "Omer", "Luna", "Yoni", "Zoe", "Ido", "Maya"];
        var friends = names.ToDictionary(static name => name, name => game.Network.Server.Avatars.Create(name, "Female", 1, isRegistered: true));
        foreach (var guid in friends.Values)
            me.AddFriend(guid);

        MenuManager.Instance!.SetScreen("LuggageScreen", "Friends", false, null);
        game.RunUntil(() => Shown(game).Length == 7, 5);
        game.Run(1);
        Assert.Equal("Friends: 7", game.TextOf("FriendsTab/Finder/FriendCountLabel"));
        // The last one is the newest.
        Assert.Equal(["Maya", "Ido", "Zoe", "Yoni", "Luna", "Omer"], Shown(game)[..6]);
        game.Click("FriendsTab/Right");
        game.Run(0.5f);
        Assert.Equal("Page 2/2", game.TextOf("FriendsTab/PageCountLabel"));

        Search("Na");
        Assert.Equal(["Luna", "Dana"], Shown(game));
        Search("nab");
        Assert.Equal([], Shown(game));
        Assert.True(game.Stage.Lookup.ByName("NoResultsLabel")!.Active);
        Search("Yo");
        Assert.Equal(["Yoni"], Shown(game));

        game.Click($"Page1/{friends["Yoni"]}");
        game.RunUntil(() => LuggageScreen.instance!.state == LuggageScreen.States.IdleRemote, 5);
        Assert.Equal("Yoni", game.Stage.Lookup.First<RemotePaperdollAvatar>()!.data!.name);

        // Some make friends with everybody.
        for (var i = 0; i < 500; i++)
            me.AddFriend(game.Network.Server.Avatars.Create($"Friend{i}", "Female", 1, isRegistered: true));
        game.Click("FriendBackButton");
        game.RunUntil(() => Shown(game).Length == 507, 5);

        void Search(string name)
        {
            game.Click("SearchInput");
            for (var i = 0; i < 4; i++)
                game.Step(new FrameInput().Press(Key.Backspace).Release(Key.Backspace));
            game.Type(name);
            game.Run(0.2f);
        }
    }

    /// <summary>Guests have English names in Hebrew, too.</summary>
    [Theory]
    [InlineData("en_US")]
    [InlineData("he_IL")]
    public void Names_of_both_languages_are_readable_and_found_in_each(string locale)
    {
        using var game = new TestGame(locale);
        game.EnterWorld();
        foreach (var name in (string[])["cookie32573", "דנה"])
            Player.instance!.avatar!.data!.AddFriend(game.Network.Server.Avatars.Create(name, "Female", 1, isRegistered: true));
        MenuManager.Instance!.SetScreen("LuggageScreen", "Friends", false, null);
        game.RunUntil(() => Shown(game).Length == 2, 5);
        game.Run(1);
        // In the order of drawing.
        Assert.Equal(["הנד", "cookie32573"], Shown(game));
        game.Click("SearchInput");
        game.Type("cook");
        game.Run(0.2f);
        Assert.Equal(["cookie32573"], Shown(game));
        game.Click("SearchInput");
        for (var i = 0; i < 4; i++)
            game.Step(new FrameInput().Press(Key.Backspace).Release(Key.Backspace));
        game.Type("דנ");
        game.Run(0.2f);
        Assert.Equal(("נד", "הנד"), (game.TextOf("SearchInput/Label"), Assert.Single(Shown(game))));
    }

    private static string[] Shown(TestGame game) => [.. game.Stage.Lookup.ByName("FriendsTab")!.GetAll<UIFriendItem>().Select(static item => item.name)];
}
