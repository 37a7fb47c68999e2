using Nuvra.Protocol;

namespace Nuvra.Server.Tests;

public sealed class LzStringTests
{
    /// <summary>The second texts were made by the algorithm's first program.</summary>
    [Theory]
    [InlineData("", "\u2020 ")]
    [InlineData("a", "\u10e8 ")]
    [InlineData("hello hello hello", "\u02e2\u4c2d\u4c3e\u6024\u50bb\u4a60 ")]
    [InlineData("שלום, Nuvra!", "\u5314\u0897\u20b5\u3a28\u5df0\u00f0\u00a0\u7225\u382d\u6047\u012c\u0442  ")]
    [InlineData("aaaaaaaaaaaaaaaaaaaaaaaaaaaaaa", "\u10e6\u5f39\u1220 ")]
    public void WritesAndReadsTheKnownForm(string text, string compressed)
    {
        Assert.Equal(compressed, LzString.Compress(text));
        Assert.Equal(text, LzString.Decompress(compressed));
    }

    [Theory]
    [InlineData("\u10e6\u5f39")]
    [InlineData("\u7fff\u7fff\u7fff ")]
    [InlineData("no")]
    public void RefusesWhatWasNotCompressed(string text) => Assert.Throws<FormatException>(() => LzString.Decompress(text));
}
