using System.Globalization;

namespace Nuvra.Client.Activities;

/// <summary>The three best players on their podiums.</summary>
public class LeaderboardTopThree : Component
{
    [Bind("FirstPlaceAvatar")] private LeaderboardPodiumAvatar m_first = null!;
    [Bind("SecondPlaceAvatar")] private LeaderboardPodiumAvatar m_second = null!;
    [Bind("ThirdPlaceAvatar")] private LeaderboardPodiumAvatar m_third = null!;
    [Bind] private Label m_firstPlaceScoreLabel = null!;
    [Bind] private Label m_secondPlaceScoreLabel = null!;
    [Bind] private Label m_thirdPlaceScoreLabel = null!;
    private GameScore[]? m_scores;

    /// <summary>All who stand here are there.</summary>
    public bool ready => m_scores != null && Winners.All(static winner => winner.Podium.ready);

    /// <summary>As many podiums as there are players.</summary>
    private IEnumerable<(LeaderboardPodiumAvatar Podium, Label Score, GameScore Row)> Winners =>
        Podiums.Zip(m_scores ?? [], static (place, row) => (place.Podium, place.Score, row));

    private (LeaderboardPodiumAvatar Podium, Label Score)[] Podiums => [(m_first, m_firstPlaceScoreLabel), (m_second, m_secondPlaceScoreLabel), (m_third, m_thirdPlaceScoreLabel)];

    public void Init()
    {
        m_scores = null;
        foreach (var (podium, score) in Podiums)
        {
            podium.Init();
            score.Text = "";
        }
    }

    public void InitScores(GameScore[] scores)
    {
        m_scores = scores;
        foreach (var (podium, score, row) in Winners)
        {
            podium.InitAvatarData(row.owner);
            score.Text = row.score.ToString("n0", CultureInfo.InvariantCulture);
        }
    }

    public bool IsPlayerTopThree() => Winners.Any(static winner => winner.Row.owner == Player.instance?.avatar?.guid);

    public void Show()
    {
        foreach (var (podium, _, _) in Winners)
            podium.Show();
    }

    public void OnHide()
    {
        foreach (var (podium, _) in Podiums)
            podium.OnHide();
    }
}
