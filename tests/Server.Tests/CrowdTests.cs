using System.Collections.Concurrent;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json;

namespace Nuvra.Server.Tests;

/// <summary>
/// How late messages are in a full room. Takes half a minute and the whole machine, so it runs only when asked for:
/// dotnet run --project tests/Server.Tests -- -explicit only
/// </summary>
public sealed class CrowdTests
{
    private const int Players = 200;
    private const int MovesEach = 20;
    private static readonly TimeSpan s_pause = TimeSpan.FromSeconds(0.5);

    /// <summary>Moves carry the time since then, as the height of where they lead.</summary>
    private static readonly long s_start = TimeProvider.System.GetTimestamp();

    [Fact(Explicit = true)]
    public async Task TwoHundredWalkInOneRoomWithoutDelay()
    {
        var folder = Directory.CreateTempSubdirectory("nuvra-crowd-");
        File.WriteAllText(Path.Combine(folder.FullName, "manifest.json"), "[]");
        File.WriteAllText(Path.Combine(folder.FullName, "catalogue.json"), """{"games":{},"places":[]}""");
        var delays = new ConcurrentBag<double>();
        using (var host = WorldHost.Start(folder.FullName, WorldFolders.World, folder.FullName, 0, static _ => { }))
        {
            var players = await Task.WhenAll(Enumerable.Range(0, Players).Select(_ => Player.Enter(host.Address)));
            var listening = players.Select(player => player.Listen(delays)).ToArray();
            await Task.WhenAll(players.Select((player, i) => player.Walk(s_pause * i / Players)));
            await Task.WhenAll(listening).WaitAsync(TimeSpan.FromSeconds(20), TestContext.Current.CancellationToken);
        }
        folder.Delete(recursive: true);

        var sorted = delays.Order().ToArray();
        TestContext.Current.SendDiagnosticMessage($"{sorted.Length} messages: half within {sorted[sorted.Length / 2]:0.0} ms, 99 % within {sorted[sorted.Length * 99 / 100]:0.0} ms, all within {sorted[^1]:0.0} ms");
        Assert.Equal(Players * (Players - 1) * MovesEach, sorted.Length);
        Assert.InRange(sorted[^1], 0, 100);
    }

    private sealed class Player(ClientWebSocket socket)
    {
        private readonly byte[] m_buffer = new byte[64 * 1024];

        public static async Task<Player> Enter(string address)
        {
            var gateway = new ClientWebSocket();
            gateway.Options.SetRequestHeader("x-nuvra-version", "1.3.50");
            gateway.Options.SetRequestHeader("x-nuvra-fingerprint", Convert.ToBase64String(new byte[18]));
            await gateway.ConnectAsync(new Uri($"ws://{address}/gateway"), CancellationToken.None);
            var guest = new Player(gateway);
            await guest.Receive();
            var account = await guest.Ask("auth/register_temporary", new { deviceId = Guid.NewGuid().ToString() });
            var login = await guest.Ask("auth/login", new { username = account.GetProperty("username").GetString(), password = account.GetProperty("password").GetString() });

            var game = new ClientWebSocket();
            var path = Convert.ToBase64String(Encoding.UTF8.GetBytes($"{login.GetProperty("avatar")}|{login.GetProperty("id")}|Sunny Bay"));
            await game.ConnectAsync(new Uri($"ws://{address}/{path}"), CancellationToken.None);
            var player = new Player(game);
            await player.Receive();
            await player.Chat(new { message = "join", roomId = "_beach" });
            return player;
        }

        /// <summary>Until every move of all others was heard.</summary>
        public async Task Listen(ConcurrentBag<double> delays)
        {
            for (var left = (Players - 1) * MovesEach; left > 0;)
            {
                var message = await Receive();
                if (message.GetProperty("type").GetString() != "chat")
                    continue;
                var now = TimeProvider.System.GetTimestamp();
                using var payload = JsonDocument.Parse(message.GetProperty("data").GetString()!);
                if (payload.RootElement.GetProperty("message").GetString() != "move")
                    continue;
                delays.Add(TimeProvider.System.GetElapsedTime(s_start, now).TotalMilliseconds - payload.RootElement.GetProperty("target").GetProperty("y").GetDouble());
                left--;
            }
        }

        /// <summary>Moves, and saves the avatar now and then as a game does.</summary>
        public async Task Walk(TimeSpan start)
        {
            await Task.Delay(start);
            using var timer = new PeriodicTimer(s_pause);
            for (var i = 0; i < MovesEach; i++)
            {
                await timer.WaitForNextTickAsync();
                await Chat(new
                {
                    message = "move", avatarId = (string?)null, pos = new { x = 1.25, y = 0, z = -3.5 }, rot = new { x = 0, y = 0.7, z = 0, w = 0.7 },
                    target = new { x = 4.5, y = TimeProvider.System.GetElapsedTime(s_start).TotalMilliseconds, z = 2.25 },
                });
                if (i % 10 == 5)
                    await Send(new { reqId = i, type = "eventRequest", eventName = "avatar/update_delta", data = new { avatar = new { currencies = """[{"guid":"coins","balance":5}]""" } } });
            }
        }

        private async Task<JsonElement> Ask(string name, object data)
        {
            await Send(new { reqId = 1, type = "eventRequest", eventName = name, data });
            return (await Receive()).GetProperty("data");
        }

        private Task Chat(object message) => Send(new { type = "chat", data = JsonSerializer.Serialize(message) });

        private Task Send(object message) =>
            socket.SendAsync(JsonSerializer.SerializeToUtf8Bytes(message), WebSocketMessageType.Text, endOfMessage: true, CancellationToken.None);

        private async Task<JsonElement> Receive()
        {
            var length = 0;
            ValueWebSocketReceiveResult part;
            do
            {
                part = await socket.ReceiveAsync(m_buffer.AsMemory(length), CancellationToken.None);
                length += part.Count;
            }
            while (!part.EndOfMessage);
            return JsonElement.Parse(m_buffer.AsSpan(0, length));
        }
    }
}
