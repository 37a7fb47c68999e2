using System.Numerics;

namespace Nuvra.Activities.DevadHockey;

/// <summary>The table: who serves, what a goal counts, and what follows from it. The player sits on the right.</summary>
public class HockeyGame : Component
{
    public enum GameState
    {
        Disabled = 0,
        Running = 1,
    }

    /// <summary>Windows that are less wide see the table from further away.</summary>
    private const float WIDE = 1.7f;

    [Bind] private Camera m_gameCamera = null!;
    [Bind] private HockeyPlayer m_rightPlayer = null!;
    [Bind] private HockeyPlayer m_leftPlayer = null!;
    [Bind] private HockeyPuck m_puck = null!;
    [Bind] private SceneObject m_rightPlayerStartPosition = null!;
    [Bind] private SceneObject m_leftPlayerStartPosition = null!;
    [Bind] private SceneObject m_rightPuckStartPosition = null!;
    [Bind] private SceneObject m_leftPuckStartPosition = null!;
    [Bind] private SceneObject m_centerPuckStartPosition = null!;
    [Bind("Corner")] private HockeyRaccoon m_raccoon = null!;
    [Bind("Fan")] private HockeyFan m_fan = null!;
    [Bind("/Interface/HockeyScreen")] private HockeyScreen m_screen = null!;
    [Bind("/Interface/HockeyScreen")] private HockeyGoalEffects m_goalEffects = null!;
    [Bind("/Interface/HockeyScreen")] private HockeyCountdownOSF m_countdown = null!;
    [Bind("/Interface/HockeyScreen/TimerLabel")] private HockeyTimer m_timerLabel = null!;
    [Bind("/Interface/HockeyScreen/Multipliers")] private HockeyMultiplier m_multi = null!;
    [Bind("/")] private HockeyActivity m_activity = null!;
    private HockeyConfig m_config = new();

    public GameState state { get; private set; }
    public HockeyScore score { get; } = new();

    /// <summary>Of the time on the clock.</summary>
    public float playedShare => Math.Clamp(1 - m_timerLabel.currentTime / (float)m_config.gameTime, 0, 1);

    protected override void OnCreated()
    {
        m_puck.ScoreGoalEvent += ScoreGoal;
        m_puck.PlayerCollidedLastEvent += isPlayer => score.playerCollidedLast = isPlayer;
        m_timerLabel.CountdownEndedEvent += m_activity.Abort;
    }

    /// <summary>Begins a game with the countdown.</summary>
    public void Init(HockeyConfig config)
    {
        m_config = config;
        var size = m_gameCamera.PixelRect;
        m_gameCamera.Object.LocalPosition = m_gameCamera.Object.LocalPosition with { Z = size.Width >= size.Height * WIDE ? -13.5f : -18 };
        Place(m_rightPlayerStartPosition, config.rightPlayerStartPos);
        Place(m_leftPlayerStartPosition, config.leftPlayerStartPos);
        Place(m_rightPuckStartPosition, config.rightPuckStartPos);
        Place(m_leftPuckStartPosition, config.leftPuckStartPos);
        Place(m_centerPuckStartPosition, config.centerPuckStartPos);
        m_rightPlayer.Init(config, m_rightPlayerStartPosition.Position);
        m_leftPlayer.Init(config, m_leftPlayerStartPosition.Position);
        m_puck.Init(config);
        m_timerLabel.Init(config);
        m_goalEffects.Init(config);
        m_countdown.Init(config);
        ShowScore();
        m_raccoon.Begin();
        m_fan.Come();
        m_countdown.StartCountdown();
        SetState(GameState.Disabled);
    }

    /// <summary>Puts everything back for another game.</summary>
    public void ResetGame()
    {
        StopGame();
        score.Reset();
        PutBack();
    }

    public void StopGame()
    {
        m_goalEffects.SetState(HockeyGoalEffects.State.Disabled);
        m_countdown.SetState(HockeyCountdownOSF.State.Disabled);
        SetState(GameState.Disabled);
    }

    public void SetState(GameState next)
    {
        state = next;
        m_timerLabel.SetState(next == GameState.Running ? HockeyTimer.State.Enabled : HockeyTimer.State.Disabled);
        if (next == GameState.Running)
        {
            m_rightPlayer.Begin(serves: false);
            m_leftPlayer.Begin(serves: score.next != HockeyScore.BoardState.RightGoal);
            return;
        }
        m_rightPlayer.Stop();
        m_leftPlayer.Stop();
        m_puck.Stop();
    }

    private void ScoreGoal(string goalName)
    {
        if (state != GameState.Running)
            return;
        SetState(GameState.Disabled);
        if (goalName == "GoalRight")
        {
            ActivityBase.PlaySound(m_config.sounds.GoalAI);
            score.ScoreForComputer();
            m_raccoon.Laugh();
            m_fan.React("Sad");
            m_goalEffects.SetState(HockeyGoalEffects.State.GoalLeft);
        }
        else
        {
            ActivityBase.PlaySound(m_config.sounds.GoalPlayer);
            score.ScoreForPlayer();
            m_raccoon.WakeUp(score.playerGoals);
            m_fan.React(score.rightStreak > 2 ? "Victory" : "Cheer");
            m_goalEffects.SetState(HockeyGoalEffects.State.GoalRight);
            m_leftPlayer.Improve();
            m_puck.Improve(m_config);
        }
        ShowScore();
        PutBack();
    }

    private void ShowScore()
    {
        m_screen.SetScore(score);
        m_multi.Show(score);
    }

    private void PutBack()
    {
        m_rightPlayer.MoveTo(m_rightPlayerStartPosition.Position);
        m_leftPlayer.MoveTo(m_leftPlayerStartPosition.Position);
        m_puck.MoveTo((score.next switch
        {
            HockeyScore.BoardState.RightGoal => m_rightPuckStartPosition,
            HockeyScore.BoardState.LeftGoal => m_leftPuckStartPosition,
            _ => m_centerPuckStartPosition,
        }).Position);
    }

    private static void Place(SceneObject marker, Vector2 place) => marker.Position = new Vector3(place, 0);
}
