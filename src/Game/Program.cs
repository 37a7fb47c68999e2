using System.Reflection;
using Nuvra.Client.Foundation;
using Nuvra.Demo;
using Nuvra.Engine;
using Nuvra.Engine.Desktop;
using Nuvra.Program;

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
    var stage = new Stage(new StageSettings
    {
        Catalog = new ComponentCatalog(typeof(App).Assembly), Seed = options.Preview.Count > 0 ? 1 : Environment.TickCount,
        Width = options.Width, Height = options.Height,
    });
    return options.Preview.Count > 0 ? Preview.Run(stage, content, options) : Play(stage, content, options);
}
catch (Exception fault) when (fault is NoDisplayException or InvalidDataException)
{
    Console.Error.WriteLine(fault.Message);
    return 1;
}

static int Play(Stage stage, PackedContent content, Options options)
{
    Profile profile;
    try
    {
        profile = new Profile(options.Data);
    }
    catch (IOException fault)
    {
        Console.Error.WriteLine($"The profile {options.Data} is in use by another game, or cannot be written; choose another with --data. ({fault.Message})");
        return 1;
    }
    using (profile)
    {
        stage.Log.Written += profile.Write;
        foreach (var package in content.Names)
            content.Load(stage, package);
        using var window = new GameWindow(stage, "Nuvra");
        Beach.Make(stage);
        window.Run();
    }
    return 0;
}
