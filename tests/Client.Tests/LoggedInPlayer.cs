using Newtonsoft.Json.Linq;
using Nuvra.Client.Avatar;
using Nuvra.Client.Chat;
using Nuvra.Client.World;

namespace Nuvra.Client.Tests;

/// <summary>A player with an avatar, whose game server is played by the test.</summary>
internal sealed class LoggedInPlayer : IDisposable
{
    private readonly HashSet<int> m_answered = [];

    /// <param name="record">What the server knows of the avatar "me".</param>
    /// <param name="isReady">Otherwise the test answers all questions itself.</param>
    /// <param name="packages">What there is to load.</param>
    public LoggedInPlayer(string record = "{}", bool isReady = true, PackageSource? packages = null)
    {
        Source = packages ?? new PackageSource();
        Source.Start();
        Server = Source.Wire.ConnectGame();
        Start<ChatClient>();
        Start<ItemManager>();
        Start<Pathfinder>();
        Start<AvatarManager>();
        Player = Start<Player>();
        Step();
        Player.SetPlayerAvatar("me");
        if (!isReady)
            return;
        var avatar = JObject.Parse(record);
        avatar["_id"] = "me";
        Answer("avatar/get", avatar.ToString());
        Answer("item/get_batch", "[]");
        Answer("moderation/status", """{"type":"None"}""");
        Assert.True(Player.ready);
    }

    public PackageSource Source { get; }

    public Wire.Socket Server { get; }

    public Player Player { get; }

    public T Start<T>() where T : Foundation.ManagerBase
    {
        var manager = Source.Wire.Stage.Create(typeof(T).Name).Add<T>();
        manager.Init();
        return manager;
    }

    /// <summary>Loads what avatars are made of, from the package "avatar-model".</summary>
    public void LoadBodies()
    {
        var bodies = Start<AvatarBodyManager>();
        for (var i = 0; i < 20 && !bodies.initialized; i++)
            Step();
    }

    public void Step(float seconds = 0.01f) => Source.Wire.Stage.Step(seconds);

    /// <summary>Data of the requests for an operation that wait for their answers.</summary>
    public List<JObject> Waiting(string operation) => [.. Requests(operation).Select(static request => (JObject)request["data"]!)];

    /// <summary>Answers the oldest waiting request for an operation, and gives the game a few frames for it.</summary>
    /// <param name="operation">Its name.</param>
    /// <param name="data">None for an error.</param>
    /// <param name="error">The error's code.</param>
    public void Answer(string operation, string? data, int error = 1)
    {
        var id = (int)Requests(operation).First()["reqId"]!;
        m_answered.Add(id);
        Server.Receive(new JObject
        {
            ["reqId"] = id, ["type"] = data == null ? "errorResponse" : "eventResponse", ["data"] = JToken.Parse(data ?? $$"""{"code":{{error}},"msg":"no"}"""),
        }.ToString());
        for (var i = 0; i < 4; i++)
            Step();
    }

    /// <summary>Tells what somebody does in the room.</summary>
    public void Hear(string message) => Server.Receive(new JObject { ["type"] = "chat", ["data"] = message }.ToString());

    public void Dispose() => Source.Dispose();

    private IEnumerable<JObject> Requests(string operation) => Server.Sent.Select(JObject.Parse)
        .Where(request => (string?)request["eventName"] == operation && !m_answered.Contains((int)request["reqId"]!));
}
