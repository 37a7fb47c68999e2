using System.Globalization;
using Nuvra.Server.Controllers;

namespace Nuvra.Server;

/// <summary>What whoever looks after the world can type while it runs. Each line gets an answer.</summary>
internal sealed class ConsoleCommands(WorldServer world)
{
    private const int ShownReports = 20;

    /// <summary>More than a life.</summary>
    private const int MostHours = 1_000_000;

    private const string Help = """
        notice Title|Text   tells everybody who plays
        reports             shows whom players reported lately, the newest last
        ban NAME HOURS      sends a player away for so many hours
        pardon NAME         lets a banned player in again at once
        help                lists all this
        """;

    public string Execute(string line)
    {
        var words = line.Trim().Split(' ', 2, StringSplitOptions.TrimEntries);
        return (words[0], words.ElementAtOrDefault(1)) switch
        {
            ("notice", { } notice) when notice.Split('|', 2, StringSplitOptions.TrimEntries) is [var title, var text] => Announce(title, text),
            ("reports", null) => ListReports(),
            ("ban", { } ban) => Ban(ban),
            ("pardon", { } name) => Change(name, Pardon),
            _ => Help,
        };
    }

    private string Announce(string title, string text)
    {
        world.Announce(title, text);
        return "Everybody who plays was told.";
    }

    /// <summary>Who reports the same again and again gets one line for it.</summary>
    private string ListReports()
    {
        var reports = world.Database.Read(
            "SELECT avatar, target, name, reason, MAX(time), COUNT(*) FROM reports GROUP BY avatar, target, reason ORDER BY MAX(time) DESC LIMIT ?1",
            static row => (Reporter: row.GetString(0), Target: row.GetString(1), Name: row.IsDBNull(2) ? null : row.GetString(2), Reason: row.GetInt32(3), Time: row.GetInt64(4), Count: row.GetInt64(5)),
            ShownReports);
        reports.Reverse();
        return reports.Count == 0 ? "Nobody was reported." : string.Join(Environment.NewLine, reports.Select(report =>
        {
            var target = world.Accounts.FindByAvatar(report.Target);
            var name = target?.Name ?? report.Name;
            // Behind each name comes a Latin word: right behind a Hebrew one, terminals would show a number or a name before it.
            return $"{Show(report.Time)}  {Show(world.Accounts.FindByAvatar(report.Reporter)?.Name)} reported {Show(name)}"
                + (report.Name == null || IsSame(report.Name, name) ? "" : $", then called {Show(report.Name)}")
                + $": {SocialController.ReportReasons[report.Reason]}"
                + (report.Count == 1 ? "" : $", {report.Count} times")
                + (target?.BannedUntil > world.NowMilliseconds ? $" (banned until {Show(target.BannedUntil)})" : "");
        }));
    }

    private string Ban(string nameAndHours)
    {
        // A name may hold blanks.
        var end = nameAndHours.LastIndexOf(' ');
        if (end < 0 || !int.TryParse(nameAndHours[end..].Trim(), NumberStyles.None, CultureInfo.InvariantCulture, out var hours) || hours is 0 or > MostHours)
            return "Nobody was banned. Write a name and whole hours, as in: ban dana 20";
        return Change(nameAndHours[..end].Trim(), account =>
        {
            var until = world.NowMilliseconds + hours * TimeSpan.MillisecondsPerHour;
            world.Accounts.Ban(account.Avatar, until);
            world.KickBanned();
            return $"{Show(account.Name)} is banned until {Show(until)}.";
        });
    }

    private string Pardon(Account account)
    {
        world.Accounts.Ban(account.Avatar, 0);
        return $"{Show(account.Name)} {(account.BannedUntil > world.NowMilliseconds ? "may come in again." : "was not banned.")}";
    }

    /// <summary>Players take other names, and leave theirs to others: whoever heard of a report may mean somebody else.</summary>
    private string Change(string name, Func<Account, string> change)
    {
        name = name.ToLowerInvariant();
        var answer = world.Accounts.Find(name) is { } account ? change(account) : $"Nobody is called {Show(name)}.";
        var others = world.Database.Read(
            "SELECT DISTINCT accounts.name FROM reports JOIN accounts ON accounts.avatar = target WHERE reports.name = ?1 COLLATE NOCASE AND accounts.name <> ?1", static row => row.GetString(0), name);
        return answer + string.Concat(others.Select(static other => $" Somebody who was reported under that name is now called {Show(other)}."));
    }

    private static bool IsSame(string name, string? other) => string.Equals(name, other, StringComparison.OrdinalIgnoreCase);

    /// <summary>Bans that were written into the database may end later than any calendar.</summary>
    private string Show(long time) =>
        TimeZoneInfo.ConvertTime(DateTimeOffset.FromUnixTimeMilliseconds(Math.Min(time, DateTimeOffset.MaxValue.ToUnixTimeMilliseconds())), world.Settings.Clock.LocalTimeZone).ToString("yyyy-MM-dd HH:mm", CultureInfo.InvariantCulture);

    /// <summary>A name as it can be shown: what steers a terminal, or turns the direction of a text, does nothing.</summary>
    private static string Show(string? name) => name == null ? "somebody" : string.Concat(name.Select(static letter =>
        char.GetUnicodeCategory(letter) is UnicodeCategory.Control or UnicodeCategory.Format or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator ? '?' : letter));
}
