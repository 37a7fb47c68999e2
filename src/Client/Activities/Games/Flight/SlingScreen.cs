using System.Numerics;

namespace Nuvra.Activities.Flight;

/// <summary>Distance, tickets and the way out, once for each way to hold a window. The game always takes the broad one.</summary>
public class SlingScreen : FlightScreen
{
    private static readonly Vector3 s_ipadShift = new(-150, 0, 0);

    [Bind("DistanceLabel")] private FlightNumber m_labelDistance = null!;
    [Bind("ScoreLabel")] private FlightNumber m_labelScore = null!;
    [Bind("DistanceLabelLS")] private FlightNumber m_labelDistanceLS = null!;
    [Bind("ScoreLabelLS")] private FlightNumber m_labelScoreLS = null!;
    [Bind("NormalContent")] private SceneObject m_normalContent = null!;
    [Bind("LandscapeContent")] private SceneObject m_landscapeContent = null!;
    [Bind("Hand")] private SceneObject m_hand = null!;
    [Bind("/")] private SlingActivity m_activity = null!;
    private bool m_landscapeMode;

    public FlightNumber LabelDistance => m_landscapeMode ? m_labelDistanceLS : m_labelDistance;
    public FlightNumber LabelScore => m_landscapeMode ? m_labelScoreLS : m_labelScore;

    protected override FlightActivity flight => m_activity;

    protected override void OnInit() => m_landscapeContent.Active = false;

    protected override void OnShow(string? param, string? guid) => SetLandscapeMode();

    public void SetLandscapeMode()
    {
        m_landscapeMode = true;
        m_landscapeContent.Active = true;
        m_normalContent.Active = false;
        if (m_activity.IsIpad)
            m_landscapeContent.LocalPosition = s_ipadShift;
        m_activity.SetLandscapeMode();
    }

    protected override void OnFrameStep()
    {
        LabelDistance.Show(m_activity.distance);
        LabelScore.Show(m_activity.score);
        m_hand.Active = m_activity is { playing: true, distance: 0 } && !Stage.Input.PointerIsDown;
    }
}
