using System.Numerics;

namespace Nuvra.Activities.Gacha;

/// <summary>Prizes in a row without an end: what has left on one side comes again on the other.</summary>
public class GachaReel : Component
{
    /// <summary>Left of everything that shows. The middle of the machine is 0.</summary>
    private const float TURNING_POINT = -2.5f;

    /// <summary>So many can lie between there and the middle, with the one behind it.</summary>
    private const int NEAREST = 5;

    [Bind("../GachaRewardItem")] private GachaRewardItem m_original = null!;

    /// <summary>From the left to the right.</summary>
    private readonly List<GachaRewardItem> m_rewards = [];
    private float m_lastItemXPosition;
    private int m_itemWidth;

    /// <summary>Makes the tiles, hidden, so that no spin has to.</summary>
    public void Fill(int count)
    {
        while (m_rewards.Count < count)
            m_rewards.Add(m_original.Object.Copy(Object).Require<GachaRewardItem>());
        foreach (var tile in m_rewards)
            tile.Object.Active = false;
    }

    /// <summary>Lays out prizes, the second of them in the middle.</summary>
    public void Lay(IReadOnlyList<RewardModel> rewards, int itemWidth)
    {
        m_itemWidth = itemWidth;
        m_lastItemXPosition = 0;
        for (var i = 0; i < rewards.Count; i++)
        {
            m_rewards[i].Object.Active = true;
            m_rewards[i].Init(rewards[i]);
            Append(m_rewards[i]);
        }
        Object.LocalPosition = new Vector3(-itemWidth, 0, 0);
    }

    public void Move(float distance)
    {
        Object.Position -= new Vector3(distance, 0, 0);
        var first = m_rewards[0];
        if (first.Object.Position.X >= TURNING_POINT)
            return;
        m_rewards.RemoveAt(0);
        m_rewards.Add(first);
        Append(first);
    }

    /// <summary>The next one that will reach the middle.</summary>
    public GachaRewardItem FindNext() =>
        m_rewards.Take(NEAREST).Concat(m_rewards).FirstOrDefault(static tile => tile.Object.Position.X > 0) ?? m_rewards[^1];

    private void Append(GachaRewardItem tile)
    {
        tile.Object.LocalPosition = new Vector3(m_lastItemXPosition, 0, 0);
        m_lastItemXPosition += m_itemWidth;
    }
}
