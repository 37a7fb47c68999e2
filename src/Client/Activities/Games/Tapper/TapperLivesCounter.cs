/*
 * Makes one picture for each life in a grid and shows a loss by disabling pictures from the end.
 */
namespace Nuvra.Activities.Tapper;

/// <summary>A picture for each life; those that are lost leave their place free.</summary>
public class TapperLivesCounter : Component
{
    [Bind("Grid")] private Grid m_livesContainerGrid = null!;
    [Bind("LifePrefab")] private SpriteWidget m_lifePrefab = null!;
    private readonly List<SpriteWidget> m_livesObjects = [];

    public void Init(int lives)
    {
        // Adds only what is missing, so a second Init with the same number copies nothing; surplus
        // pictures stay and are disabled by SetLives.
        while (m_livesObjects.Count < lives)
        {
            var life = m_lifePrefab.Object.Copy(m_livesContainerGrid.Object);
            life.Name = $"Life{m_livesObjects.Count}";
            life.Active = true;
            m_livesObjects.Add(life.Require<SpriteWidget>());
        }
        m_livesContainerGrid.Arrange();
        SetLives(lives);
    }

    public void SetLives(int lives)
    {
        // With 2 of 3 lives, Life0 and Life1 stay visible.
        for (var i = 0; i < m_livesObjects.Count; i++)
            m_livesObjects[i].Enabled = i < lives;
    }
}
