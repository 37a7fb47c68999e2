namespace Nuvra.Activities.Lanes;

/// <summary>At night the floor piano plays by itself, and whoever taps along wakes the city. Nobody wakes the cactus.</summary>
public class LanesGame : StateComponent<LanesGame.GameState>
{
    public enum GameState
    {
        Disabled = 0,
        Setup = 1,
        Running = 2,
        Delaying = 3,
    }

    [Bind("/")] private LanesActivity m_activity = null!;
    [Bind("/Interface/LanesScreen")] private LanesScreen m_screen = null!;
    [Bind("/Place")] private LanesCity m_city = null!;
    [Bind("/Place/Cactus")] private Onlooker m_cactus = null!;
    [Bind("Spawners")] private LanesObjectSpawner m_spawner = null!;
    [Bind("BackgroundImage")] private BoxCollider m_backgroundTap = null!;
    [Bind("Effects")] private Moments m_effects = null!;

    /// <summary>For those who build it: nobody loses a life.</summary>
    [Field] private bool m_immortal;

    public LanesConfig Config { get; private set; } = null!;
    public LanesRules Rules { get; private set; } = null!;

    public void Init(LanesConfig config)
    {
        Config = config;
        m_spawner.Init(this);
        m_backgroundTap.Pressed += _ => StopMulti();
        SetupGame();
    }

    public void SetupGame()
    {
        Rules = new LanesRules(Config);
        m_spawner.Clear();
        m_city.Darken();
        m_cactus.SetMood("Sleeping");
        m_screen.SetLivesInHUD(Rules.Lives);
        StopMulti();
    }

    public void StartGame()
    {
        ActivityBase.PlaySound(Config.AudioIds.Intro);
        ActivityBase.PlayMusic(Config.AudioIds.Music);
        SetState(GameState.Running);
    }

    /// <summary>What comes back from the lanes afterwards is ignored.</summary>
    public void StopGame() => SetState(GameState.Disabled);

    public void OnAnswer(LanesObject tile, LanesChunk.Answer answer)
    {
        if (m_state == GameState.Disabled)
            return;
        var sounds = Config.AudioIds;
        switch (answer)
        {
            case LanesChunk.Answer.Counted:
                ActivityBase.PlaySound(sounds.GoodTap);
                break;
            case LanesChunk.Answer.Taken:
                ActivityBase.PlaySound(sounds.GoodTap);
                Rules.AddScore();
                m_effects.Play("GoodTapParticles", tile.Object.LocalPosition);
                m_screen.UpdateScoreLabel(Rules);
                m_city.LightUp();
                break;
            case LanesChunk.Answer.Wrong or LanesChunk.Answer.Woken or LanesChunk.Answer.Missed:
                ActivityBase.PlaySound(sounds.BadTap);
                m_effects.Play(answer == LanesChunk.Answer.Woken ? "BombTapParticles" : "BadTapParticles", tile.Object.LocalPosition);
                m_cactus.React(answer == LanesChunk.Answer.Woken ? "Waking" : "Stirring", strong: answer == LanesChunk.Answer.Woken);
                LoseLife();
                break;
        }
    }

    protected override void OnEnter(GameState state)
    {
        if (state == GameState.Running)
            m_spawner.SetState(LanesObjectSpawner.State.Waiting);
        else if (state == GameState.Disabled)
            m_spawner.SetState(LanesObjectSpawner.State.Disabled);
    }

    protected override void OnStep()
    {
        if (Rules.IsMultiOver(App.Clock.Delta))
            StopMulti();
        if (m_state == GameState.Delaying && m_timer >= Config.Settings.DelayBetweenLevels)
            SetState(GameState.Running);
        else if (m_state == GameState.Running && m_timer >= Rules.LevelTime)
            AdvanceLevel();
    }

    private void AdvanceLevel()
    {
        Rules.Level++;
        m_spawner.SetState(LanesObjectSpawner.State.Disabled);
        m_screen.ShowLevelUpOSF(Rules.Level);
        SetState(GameState.Delaying);
    }

    private void StopMulti()
    {
        ActivityBase.PlaySound(Config.AudioIds.BadTap);
        Rules.StopMulti();
        m_screen.UpdateScoreLabel(Rules);
    }

    private void LoseLife()
    {
        if (!m_immortal)
        {
            Rules.LoseLife();
            m_screen.SetLivesInHUD(Rules.Lives);
        }
        StopMulti();
        if (Rules.Lives <= 0)
            m_activity.Abort();
    }
}
