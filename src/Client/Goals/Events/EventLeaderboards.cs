using System.Globalization;

namespace Nuvra.Client.Goals;

/// <summary>Fills a grid with the best players of the event.</summary>
public class EventLeaderboards : Component
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        LoadData = 2,
        CreateLeaderboard = 3,
        Ready = 4,
    }

    private readonly List<ActivityLeaderboardItem> m_nameLabels = [];
    [Field] private Template? m_template;

    /// <summary>Stands in the empty places while there are few players.</summary>
    [Field] private SceneObject? m_freePlaces;
    [Field] private int m_fewPlayers;
    private Grid? m_leaderboardsContainer;
    private GameScore[]? m_leaderboardScores;
    private State m_state;

    /// <summary>The rows are there.</summary>
    public bool Ready => m_state == State.Ready;

    /// <summary>Of a row.</summary>
    public Template? template { get => m_template; set => m_template = value; }

    public void GetEventLeaderboard(Grid container, int rows)
    {
        m_leaderboardsContainer = container;
        m_leaderboardScores = null;
        container.Object.DestroyChildren();
        m_nameLabels.Clear();
        m_freePlaces?.Active = false;
        m_state = State.LoadData;
        LeaderboardAPI.GetLeaderboard(EventManager.instance?.CurrentEvent?.guid ?? "", LeaderboardAPI.Timespan.AllTime, rows, (success, scores) =>
        {
            if (success)
                m_leaderboardScores = scores;
        });
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            // The template of a row may still be on its way.
            case State.LoadData when m_leaderboardScores != null && m_template != null:
                MakeRows(m_leaderboardScores);
                m_state = State.CreateLeaderboard;
                break;
            case State.CreateLeaderboard:
                m_state = State.Ready;
                break;
        }
    }

    private void MakeRows(GameScore[] scores)
    {
        for (var rank = 1; rank <= scores.Length; rank++)
        {
            var score = scores[rank - 1];
            var made = m_template!.Make(Stage, m_leaderboardsContainer!.Object);
            made.Name = $"LeaderItem_{score.owner}";
            if (made.Get<ActivityLeaderboardItem>() is not { } row)
                return;
            row.Init();
            row.NameLabel.Text = "";
            row.OwnerGUID = score.owner;
            row.ProfilePictureData = new ProfilePicture(score.owner);
            m_nameLabels.Add(row);
            AvatarAPI.GetAvatarNames([score.owner], OnNameReceived);
            row.ScoreLabel.Text = score.score.ToString("n0", CultureInfo.InvariantCulture);
            row.RibbonLabel.Text = rank > 1 ? rank.ToString(CultureInfo.InvariantCulture) : "";
            row.RibbonSprite.Name = rank == 1 ? "gold_flag" : "Blue_Flag";
            row.MedalSprite.Object.Active = rank == 1;
        }
        m_leaderboardsContainer!.Arrange();
        m_freePlaces?.Active = scores.Length <= m_fewPlayers;
    }

    private void OnNameReceived(bool success, AvatarPartialName[]? names)
    {
        if (success && names is [var found, ..] && m_nameLabels.Find(row => row.OwnerGUID == found.guid && row.NameLabel.Text.Length == 0) is { } row)
            row.NameLabel.Text = HebrewInput.HebrewFix(found.name ?? "");
    }
}
