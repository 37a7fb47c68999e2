using System.Text.Json.Nodes;
using Nuvra.Protocol;

namespace Nuvra.Server;

/// <summary>A shop that is open one week in three. Once it has closed, players learn when it opens again.</summary>
/// <param name="source">A catalog with the number of its week in "turn", from 0.</param>
internal sealed class PopUpShop(JsonObject source)
{
    /// <summary>Name of the member that tells such a shop from others.</summary>
    public const string Turn = "turn";

    private const int Turns = 3;
    private const long Week = 7 * 24 * 60 * 60 * 1000;

    /// <summary>They open on Mondays, and 1970 began on a Thursday.</summary>
    private const long FirstMonday = Week / 7 * 4;

    private readonly int m_turn = (int)source[Turn]!;
    private Localized<string>? m_catalog;
    private long m_start;

    /// <summary>The catalog with its times, compressed.</summary>
    /// <param name="now">Milliseconds since 1970.</param>
    public Localized<string> At(long now)
    {
        var week = (now - FirstMonday) / Week;
        var start = FirstMonday + (week + (m_turn - week % Turns + Turns) % Turns) * Week;
        if (m_catalog != null && start == m_start)
            return m_catalog;
        m_start = start;
        var catalog = source.DeepClone().AsObject();
        catalog.Remove(Turn);
        (catalog["hasStartTime"], catalog["startTime"], catalog["hasEndTime"], catalog["endTime"]) = (true, start, true, start + Week);
        return m_catalog = Localized.Make(catalog, static node => LzString.Compress(node.ToJsonString(Json.Options)));
    }
}
