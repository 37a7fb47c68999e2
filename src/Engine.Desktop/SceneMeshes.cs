namespace Nuvra.Engine.Desktop;

/// <summary>All meshes of a stage, apart by where they are drawn. Worked out anew only when objects come or go.</summary>
internal sealed class SceneMeshes(Stage stage)
{
    private static readonly List<MeshRenderer> s_none = [];

    private readonly Dictionary<SceneObject, List<MeshRenderer>> m_inSlots = [];
    private readonly List<MeshRenderer> m_inScene = [];
    private IReadOnlyList<MeshRenderer>? m_all;

    /// <summary>Those that are drawn as a part of the scene.</summary>
    public List<MeshRenderer> InScene
    {
        get
        {
            Refresh();
            return m_inScene;
        }
    }

    /// <summary>Those that are drawn at a place among the widgets.</summary>
    public List<MeshRenderer> InSlot(SceneObject slot)
    {
        Refresh();
        return m_inSlots.GetValueOrDefault(slot, s_none);
    }

    private void Refresh()
    {
        // The stage gives the same list until something changes.
        var all = stage.Lookup.All<MeshRenderer>();
        if (ReferenceEquals(all, m_all))
            return;
        m_all = all;
        m_inScene.Clear();
        m_inSlots.Clear();
        foreach (var mesh in all)
            if (SlotOf(mesh) is not { } slot)
                m_inScene.Add(mesh);
            else if (m_inSlots.TryGetValue(slot, out var others))
                others.Add(mesh);
            else
                m_inSlots[slot] = [mesh];
    }

    private static SceneObject? SlotOf(MeshRenderer mesh)
    {
        for (var above = mesh.Object; above != null; above = above.Parent)
            if (above.Get<ModelSlot>() != null)
                return above;
        return null;
    }
}
