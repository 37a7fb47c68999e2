using System.Globalization;
using System.Reflection;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Tests;

/// <summary>
/// What the settings of games must hold, beyond being readable: where a line here is broken, a game can't be won, can't
/// end or treats somebody unfairly. A fault names file, line and rule.
/// </summary>
public sealed class GameRuleTests
{
    private static readonly string s_packages = typeof(GameRuleTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Packages").Value!;

    private sealed record Rule(string File, string Entry, string Says, Func<XElement, bool> Holds);

    private static readonly Rule[] s_rules =
    [
        .. ((string[])["gacha-pop", "gacha-boom", "gacha-special"]).SelectMany(static game => (Rule[])
        [
            new($"bubble-shooter/{game}", "", "begins above the row that warns", static game => Number(game, "StartingRowsCount") < Number(game, "WarningRow")),
            new($"bubble-shooter/{game}", "TotalColors", "has one to six colours", static colours => Number(colours, "initial") >= 1 && Number(colours, "cap") <= 6),
            new($"bubble-shooter/{game}", "BoardSpeed", "sinks faster and faster, or it never ends", static speed => Number(speed, "initial") > 0 && Number(speed, "increase") > 0),
        ]),

        new("activity-runes/RunesConfig", "Level", "has room for its stones", static level => Number(level, "NumberOfPairs") is >= 1 and <= 10),
        new("activity-runes/RunesConfig", "Level", "has as many different stones as pairs", static level =>
            Number(level, "FamiliesToUse") * (Number(level, "DifficultyMaximum") - Number(level, "DifficultyMinimum") + 1) >= Number(level, "NumberOfPairs")),
        new("activity-runes/RunesConfig", "Level", "says for each turn whether it goes left or right", static level =>
            ((string[])["Inner", "Outer"]).All(ring => Text(level, "RotationsOrder" + ring) is var order && order.Length == Number(level, "RotationsCount" + ring) && order.All(static turn => turn is 'L' or 'R'))),

        new("activity-safecrack/SafeCrackConfig", "Level", "has a field for each digit", static level => Number(level, "circleSectors") >= Number(level, "combinationDigits")),
        new("activity-safecrack/SafeCrackConfig", "Level", "has three to six digits to find", static level => Number(level, "combinationLength") is >= 3 and <= 6),

        new("hangman-config/hangman-config", "Settings", "melts the eight pieces of ice", static settings => Number(settings, "MaxStrikes") == 8),
        new("trivia-config/TriviaConfig", "Settings", "leaves time to read", static settings => Number(settings, "questionTime") >= 15),
        new("mp-trivia-config/MultiplayerTriviaConfig", "", "lets slow readers answer, too", static game => Number(game, "GRACE_PERIOD") >= 10 && Number(game, "GRACE_PERIOD") < Number(game, "TIME_TO_ANSWER")),
        new("quickdraw-config/QuickDrawConfig", "", "waits for a slow line before it says who was faster", static game => Number(game, "interactGracePeriod") >= 0.5),
        new("quickdraw-config/QuickDrawConfig", "", "keeps the signal a surprise", static game => Number(game, "drawMinimumDuration") >= 1.5 && Number(game, "drawMaximumDuration") >= Number(game, "drawMinimumDuration") + 2),
        // The server ends a game in which nothing happens for 90 seconds.
        new("estates-config/EstatesConfig", "Settings", "has shorter turns than the server's patience", static settings => Number(settings, "TurnTimeout") is > 0 and < 90),
        new("estates-config/EstatesConfig", "Zone", "has four rents and three houses that get dearer", static zone =>
            Numbers(zone, "Payout") is { Length: 4 } rents && Numbers(zone, "Upgrade") is { Length: 3 } houses && IsRising(rents) && IsRising(houses)),

        .. ((string[])["activity-breakout/breakout-config", "activity-beebreaker/beebreaker-config"]).Select(static file =>
            new Rule(file, "Settings", "has balls that fly at a sound speed for its picture, and columns", static settings => Number(settings, "BallSpeed") is > 1 and < 4 && Number(settings, "Columns") is >= 5 and <= 7)),
        new("activity-breakout/breakout-config", "Levels/*", "fills each cell with one thing", static level => IsWhole(level, "BrickProbability", "PowerupProbability", "EmptyProbability")),
        new("activity-breakout/breakout-config", "Levels/*", "has one kind for each pickup", static level => IsWhole(level, "BallProbability", "AngleProbability", "LaserProbability")),
        new("activity-breakout/breakout-config", "Levels", "gets harder to leave, and ends with a level without an end", static levels =>
            levels.Elements().Select(static level => Number(level, "ScoreToLevelUp")).ToArray() is [.. var goals, 0] && IsRising(goals)),
        // Each broken cell after the goal of a level would count as another level.
        new("activity-beebreaker/beebreaker-config", "Levels", "has one level", static levels => levels.Elements().Count() == 1),
        new("activity-bricks/bricks-config", "Settings", "has one kind for each brick, however many rows have come", static settings =>
            IsWhole(settings, [.. Enumerable.Range(1, 5).Select(static level => $"Level{level}BrickChance")]) && Math.Abs(Enumerable.Range(1, 5).Sum(level => Number(settings, $"Level{level}BrickDelta"))) < 1e-6),
        new("activity-bouncer/bouncer-config", "PowerupTimes", "knows all three kinds", static times =>
            times.Elements().Select(static time => Text(time, "Name")).Order().SequenceEqual(["BigBall", "Flippers", "MultiBall"])),
        new("activity-bouncer/bouncer-config", "Settings", "gives small hands a second between two taps", static settings => Number(settings, "FirstKickForce") / -Numbers(settings, "Gravity")[1] >= 0.9),

        new("activity-blocker/blocker-config", "Enemies/*", "takes one sock, as many as leave the line", static enemy => Number(enemy, "HealthPerHit") == 1),
        new("activity-blocker/blocker-config", "DrySock", "hangs up one sock", static sock => Number(sock, "Param") == 1),
        new("activity-blocker/blocker-config", "Wave", "ends, and has pauses", static wave => Number(wave, "EnemyCount") >= 1 && Number(wave, "SpawnMin") > 0 && Number(wave, "SpawnMax") >= Number(wave, "SpawnMin")),
        new("activity-turret/activity-turret-config", "Wave", "throws things that can be seen", static wave => Number(wave, "waveProjectileSizeMultiplier") > 0),
        // A wave waits for each of its things.
        new("activity-turret/activity-turret-config", "WaveProjectile", "comes at all", static thrown => Number(thrown, "projectileProbability") > 0),
        new("activity-turret/activity-turret-config", "WavePowerup", "stands in the list of power-ups", static present =>
            present.Document!.Descendants("Powerup").Any(powerup => Text(powerup, "type") == Text(present, "powerupType"))),

        .. ((string[])["activity-hollywood-diner/hollywood-diner-config", "activity-diner-cinema/diner-cinema-config"]).SelectMany(static file => (Rule[])
        [
            new(file, "Settings", "has guests with pictures: the tenth would have another kind of name", static settings => Number(settings, "CustomerTypes") is >= 1 and <= 9),
            new(file, "Settings", "has lists without blanks, which would become part of a name", static settings => !settings.Attributes().Any(static list => list.Value.Contains(", "))),
            new(file, "Level", "has guests who wait", static level => Number(level, "customers") >= 1 && Number(level, "patience") >= 3),
        ]),
        new("activity-hollywood-diner/hollywood-diner-config", "Level", "orders what fits on the tray", static level =>
            Number(level, "ingMin") is >= 1 and var least && Number(level, "ingMax") is <= 8 and var most && least <= most && Number(level, "mistakeCost") is > 0 and < 1),
        new("activity-hollywood-diner/hollywood-diner-config", "Level", "unlocks what there is", static level =>
            Number(level, "types") + 2 <= Text(level.Parent!.Parent!.Element("Settings")!, "Ingredients").Split(',').Length),
        new("activity-diner-cinema/diner-cinema-config", "Level", "unlocks what there is", static level =>
            ((string[])["drinkSizes", "drinkTypes", "popcornSizes", "popcornToppings", "extras"]).All(kind =>
                Number(level, kind) <= Text(level.Parent!.Parent!.Element("Settings")!, char.ToUpperInvariant(kind[0]) + kind[1..]).Split(',').Length)),

        new("activity-hollywood-whack/hollywood-whack-config", "Mole", "has a picture with three digits, and from the sixth on a friend who dives fast", static mole =>
            Text(mole, "Sprite") is { Length: 3 } look && Number(mole, "Hits") == 0 == (int.Parse(look, CultureInfo.InvariantCulture) >= 6) && (Number(mole, "Hits") > 0 || Number(mole, "Speed") <= 0.2)),
        new("activity-hollywood-whack/hollywood-whack-config", "Wave", "knows how often each one comes", static wave =>
            Numbers(wave, "TypeProbability") is var weights && weights.Length == wave.Document!.Descendants("Mole").Count() && weights.Take(5).Sum() > 0),
        new("activity-hollywood-whack/hollywood-whack-config", "Wave", "has more guests than its number, or it never ends", static wave =>
            Number(wave, "TotalMoles") > wave.ElementsBeforeSelf().Count() + 1 && Number(wave, "DelayMin") <= Number(wave, "DelayMax")),

        new("activity-memory/memory-config", "WrongAnswerLimit", "forgives a round in which somebody only looked", static limit => int.Parse(limit.Value, CultureInfo.InvariantCulture) > 4),
        new("activity-memory/memory-config", "", "has more garments of each kind than anybody chooses from", static game =>
            game.Elements().Where(static list => list.Name.LocalName.StartsWith("Items", StringComparison.Ordinal)).Select(static list => list.Value.Split(',').Select(static item => item.Trim()).Distinct().Count()).ToArray() is { Length: 4 } lists && lists.Min() > 6),
        // Under another name it is not read.
        new("activity-london-tapper/london-tapper", "", "is called TapperConfig", static game => game.Name == "TapperConfig"),
        new("activity-london-tapper/london-tapper", "SpawnPoints", "throws from the first second on", static points => points.Elements().Any(static point => Number(point, "TimeBeforeActive") == 0)),
        new("activity-london-tapper/london-tapper", "ItemTypes", "begins with something to eat", static items =>
            items.Elements().Where(static item => Number(item, "TimeBeforeActive") == 0).Select(static item => Text(item, "PrefabName")).ToArray() is { Length: > 0 } first && !Array.Exists(first, static name => name.Contains("Bomb"))),
        new("activity-london-tapper/london-tapper", "GlobalParameters", "always leaves a moment between two throws", static settings =>
            Number(settings, "InitialSpawnInterval") - Math.Floor(Number(settings, "Time") / Number(settings, "SpawnIntervalDecreaseInterval")) * Number(settings, "SpawnIntervalDecreaseStep") > 0.3),

        new("catchfood-config/CatchFoodConfig", "", "has a mixer that is at the other end before the fruit", static game =>
            (Number(game, "LaneCount") - 1) * Number(game, "LaneOffset") / Number(game, "PlayerSpeed") is > 0 and < 1),
        new("catchfood-config/CatchFoodConfig", "BadItemProbability", "leaves more fruit than other things", static share => Number(share, "cap") <= 0.5),
        new("viz-finder-config/viz-finder-config", "Settings", "has a clock that runs out, and a bonus that does, too", static settings =>
            Number(settings, "gameTime") > 0 && Number(settings, "objectiveDelta") >= 0 && Number(settings, "timeBonusDelta") <= -1),
        new("viz-finder-config/viz-finder-config", "Settings", "lays out more than is wanted, on each beach", static settings =>
            Number(settings, "numItems") > 2 * Number(settings, "numObjectives") && Number(settings, "itemDelta") >= Number(settings, "objectiveDelta")),
        new("activity-drumline/DrumlineConfig", "SequenceIncreaseAmount", "makes each tune longer", static amount => Number(amount, "initial") >= 1 && Number(amount, "cap") >= 1),
        new("activity-drumline/DrumlineConfig", "InputTime", "leaves time to think", static time => Number(time, "cap") >= 1.5),

        new("activity-devad-siderunner/devad-siderunner-config", "", "counts 200 lamps while somebody still looks", static flight => Number(flight, "scoreCountSpeed") is > 0 and <= 0.02),
        new("activity-devad-siderunner/devad-siderunner-config", "", "has gaps between its chunks", static flight => Number(flight, "obstacleInterval") > 12 && Number(flight, "minObstacles") is >= 1 and var least && least <= Number(flight, "maxObstacles")),
        .. ((string[])["obstacle_chunks", "coin_chunks", "special_chunks"]).Select(static chunks =>
            new Rule($"activity-devad-siderunner/{chunks}.template", "*", "is at most 12 wide, but for lamps that lead to it, and lies between floor and ceiling", static chunk =>
                Reach(chunk, 1) <= 4.5 && chunk.Descendants("object").All(static thing => Triple(thing, "pos")[0] is var x && x <= 6 && x >= (thing.Element("SiderunnerObstacleSpawn") == null ? -21 : -6)))),

        new("activity-devad-sling/devad-sling", "", "keeps carriages and their doors together", static tram => Number(tram, "backgroundInterval") == 10 && Text(tram, "obstacleInterval") is "" or "10"),
        new("activity-devad-sling/carriages.template", "*", "is at most 10 long, closed but for a door, and has two straps", static carriage =>
            Reach(carriage, 1) <= 5 && Named(carriage, "Door") != null && carriage.Descendants("SlingPegSpawn").Count() >= 2),

        new("stacking-config/devad-stacking", "block", "is a storey that there is", static block => Named(Load("activity-devad-stacking/Stacking.template"), "Blocks")!.Elements().Any(storey => Text(storey, "name") == Text(block, "prefabName"))),
        new("stacking-config/devad-stacking", "blocks", "has somebody for the ground floor", static blocks => blocks.Elements().Any(static block => Number(block, "firstGain") == 0 && Number(block, "probability") > 0)),
        new("activity-devad-stacking/Stacking.template", "physics", "holds a high tower", static physics => Number(physics, "parts") >= 10),
        new("activity-devad-stacking/Stacking.template", "", "has a ground that no first storey misses", static game => Triple(Named(game, "Ground")!.Element("boxCollider")!, "size")[0] >= 10),

        new("activity-pellmarsh/Pellmarsh.template", "QPXLane", "has room for all who cross it, and clears each of them away", static lane =>
            (Triple(lane, "laneEnd")[2] - Triple(lane, "laneStart")[2]) / Math.Ceiling(Triple(lane, "movingObjectsNumber")[1] - 1) >= 2 * Number(lane, "minimumObjectGap")
            && Text(lane, "movingObjects").Split(' ').All(thing => IsCleared(lane.Document!, thing))),
        new("activity-pellmarsh/Pellmarsh.template", "ObjectDrop", "is cleared away behind the frog", static drop => IsCleared(drop.Document!, Text(drop, "droppedObject"))),
        // Or he takes all lives at once.
        new("activity-pellmarsh/Pellmarsh.template", "", "has an elephant who starts well behind the frog, and falls back after each hug", static game =>
            Named(game, "Elephant") is { } elephant && Triple(elephant, "pos")[0] <= -5 && elephant.Descendants("TouchFunction").Select(static touch => Text(touch, "functionName")).SequenceEqual(["Die", "ResetDeathLine"])),

        new("lanes-config/LanesConfig", "Level", "is faster than the one before, and sends chunks that there are", static level =>
            Number(level, "speed") > (level.PreviousNode is XElement before ? Number(before, "speed") : 0)
            && Numbers(level, "chunks").All(id => level.Document!.Descendants("Chunk").Any(chunk => Number(chunk, "Id") == id))),
        new("lanes-config/LanesConfig", "Tile", "lies on a lane, and wants no more taps than it shows", static tile =>
            Number(tile, "Lane") is >= 1 and <= 4 && Number(tile, "Row") is >= 0 and <= 3 && (Text(tile, "Type") != "Multi" || Number(tile, "Counter") is 2 or 3)),
        new("lanes-config/LanesConfig", "Tiles", "has a field for each tile, and birds that come almost in their order", static tiles =>
            tiles.Elements().Select(static tile => (Text(tile, "Lane"), Text(tile, "Row"))).Distinct().Count() == tiles.Elements().Count()
            && tiles.Elements().Where(static tile => Text(tile, "Type") == "Ordered").OrderBy(static tile => Number(tile, "Counter")).ToArray() is var birds
            && birds.Select(static bird => Number(bird, "Counter")).SequenceEqual(Enumerable.Range(1, birds.Length).Select(static number => (double)number))
            && birds.Zip(birds.Skip(1)).All(static pair => Number(pair.First, "Row") <= Number(pair.Second, "Row") + 1)),
    ];

    [Fact]
    public void Settings_make_games_that_can_be_played()
    {
        var faults = new List<string>();
        foreach (var file in s_rules.GroupBy(static rule => rule.File))
        {
            var settings = Load(file.Key);
            foreach (var rule in file)
            {
                var entries = Find(settings, rule.Entry).ToList();
                if (entries.Count == 0)
                    faults.Add($"{rule.File} has no {rule.Entry}");
                faults.AddRange(entries.Where(entry => !rule.Holds(entry)).Select(entry => $"{rule.File}({((IXmlLineInfo)entry).LineNumber}): no {entry.Attribute("name")?.Value ?? entry.Name.LocalName} that {rule.Says}"));
            }
        }
        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    private static XElement Load(string file) => XDocument.Load(Path.Combine(s_packages, file + ".xml"), LoadOptions.SetLineInfo).Root!;

    /// <summary>The root for no name, its children for "*", all children of an element for "its name/*".</summary>
    private static IEnumerable<XElement> Find(XElement settings, string entry) => entry switch
    {
        "" => [settings],
        "*" => settings.Elements(),
        _ when entry.EndsWith("/*", StringComparison.Ordinal) => settings.Descendants(entry[..^2]).Elements(),
        _ => settings.Descendants(entry),
    };

    /// <summary>An attribute, or a child element with its name.</summary>
    private static string Text(XElement entry, string name) => entry.Attribute(name)?.Value ?? entry.Element(name)?.Value ?? "";

    private static double Number(XElement entry, string name) => Text(entry, name) is { Length: > 0 } text ? double.Parse(text, CultureInfo.InvariantCulture) : 0;

    private static double[] Numbers(XElement entry, string name) => [.. Text(entry, name).Split(',').Select(static text => double.Parse(text, CultureInfo.InvariantCulture))];

    private static bool IsWhole(XElement entry, params string[] shares) => Math.Abs(shares.Sum(share => Number(entry, share)) - 1) < 1e-6;

    private static bool IsRising(double[] numbers) => numbers.Zip(numbers.Skip(1)).All(static pair => pair.First < pair.Second);

    /// <summary>An object of a template.</summary>
    private static XElement? Named(XElement template, string name) => template.DescendantsAndSelf("object").FirstOrDefault(thing => Text(thing, "name") == name);

    /// <summary>Numbers with blanks between them; what is not written is 0.</summary>
    private static double[] Triple(XElement entry, string name) => Text(entry, name) is { Length: > 0 } text ? [.. text.Split(' ').Select(static number => double.Parse(number, CultureInfo.InvariantCulture))] : new double[3];

    /// <summary>How far something in it lies from its middle.</summary>
    private static double Reach(XElement chunk, int axis) => chunk.Descendants("object").Max(thing => Math.Abs(Triple(thing, "pos")[axis]));

    /// <summary>Whether it goes when the camera has left it behind, by itself or like the template it is made from.</summary>
    private static bool IsCleared(XDocument game, string path) => Named(game.Root!, path[(path.LastIndexOf('/') + 1)..]) is { } thing
        && (thing.Element("QPXRemoveAfterDistance") != null || Text(thing, "use") is { Length: > 0 } original && Load(original.Replace(':', '/') + ".template").Element("QPXRemoveAfterDistance") != null);
}
