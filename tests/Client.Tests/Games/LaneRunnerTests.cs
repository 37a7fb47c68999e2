/*
 * Checks the lane runner's settings, power-ups, swipes and, above all, the rows of obstacles that
 * RunnerTrack makes up. Street stands in for the visible road: the track calls it to place things
 * and to ask what lies where, and it keeps them in a dictionary by lane and row. On that record it
 * either lets a runner go straight on until something is hit, or searches whether any series of
 * moves gets through. Both walks feed the track as the game would: first the rows in sight, then,
 * for each row run, GrowHarder, one new row far ahead and PlaceFirstInWay.
 */
using System.Reflection;
using System.Xml.Linq;
using Nuvra.Activities.LaneRunner;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class LaneRunnerTests
{
    /// <summary>As in both games, with more in the way from the start.</summary>
    private const string Settings = """
        SpeedStart="0.13" SpeedStep="0.006" SpeedIncreaseInterval="40" MaximumLogicalSpeed="0.4" SpeedStepAfterThreshold="0.002" ProbabilityObstacleTall="0.15"
        ProbabilityObstacleShort="0.15" ProbabilityThreeLane="0.05" StepIncreaseObstacleTall="0.02" StepIncreaseObstacleShort="0.02" StepIncreaseThreeLane="0.02" ProbabilityPowerup="0.01" FirstObstacleDistance="48"
        """;

    /// <summary>
    /// Only what is passed here is set; the rest falls back to the defaults of RunnerParameters.
    /// </summary>
    private static RunnerParameters Read(string attributes, string inner = "") => RunnerParameters.Read(XDocument.Parse($"<RunnerConfig {attributes}>{inner}</RunnerConfig>"));

    [Theory]
    [InlineData("", GameType.Normal)]
    [InlineData("<GameType>survival</GameType>", GameType.Survival)]
    [InlineData("<GameType>hungry</GameType>", GameType.Normal)]
    public void An_empty_document_runs_with_plain_settings(string inner, GameType type)
    {
        // A game type that is not known, such as "hungry", falls back to Normal. The three lanes
        // lie 3 apart around 0.
        var parameters = Read("", inner);
        Assert.Equal((type, 3, 0.1f, "london-runner"), (parameters.gameType, parameters.NumberOfLanes, parameters.SpeedStart, parameters.sounds.Music));
        Assert.Equal([-3, 0, 3], Enumerable.Range(0, 3).Select(parameters.GetLanePosition));
    }

    [Fact]
    public void There_is_a_way_through_ten_thousand_rows_and_through_any_beginning()
    {
        for (var seed = 1; seed <= 500; seed++)
        {
            // Many seeds over a short way try out many beginnings; the few long runs below reach
            // the rows where the obstacle settings have grown.
            var end = new Street(new RandomSource(seed)).FindWay(Read(Settings), rows: 150);
            Assert.True(end == null, $"With seed {seed} nobody gets further than {end}");
        }
        for (var seed = 1; seed <= 5; seed++)
        {
            var street = new Street(new RandomSource(seed));
            var end = street.FindWay(Read(Settings), rows: 10_000);
            Assert.True(end == null, $"With seed {seed} nobody gets further than {end}");
            // An almost empty street would have a way through too, so the number of obstacles must
            // show that the search had something to avoid.
            Assert.InRange(street.Obstacles, 500, 5000);
        }
    }

    /// <summary>Who runs on in any lane, as both games are set.</summary>
    [Theory]
    [InlineData("Kruger")]
    [InlineData("London")]
    public void After_six_seconds_something_stands_in_ones_own_way(string city)
    {
        // The build writes the folder of the packages into the assembly's metadata; without that
        // entry First throws.
        var packages = typeof(LaneRunnerTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Packages").Value!;
        var parameters = RunnerParameters.Read(XDocument.Load(Path.Combine(packages, "lane-runner", $"{city}RunnerConfig.xml")));
        // The times are sorted, so the indexes below are ranks: 0 is the quickest of 500 runs, 250
        // the middle, 475 leaves about one in twenty above it, and ^1 is the slowest.
        var seconds = Enumerable.Range(1, 500).Select(seed => new Street(new RandomSource(seed)).RunIntoSomething(parameters, lane: seed % 3)).Order().ToList();
        Assert.InRange(seconds[0], 3.5f, 6);
        Assert.InRange(seconds[250], 5, 7);
        Assert.InRange(seconds[475], 5, 10);
        Assert.InRange(seconds[^1], 5, 15);
    }

    [Fact]
    public void A_new_power_up_takes_the_place_of_the_last()
    {
        // Superman is measured by distance, not time: begun at 250, it has half left at 300
        // although 20 seconds go by, and is over at 350. So the distance must be set before the
        // state is.
        var progression = new RunnerProgression { Distance = 250 };
        var powerups = new RunnerGamePowerups(Read(""), progression) { State = Powerup.Superman };
        progression.Distance = 300;
        powerups.OnUpdate(20);
        Assert.Equal((0.5f, 2f, true), (powerups.PowerupCountdown, powerups.speedMultiplier, powerups.isInvulnerable));
        progression.Distance = 350;
        powerups.OnUpdate(0);
        Assert.Equal(Powerup.Normal, powerups.State);

        powerups.State = Powerup.ScoreBonus;
        powerups.OnUpdate(8);
        // Taking the shield starts the countdown at 1 again and drops the score bonus, instead of
        // adding to what was running. Ten seconds later it has run out.
        powerups.State = Powerup.Shield;
        Assert.Equal((1f, 1f), (powerups.PowerupCountdown, powerups.scoreMultiplier));
        powerups.OnUpdate(10);
        Assert.Equal(Powerup.Normal, powerups.State);
    }

    /// <summary>Places of the finger, a frame each, from the middle of a window of 1000 pixels.</summary>
    [Theory]
    [InlineData("0 0  20 0  60 2  90 4  120 6  200 8  300 8", "1 0")]
    [InlineData("0 0  0 -20  4 -50  4 -80  4 -110  4 -140", "0 -1")]
    [InlineData("0 0  5 4  8 6  9 9  9 9  9 9  9 9", "")]
    [InlineData("0 0  200 0", "")]
    public void A_swipe_counts_once_while_the_finger_is_still_down(string way, string expected)
    {
        var stage = new Stage(new StageSettings());
        var swipe = new RunnerSwipe();
        // The numbers are taken in pairs, x then y, as pixels from the middle. Y grows downwards,
        // so a swipe up has falling numbers and gives "0 -1".
        var places = way.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(static text => float.Parse(text, null)).Chunk(2).ToList();
        var heard = new List<string>();
        for (var i = 0; i < places.Count; i++)
        {
            // Pressed is true in the first frame only and Down in all of them, so the finger is
            // never lifted and a swipe has to be heard on the way. A single jump of 200 pixels
            // between two frames must not count.
            stage.Step(new FrameInput { Pointer = new(500 + places[i][0], 500 + places[i][1]), Down = true, Pressed = i == 0 }, 1 / 60f);
            if (swipe.Read(stage.Input, i / 60.0, 1000) is var step && step != default)
                heard.Add($"{step.X} {step.Y}");
        }
        Assert.Equal(expected, string.Join(", ", heard));
    }

    /// <summary>Remembers what lies where, and tries to get through as a runner can: one thing at a time.</summary>
    private sealed class Street(RandomSource random) : IRunnerStreet
    {
        private const int Lanes = 3;

        /// <summary>
        /// None comes first so that it is the default value, which a lookup gives for a free place.
        /// </summary>
        private enum Thing { None, Low, Tall, Bar }

        private readonly Dictionary<(int Lane, int Distance), Thing> m_things = [];
        private readonly HashSet<(int Lane, int Distance)> m_prizes = [];

        /// <summary>
        /// Counts placements, not the places they fill: one across all lanes is one.
        /// </summary>
        public int Obstacles { get; private set; }

        /// <summary>
        /// Fills the places and returns the length in rows. An obstacle over all lanes is one row,
        /// either low or a bar, so it can be passed by a jump or a duck. A tall one also blocks the
        /// row before it, which the returned length leaves out: with length 6 at distance 50 it
        /// fills 49 to 55.
        /// </summary>
        public int? PlaceObstacle(ObstacleType type, int lane, int distance)
        {
            Obstacles++;
            if (type == ObstacleType.TripleWidth)
            {
                var thing = random.Range(0, 3) == 0 ? Thing.Low : Thing.Bar;
                for (var i = 0; i < Lanes; i++)
                    m_things[(i, distance)] = thing;
                return 1;
            }
            var length = type == ObstacleType.NonJumpable && random.Range(0, 3) == 0 ? 6 : 1;
            for (var i = type == ObstacleType.NonJumpable ? -1 : 0; i < length; i++)
                m_things[(lane, distance + i)] = type == ObstacleType.NonJumpable ? Thing.Tall : Thing.Low;
            return length;
        }

        /// <summary>
        /// Coins and power-ups share one set, so the answer is false when either already lies
        /// there.
        /// </summary>
        public bool PlaceCoin(int lane, int distance) => m_prizes.Add((lane, distance));

        public bool PlacePowerup(int lane, int distance) => m_prizes.Add((lane, distance));

        /// <summary>
        /// Without a lane, an obstacle in any lane counts. Both ends of the range are included.
        /// </summary>
        public bool HasObstacle(int? lane, float from, float to) => m_things.Keys.Any(place => (lane ?? place.Lane) == place.Lane && place.Distance >= from && place.Distance <= to);

        public bool HasPrize(int lane, float from, float to) => m_prizes.Any(place => place.Lane == lane && place.Distance >= from && place.Distance <= to);

        /// <returns>After how many seconds.</returns>
        public float RunIntoSomething(RunnerParameters parameters, int lane)
        {
            var track = new RunnerTrack(parameters, random, this);
            // The rows in sight at the start are laid before the run begins; later ones follow as
            // the runner moves.
            for (var row = (int)parameters.ObjectStartDistance; row < parameters.LookaheadTiles; row++)
                track.GenerateTileAtDistance(row);
            var (place, tile, frame) = (parameters.PlayerStartDistance, 0f, 0);
            // One turn is one frame, at 60 a second. It looks at the last row up to the runner,
            // and ends only when something stands in the lane.
            for (; !HasObstacle(lane, place - 1, place); frame++)
            {
                place += track.Speed;
                tile += track.Speed;
                if (tile < 1)
                    continue;
                // What is left over is dropped: at a speed of 0.13 a row takes 8 frames, which is
                // 1.04 rows. That is why the new row below is worked out from the place and not
                // counted.
                tile = 0;
                track.GrowHarder();
                track.GenerateTileAtDistance(parameters.LookaheadTiles + (int)(place - parameters.PlayerStartDistance));
                // It begins in the middle, and goes aside after two seconds.
                track.PlaceFirstInWay(frame < 120 ? 1 : lane, place);
            }
            return frame / 60f;
        }

        /// <returns>Where it ends; null when there is a way.</returns>
        public int? FindWay(RunnerParameters parameters, int rows)
        {
            var track = new RunnerTrack(parameters, random, this);
            for (var row = (int)parameters.ObjectStartDistance; row < parameters.LookaheadTiles; row++)
                track.GenerateTileAtDistance(row);
            // The places where a runner can stand with no move under way, still to be looked at.
            // It starts in the middle lane at row 0.
            var reached = new HashSet<(int Lane, int Distance)> { (1, 0) };
            var furthest = 0;
            for (var at = 0; at < rows; at++)
            {
                track.GrowHarder();
                track.GenerateTileAtDistance(at + parameters.LookaheadTiles);
                // The search follows all ways at once and has no single runner, so it names a lane
                // in turn, changing every 8 rows.
                track.PlaceFirstInWay(at / 8 % Lanes, at);
                // Read after GrowHarder, because moves get longer with speed. At 0.13 a step aside
                // takes ceil(1.56) = 2 rows, a jump ceil(7.17) = 8 and a duck ceil(5.46) = 6.
                var speed = track.Speed;
                for (var lane = 0; lane < Lanes; lane++)
                {
                    // Each move ends at least one row further on, so going row by row meets every
                    // place after all the ways into it are known. Removing it leaves only places
                    // ahead in the set.
                    if (!reached.Remove((lane, at)))
                        continue;
                    Go(lane, lane, at, 1, static (_, _) => false);
                    // A fifth of a second to the side; most of the way lies at its beginning.
                    var aside = (int)MathF.Ceiling(12 * speed);
                    Go(lane, lane - 1, at, aside, static (_, _) => false);
                    Go(lane, lane + 1, at, aside, static (_, _) => false);
                    // High enough for what is low, low enough for what hangs, only in the middle of it.
                    Go(lane, lane, at, (int)MathF.Ceiling(6 + 9 * speed), static (thing, way) => thing == Thing.Low && way is >= 2 and <= 4);
                    // At 0.13 a bar is passed when it lies more than 1.09 and less than 4.03 rows
                    // into the duck, so at rows 2 to 4. Outside that it blocks like anything else.
                    Go(lane, lane, at, (int)MathF.Ceiling(42 * speed), (thing, way) => thing == Thing.Bar && way > 3.4f * speed + 0.65f && way < 36 * speed - 0.65f);
                }
                // No place ahead is left, so every way has ended and none got beyond this row.
                if (reached.Count == 0)
                    return furthest;
            }
            return null;

            // Adds the end of a move if nothing blocks it. The lane gone to must be free over the
            // whole way, both ends included; the lane left behind only for the first fifth, since
            // the runner is still partly in it. For a side step of 2 rows that is row 0 alone.
            void Go(int from, int to, int at, int length, Func<Thing, int, bool> isPassed)
            {
                if (to is < 0 or >= Lanes)
                    return;
                for (var way = 0; way <= length; way++)
                    if (IsBlocked(to, way) || way < length * 0.2f && IsBlocked(from, way))
                        return;
                reached.Add((to, at + length));
                furthest = Math.Max(furthest, at + length);

                // The row is counted from the start of the move, since whether a thing can be
                // passed depends on how far the jump or duck has come.
                bool IsBlocked(int lane, int way) => m_things.GetValueOrDefault((lane, at + way)) is not Thing.None and var thing && !isPassed(thing, way);
            }
        }
    }
}
