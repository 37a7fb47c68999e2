using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Social;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Life.Tests;

/// <summary>Medals, scores and games in the passport.</summary>
[Collection("One game at a time")]
public sealed class StatisticsTests
{
    [Fact]
    public void The_best_places_and_the_games_that_are_played_most_come_first_and_only_once()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var me = Player.instance!.avatar!.data!;
        string[] games = [.. ActivityManager.instance!.activities.Keys];
        var other = game.Meet();
        game.Network.Server.Scores.Add(games[0], me.guid!, 50);
        game.Network.Server.Scores.Add(games[0], other.Avatar, 70);
        game.Network.Server.Scores.Add(games[1], me.guid!, 20);
        for (var i = 0; i < games.Length; i++)
            me.SetTrackedMostPlayedStatistics(games[i], i + 1);
        me.SetTrackedMostPlayedStatistics("game-of-tomorrow", 99);
        me.SetTrackedMultiplayerTotalStatistics("never-won", 4);

        // The standings come after the page is open.
        MenuManager.Instance!.SetScreen("LuggageScreen", "Statistics", false, null);
        game.Run(1.5f);
        Check();
        game.Click("PassportTabButton");
        game.Run(0.5f);
        game.Click("StatisticsTabButton");
        game.Run(0.5f);
        Check();

        game.Click("Trophies-Explanation-Button");
        game.Run(0.1f);
        game.Click("Trophies-Explanation-BackButton");
        game.Run(0.1f);
        Assert.False(game.Stage.Lookup.ByName("StatisticsTab")!.Child("Trophies-Explanation-Popup")!.Active);

        void Check()
        {
            var names = ActivityManager.instance!.activities;
            Assert.Equal([$"{names[games[1]].hebrewName} 20 1", $"{names[games[0]].hebrewName} 50 2"], Rows("TopGames-Grid"));
            Assert.Equal(["game-of-tomorrow 99", .. games.Reverse().Take(4).Select((id, i) => $"{names[id].hebrewName} {games.Length - i}")], Rows("MostPlayed-Grid"));
            Assert.Empty(Rows("Multiplayer-Grid"));
            // Who had first places before these were counted begins with them.
            Assert.Equal("1", game.TextOf("Trophies-AllTimes-Container/Gold/Label"));
        }

        string[] Rows(string grid) => ReadRows(game, grid);
    }

    [Fact]
    public void Somebody_elses_best_places_stay_in_view_while_they_are_asked_for_anew()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var other = game.Meet();
        game.Network.Server.Scores.Add(ActivityManager.instance!.activities.Keys.First(), other.Avatar, 70);
        MenuManager.Instance!.SetScreen("LuggageScreen", "RemotePassport", false, other.Avatar);
        game.Run(1);
        game.Click("StatisticsTabButton");
        for (var i = 0; i < 20; i++)
        {
            Assert.Single(ReadRows(game, "TopGames-Grid"));
            game.Step(new FrameInput());
        }
    }

    [Fact]
    public void After_a_look_at_a_friends_passport_ones_own_best_places_are_back()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var me = Player.instance!.avatar!.data!;
        var friend = game.Network.Server.Avatars.Create("Dana", "Female", 1, isRegistered: true);
        me.AddFriend(friend);
        var id = ActivityManager.instance!.activities.Keys.First();
        game.Network.Server.Scores.Add(id, me.guid!, 50);
        game.Network.Server.Scores.Add(id, friend, 70);
        MenuManager.Instance!.SetScreen("LuggageScreen", "Friends", false, null);
        game.RunUntil(() => game.Stage.Lookup.All<UIFriendItem>().Any(), 5);
        game.Run(1);
        game.Click($"Page1/{friend}");
        game.RunUntil(() => LuggageScreen.instance!.state == LuggageScreen.States.IdleRemote, 5);
        game.Run(0.5f);
        game.Click("FriendBackButton");
        game.Run(0.5f);
        game.Click("StatisticsTabButton");
        game.Run(0.5f);
        Assert.EndsWith(" 50 2", Assert.Single(ReadRows(game, "TopGames-Grid")), StringComparison.Ordinal);
    }

    private static string[] ReadRows(TestGame game, string grid) => [.. game.Stage.Lookup.ByName("StatisticsTab")!.Find(grid)!.Children.SelectMany(static cell => cell.Children)
        .Select(static row => string.Join(' ', row.Children.Select(static value => value.Require<Label>().Text)))];
}
