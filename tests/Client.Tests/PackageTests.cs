using Nuvra.Client.Foundation;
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
        source.Step(LoadFrames * 2);
        Assert.Equal(["kept", "new", "new"], requests.Select(static request => (request.result as TextAsset)?.Text));
        Assert.Equal([$"changed_{s_hash}", $"damaged_{s_hash}"], source.Fetched);
        Assert.Equal([$"changed_{s_hash}", $"damaged_{s_hash}", "note", $"same_{s_hash}"], source.Files.List("packages"));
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

    /// <summary>In a full place everybody dressed at another time.</summary>
    [Fact]
    public void What_somebody_still_wears_is_not_read_a_second_time()
    {
        using var source = new PackageSource();
        source.Offer("clothes", s_hash, new Dictionary<string, Asset> { ["hat"] = new Template("<object name=\"Hat\"/>") });
        var manager = source.Start();
        var worn = manager.GetAsset("clothes:hat");
        source.Step(LoadFrames + 60);
        Assert.False(manager["clothes"]!.ready);
        GC.Collect();
        var again = manager.GetAsset("clothes:hat");
        source.Step(LoadFrames);
        Assert.Same(worn.result, again.result);
        Assert.Same(worn.result, source.Wire.Stage.Assets.Get<Template>("clothes:hat"));
    }

    [Fact]
    public void A_package_that_somebody_lives_off_stays_until_the_last_one_lets_go()
    {
        using var source = new PackageSource("en_US");
        source.Offer("game", s_hash, ("story", ""));
        source.Offer("game_en_us", s_hash, ("story", ""));
        var manager = source.Start();
        manager.Hold("Game");
        manager.Hold("game");
        manager.GetAsset("game:story");
        source.Step(LoadFrames + 100);
        manager.Release("game");
        source.Step(100);
        Assert.True(manager["game_en_us"]!.ready);
        manager.Release("game");
        source.Step(59);
        Assert.True(manager["game_en_us"]!.ready);
        source.Step(1);
        Assert.False(manager["game_en_us"]!.ready);
    }

    [Fact]
    public void What_comes_with_the_program_can_be_asked_for_like_all_else()
    {
        using var source = new PackageSource();
        source.Wire.Stage.Assets.Add("builtin", [KeyValuePair.Create<string, Asset>("folder/note", new TextAsset("here"))]);
        var manager = source.Start();
        var heard = new List<string?>();
        manager.GetAsset("builtin:Note", found => heard.Add((found as TextAsset)?.Text));
        manager.GetAsset("builtin:none", error: _ => heard.Add("missing"));
        Assert.Empty(heard);
        source.Step(1);
        Assert.Equal(["here", "missing"], heard);
    }

    /// <summary>Each case: what comes instead of the package, how often, and what becomes of the requests.</summary>
    [Theory]
    [InlineData(false, 1, "missing second first")]
    [InlineData(true, 1, "missing second first")]
    [InlineData(false, 7, "missing second first")]
    [InlineData(true, 7, "missing second first")]
    [InlineData(true, 99, "lost lost lost")]
    [InlineData(false, 99, "lost lost lost")]
    public void A_lost_download_is_tried_again_before_anybody_hears_of_it(bool isPageInstead, int times, string expected)
    {
        using var source = new PackageSource();
        source.Offer("things", s_hash, ("story", ""));
        source.LostDownloads = times;
        source.PageInstead = isPageInstead;
        var served = new List<string>();
        var manager = source.Start();
        manager.GetAsset("things:story", _ => served.Add("first"), _ => served.Add("lost"));
        manager.PreloadPackage("things");
        source.Step(LoadFrames);
        Assert.True(manager.preloading);
        manager.GetAsset("things:story", _ => served.Add("second"), _ => served.Add("lost"));
        manager.GetAsset("things:none", error: message => served.Add(message!.Contains("none") ? "missing" : "lost"));
        source.Step(LoadFrames);
        Assert.Single(source.Fetched);
        for (var time = 0; time < 30; time++)
            source.Wire.Run(1);
        Assert.Equal(expected, string.Join(' ', served));
        Assert.False(manager.preloading);

        // The line may be back later.
        source.LostDownloads = 0;
        var later = manager.GetAsset("things:story");
        source.Step(LoadFrames);
        Assert.Equal(AsyncState.Success, later.state);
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

    /// <summary>A guest whose password finds no room is gone at the next start.</summary>
    [Fact]
    public void On_a_nearly_full_disk_no_package_takes_the_last_room()
    {
        using var source = new PackageSource { FreeRoom = 1 << 20 };
        source.Offer("things", s_hash, ("story", "here"));
        var request = source.Start().GetAsset("things:story");
        source.Step(LoadFrames);
        Assert.Equal("here", (request.result as TextAsset)?.Text);
        Assert.Empty(source.Files.List("packages"));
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
