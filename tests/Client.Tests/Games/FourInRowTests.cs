using Newtonsoft.Json.Linq;
using Nuvra.Activities.FourInRow;
using Nuvra.Activities.Multiplayer.Messages;
using Nuvra.Client.Activities;
using Nuvra.Client.Foundation;
using Winner = Nuvra.Activities.FourInRow.FourInRowActivity.Winner;

namespace Nuvra.Client.Tests;

public class FourInRowTests
{
    /// <summary>The four that are found first, column by column from the top.</summary>
    [Theory]
    [InlineData("....... ....... ....... ....... ....... ABABAB.", "", 1)]
    [InlineData("....... ....... ....... ....... ....... BAAAAB.", "1,5 2,5 3,5 4,5", 1)]
    [InlineData("....... ....... ....... ....... ....... .AAAAA.", "1,5 2,5 3,5 4,5", 0)]
    [InlineData("....... ....... ......B ......B ......B ......B", "6,2 6,3 6,4 6,5", 0)]
    [InlineData("....... ....... A...... BA..... BBA.... BBBA...", "0,2 1,3 2,4 3,5", 4)]
    [InlineData("....... ....... ......A .....AB ....ABB ...ABBB", "6,2 5,3 4,4 3,5", 0)]
    [InlineData("....... ....... ....... ....... AA..... .....AA", "", 2)]
    public void Four_of_a_kind_are_found(string rows, string expected, int heightOfFirst)
    {
        var board = rows.Split(' ');
        string? Owner(int column, int row) => board[row][column] == '.' ? null : board[row][column].ToString();
        Assert.Equal(expected, string.Join(' ', (FourInRowRules.GetWinningChain(Owner) ?? []).Select(static cell => $"{cell.x},{cell.y}")));
        Assert.Equal(heightOfFirst, FourInRowRules.GetColumnHeight(Owner, 0));
        Assert.False(FourInRowRules.IsBoardFull(Owner));
        Assert.True(FourInRowRules.IsBoardFull(static (_, _) => "A"));
    }

    [Fact]
    public void Messages_have_the_form_that_the_other_client_reads()
    {
        AssertJson("""{"type":"mpa","mpt":"mpt-end","sender":null,"reason":3,"who":null}""", new EndMessage { reason = EndMessage.EndReason.ActivityComplete, raw = "kept here" });
        AssertJson("""{"type":"mpa","mpt":"mpt-ready","sender":null}""", new PlayerReadyMessage());
        AssertJson("""{"type":"mpa","mpt":"mpt-fir-outro","sender":null,"winner":1,"timeout":false,"sequence":[{"x":2,"y":5}]}""", new FourInRowOutroMessage { winner = Winner.Player2, sequence = [new(2, 5)] });
        Assert.Equal(new(2, 5), """{"mpt":"mpt-fir-outro","winner":1,"sequence":[{"x":2,"y":5}]}""".AsModel<FourInRowOutroMessage>()!.sequence!.Single());
        var room = """{"type":"mpa","mpt":"mpt-state","id":7,"owner":"a","teams":[["a"],[null]]}""".AsModel<RoomStateMessage>()!;
        Assert.Equal((7, "a", (string?)null), (room.id, room.teams![0][0], room.teams[1][0]));
        Assert.Equal(EndMessage.EndReason.UserLeft, """{"type":"mpa","mpt":"mpt-ended"}""".AsModel<EndMessage>()!.reason);

        static void AssertJson(string expected, ActivityMessage message) => Assert.True(JToken.DeepEquals(JObject.Parse(expected), JObject.Parse(message.AsJSON())), message.AsJSON());
    }

    [Fact]
    public void The_best_comes_first_and_of_equal_ones_the_earlier()
    {
        var result = new MultiplayerActivityResult { teams = [["a"], ["b"]] };
        foreach (var (player, score) in (ValueTuple<string, float>[])[("b", 10), ("stranger", 99), ("a", 10)])
            result.SetScore(player, score);
        Assert.Equal("b a", Order());
        result.SetScore("a", 11);
        Assert.Equal("a b", Order());

        string Order() => string.Join(' ', result.playerScores.Select(static entry => entry.Key));
    }
}
