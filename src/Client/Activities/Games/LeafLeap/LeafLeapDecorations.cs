using System.Numerics;

namespace Nuvra.Activities.LeafLeap;

/// <summary>What flies beside the stems: butterflies below, then clouds, and stars above.</summary>
public class LeafLeapDecorations : Component
{
    private const int MIN_STAR_HEIGHT = 50;
    private const int MAX_BUTTERFLY_HEIGHT = 20;
    private const float MIN_X = -5;
    private const float MAX_X = 5;
    private const float STAR_PROBABILITY = 0.9f;
    private const float BUTTERFLY_PROBABILITY = 0.98f;
    private const float CLOUD_PROBABILITY = 0.7f;

    /// <summary>The originals lie below it.</summary>
    [Field] private SceneObject? m_instantiablesObject;
    private SceneObject m_butterflyPrefab = null!;
    private SceneObject m_cloudPrefab = null!;
    private SceneObject m_starPrefab = null!;

    /// <summary>Fills so many metres above both stems.</summary>
    public void Init(int height, float firstX, float secondX)
    {
        m_butterflyPrefab = m_instantiablesObject!.Find("MDL_mp_Leaf_butterfly")!;
        m_cloudPrefab = m_instantiablesObject!.Find("MDL_mp_Leaf_cloud")!;
        m_starPrefab = m_instantiablesObject!.Find("MDL_mp_Leaf_star")!;
        for (var y = 0; y < height; y++)
        {
            var chance = Stage.Random.Range(0f, 1f);
            var original = y < MAX_BUTTERFLY_HEIGHT ? chance > BUTTERFLY_PROBABILITY ? m_butterflyPrefab : null
                : y <= MIN_STAR_HEIGHT ? chance > CLOUD_PROBABILITY ? m_cloudPrefab : null
                : chance > STAR_PROBABILITY ? m_starPrefab : null;
            if (original == null)
                continue;
            Add(original, firstX, y);
            Add(original, secondX, y);
        }
    }

    private void Add(SceneObject original, float columnX, int y)
    {
        var copy = original.Copy(Object);
        copy.LocalScale = Vector3.One;
        copy.Position = new Vector3(columnX - Stage.Random.Range(MIN_X, MAX_X), y, -1);
        copy.Active = true;
    }
}
