namespace Nuvra.Activities.Whack;

/// <summary>The places from which somebody may pop up: its own children.</summary>
public class WhackLocators : Component
{
    private readonly List<SceneObject> m_locators = [];

    public bool AnyFreeLocators => m_locators.Count > 0;

    public void Init()
    {
        m_locators.Clear();
        m_locators.AddRange(Object.Children);
    }

    /// <summary>Never the one that became free last, as long as there is another one.</summary>
    public SceneObject GetFreeLocator()
    {
        var locator = m_locators[m_locators.Count > 1 ? Stage.Random.Range(0, m_locators.Count - 1) : 0];
        m_locators.Remove(locator);
        return locator;
    }

    public void RecycleLocator(SceneObject locator) => m_locators.Add(locator);
}
