using System.Numerics;

namespace Nuvra.Client.Foundation;

/// <summary>Small helpers that many classes share.</summary>
public static class Utils
{
    private static readonly long FIRST_TIME = MilisecondsEpochFromDateTime(DateTime.MinValue);
    private static readonly long LAST_TIME = MilisecondsEpochFromDateTime(DateTime.MaxValue);

    /// <summary>A server time as a date and time in UTC. Servers say "for ever" with numbers beyond the last year there is.</summary>
    public static DateTime DateTimeFromEpochMiliseconds(long milliseconds) =>
        DateTime.UnixEpoch.AddTicks(Math.Clamp(milliseconds, FIRST_TIME, LAST_TIME) * TimeSpan.TicksPerMillisecond);

    /// <summary>The way back. The date and time is taken as it reads, whatever its time zone.</summary>
    public static long MilisecondsEpochFromDateTime(DateTime dateTime) => (dateTime.Ticks - DateTime.UnixEpoch.Ticks) / TimeSpan.TicksPerMillisecond;

    public static void SetLayerRecursive(SceneObject thing, int layer) => thing.SetLayer(layer);

    public static void ParentToPivot(SceneObject child, SceneObject parent) => child.SetParent(parent, Keep.Nothing);

    /// <summary>The object itself or the first below it of that name; none for no object.</summary>
    public static SceneObject? FindGameObject(SceneObject? root, string name, bool ignoreCase = false) => root?.FindFromHere(name, ignoreCase);

    public static void BindGameObject(out SceneObject? field, string name, SceneObject? parent) => field = FindGameObject(parent, name);

    /// <summary>Where a place that a camera sees shows, as a place below a part of the interface.</summary>
    public static Vector3 ToInterface(Vector3 point, Camera? seenBy, SceneObject parent)
    {
        if (!seenBy.Exists() || App.stage.Cameras.ForLayer(Layers.Interface) is not { } interfaceCamera)
            return default;
        var shown = seenBy.ToScreen(point);
        return parent.FromWorld(interfaceCamera.ToWorld(new Vector2(shown.X, shown.Y), 0)) with { Z = 0 };
    }

    public static void ShuffleArray<T>(T[]? array) => ShuffleList(array);

    public static void ShuffleList<T>(IList<T>? list)
    {
        for (var n = list?.Count ?? 0; n > 1; n--)
        {
            var k = App.stage.Random.Range(0, n);
            (list![n - 1], list[k]) = (list[k], list[n - 1]);
        }
    }

    public static T[] ArrayAdd<T>(T[] array, T item) => [.. array, item];

    public static T[] ArrayRemove<T>(T[] array, int index) => [.. array[..index], .. array[(index + 1)..]];
}

public static class UtilExtensions
{
    public static void Each<T>(this T[]? array, Action<T>? action)
    {
        if (array == null || action == null)
            return;
        foreach (var element in array)
            action(element);
    }

    public static R[]? Each<T, R>(this T[]? array, Func<T, R>? function) =>
        array == null || function == null ? null : Array.ConvertAll(array, element => function(element));
}
