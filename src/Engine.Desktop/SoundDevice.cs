using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Nuvra.Engine.Desktop;

/// <summary>
/// Where sounds go. By itself the sound library stays with what it found at the start, and is silent for good once that is
/// gone: headphones that were pulled out or ran empty, or a device that did not wake up with the computer.
/// </summary>
internal sealed unsafe partial class SoundDevice(Stage stage)
{
    private const string Library = "openal";

    // The library's numbers.
    private const int Connected = 0x313, Playback = 0x19D4, DefaultChanged = 0x19D6;

    /// <summary>Milliseconds between two looks.</summary>
    private const long Pause = 1000;

    /// <summary>The same while there is no device at all: each look asks every driver.</summary>
    private const long LongPause = 3000;

    /// <summary>The player has chosen another device, or plugged one in.</summary>
    private static volatile bool s_hasChanged;

    private long m_next;
    private bool m_listens;
    private bool m_isMissed;

    /// <summary>The last look for any device; it takes too long for a frame.</summary>
    private Task<bool>? m_search;

    /// <summary>Where there is no device, Linux would say so in eight lines on the terminal at each look.</summary>
    static SoundDevice()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libasound.so.2", out var alsa) && NativeLibrary.TryGetExport(alsa, "snd_lib_error_set_handler", out var listen))
            ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<byte*, int, byte*, int, byte*, void>, int>)listen)(&Ignore);
    }

    /// <summary>
    /// Whether the player can hear anything yet. The first sound has to wait for it: if that finds no device, none is ever
    /// looked for again, and headphones that are plugged in later stay silent.
    /// </summary>
    public bool IsThere()
    {
        if (m_search is { IsCompletedSuccessfully: true, Result: true })
            return true;
        var now = Environment.TickCount64;
        if (m_search is { IsCompleted: false } || now < m_next)
            return false;
        if (m_search != null && !m_isMissed)
        {
            m_isMissed = true;
            stage.Log.Warning("[SoundOutput] There is no sound device; the game goes on silently until there is one");
        }
        m_next = now + LongPause;
        m_search = Task.Run(Search);
        return false;
    }

    private static bool Search()
    {
        try
        {
            var device = OpenDevice(0);
            return device != 0 && CloseDevice(device) != 0;
        }
        catch (TypeLoadException)
        {
            // Another build of the library: the first sound will tell.
            return true;
        }
    }

    /// <summary>Goes on where the player hears sounds now; true if all that played has ended meanwhile.</summary>
    public bool Follow()
    {
        var now = Environment.TickCount64;
        if (now < m_next)
            return false;
        m_next = now + Pause;
        try
        {
            return Look();
        }
        catch (TypeLoadException)
        {
            // Another build of the library is found under another name, or knows less. Sounds go on without this.
            m_next = long.MaxValue;
            return false;
        }
    }

    private bool Look()
    {
        var context = GetCurrentContext();
        if (context == 0)
            return false;
        var device = GetDevice(context);
        if (!m_listens)
            Listen();
        m_listens = true;
        var isConnected = 1;
        GetIntegers(device, Connected, 1, &isConnected);
        if (isConnected != 0 && !s_hasChanged)
            return false;
        s_hasChanged = false;
        var reopen = (delegate* unmanaged[Cdecl]<nint, nint, nint, byte>)GetFunction(device, "alcReopenDeviceSOFT");
        return reopen != null && reopen(device, 0, 0) != 0 && isConnected == 0;
    }

    private static void Listen()
    {
        var choose = (delegate* unmanaged[Cdecl]<int, int*, byte, byte>)GetFunction(0, "alcEventControlSOFT");
        var call = (delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<int, int, nint, int, byte*, nint, void>, nint, void>)GetFunction(0, "alcEventCallbackSOFT");
        if (choose == null || call == null)
            return;
        call(&Hear, 0);
        var kind = DefaultChanged;
        choose(1, &kind, 1);
    }

    /// <summary>Comes on a thread of the library, which must not be asked for anything there.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Hear(int kind, int deviceKind, nint device, int length, byte* message, nint data) => s_hasChanged |= deviceKind == Playback;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Ignore(byte* file, int line, byte* function, int error, byte* format) { }

    /// <param name="name">0 for the one that the computer uses.</param>
    [LibraryImport(Library, EntryPoint = "alcOpenDevice")]
    private static partial nint OpenDevice(nint name);

    [LibraryImport(Library, EntryPoint = "alcCloseDevice")]
    private static partial byte CloseDevice(nint device);

    [LibraryImport(Library, EntryPoint = "alcGetCurrentContext")]
    private static partial nint GetCurrentContext();

    [LibraryImport(Library, EntryPoint = "alcGetContextsDevice")]
    private static partial nint GetDevice(nint context);

    [LibraryImport(Library, EntryPoint = "alcGetIntegerv")]
    private static partial void GetIntegers(nint device, int which, int count, int* values);

    [LibraryImport(Library, EntryPoint = "alcGetProcAddress", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint GetFunction(nint device, string name);
}
