using Nuvra.Client.Foundation;
using Nuvra.Engine;

// All classes of the client reach the one running stage.
[assembly: CollectionBehavior(DisableTestParallelization = true)]

namespace Nuvra.Client.Tests;

/// <summary>A stage for parts of the client that need neither a server nor files.</summary>
internal static class ClientStage
{
    public static Stage Make()
    {
        EarlierGames.Forget();
        var stage = new Stage(new StageSettings { Catalog = new ComponentCatalog(typeof(App).Assembly, typeof(ClientStage).Assembly) });
        App.Start(stage, null!);
        return stage;
    }
}
