using System.Globalization;

namespace Nuvra.Activities.SafeCrack;

public class SafeCrack_Game : StateComponent<SafeCrack_Game.State>
{
    public enum State
    {
        Disabled = 0,
        Delaying = 1,
        Running = 2,
    }

    private const string SAVED_LEVEL = "activity_safecrack_level";

    /// <summary>After so many codes the sandwiches are eaten, and there is a sticker and a new pair.</summary>
    private const int BITES = 4;

    /// <summary>Seconds after which a hand shows that one may tap.</summary>
    private const float HINT_TIME = 1.5f;

    /// <summary>Each digit found sounds a step higher.</summary>
    private const float PITCH_STEP = 0.12f;

    private static readonly Color s_wrongColor = Color.Parse("#F54848");

    [Bind("LockWheel")] private SafeCrack_RotatePlayer m_rotatePlayer = null!;
    [Bind("LockWheel")] private SpriteWidget m_spokes = null!;
    [Bind("LockWheel/Fields")] private SceneObject m_fields = null!;
    [Bind("Instantiables/Circle")] private SafeCrack_Circle m_circleTemplate = null!;
    [Bind("Code")] private SafeCrack_Code m_code = null!;
    [Bind("Arrow/Look")] private SpriteWidget m_goal = null!;
    [Bind("Arrow/Look")] private TweenRotation m_goalFlick = null!;
    [Bind("Window/Sandwich")] private SpriteWidget m_sandwich = null!;
    [Bind] private TouchArea m_overlay = null!;
    [Bind] private SceneObject m_hint = null!;
    [Bind] private Moments m_moments = null!;
    [Bind("/Interface/SafeCrackScreen/Score/ScoreLabel")] private CountingNumber m_scoreLabel = null!;
    [Bind("/Place/Merry/Figure")] private Onlooker m_merry = null!;
    [Bind("/Place/Still/Figure")] private Onlooker m_still = null!;
    private SafeCrackConfig m_config = null!;
    private Pool<SafeCrack_Circle>? m_circles;
    private int m_under;

    /// <summary>The arrow's, but after a mistake.</summary>
    [Field] public Color goalColor { get; set; } = Color.White;

    public SafeCrackRules Rules { get; private set; } = null!;

    /// <summary>All codes that were ever cracked.</summary>
    public int Score => Rules.Level;

    /// <summary>The field under the arrow.</summary>
    public int Under => SafeCrackRules.FieldUnderArrow(m_rotatePlayer.Angle, Rules.Digits.Length);

    public void Init(SafeCrackConfig config)
    {
        m_config = config;
        Rules = new SafeCrackRules(config, Stage.Random, Player.instance?.avatar?.data?.GetTrackedEvent(SAVED_LEVEL) ?? 0);
        m_scoreLabel.Set(Score);
        Rules.GenerateNewCode();
        ResetBoard();
        ActivityBase.PlayMusic(config.AudioIds.Music);
        SetState(State.Running);
    }

    protected override void OnCreated()
    {
        m_overlay.Pressed += OnPressed;
        m_rotatePlayer.ChangedRotation += OnChangedRotation;
    }

    protected override void OnEnter(State state)
    {
        m_overlay.Object.Active = state == State.Running;
        m_hint.Active = false;
        m_rotatePlayer.SetState(state == State.Running ? SafeCrack_RotatePlayer.State.Idle : SafeCrack_RotatePlayer.State.Disabled);
        if (state == State.Running)
            m_goal.Color = goalColor;
    }

    protected override void OnStep()
    {
        if (m_state == State.Delaying && m_timer > m_config.Settings.delay)
            SetState(State.Running);
        else if (m_state == State.Running)
            CheckDistance();
    }

    private void OnPressed()
    {
        ActivityBase.PlaySound(m_config.AudioIds.Click);
        m_hint.Active = false;
        m_rotatePlayer.OnClick();
    }

    private void CheckDistance()
    {
        if (!m_rotatePlayer.Turning)
        {
            m_hint.Active |= m_timer > HINT_TIME;
            return;
        }
        var under = Under;
        if (under != m_under)
        {
            m_under = under;
            m_goalFlick.Replay();
            ActivityBase.PlaySound(m_config.AudioIds.Tick);
        }
        if (!Rules.Watch(Rules.Digits[under]))
            TriggerWrongMatch();
    }

    private void OnChangedRotation()
    {
        switch (Rules.Tap(Rules.Digits[Under]))
        {
            case SafeCrackRules.Answer.Wrong:
                TriggerWrongMatch();
                break;
            case SafeCrackRules.Answer.Right:
                ActivityBase.PlaySound(m_config.AudioIds.Right, 1 + (Rules.Found - 1) * PITCH_STEP);
                m_moments.Play("Right");
                m_code.Show(Rules);
                // At the last digit nobody breathes.
                var mood = Rules.Found == Rules.Code.Length - 1 ? "HoldingBreath" : "Waiting";
                foreach (var guard in new[] { m_merry, m_still })
                {
                    guard.SetMood(mood);
                    guard.React("Nodding");
                }
                break;
            case SafeCrackRules.Answer.Cracked:
                AdvanceLevel();
                break;
        }
    }

    private void AdvanceLevel()
    {
        if (Player.instance is { avatar.data: { } record } player)
        {
            record.SetTrackedEvent(SAVED_LEVEL, Rules.Level);
            player.Save();
        }
        m_scoreLabel.Value = Score;
        ActivityBase.PlaySound(m_config.AudioIds.Open);
        m_moments.Play("Open").Find("Sandwich")!.Require<SpriteWidget>().Name = $"sandwich{(Rules.Level - 1) % BITES + 1}";
        React("Cheering");
        Rules.GenerateNewCode();
        ResetBoard();
        SetState(State.Delaying);
    }

    private void TriggerWrongMatch()
    {
        ActivityBase.PlaySound(m_config.AudioIds.Wrong);
        m_moments.Play("Wrong");
        React("Sorry");
        Rules.Restart();
        ResetBoard();
        m_goal.Color = s_wrongColor;
        SetState(State.Delaying);
    }

    private void React(string clip)
    {
        foreach (var guard in new[] { m_merry, m_still })
        {
            guard.SetMood("Waiting");
            guard.React(clip, strong: true);
        }
    }

    /// <summary>The wheel at its start, with the fields that the rules have dealt.</summary>
    private void ResetBoard()
    {
        m_circles ??= new Pool<SafeCrack_Circle>(m_circleTemplate, m_fields);
        m_circles.Clear();
        var count = Rules.Digits.Length;
        for (var i = 0; i < count; i++)
            m_circles.Take().Init(1f / count, i * 360f / count, Rules.Digits[i].ToString(CultureInfo.InvariantCulture));
        m_spokes.Name = $"{count}_slice";
        m_rotatePlayer.Angle = 0;
        m_rotatePlayer.Speed = Rules.Speed;
        m_under = 0;
        m_sandwich.Name = $"sandwich{Rules.Level % BITES}";
        m_code.Show(Rules);
    }
}
