namespace Nuvra.Activities.Estates;

/// <summary>Two dice that show ever slower changing faces, and then what was rolled.</summary>
public class EstatesDice : Component
{
    public enum State
    {
        Idle = 0,
        Rolling = 1,
    }

    private const string DIE_SPRITE_PREFIX = "cube_00";
    private const int FACES = 6;

    private static readonly string[] s_faces = [.. Enumerable.Range(1, FACES).Select(static face => $"{DIE_SPRITE_PREFIX}{face}")];

    /// <summary>How much longer each face stays than the one before.</summary>
    private const float SLOWING = 0.01f;

    [Bind("DieLeft")] private SpriteWidget m_left = null!;
    [Bind("DieRight")] private SpriteWidget m_right = null!;
    [Bind(".")] private TweenScale m_invitation = null!;
    private State m_state;
    private float m_timer;
    private float m_delayTime;
    private float m_intervalTimer;

    /// <summary>No double before the first roll.</summary>
    private int[] m_results = [-1, -2];

    public event Action? OnDiceRollFinished;

    /// <summary>The instructions speak of a double.</summary>
    public bool showDouble { get; set; }

    public static int RollOne(RandomSource random) => random.Range(1, FACES + 1);

    public static bool IsRoll(int[]? results) => results is [>= 1 and <= FACES, >= 1 and <= FACES];

    public bool IsDouble() => m_results[0] == m_results[1];

    public int GetResults() => m_results[0] + m_results[1];

    /// <summary>They wait for the player.</summary>
    public void SetInviting(bool isInviting)
    {
        m_invitation.ToStart();
        m_invitation.Enabled = isInviting;
    }

    public void Roll(int[] results)
    {
        m_results = results;
        showDouble = IsDouble();
        m_state = State.Rolling;
        m_timer = 0;
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.Rolling)
            return;
        m_timer += App.Clock.Delta;
        m_intervalTimer += App.Clock.Delta;
        if (m_timer >= EstatesConfig.RollTime)
        {
            Rest();
            OnDiceRollFinished?.Invoke();
        }
        else if (m_intervalTimer >= m_delayTime)
        {
            Show(RollOne(Stage.Random), RollOne(Stage.Random));
            m_intervalTimer = 0;
            m_delayTime += SLOWING;
        }
    }

    /// <summary>Shows what was rolled, if it does not yet.</summary>
    public void Rest()
    {
        if (m_state != State.Rolling)
            return;
        Show(m_results[0], m_results[1]);
        m_delayTime = 0;
        m_state = State.Idle;
    }

    private void Show(int left, int right)
    {
        m_left.Name = s_faces[left - 1];
        m_right.Name = s_faces[right - 1];
    }
}
