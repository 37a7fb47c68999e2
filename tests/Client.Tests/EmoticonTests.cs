using Nuvra.Client.Avatar;

namespace Nuvra.Client.Tests;

public sealed class EmoticonTests : IDisposable
{
    private readonly LoggedInPlayer m_game = new();

    public void Dispose() => m_game.Dispose();

    /// <summary>Stickers can be done without, the album cannot.</summary>
    [Theory]
    [InlineData(0, 0, true, true)]
    [InlineData(3, 3, true, true)]
    [InlineData(4, 0, true, false)]
    [InlineData(0, 4, false, true)]
    public void Stickers_and_album_are_asked_for_four_times(int lostLists, int lostAlbums, bool isReady, bool isKnown)
    {
        var manager = m_game.Start<EmoticonManager>();
        Answer("emoticon/list", lostLists, """[{"_id":"1","name":"wave"},{"_id":"2","name":"wave"}]""");
        Answer("emoticon/get_catalog", lostAlbums, """{"name":"emoticons_album"}""");
        Assert.Equal((isReady, isKnown), (manager.initialized, manager.GetEmoticon("wave")?.guid == "1"));
        Assert.Null(manager.GetEmoticon("wave "));
        Assert.Empty(m_game.Waiting("emoticon/list").Concat(m_game.Waiting("emoticon/get_catalog")));
        // The pictures are not there: nothing shows, and nobody stumbles over it.
        manager.ShowEmoticon(manager.Object, "wave");
        Assert.Empty(manager.Object.Children);
    }

    private void Answer(string operation, int losses, string data)
    {
        for (var i = 0; i < Math.Min(losses, 4); i++)
            m_game.Answer(operation, null);
        if (losses < 4)
            m_game.Answer(operation, data);
    }
}
