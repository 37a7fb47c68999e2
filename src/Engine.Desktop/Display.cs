using System.Runtime.InteropServices;

namespace Nuvra.Engine.Desktop;

/// <summary>Says where windows go, and what they speak.</summary>
public static partial class Display
{
    private const string Variable = "SDL_VIDEODRIVER";
    private const string InMemory = "offscreen";

    /// <summary>Windows are drawn in memory because somebody wants it so.</summary>
    internal static bool IsUnwanted => Environment.GetEnvironmentVariable(Variable) == InMemory;

    /// <summary>From now on windows are drawn in memory only, and need no display. Call it before the first one is made.</summary>
    public static void DoWithout()
    {
        // There is always one here, and a window that is never shown disturbs nobody.
        if (OperatingSystem.IsWindows() || OperatingSystem.IsMacOS())
            return;
        Environment.SetEnvironmentVariable(Variable, InMemory);
        // .NET's own call does not reach libraries.
        _ = SetVariable(Variable, InMemory, 1);
        // Drawing functions are looked up once, for the first window: with it their library would go, and the next window crash.
        NativeLibrary.TryLoad("libEGL.so.1", out _);
    }

    /// <summary>What the system's own windows speak, such as "he"; empty if it doesn't say.</summary>
    public static unsafe string Language
    {
        get
        {
            // There SDL knows only LANG, which may stand for dates and numbers alone.
            if (OperatingSystem.IsLinux())
                return FindLanguage(Environment.GetEnvironmentVariable);
            var preferred = Sdl.GetPreferredLocales();
            var language = preferred == null ? "" : Marshal.PtrToStringUTF8(*preferred) ?? "";
            Sdl.Free(preferred);
            return language;
        }
    }

    /// <summary>The language in which programs on Linux show their texts.</summary>
    /// <param name="read">Gives a variable of the environment.</param>
    internal static string FindLanguage(Func<string, string?> read)
    {
        var locale = Read("LC_ALL") ?? Read("LC_MESSAGES") ?? Read("LANG") ?? "C";
        return (locale is "C" or "POSIX" ? "" : Read("LANGUAGE") ?? locale).Split(':', '_', '.', '@')[0];

        string? Read(string name) => read(name) is { Length: > 0 } value ? value : null;
    }

    /// <summary>Says in a small window why there is no game, and waits until it was read.</summary>
    public static void ShowFault(string title, string text) => _ = Sdl.ShowMessage(0x10, title, text, 0);

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetVariable(string name, string value, int overwrite);
}
