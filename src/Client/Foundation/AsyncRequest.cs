namespace Nuvra.Client.Foundation;

public enum AsyncState
{
    Inactive = 0,
    Queued = 1,
    Running = 2,
    Success = 3,
    Error = 4,
    Aborted = 5,
}

/// <summary>
/// Work that ends in a later frame. Whoever asked polls <see cref="state"/>, or sets the callbacks before the work is
/// complete.
/// </summary>
public class AsyncRequest<T>
{
    public AsyncState state { get; set; }
    public string? errorMessage { get; set; }
    public T? result { get; set; }

    /// <summary>Nobody wants the result any more. The work ends all the same.</summary>
    public bool abort { get; set; }

    public Action<T?>? successCallback { get; set; }
    public Action<string?>? errorCallback { get; set; }

    public bool isComplete => state is AsyncState.Success or AsyncState.Error or AsyncState.Aborted;

    public void Resolve(T? outcome)
    {
        state = AsyncState.Success;
        result = outcome;
        successCallback?.Invoke(outcome);
    }

    public void Reject(string? message)
    {
        state = AsyncState.Error;
        errorMessage = message;
        errorCallback?.Invoke(message);
    }

    public void Abort() => abort = true;
}
