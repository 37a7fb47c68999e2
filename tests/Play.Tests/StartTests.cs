using Nuvra.Client.Startup;

namespace Nuvra.Play.Tests;

[Collection("One game at a time")]
public class StartTests
{
    [Fact]
    public void A_fresh_profile_gets_into_the_world_without_a_click()
    {
        using var game = new TestGame();
        game.RunUntil(() => Game.instance is { idle: true }, atMost: 30);
    }
}
