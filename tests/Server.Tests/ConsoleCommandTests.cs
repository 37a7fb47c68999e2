using Nuvra.Protocol;

namespace Nuvra.Server.Tests;

/// <summary>What a parent or a teacher types who looks after the world.</summary>
public sealed class ConsoleCommandTests : IDisposable
{
    private readonly TestWorld m_world = new();

    public void Dispose() => m_world.Dispose();

    [Fact]
    public void WhoWasReportedIsSentAwayAndLetInAgain()
    {
        var (dana, noa) = (Register("dana"), Register("נועה ב"));
        Assert.Equal("Nobody was reported.", Type("reports"));
        dana.Get("report/report", new { target = noa.Avatar, reason = 0 });
        m_world.Pass(TimeSpan.FromHours(25));
        noa = LogIn("נועה ב");
        dana.Get("report/report", new { target = noa.Avatar, reason = 0 });
        noa.Get("report/report", new { target = dana.Avatar, reason = 2 });

        Assert.Equal("נועה ב is banned until 2030-06-05 13:00.", Type("ban נועה ב 24"));
        var until = $"{new DateTimeOffset(2030, 6, 5, 13, 0, 0, TimeSpan.Zero).ToUnixTimeMilliseconds()}";
        Assert.Equal((CloseCode.Banned, until), noa.Closed);
        Assert.Equal((CloseCode.Banned, until), m_world.Enter(noa.Login!).Closed);
        Assert.Null(dana.Closed);
        Assert.Equal(
            ["2030-06-04 13:00  dana reported נועה ב: hurtful words, 2 times (banned until 2030-06-05 13:00)", "2030-06-04 13:00  נועה ב reported dana: asks for personal details"],
            Type("reports").Split(Environment.NewLine).Order());

        m_world.Server.Database.Change("UPDATE accounts SET bannedUntil = 999999999999999999 WHERE avatar = ?1", noa.Avatar);
        Assert.Contains("(banned until 9999-12-31 23:59)", Type("reports"), StringComparison.Ordinal);
        Assert.Equal("נועה ב may come in again.", Type("pardon נועה ב"));
        Assert.Null(m_world.Enter(noa.Login!).Closed);
        Assert.Equal("נועה ב was not banned.", Type("pardon נועה ב"));
    }

    [Fact]
    public void ANameThatWentToSomebodyElseMisleadsNobody()
    {
        var (guest, reporter) = (m_world.Player(), m_world.Player());
        var name = (string)guest.Account!["username"]!;
        reporter.Get("report/report", new { target = guest.Avatar, reason = 1 });
        guest.Get("auth/upgrade_temporary", new { username = "noa", password = "sea-star", gender = "female", skinTone = 0 });
        Assert.EndsWith($"reported noa, then called {name}: a bad name", Type("reports"), StringComparison.Ordinal);
        Assert.Equal($"Nobody is called {name}. Somebody who was reported under that name is now called noa.", Type($"ban {name} 1"));
        Assert.Null(guest.Closed);
        Type("ban NOA 1");
        Assert.Equal(CloseCode.Banned, guest.Closed?.Code);
    }

    [Theory]
    [InlineData("ban dana", "whole hours")]
    [InlineData("ban dana 1.5", "whole hours")]
    [InlineData("ban dana -1", "whole hours")]
    [InlineData("ban dana 0", "whole hours")]
    [InlineData("ban dana 99999999999", "whole hours")]
    [InlineData("ban 24", "whole hours")]
    [InlineData("ban \u001b[2Jdan\u202ea 24", "Nobody is called ?[2jdan?a.")]
    [InlineData("pardon", "pardon NAME")]
    [InlineData("notice Hello", "notice Title|Text")]
    [InlineData("something", "ban NAME HOURS")]
    public void WhatIsWrittenWrongDoesNothingAndSaysHowItIsWritten(string line, string answer)
    {
        var dana = Register("dana");
        dana.Received.Clear();
        Assert.Contains(answer, Type(line), StringComparison.Ordinal);
        Assert.Null(dana.Closed);
        Assert.Empty(dana.Received);
    }

    [Fact]
    public void ANoticeMayHoldAnything()
    {
        var player = m_world.Player();
        Type("notice Party | At 6|7, bring cake");
        Assert.Equal(("Party", "At 6|7, bring cake"), ((string?)player.Received[^1]["title"], (string?)player.Received[^1]["message"]));
    }

    private string Type(string line) => new ConsoleCommands(m_world.Server).Execute(line);

    private TestClient Register(string username)
    {
        m_world.Gateway().Get("auth/register", new { username, password = "sea-star", gender = "female", skinTone = 0 });
        return LogIn(username);
    }

    private TestClient LogIn(string username) => m_world.Enter(m_world.Gateway().Get("auth/login", new { username, password = "sea-star" }));
}
