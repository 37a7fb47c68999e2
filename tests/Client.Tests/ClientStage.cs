using System.Reflection;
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
        // Connections and managers are static, and belong to the stage of an earlier test.
        foreach (var type in typeof(App).Assembly.GetTypes().SelectMany(static type => new[] { type, type.BaseType }).Where(static type => type?.Assembly == typeof(App).Assembly && !type.ContainsGenericParameters))
            foreach (var field in type!.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                if (!field.IsInitOnly && !field.IsLiteral && !field.Name.StartsWith("<>", StringComparison.Ordinal))
                    field.SetValue(null, null);
        var stage = new Stage(new StageSettings { Catalog = new ComponentCatalog(typeof(App).Assembly, typeof(ClientStage).Assembly) });
        App.Start(stage, null!);
        return stage;
    }
}
