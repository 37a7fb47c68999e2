using Newtonsoft.Json.Linq;

namespace Nuvra.Client.Tests;

/// <summary>What of the player's record goes to the server, and when.</summary>
public sealed class SavingTests : IDisposable
{
    private const string Save = "avatar/update_delta";

    private readonly LoggedInPlayer m_game = new("""{"loginTime":1000,"currencies":[{"guid":"coins","balance":5}]}""");

    public SavingTests()
    {
        m_game.Player.Save();
        m_game.Step();
        Assert.Equal(["loginTime"], Sections());
        m_game.Answer(Save, "{}");
    }

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Only_what_changed_is_sent_and_once_a_frame()
    {
        var record = m_game.Player.avatar!.data!;
        record.AddCurrency("coins", 1);
        record.SubtractCurrency("coins", 1);
        m_game.Player.Save();
        m_game.Step();
        Assert.Empty(m_game.Waiting(Save));
        record.AddCurrency("coins", 2);
        m_game.Player.Save();
        record.AddEmoticon("hug");
        m_game.Player.Save();
        m_game.Step();
        Assert.Equal(["currencies", "inventory.emoticons", "inventory.emoticonbar"], Sections());
        Assert.Equal("""[{"guid":"coins","balance":7.0}]""", (string?)m_game.Waiting(Save)[0]["avatar"]!["currencies"]);
    }

    [Fact]
    public void What_a_failed_save_carried_goes_out_again()
    {
        var record = m_game.Player.avatar!.data!;
        record.AddCurrency("coins", 1);
        record.AddRoom("hut");
        m_game.Player.Save();
        m_game.Step();
        // The next save carries the newer coins, and is the one that counts for them.
        record.AddCurrency("coins", 1);
        m_game.Player.Save();
        m_game.Step();
        m_game.Answer(Save, null);
        m_game.Answer(Save, "{}");
        m_game.Step(4);
        Assert.Empty(m_game.Waiting(Save));
        m_game.Step(2);
        Assert.Equal(["rooms"], Sections());
        m_game.Answer(Save, "{}");
        m_game.Step(10);
        Assert.Empty(m_game.Waiting(Save));
    }

    [Fact]
    public void One_section_that_the_server_refuses_costs_no_other()
    {
        var record = m_game.Player.avatar!.data!;
        record.AddCurrency("coins", 1);
        record.AddRoom("hut");
        m_game.Player.Save();
        m_game.Step();
        m_game.Answer(Save, null, error: 400);
        Assert.Equal(["rooms", "currencies"], m_game.Waiting(Save).Select(data => ((JObject)data["avatar"]!).Properties().Single().Name));
        m_game.Answer(Save, null, error: 400);
        m_game.Answer(Save, "{}");
        m_game.Step(10);
        Assert.Empty(m_game.Waiting(Save));
        record.AddRoom("tent");
        m_game.Player.Save();
        m_game.Step();
        Assert.Equal(["rooms"], Sections());
    }

    [Fact]
    public void Whoever_leaves_takes_nothing_unsaved_along()
    {
        m_game.Player.avatar!.data!.AddRoom("hut");
        m_game.Player.Save();
        m_game.Player.RemovePlayerAvatar();
        Assert.Equal(["rooms"], Sections());
        // It was another player's.
        m_game.Player.SetPlayerAvatar("other");
        m_game.Answer(Save, null);
        m_game.Step(10);
        Assert.Empty(m_game.Waiting(Save));
    }

    private IEnumerable<string> Sections() => ((JObject)Assert.Single(m_game.Waiting(Save))["avatar"]!).Properties().Select(static section => section.Name);
}
