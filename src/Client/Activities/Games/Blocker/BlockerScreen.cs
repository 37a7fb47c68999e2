using System.Numerics;

namespace Nuvra.Activities.Blocker;

/// <summary>Points, dry socks on a line, and what must be said.</summary>
public class BlockerScreen : MenuScreen
{
    [Bind] private CountingNumber m_scoreLabel = null!;
    [Bind("Banner")] private Banner m_banner = null!;
    [Bind("Hint")] private SceneObject m_hint = null!;
    [Bind("Hint/Hand")] private SceneObject m_hand = null!;
    [Bind("Marks")] private Moments m_marks = null!;
    [Bind("WarningPivot")] private SceneObject m_warningPivot = null!;
    [Bind("WarningPivot/WarningMark")] private SceneObject m_warningMark = null!;
    [Bind("WarningPivot/WarningMark/WarningTween")] private TweenScale m_warningTween = null!;
    [Bind("Lives")] private Grid m_livesGrid = null!;
    [Bind("Heart")] private SceneObject m_heartPrefab = null!;
    [Bind("/BlockerGame")] private BlockerGame m_game = null!;
    private readonly List<SceneObject> m_livesList = [];

    /// <summary>Where the finger of the hint is, seen from the fox; null as soon as nobody needs it.</summary>
    public Vector2? Hint => m_hint.Active && m_hand.Position - m_hint.Position is var way ? new Vector2(way.X, way.Y) : null;

    /// <summary>Everything is dry, and the greeting shows.</summary>
    public void ResetGame()
    {
        foreach (var sock in m_livesList)
            sock.Destroy();
        m_livesList.Clear();
        for (var i = 0; i < m_game.Config.Settings.PlayerHealth; i++)
            IncreasedHealth();
        m_scoreLabel.Set(0);
        m_warningPivot.Active = false;
        m_hint.Active = true;
        m_banner.Show(StringManager.Format(m_game.Config.Strings.Start), m_game.StartGame);
    }

    public void SetScore(int score) => m_scoreLabel.Value = score;

    public void IncreasedHealth()
    {
        var sock = m_heartPrefab.Copy(m_livesGrid.Object);
        sock.Active = true;
        m_livesList.Add(sock);
        m_livesGrid.Arrange();
    }

    public void DecreasedHealth()
    {
        if (m_livesList.Count == 0)
            return;
        var sock = m_livesList[^1];
        m_livesList.RemoveAt(m_livesList.Count - 1);
        m_marks.Play("WetSock", m_marks.Object.FromWorld(sock.Position));
        sock.Destroy();
    }

    public void ShowPoints(int points, Vector3 place) => m_marks.PlayOver("Points", place, $"+{points}");

    public void ShowWave(int number) => m_banner.Show(StringManager.Format(m_game.Config.Strings.Wave, number));

    /// <summary>A mark at the edge from where something comes very fast; one at a time.</summary>
    public void ShowWarning(Vector3 place, Vector3 middle)
    {
        if (m_warningPivot.Active)
            return;
        var way = Utils.ToInterface(place, Stage.Cameras.Main, Object) - Utils.ToInterface(middle, Stage.Cameras.Main, Object);
        m_warningPivot.LocalEuler = new Vector3(0, 0, MathF.Atan2(way.Y, way.X) / Poses.DegreesToRadians - 90);
        m_warningMark.LocalEuler = -m_warningPivot.LocalEuler;
        m_warningPivot.Active = true;
        m_warningTween.Replay();
    }

    /// <summary>A finger shows how the umbrella turns, until somebody has turned it.</summary>
    public void HideHint() => m_hint.Active = false;

    protected override void OnInit() => m_warningTween.Finished += HideWarning;

    protected override void OnButtonClicked(string name)
    {
        if (name == "BlockerExitButton")
            m_game.LeaveGame();
    }

    private void HideWarning() => m_warningPivot.Active = false;
}
