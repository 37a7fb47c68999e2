using System.Text;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.Http;

namespace Nuvra.Server;

/// <summary>Everything that is fetched without a socket: the status, packages, pictures and pages to read. Runs beside the world's thread.</summary>
internal sealed partial class HttpEndpoints(WorldServer world)
{
    private const string Status = """{"available":true,"title":"","message":"","updated":0}""";

    private readonly SemaphoreSlim m_proving = new(1);

    public Task Serve(HttpContext context, string target)
    {
        var path = target.Split('?')[0];
        var name = path[(path.LastIndexOf('/') + 1)..];
        var answer = context.Response;
        // The game says it in the address, a browser in its header.
        var isHebrew = target.EndsWith("?lang=he", StringComparison.Ordinal) || context.Request.Headers.AcceptLanguage.ToString().StartsWith("he", StringComparison.OrdinalIgnoreCase);
        if (path == "/pages/confirm" && context.Request.Method == "POST")
            return Confirm(answer, target[path.Length..].TrimStart('?'), isHebrew);
        if (context.Request.Method != "GET")
        {
            answer.StatusCode = StatusCodes.Status405MethodNotAllowed;
            return Task.CompletedTask;
        }
        if (path == "/status")
            return SendText(answer, "application/json", Status);
        if (path == $"/packages/{name}" && world.Packages.FindFile(name) is { } package)
            return SendFile(answer, package);
        if (path == $"/photos/{name}" && PictureName().IsMatch(name) && File.Exists(Path.Combine(world.Pictures.Folder, name)))
            return SendFile(answer, Path.Combine(world.Pictures.Folder, name));
        if (path == "/identity" && target.Length < 100)
            return Prove(answer, target, context.Connection);
        if (path == $"/pages/{name}" && world.World.FindPage(name, isHebrew) is { } page)
            return SendPage(answer, page);
        answer.StatusCode = StatusCodes.Status404NotFound;
        return Task.CompletedTask;
    }

    /// <summary>A proof takes more work than all else here. One after the other, or a stranger who asks for thousands would have the whole machine.</summary>
    private async Task Prove(HttpResponse answer, string challenge, ConnectionInfo connection)
    {
        string proof;
        await m_proving.WaitAsync();
        try
        {
            proof = world.HostKey.Sign(challenge, connection.LocalIpAddress!, connection.LocalPort);
        }
        finally
        {
            m_proving.Release();
        }
        await SendText(answer, "text/plain", proof);
    }

    /// <summary>Takes an address as confirmed when somebody clicks there: mail programs look at links by themselves, but click no buttons.</summary>
    private async Task Confirm(HttpResponse answer, string code, bool isHebrew)
    {
        var confirming = new Task<bool>(() => world.Letters.Confirm(code), TaskCreationOptions.RunContinuationsAsynchronously);
        world.Settings.RunAside(() => confirming.RunSynchronously);
        await SendPage(answer, world.World.FindPage(await confirming ? "confirmed" : "confirm-late", isHebrew)!);
    }

    private static Task SendPage(HttpResponse answer, string page) => SendText(answer, "text/html; charset=utf-8", page);

    private static async Task SendText(HttpResponse answer, string type, string text)
    {
        answer.ContentType = type;
        await answer.Body.WriteAsync(Encoding.UTF8.GetBytes(text));
    }

    private static async Task SendFile(HttpResponse answer, string file)
    {
        // Whoever downloads a picture slowly must not keep its owner from deleting or replacing it.
        await using var stream = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete, bufferSize: 0, useAsync: true);
        answer.ContentLength = stream.Length;
        // Thousands may ask and not read: each holds several times so much.
        await stream.CopyToAsync(answer.Body, 16 * 1024);
    }

    [GeneratedRegex("^[0-9a-f]{32}(_thumb)?$")]
    private static partial Regex PictureName();
}
