using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>What each day of playing brings, in rounds of five days. After the last round comes the first again.</summary>
internal sealed class DailyBonus
{
    private const int RoundLength = 5;

    /// <summary>How screens show a day, by the client's numbers.</summary>
    private const int Normal = 1, Special = 3;

    private readonly JsonArray m_days;

    public DailyBonus(JsonArray days)
    {
        if (days.Count % RoundLength != 0)
            throw new InvalidDataException($"{days.Count} days are no whole rounds of {RoundLength}");
        m_days = days;
    }

    /// <summary>The five days of a round.</summary>
    /// <param name="day">Any of them, counted from the player's first.</param>
    /// <param name="claims">How many days were claimed. For later ones the player gets coins in place of what it has already.</param>
    /// <param name="inventory">The player's clothes and stickers.</param>
    public JsonArray RoundOf(int day, int claims, JsonObject inventory)
    {
        var first = day - day % RoundLength;
        return [.. Enumerable.Range(first, m_days.Count == 0 ? 0 : RoundLength).Select(number =>
        {
            var reward = m_days[number % m_days.Count]!.DeepClone().AsObject();
            if (number >= claims && IsOwned(reward, inventory))
                reward = new JsonObject { ["type"] = "Currency", ["guid"] = "coins", ["count"] = 200 };
            reward["day"] = number;
            reward["displayType"] = number == first + RoundLength - 1 ? Special : Normal;
            return (JsonNode)reward;
        })];
    }

    private static bool IsOwned(JsonObject reward, JsonObject inventory)
    {
        var name = reward["guid"].AsText();
        return reward["type"].AsText() switch
        {
            "Item" => inventory["wearable"]!.AsArray().Any(owned => owned!["guid"].AsText() == name),
            "Emoticon" => inventory["emoticons"]!.AsArray().Any(owned => owned.AsText() == name),
            _ => false,
        };
    }
}
