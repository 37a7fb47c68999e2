namespace Nuvra.Activities.GachaPop;

/// <summary>When orbs pop, their gifts take others along. What is listed twice counts twice.</summary>
public class GachaSpecialBoard : GachaPopBoard
{
    [Bind("/")] private GachaSpecialActivity m_activity = null!;
    private readonly List<GachaPopOrb> m_bombs = [];
    private readonly List<GachaPopOrb> m_extra = [];

    protected override string colorEvent => "GachaSpecial-cluster-color-";

    private GachaSpecialConfig config => (GachaSpecialConfig)m_activity.Config;

    protected override void TakeAlong(GachaPopOrb orb, List<GachaPopOrb> cluster)
    {
        if (cluster.Count < config.clusterSize)
            return;
        m_bombs.Clear();
        m_extra.Clear();
        foreach (var popped in cluster)
            if (popped is GachaSpecialOrb { Powerup: { } powerup } giver)
                Fire(giver, powerup);

        // A bomb's area begins with itself, and does not go through the cluster.
        cluster.RemoveAll(m_bombs.Contains);
        foreach (var bomb in m_bombs)
            m_board.GetBombRecursive(bomb.x, bomb.y, 0, bombRadius, cluster);
        if (m_extra.Count >= config.clusterSize)
            cluster.AddRange(m_extra);
    }

    private void Fire(GachaSpecialOrb orb, GachaSpecialPowerup powerup)
    {
        m_activity.ShowFired(orb, powerup);
        switch (powerup.Type)
        {
            case GachaSpecialPowerup.PowerupType.Bomb:
                m_bombs.Add(orb);
                break;
            case GachaSpecialPowerup.PowerupType.Below:
                ClearBelow(orb.x, orb.y, m_extra);
                break;
            case GachaSpecialPowerup.PowerupType.Above:
                ClearAbove(orb.x, orb.y, m_extra);
                break;
            case GachaSpecialPowerup.PowerupType.Color:
                ClearColor(orb.Object.Name, m_extra);
                break;
            case GachaSpecialPowerup.PowerupType.Points:
                m_activity.AddScore(config.ScorePowerup);
                break;
            case GachaSpecialPowerup.PowerupType.Multi:
                AddPowerups();
                break;
        }
    }

    private void ClearBelow(int x, int y, List<GachaPopOrb> result)
    {
        result.Add(m_board[x, y]!);
        for (var row = y; row < BOARD_HEIGHT; row++)
            result.AddRange(GetRow(row));
    }

    private void ClearAbove(int x, int y, List<GachaPopOrb> result)
    {
        result.Add(m_board[x, y]!);
        for (var row = y; row >= 0; row--)
            if (m_board[x, row] is { } above)
                result.Add(above);
    }

    private void ClearColor(string filter, List<GachaPopOrb> result) => result.AddRange(Hanging().Where(orb => orb.Object.Name == filter));

    private void AddPowerups()
    {
        var candidates = Hanging().OfType<GachaSpecialOrb>().Where(static orb => orb.Powerup == null).ToList();
        for (var i = Math.Min(config.MultiAddPowerups, candidates.Count); i > 0; i--)
        {
            var chosen = Stage.Random.Range(0, candidates.Count);
            m_activity.SpawnPowerup(candidates[chosen]);
            candidates.RemoveAt(chosen);
        }
    }

    private IEnumerable<GachaPopOrb> Hanging() => Enumerable.Range(0, BOARD_HEIGHT).SelectMany(GetRow);
}
