using Nuvra.Client.Startup;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

[Collection("One game at a time")]
public sealed class HebrewTests
{
    [Fact]
    public void A_line_looks_the_same_to_whoever_writes_and_whoever_hears_it()
    {
        using var game = new TestGame("he_IL");
        game.RunUntil(static () => Game.instance is { idle: true } && ChatManager.instance!.ready, 30);
        var other = game.Meet();
        game.Click("ChatInput");
        game.Run(0.5f);
        game.Type("שלום חברים");
        game.Run(0.1f);
        const string Drawn = "םירבח םולש";
        Assert.Contains(other.Heard(), static message => (string?)message["text"] == Drawn);
        Assert.Contains(game.Stage.Lookup.All<Label>(), static label => label is { Object.Name: "ChatText", Text: Drawn });
    }
}
