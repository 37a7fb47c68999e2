namespace Nuvra.Engine;

/// <summary>Something that is fetched over HTTP; whoever asked looks at it each frame.</summary>
public sealed class WebRequest
{
    private readonly CancellationTokenSource m_cancel = new();

    /// <summary>0 to 1, as far as the server says how much there is.</summary>
    public float Progress { get; set; }

    /// <summary>It ended, well or not.</summary>
    public bool Done { get; set; }

    /// <summary>The server's answer, such as 200; 0 if there was none.</summary>
    public int Status { get; set; }

    /// <summary>What went wrong on the way, or none.</summary>
    public string? Error { get; set; }

    public byte[] Bytes { get; set; } = [];

    public string Text => System.Text.Encoding.UTF8.GetString(Bytes);

    public bool Succeeded => Done && Error == null && Status is >= 200 and < 400;

    internal CancellationToken Cancelled => m_cancel.Token;

    /// <summary>Gives it up; it ends with an error.</summary>
    public void Cancel() => m_cancel.Cancel();
}

/// <summary>Fetches things over HTTP.</summary>
public interface IWeb
{
    /// <param name="address">An absolute http or https address; anything else fails.</param>
    /// <param name="finished">Called in a frame of the game once it is done.</param>
    WebRequest Get(string address, Action<WebRequest>? finished = null);
}

/// <summary>Fetches them for real, beside the game.</summary>
public sealed class NetWeb(Stage stage) : IWeb, IDisposable
{
    private const int LargestFile = 256 << 20;
    private const string TooLarge = "The file is too large";
    private static readonly TimeSpan s_longestSilence = TimeSpan.FromSeconds(10);

    // Its own time-out would end with the headers.
    private readonly HttpClient m_client = new() { Timeout = Timeout.InfiniteTimeSpan };

    /// <summary>For servers on this machine, which the system's proxy does not find.</summary>
    private readonly HttpClient m_direct = new(new SocketsHttpHandler { UseProxy = false }) { Timeout = Timeout.InfiniteTimeSpan };

    public void Dispose()
    {
        m_client.Dispose();
        m_direct.Dispose();
    }

    public WebRequest Get(string address, Action<WebRequest>? finished = null)
    {
        var request = new WebRequest();
        Task.Run(async () =>
        {
            var (status, bytes, error) = await Fetch(address, request);
            stage.Post(() =>
            {
                request.Status = status;
                request.Bytes = bytes;
                request.Error = error;
                request.Progress = 1;
                request.Done = true;
                finished?.Invoke(request);
            });
        });
        return request;
    }

    private async Task<(int, byte[], string?)> Fetch(string address, WebRequest request)
    {
        if (!WebAddress.IsHttp(address))
            return (0, [], $"'{address}' is no web address");
        using var end = CancellationTokenSource.CreateLinkedTokenSource(request.Cancelled);
        try
        {
            end.CancelAfter(s_longestSilence);
            var client = new Uri(address).IsLoopback ? m_direct : m_client;
            using var answer = await client.GetAsync(address, HttpCompletionOption.ResponseHeadersRead, end.Token);
            var status = (int)answer.StatusCode;
            var length = answer.Content.Headers.ContentLength;
            if (length > LargestFile)
                return (status, [], TooLarge);
            await using var stream = await answer.Content.ReadAsStreamAsync(end.Token);
            // Of the right size from the beginning: growing would leave three times as much for nobody.
            var bytes = new MemoryStream((int)(length ?? 0));
            var buffer = new byte[64 * 1024];
            for (int read; (read = await stream.ReadAsync(buffer, end.Token)) > 0;)
            {
                bytes.Write(buffer, 0, read);
                if (bytes.Length > LargestFile)
                    return (status, [], TooLarge);
                request.Progress = length > 0 ? bytes.Length / (float)length : 0;
                end.CancelAfter(s_longestSilence);
            }
            return (status, bytes.Length == bytes.Capacity ? bytes.GetBuffer() : bytes.ToArray(), null);
        }
        catch (OperationCanceledException)
        {
            return (0, [], request.Cancelled.IsCancellationRequested ? "It was given up" : "The server does not answer");
        }
        catch (Exception fault)
        {
            // Whatever it was, whoever asked must hear of it.
            return (0, [], fault.Message);
        }
    }
}

/// <summary>Addresses that come from servers and files.</summary>
public static class WebAddress
{
    /// <summary>Only these may be fetched or handed to the system's browser: another kind could start a program.</summary>
    public static bool IsHttp(string? address) =>
        Uri.TryCreate(address, UriKind.Absolute, out var uri) && (uri.Scheme == Uri.UriSchemeHttp || uri.Scheme == Uri.UriSchemeHttps);

    /// <summary>What a request says of the host that it is for, wherever it is sent.</summary>
    public static string HostOf(Uri address) => address.HostNameType == UriHostNameType.Dns ? $"{address.IdnHost}:{address.Port}" : address.Authority;
}
