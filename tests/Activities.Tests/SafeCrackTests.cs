using System.Numerics;
using Nuvra.Activities.SafeCrack;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.World;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class SafeCrackTests
{
    [Fact]
    public void Codes_stay_cracked_and_the_fourth_gives_a_sticker_once()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ChatManager.instance!.EnterRoom("london-landing", null);
        game.RunUntil(() => game.Screen == "HUD" && ZoneManager.instance is { ready: true, data.name: "london-landing" }, atMost: 30);
        game.ClickWorld(game.Stage.Lookup.ByName("door-activity-safecrack")!.Position + new Vector3(0, 0.9f, 0.4f));
        game.RunUntil(() => game.Screen == "ActivityStartScreen", atMost: 20);
        game.Run(0.5f);
        game.Click("ActivityStartScreen/StartButtons/StartButton");
        game.RunUntil(static () => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, atMost: 10);
        var activity = ActivityBase.current!;
        var played = game.Stage.Lookup.First<SafeCrack_Game>()!;
        var overlay = played.Object.Child("Overlay")!.Path;

        // Whoever only looks on begins the same code again.
        var code = played.Rules.Code;
        Begin();
        game.RunUntil(() => played.state == SafeCrack_Game.State.Delaying, atMost: 20);
        Assert.Equal((code, 0, 0), (played.Rules.Code, played.Rules.Found, played.Score));
        for (var level = 1; level <= 4; level++)
        {
            Begin();
            while (played.Score < level)
            {
                // The same digit may be wanted again, and the wheel turns back: so first in its middle, then at once.
                if (!IsThere())
                {
                    game.RunUntil(IsThere, atMost: 20);
                    game.Run(0.3f);
                }
                game.Click(overlay);
                Assert.True(played.Rules.Found > 0 || played.Score == level);
            }
            Assert.Equal(level, Player.instance!.avatar!.data!.GetTrackedEvent("activity_safecrack_level"));
        }
        game.Click("SafeCrackScreen/ExitButton");
        Assert.Equal(4, activity.score);
        Assert.Equal(["emoticon_128"], activity.rewards.Select(static reward => reward.guid));

        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 10);
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal(4, played.Score);
        game.Run(0.5f);
        game.Click("SafeCrackScreen/ExitButton");
        Assert.Equal(4, activity.score);
        Assert.Empty(activity.rewards);

        bool IsThere() => played.Rules.Digits[played.Under] == played.Rules.Code[played.Rules.Found] - '0';

        void Begin()
        {
            game.RunUntil(() => played.state == SafeCrack_Game.State.Running, atMost: 3);
            game.Click(overlay);
        }
    }
}
