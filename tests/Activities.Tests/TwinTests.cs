using System.Numerics;
using System.Reflection;
using System.Runtime.Loader;
using Nuvra.Activities.FourInRow;
using Nuvra.Activities.LeafLeap;
using Nuvra.Activities.MPTrivia;
using Nuvra.Activities.QuickDraw;
using Nuvra.Client.Activities;
using Nuvra.Client.Foundation;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Engine;
using Nuvra.Server;
using Key = Nuvra.Engine.Key;

namespace Nuvra.Activities.Tests;

/// <summary>
/// Two whole clients play each other over a slow line, and must see the same game. The client keeps static instances, so each
/// of the two lives in a load context of its own; all they share is the server.
/// </summary>
[Collection("One game at a time")]
public class TwinTests
{
    [Fact]
    public void Both_players_of_a_game_for_two_see_the_same_end()
    {
        var random = new Random(1);
        dynamic host = Begin(null, "en_US");
        dynamic guest = Begin(host.Server, "he_IL");
        try
        {
            RunUntil(() => host.GoHome() & guest.GoHome(), 30);
            foreach (var id in (string[])["mp-activity-fourinrow", "mp-activity-quickdraw", "mp-activity-leafleap", "mp-activity-trivia"])
            {
                host.Start(id);
                RunUntil(() => host.State == "Matchmaking", 10);
                guest.Start(id);
                RunUntil(() => host.State == "Playing" && guest.State == "Playing", 30);
                RunUntil(() => host.State == "Idle" && guest.State == "Idle", 400);
                Assert.Equal((id, (string)host.Result), (id, (string)guest.Result));
                RunUntil(() => host.GoHome() & guest.GoHome(), 30);
            }
        }
        finally
        {
            guest.Dispose();
            host.Dispose();
        }

        dynamic Begin(WorldServer? server, string locale) =>
            Activator.CreateInstance(new OwnClient().LoadFromAssemblyPath(typeof(Twin).Assembly.Location).GetType(typeof(Twin).FullName!)!, server, locale, random.Next())!;

        void RunUntil(Func<bool> isSo, float atMost)
        {
            for (var time = 0f; !isSo(); time += TestGame.Frame)
            {
                if (time > atMost)
                    Assert.Fail($"Both stand still: {host.State} and {guest.State}");
                host.Step();
                guest.Step();
            }
        }
    }

    private sealed class OwnClient : AssemblyLoadContext
    {
        protected override Assembly? Load(AssemblyName name) => name.Name == "Nuvra.Client" ? LoadFromAssemblyPath(typeof(App).Assembly.Location) : null;
    }
}

/// <summary>One of the two: a game whose player makes a move whenever it may.</summary>
public sealed class Twin : IDisposable
{
    private readonly TestGame m_game;
    private readonly Random m_random;
    private float m_wait;

    /// <param name="server">Of the other one; none if this one is first, and starts it.</param>
    public Twin(WorldServer? server, string locale, int seed)
    {
        m_random = new Random(seed);
        m_game = new TestGame(locale, serverIsUp: server == null);
        if (server != null)
            m_game.Network.Join(server);
        m_game.Network.Delay = () => m_random.NextSingle() / 2;
    }

    private static MultiplayerActivityManager? Manager => MultiplayerActivityManager.instance;

    public WorldServer Server => m_game.Network.Server;

    public string State => $"{Manager?.state}";

    /// <summary>Points of the first and of the second team.</summary>
    public string Result => string.Join(':', Manager!.result!.teams.Select(static team => Manager.result.playerScores.FirstOrDefault(score => score.Key == team[0]).Value));

    public void Start(string id) => Manager!.StartActivity(id);

    public void Dispose() => m_game.Dispose();

    /// <summary>Leaves whatever tells of the last game.</summary>
    public bool GoHome()
    {
        if (Game.instance is not { idle: true })
            return false;
        PopupManager.Instance!.CloseAllPopups();
        if (m_game.Screen != "HUD")
            MenuManager.Instance!.SetScreen("HUD", true);
        return m_game.Screen == "HUD" && Manager!.state == MultiplayerActivityManager.State.Idle;
    }

    public void Step()
    {
        var move = (m_wait -= TestGame.Frame) > 0 ? null : Choose();
        if (move != null)
            m_wait = 0.2f + m_random.NextSingle();
        m_game.Step(move ?? new FrameInput());
    }

    private FrameInput? Choose()
    {
        switch (MultiplayerActivityBase.current)
        {
            case FourInRowActivity game when game.state == (game.isHost ? FourInRowActivity.State.Player1Turn : FourInRowActivity.State.Player2Turn):
                var column = game.Object.Find("3DCamera")!.Require<Camera>().ToScreen(game.Object.Find("Col_" + m_random.Next(7))!.Position);
                return Tap(new(column.X, column.Y));
            case QuickDrawActivity { state: QuickDrawActivity.State.RoundDraw } game when game.Object.Find("OSF_Draw") is { Live: true }:
                return Tap(m_game.Stage.Size / 2);
            case LeafLeapActivity { state: LeafLeapActivity.State.Play }:
                return new FrameInput().Press(m_random.Next(2) == 0 ? Key.Left : Key.Right);
            case MultiplayerTriviaActivity { state: MultiplayerTriviaActivity.State.WaitForAnswers } game:
                game.AnswerPressed(game.Object.Find("Answer" + (1 + m_random.Next(4)))!.Require<Button>());
                return new FrameInput();
            default:
                return null;
        }
    }

    private static FrameInput Tap(Vector2 at) => new() { Pointer = at, Down = true, Pressed = true };
}
