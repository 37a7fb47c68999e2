namespace Nuvra.Client.World;

/// <summary>Covers a thing with one colour for a while, and gives it back its own materials.</summary>
internal sealed class Highlight
{
    private readonly Dictionary<MeshRenderer, List<Material>> m_renderers = [];

    /// <summary>Remembers how everything looks that belongs to the thing by now.</summary>
    public void Remember(SceneObject thing)
    {
        foreach (var renderer in thing.GetAll<MeshRenderer>(withInactive: true))
            m_renderers.TryAdd(renderer, renderer.Materials);
    }

    public void Cover(Material material)
    {
        foreach (var renderer in m_renderers.Keys)
            if (renderer.Exists())
                renderer.Materials = [.. Enumerable.Repeat(material, Math.Max(1, renderer.Mesh?.Parts.Count ?? 1))];
    }

    public void Uncover()
    {
        foreach (var (renderer, own) in m_renderers)
            if (renderer.Exists())
                renderer.Materials = own;
    }
}
