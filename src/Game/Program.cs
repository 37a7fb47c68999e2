using System.Reflection;
using Nuvra.Engine.Desktop;
using Nuvra.Program;
using FolderLock = Nuvra.Server.FolderLock;

if (args is ["--help"])
{
    Console.WriteLine(Options.Usage);
    return 0;
}

Options options;
try
{
    options = Options.Read(args);
}
catch (FormatException fault)
{
    Console.Error.WriteLine($"{fault.Message}\n{Options.Usage}");
    return 2;
}

try
{
    var beside = Path.Combine(AppContext.BaseDirectory, "content");
    var content = new PackedContent(Directory.Exists(beside)
        ? beside
        : Assembly.GetExecutingAssembly().GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Content").Value!);
    return options.Preview.Count > 0 ? Preview.Run(content, options) : Play(content, options);
}
catch (Exception fault) when (fault is NoDisplayException or InvalidDataException or IOException or UnauthorizedAccessException)
{
    return Refuse(fault.Message, options);
}

static int Refuse(string reason, Options options)
{
    Console.Error.WriteLine(reason);
    // Whoever starts it with a click has no console to read that in.
    if (!OperatingSystem.IsLinux() && options.Preview.Count == 0)
        Display.ShowFault("Nuvra", reason);
    return 1;
}

static int Play(PackedContent content, Options options)
{
    RemoteWorld? remote = null;
    var folder = options.Data;
    Profile profile;
    try
    {
        if (options.Server != null)
            folder = (remote = new RemoteWorld(options.Data, options.Server)).Folder;
        profile = new Profile(folder);
    }
    catch (Exception fault) when (fault is IOException or UnauthorizedAccessException)
    {
        return Refuse(FolderLock.IsInUse(fault)
            ? $"Nuvra is open already: look for its window.\n\n(Two at once need two profiles; --data chooses another one than {options.Data}.)"
            : $"Nuvra cannot keep your avatar: nothing can be written into the folder {folder}.\n\n(--data chooses another one. {fault.Message})", options);
    }
    using (profile)
    // What each click does is for the log. On a terminal one still sees an hour later how others come in, and what went wrong.
    using (var session = new Session(content, options, folder, remote, profile.Write, Console.IsOutputRedirected ? profile.Write : profile.Note))
    using (var window = new GameWindow(session.Stage, "Nuvra"))
    {
        session.Begin();
        if (options.Play.Length > 0)
            GameStarter.Begin(session.Stage, options.Play);
        try
        {
            window.Run(grows: !options.IsSizeChosen);
            return 0;
        }
        catch (Exception fault)
        {
            // Whoever looks for the reason later has only the log.
            profile.Write($"ERROR [Program] The game cannot go on: {fault}");
            return Refuse($"Something went wrong, and Nuvra has to close. Please start it again.\n\n(The reason is in {Path.Combine(folder, "client.log")}.)", options);
        }
    }
}
