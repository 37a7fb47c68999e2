using Nuvra.Client.Foundation;
using Nuvra.Client.Startup;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>How assets are asked for, and which packages are downloaded, kept and let go of.</summary>
public class PackageTests
{
    private const int LoadFrames = 4;

    private static readonly string s_hash = PackageSource.Hash('a');

    [Theory]
    [InlineData("he_IL", "things:story", "base")]
    [InlineData("en_US", "things:story", "english")]
    [InlineData("en_US", "  Things:any/Folder/STORY ", "english")]
    [InlineData("en_US", "things:more", null)]
    [InlineData("en_US", "others:story", "other")]
    [InlineData("en_US", "unknown:story", null)]
    [InlineData("en_US", "things", null)]
    [InlineData("en_US", "things:others:story", null)]
    public void An_asset_comes_from_the_package_of_the_players_language(string locale, string id, string? text)
    {
        using var source = new PackageSource(locale);
        source.Offer("things", s_hash, ("any/folder/story", "base"), ("more", "base"));
        source.Offer("things_en_us", s_hash, ("story", "english"));
        source.Offer("others", s_hash, ("story", "other"));
        source.Offer("others", PackageSource.Hash('b'), ("story", "the second entry of a name does not count"));
        var request = source.Start().GetAsset(id);
        source.Step(LoadFrames);
        Assert.Equal((text == null ? AsyncState.Error : AsyncState.Success, text), (request.state, (request.result as TextAsset)?.Text));
    }

    [Fact]
    public void Copies_of_earlier_runs_are_used_while_nothing_changed_and_cleared_away_after()
    {
        using var source = new PackageSource();
        foreach (var name in new[] { "same", "changed", "damaged" })
            source.Offer(name, s_hash, ("story", "new"));
        var copy = PackageFile.Write([KeyValuePair.Create<string, Asset>("story", new TextAsset("kept"))]);
        foreach (var file in new[] { $"same_{s_hash}", $"changed_{PackageSource.Hash('b')}", $"gone_{s_hash}", "note" })
            source.Files.Write($"packages/{file}", copy);
        source.Files.Write($"packages/damaged_{s_hash}", copy[..^1]);
        var manager = source.Start();
        Assert.Equal([$"damaged_{s_hash}", "note", $"same_{s_hash}"], source.Files.List("packages"));

        var requests = new[] { "same", "changed", "damaged" }.Select(name => manager.GetAsset($"{name}:story")).ToList();
        source.Step(LoadFrames);
        Assert.Equal(["kept", "new", null], requests.Select(static request => (request.result as TextAsset)?.Text));
        Assert.Equal([$"changed_{s_hash}"], source.Fetched);
        // The next start downloads it.
        Assert.Equal([$"changed_{s_hash}", "note", $"same_{s_hash}"], source.Files.List("packages"));
    }

    [Fact]
    public void A_package_that_nobody_asks_for_is_let_go_and_comes_back_from_its_copy()
    {
        using var source = new PackageSource();
        source.Offer("idle", s_hash, ("story", ""));
        source.Offer("pinned", s_hash, ("story", ""), ("_DONT_UNLOAD", ""));
        var manager = source.Start();
        manager.GetAsset("idle:story");
        manager.GetAsset("pinned:story");
        source.Step(LoadFrames);
        manager.GetAsset("idle:story");
        source.Step(59);
        Assert.True(manager["idle"]!.ready);
        source.Step(1);
        Assert.Equal((false, true), (manager["idle"]!.ready, manager["pinned"]!.ready));
        var again = manager.GetAsset("idle:story");
        source.Step(LoadFrames);
        Assert.Equal((AsyncState.Success, 2), (again.state, source.Fetched.Count));
    }

    [Fact]
    public void Requests_outlast_a_lost_download_and_are_served_together()
    {
        using var source = new PackageSource { IsDown = true };
        source.Offer("things", s_hash, ("story", ""));
        var served = new List<string>();
        var manager = source.Start();
        manager.GetAsset("things:story", _ => served.Add("first"));
        manager.PreloadPackage("things");
        source.Step(LoadFrames);
        Assert.Equal((false, CachedPackage.State.Invalid), (manager.preloading, manager["things"]!.state));
        source.IsDown = false;
        manager.GetAsset("things:story", _ => served.Add("second"));
        manager.GetAsset("things:none", error: _ => served.Add("missing"));
        source.Step(LoadFrames);
        Assert.Equal(["missing", "second", "first"], served);
    }

    /// <summary>The place where the copy belongs is taken, as by a program that holds it.</summary>
    [Theory]
    [InlineData("packages")]
    [InlineData("packages/things_aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa/x")]
    public void A_disk_that_refuses_costs_no_asset(string taken)
    {
        using var source = new PackageSource();
        source.Offer("things", s_hash, ("story", "here"));
        source.Files.Write(taken, []);
        var request = source.Start().GetAsset("things:story");
        source.Step(LoadFrames);
        Assert.Equal("here", (request.result as TextAsset)?.Text);
        Assert.Contains(source.Wire.Log, static line => line.StartsWith("Warning [CachedPackage] Could not keep things_", StringComparison.Ordinal));
    }

    [Theory]
    [InlineData("../things", "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa")]
    [InlineData("a/things", "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa")]
    [InlineData("things", "/../../../../../../../../../evil")]
    [InlineData("", "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa")]
    public void A_package_whose_file_would_lie_elsewhere_is_refused(string name, string hash)
    {
        using var source = new PackageSource();
        source.Offer(name, hash, ("story", ""));
        source.Offer("sound", s_hash, ("story", ""));
        var manager = source.Start();
        Assert.Equal($"Invalid package name {name}!", manager.GetAsset($"{name}:story").errorMessage);
        Assert.NotNull(manager["sound"]);
    }
}
