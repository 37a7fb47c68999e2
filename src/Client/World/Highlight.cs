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

    /// <summary>Faces and the glow of lamps stay: they are drawn on surfaces larger than what one sees of them.</summary>
    public void Cover(Material material)
    {
        foreach (var renderer in m_renderers.Keys)
            if (renderer.Exists())
                renderer.Materials = [.. Enumerable.Range(0, Math.Max(renderer.Materials.Count, renderer.Mesh?.Parts.Count ?? 0)).Select(renderer.MaterialOf).Select(own => own.Surface is Surface.Lit or Surface.Unlit ? material : own)];
    }

    public void Uncover()
    {
        foreach (var (renderer, own) in m_renderers)
            if (renderer.Exists())
                renderer.Materials = own;
    }
}
