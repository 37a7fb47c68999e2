using System.Runtime.InteropServices;

namespace Nuvra.Engine.Desktop;

/// <summary>Says where windows go.</summary>
public static partial class Display
{
    /// <summary>From now on windows are drawn in memory only, and need no display. Call it before the first one is made.</summary>
    public static void DoWithout()
    {
        // By the system's own call: .NET's does not reach libraries.
        if (!OperatingSystem.IsWindows())
            _ = SetVariable("SDL_VIDEODRIVER", "offscreen", 1);
    }

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetVariable(string name, string value, int overwrite);
}
