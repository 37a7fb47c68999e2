using System.Xml.Linq;
using Nuvra.Activities.QuickDraw;
using static Nuvra.Activities.QuickDraw.QuickDrawActivity.QuickDrawConfig;

namespace Nuvra.Client.Tests;

public class QuickDrawTests
{
    /// <summary>Only what comes after the signal hits, and of two hits the earlier one counts.</summary>
    [Theory]
    [InlineData(0.3f, 0.4f, 0)]
    [InlineData(0.4f, 0.3f, 1)]
    [InlineData(0.3f, 0.3f, 1)]
    [InlineData(0.9f, -0.2f, 0)]
    [InlineData(-0.2f, 0.9f, 1)]
    [InlineData(0.9f, 0, 0)]
    [InlineData(0, 0.9f, 1)]
    [InlineData(-0.2f, -0.1f, -1)]
    [InlineData(0, -0.1f, -1)]
    public void The_faster_one_after_the_signal_wins(float host, float guest, int winner) => Assert.Equal(winner, QuickDrawActivity.GetRoundWinner(host, guest));

    [Fact]
    public void Settings_are_found_by_their_names()
    {
        var config = QuickDrawActivity.ParseConfig(XDocument.Parse("""<QuickDrawConfig targetScore="3" readyDuration="1.5" introDuration="9" LEFT_READY_POSE="Aim" SOUND_bullet-hit="hit"/>"""));
        Assert.Equal((3, 1.5f, 0, "Aim", "", "hit", ""), (config.targetScore, config.readyDuration, config.outroDuration, config.LEFT_READY_POSE, config.ROUND_TEXT, config.sounds[Sound.BulletHit], config.sounds[Sound.Zlof]));
    }
}
