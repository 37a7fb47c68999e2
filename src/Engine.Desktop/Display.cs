using System.Runtime.InteropServices;

namespace Nuvra.Engine.Desktop;

/// <summary>Says where windows go.</summary>
public static partial class Display
{
    private const string Variable = "SDL_VIDEODRIVER";
    private const string InMemory = "offscreen";

    /// <summary>Windows are drawn in memory because somebody wants it so.</summary>
    internal static bool IsUnwanted => Environment.GetEnvironmentVariable(Variable) == InMemory;

    /// <summary>From now on windows are drawn in memory only, and need no display. Call it before the first one is made.</summary>
    public static void DoWithout()
    {
        Environment.SetEnvironmentVariable(Variable, InMemory);
        // .NET's own call does not reach libraries.
        if (!OperatingSystem.IsWindows())
            _ = SetVariable(Variable, InMemory, 1);
        // Drawing functions are looked up once, for the first window: with it their library would go, and the next window crash.
        NativeLibrary.TryLoad("libEGL.so.1", out _);
    }

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetVariable(string name, string value, int overwrite);
}
