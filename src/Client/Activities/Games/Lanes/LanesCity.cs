using System.Numerics;

namespace Nuvra.Activities.Lanes;

/// <summary>A dark street. Each right tap lights a window, until the towers dance.</summary>
public class LanesCity : Component
{
    private const float SWAYING = 0.4f;

    [Bind("Windows")] private SceneObject m_originals = null!;
    [Bind(".")] private Onlooker m_towers = null!;
    private readonly List<SceneObject> m_windows = [];
    private int m_lit;

    /// <summary>How many windows a tower has beside and above each other, and how far apart they are.</summary>
    [Field] public int Columns { get; set; } = 3;
    [Field] public int Rows { get; set; } = 5;
    [Field] public Vector2 Step { get; set; } = Vector2.One;

    protected override void OnCreated()
    {
        foreach (var tower in m_towers.Object.Children)
            if (tower.Name.StartsWith("Tower", StringComparison.Ordinal))
                for (var i = 0; i < Columns * Rows; i++)
                {
                    var window = m_originals.Children[m_windows.Count * 7 % m_originals.Children.Count].Copy(tower);
                    window.LocalPosition += new Vector3((i % Columns - (Columns - 1) / 2f) * Step.X, i / Columns * Step.Y, 0);
                    m_windows.Add(window);
                }
    }

    public void Darken()
    {
        m_lit = 0;
        foreach (var window in m_windows)
            window.Active = false;
        m_towers.SetMood("Sleeping");
    }

    public void LightUp()
    {
        if (m_lit == m_windows.Count)
            return;
        // Anywhere among those that are dark.
        var next = Stage.Random.Range(m_lit, m_windows.Count);
        (m_windows[m_lit], m_windows[next]) = (m_windows[next], m_windows[m_lit]);
        m_windows[m_lit++].Active = true;
        m_towers.SetMood(m_lit == m_windows.Count ? "Dancing" : m_lit >= m_windows.Count * SWAYING ? "Swaying" : "Sleeping");
    }
}
