using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Whack;

/// <summary>Who pops up where, and what comes of it.</summary>
public class WhackGame : StateComponent<WhackGame.State>
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        Running = 2,
        Losing = 3,
        Winning = 4,
    }

    /// <summary>With so many lives left the lady gets nervous.</summary>
    private const int FEW_LIVES = 2;

    [Bind("/")] private WhackActivity m_activity = null!;
    [Bind("/Interface/WhackScreen")] private WhackScreen m_screen = null!;
    [Bind] private SceneObject m_overlay = null!;
    [Bind] private WhackLocators m_locators = null!;
    [Bind] private WhackLady m_lady = null!;
    [Bind] private Moments m_particles = null!;
    [Bind("Instatiables/Mole")] private WhackMole m_molePrefab = null!;
    private Pool<WhackMole> m_moles = null!;
    private WhackRules m_rules = null!;

    public WhackConfig Config { get; private set; } = null!;
    public int Score => m_rules.Score;

    public void Init(WhackConfig config)
    {
        Config = config;
        m_rules = new WhackRules(config, Stage.Random);
        m_moles = new Pool<WhackMole>(m_molePrefab, Object);
        // Each needs a place of its own.
        m_moles.Fill(m_locators.Object.Children.Count);
        Reset();
    }

    public void Reset()
    {
        SetState(State.Disabled);
        m_rules.Begin();
        m_lady.SetMood("calm");
        m_screen.Reset(m_rules.Lives);
    }

    /// <summary>The start banner has been read.</summary>
    public void StartGame()
    {
        if (m_state == State.Disabled)
            SetState(State.Init);
    }

    public void EndGame() => SetState(State.Disabled);

    /// <summary>A tap that is not the last one.</summary>
    public void Tickle(Vector3 position)
    {
        ActivityBase.PlaySound(Config.Sounds.Tickle);
        Show("Duster", position);
    }

    public void MoleHit(int score, Vector3 position)
    {
        ActivityBase.PlaySound(Config.Sounds.Hit);
        m_rules.Hit(score);
        Show("Duster", position);
        Show("Star", position, "+" + (score * m_rules.Multiplier).ToString(CultureInfo.InvariantCulture));
        m_lady.React("glad", 0.8f);
        m_screen.SetScore(m_rules.Score, m_rules.Multiplier);
    }

    /// <param name="isPhoto">Somebody got away with a picture; otherwise a friend was tickled.</param>
    public void LoseLife(Vector3 position, bool isPhoto)
    {
        if (m_state != State.Running)
            return;
        ActivityBase.PlaySound(isPhoto ? Config.Sounds.LoseLife : Config.Sounds.Sorry);
        Show(isPhoto ? "Flash" : "Heart", position);
        var goesOn = m_rules.LoseLife();
        m_lady.SetMood(m_rules.Lives <= FEW_LIVES ? "worried" : "calm");
        m_lady.React(isPhoto ? "shocked" : "worried", 1.2f);
        m_screen.SetLives(m_rules.Lives);
        if (!goesOn)
            SetState(State.Losing);
    }

    public void RecycleMole(WhackMole mole)
    {
        m_locators.RecycleLocator(mole.Object.Parent!);
        mole.Object.SetParent(Object);
        mole.Object.Active = false;
    }

    protected override void OnEnter(State state)
    {
        m_overlay.Active = state != State.Running;
        switch (state)
        {
            case State.Disabled:
                m_particles.Clear();
                m_moles.Clear();
                break;
            case State.Init:
                m_locators.Init();
                break;
            case State.Losing:
                m_moles.Clear();
                m_screen.ShowEndOSF();
                break;
        }
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.Init:
                SetState(State.Running);
                break;
            case State.Running when m_timer >= m_rules.Delay:
                m_timer = 0;
                SpawnMole();
                break;
            case State.Losing when m_timer >= Config.Settings.EndDelay:
                ActivityBase.PlaySound(Config.Sounds.Lose);
                m_activity.Abort();
                break;
        }
    }

    private void SpawnMole()
    {
        if (!m_locators.AnyFreeLocators || m_rules.Draw() is not { } type)
            return;
        var mole = m_moles.Take();
        mole.Object.SetParent(m_locators.GetFreeLocator());
        mole.Object.LocalScale = Vector3.One;
        mole.Spawn(this, type);
    }

    private void Show(string name, Vector3 position, string? text = null) => m_particles.Play(name, m_particles.Object.FromWorld(position), text);
}
