using System.Numerics;
using Side = Nuvra.Activities.LeafLeap.LeafLeapActivity.Side;

namespace Nuvra.Activities.LeafLeap;

/// <summary>A stem on which a leaf grows for each level, by the seed to the left or to the right.</summary>
public class LeafLeapPath : Component
{
    private const int LEVELS_OF_STEM = 3;

    private static readonly Side[] SIDES = [Side.Left, Side.Right];

    [Bind("PlatformLeft")] private SceneObject m_leftPrefab = null!;
    [Bind("PlatformRight")] private SceneObject m_rightPrefab = null!;
    [Bind("mp_Leaf_stem")] private SceneObject m_stem = null!;
    private readonly List<Side> m_path = [];
    private LeafLeapRandom m_random = new(0);

    protected override void OnCreated() => m_leftPrefab.Active = m_rightPrefab.Active = false;

    public void SetSeed(int seed) => m_random = new LeafLeapRandom(seed);

    /// <summary>Lets leaves grow until there are so many.</summary>
    public void GenerateTo(int level)
    {
        while (m_path.Count < level)
        {
            var side = GetNextSide();
            m_path.Add(side);
            var place = new Vector3(0, m_path.Count * LeafLeapActivity.instance!.config.ROW_HEIGHT, 0);
            Grow(side == Side.Right ? m_rightPrefab : m_leftPrefab, place);
            if (m_path.Count % LEVELS_OF_STEM == 0)
                Grow(m_stem, place).LocalScale = Vector3.One;
        }
    }

    public Side SideAt(int level)
    {
        GenerateTo(level);
        return m_path[level - 1];
    }

    /// <summary>The highest level up to this one whose leaf is on that side; 0 for the ground.</summary>
    public int GetNearestPlatformHeight(int level, Side side)
    {
        GenerateTo(level);
        return level <= 0 ? 0 : m_path.LastIndexOf(side, level - 1) + 1;
    }

    private Side GetNextSide() => SIDES[Math.Min(1, (int)(m_random.Next() * 2))];

    private SceneObject Grow(SceneObject original, Vector3 place)
    {
        var copy = original.Copy(Object);
        copy.LocalPosition = place;
        copy.Active = true;
        return copy;
    }
}
