using System.Text.Json.Nodes;

namespace Nuvra.Server.Tests;

public sealed class DailyBonusTests : IDisposable
{
    private readonly TestWorld m_world = new();

    public void Dispose() => m_world.Dispose();

    [Fact]
    public void Each_day_pays_once_and_after_the_last_round_comes_the_first()
    {
        var player = m_world.Player();
        var first = player.Get("daily_bonus/status")["rewards"]!.ToJsonString();
        for (var day = 0; day < 60; day++)
        {
            Assert.Equal((day, false), Status(player));
            player.Get("daily_bonus/claim");
            // The end of the first tour claims as well.
            player.Get("daily_bonus/claim");
            Assert.Equal((day, true), Status(player));
            m_world.Pass(TimeSpan.FromDays(1));
        }
        Assert.Equal((60, false), Status(player));
        Assert.Equal(first.Replace("\"day\":", "\"day\":6"), player.Get("daily_bonus/status")["rewards"]!.ToJsonString());
    }

    [Fact]
    public void In_place_of_what_one_has_there_are_coins()
    {
        var days = new DailyBonus([.. new[] { ("Item", "crown"), ("Emoticon", "duck"), ("Item", "hat"), ("Emoticon", "sun"), ("Currency", "coins") }
            .Select(static day => (JsonNode)new JsonObject { ["type"] = day.Item1, ["guid"] = day.Item2, ["count"] = 1 })]);
        var inventory = new JsonObject { ["wearable"] = new JsonArray(new JsonObject { ["guid"] = "crown" }, new JsonObject { ["guid"] = "hat" }), ["emoticons"] = new JsonArray("duck", "moon") };
        // The first day was claimed: that one is shown as it was.
        Assert.Equal(["crown 1", "coins 200", "coins 200", "sun 1", "coins 1"], days.RoundOf(1, claims: 1, inventory).Select(static day => $"{day!["guid"]} {day["count"]}"));
        Assert.Throws<InvalidDataException>(static () => new DailyBonus([1, 2, 3, 4]));
    }

    private static (int Day, bool IsClaimed) Status(TestClient player)
    {
        var status = player.Get("daily_bonus/status");
        Assert.Equal(5, status["rewards"]!.AsArray().Count);
        return ((int)status["currentDay"]!, (bool)status["claimed"]!);
    }
}
