using System.Reflection;
using Nuvra.Client.Foundation;

namespace Nuvra.Client.Tests;

/// <summary>Classes of the client keep static instances, of managers and connections; each game begins without any.</summary>
internal static class EarlierGames
{
    public static void Forget()
    {
        foreach (var type in typeof(App).Assembly.GetTypes().SelectMany(static type => new[] { type, type.BaseType }).Where(static type => type?.Assembly == typeof(App).Assembly && !type.ContainsGenericParameters))
            foreach (var field in type!.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                if (!field.IsInitOnly && !field.IsLiteral && !field.Name.StartsWith("<>", StringComparison.Ordinal))
                    field.SetValue(null, null);
    }
}
