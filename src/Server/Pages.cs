using System.Text;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.Http;

namespace Nuvra.Server;

/// <summary>Everything that is fetched without a socket: the status, packages, pictures and small pages.</summary>
internal sealed partial class Pages(ServerSettings settings, WorldServer world)
{
    public async Task Serve(HttpContext context, string target)
    {
        var path = target.Split('?')[0];
        var name = path[(path.LastIndexOf('/') + 1)..];
        var answer = context.Response;
        if (context.Request.Method != "GET")
            answer.StatusCode = StatusCodes.Status405MethodNotAllowed;
        else if (path == "/status")
            await SendText(answer, "application/json", new JsonObject { ["available"] = true, ["title"] = "", ["message"] = "", ["updated"] = 0 }.ToJsonString());
        else if (path.StartsWith("/packages/", StringComparison.Ordinal) && world.Packages.FindFile(name) is { } package)
            await SendFile(answer, "application/octet-stream", package);
        else if (path.StartsWith("/photos/", StringComparison.Ordinal) && PictureName().IsMatch(name) && File.Exists(Path.Combine(world.Pictures.Folder, name)))
            await SendFile(answer, "image/jpeg", Path.Combine(world.Pictures.Folder, name));
        else if (path.StartsWith("/pages/", StringComparison.Ordinal) && PageName().IsMatch(name) && File.Exists(PageFile(name)))
            await SendFile(answer, "text/html; charset=utf-8", PageFile(name));
        else
            answer.StatusCode = StatusCodes.Status404NotFound;
    }

    private string PageFile(string name) => Path.Combine(settings.WorldFolder, "pages", $"{name}.html");

    private static async Task SendText(HttpResponse answer, string type, string text)
    {
        answer.ContentType = type;
        await answer.Body.WriteAsync(Encoding.UTF8.GetBytes(text));
    }

    private static async Task SendFile(HttpResponse answer, string type, string file)
    {
        answer.ContentType = type;
        answer.ContentLength = new FileInfo(file).Length;
        await answer.SendFileAsync(file);
    }

    [GeneratedRegex("^[0-9a-f]{32}(_thumb)?$")]
    private static partial Regex PictureName();

    [GeneratedRegex("^[a-z0-9-]{1,40}$")]
    private static partial Regex PageName();
}
