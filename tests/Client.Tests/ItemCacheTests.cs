using Newtonsoft.Json.Linq;
using Nuvra.Client.Avatar;
using Nuvra.Client.Foundation;

namespace Nuvra.Client.Tests;

/// <summary>What is asked of the server for items, and who hears the answer.</summary>
public class ItemCacheTests
{
    private readonly Wire m_wire = new();
    private readonly List<string> m_heard = [];
    private int m_asked;

    [Fact]
    public void One_request_a_frame_serves_everybody_and_later_callers_hear_at_once()
    {
        var items = Start(100);
        Ask(items, "hat", "bag", "hat");
        m_wire.Run(1);
        var server = m_wire.ConnectGame();
        m_wire.Run(1);
        Assert.Equal(["hat bag"], Requests(server));
        Ask(items, "bag", "tie");
        m_wire.Run(1);
        Assert.Equal(["hat bag", "tie"], Requests(server));
        Answer(server, 0, "bag", "hat", "boat");
        Assert.Equal(["1 bag", "3 bag", "0 hat", "2 hat"], m_heard);
        Ask(items, "hat");
        Assert.Equal("5 hat", m_heard[^1]);
    }

    /// <summary>Whoever waits for a forgotten item hears of it, and one that comes all the same harms nobody.</summary>
    [Theory]
    [InlineData(2, "1 Request for item bag failed, 0 hat, 2 hat, 3 tie")]
    [InlineData(0, "0 Request for item hat failed, 1 Request for item bag failed, 2 Request for item hat failed, 3 tie")]
    public void What_was_not_asked_for_the_longest_is_forgotten(int capacity, string heard)
    {
        var items = Start(capacity);
        var server = m_wire.ConnectGame();
        foreach (var name in new[] { "hat", "bag", "hat", "tie" })
        {
            Ask(items, name);
            m_wire.Run(0.25f);
        }
        Answer(server, 1, "bag");
        Answer(server, 0, "hat");
        Answer(server, server.Sent.Count - 1, "tie");
        Assert.Equal(heard, string.Join(", ", m_heard));
    }

    private ItemManager Start(int capacity)
    {
        m_wire.Stage.Create("Config").Add<Config>().ParseConfig($"""<Config><Entry name="max_item_size" type="int" value="{capacity}"/></Config>""");
        var items = m_wire.Stage.Create("Items").Add<ItemManager>();
        items.Init();
        return items;
    }

    /// <summary>Each caller has a number, from 0.</summary>
    private void Ask(ItemManager items, params string[] names)
    {
        foreach (var name in names)
        {
            var caller = m_asked++;
            items.RequestItem(name, item => m_heard.Add($"{caller} {item!.name}"), error => m_heard.Add($"{caller} {error}"));
        }
    }

    private static IEnumerable<string> Requests(Wire.Socket server) => server.Sent.Select(static sent => string.Join(' ', JObject.Parse(sent)["data"]!["names"]!));

    private static void Answer(Wire.Socket server, int request, params string[] names) => server.Receive(new JObject
    {
        ["type"] = "eventResponse", ["reqId"] = JObject.Parse(server.Sent[request])["reqId"],
        ["data"] = new JArray(names.Select(static name => new JObject { ["type"] = "Wearable", ["name"] = name })),
    }.ToString());
}
