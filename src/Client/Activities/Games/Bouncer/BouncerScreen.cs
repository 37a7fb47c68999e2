using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Bouncer;

/// <summary>This round, the best one, the power-up that lasts, and the way out.</summary>
public class BouncerScreen : MenuScreen
{
    [Bind("/")] private BouncerActivity m_activity = null!;
    [Bind("/BouncerGame")] private BouncerGame m_game = null!;
    [Bind("/BouncerGame")] private BouncerPowerupsManager m_powerups = null!;
    [Bind("/Interface/Marks")] private Moments m_marks = null!;
    [Bind("/Interface/Finger")] private SceneObject m_finger = null!;
    [Bind] private Label m_bouncesLabel = null!;
    [Bind("BouncesLabel")] private TweenScale m_bouncesHop = null!;
    [Bind] private Label m_highScoreLabel = null!;
    [Bind("Best")] private TweenScale m_bestHop = null!;
    [Bind] private SpriteWidget m_powerupIcon = null!;
    [Bind] private Label m_powerupTimerLabel = null!;
    [Bind("ExitButton")] private Button m_exit = null!;
    private int m_secondsLeft = -1;

    /// <summary>The last press on the way out met a ball.</summary>
    private bool m_hasKicked;

    protected override void OnInit() => m_exit.Area.Pressed += () => m_hasKicked = m_game.KickUnderPointer();

    protected override void OnButtonClicked(string name)
    {
        // The Escape key means the way out, whatever was pressed before.
        if (name == "ExitButton" && !(m_hasKicked && Stage.Input.PointerWentUp))
            m_activity.Exit();
    }

    public void Show(BouncerScore score)
    {
        m_bouncesLabel.Text = score.Bounces.ToString(CultureInfo.InvariantCulture);
        m_highScoreLabel.Text = score.Best.ToString(CultureInfo.InvariantCulture);
        if (score.Bounces > 0)
            m_bouncesHop.Replay();
    }

    public void Mark(string name, Vector3 place, Camera camera) => m_marks.Play(name, Utils.ToInterface(place, camera, m_marks.Object));

    public void CheerTen() => m_marks.Play("Ten", m_bouncesLabel.Object.LocalPosition);

    public void CheerRecord()
    {
        m_marks.Play("Record", m_bouncesLabel.Object.LocalPosition);
        m_bestHop.Replay();
    }

    /// <summary>Shows what there is to tap, before the first kick.</summary>
    public void PointAt(Vector3? place, Camera camera)
    {
        m_finger.Active = place != null;
        if (place is { } point)
            m_finger.LocalPosition = Utils.ToInterface(point, camera, m_finger.Parent!);
    }

    protected override void OnFrameStep()
    {
        var seconds = m_powerups.isPowerupActive ? (int)m_powerups.CurrentPowerup!.timeLeft : -1;
        if (seconds == m_secondsLeft)
            return;
        m_secondsLeft = seconds;
        m_powerupIcon.Object.Active = m_powerupTimerLabel.Object.Active = seconds >= 0;
        if (seconds < 0)
            return;
        m_powerupIcon.Name = BouncerPowerup.SPRITE_NAME_BY_TYPE[m_powerups.CurrentPowerup!.m_powerupType];
        m_powerupTimerLabel.Text = seconds.ToString(CultureInfo.InvariantCulture);
    }
}
