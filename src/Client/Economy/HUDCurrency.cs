using System.Globalization;
using System.Numerics;

namespace Nuvra.Client.Economy;

/// <summary>Shows the player's coins. After a good gain it counts up, and coins fly.</summary>
public class HUDCurrency : Component
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        Idle = 2,
        CountUp = 3,
    }

    public enum CoinAnimationState
    {
        Idle = 0,
        Delay = 1,
        Up = 2,
        Down = 3,
    }

    private const string COINS = "coins";
    private const int NONE = -1;
    private const int COINS_DELTA_ANIMATION_THRESHOLD = 10;
    private const float COUNT_DURATION = 2;
    private const float COIN_DELAY = 0.5f;
    private const float COIN_UP_DURATION = 0.3f;
    private const float COIN_DOWN_DURATION = 0.5f;

    /// <summary>Units, in the coins' own container.</summary>
    private const int HIGHEST = 400;
    private const int LOWEST = -100;
    private const int SCATTER = 100;

    [Bind("CoinAmountLabel")] private Label m_coinsLabels = null!;
    [Bind] private Particles m_coinEffect = null!;
    [Bind("CoinsContainer")] private SceneObject m_coinsAnimationContainer = null!;
    private SpriteAnimation[] m_coins = [];
    private Vector3[] m_coinsOriginalPositions = [];
    private Vector3[] m_coinsTargetPositions = [];
    private int m_coinBalance = NONE;
    private int m_newBalance = NONE;
    private State m_state;
    private CoinAnimationState m_coinAnimationState;
    private float m_timer;
    private float m_coinAnimationTimer;

    public State state => m_state;

    public void Init()
    {
        m_state = State.Loading;
        m_coins = [.. m_coinsAnimationContainer.GetAll<SpriteAnimation>()];
        m_coinsOriginalPositions = new Vector3[m_coins.Length];
        m_coinsTargetPositions = new Vector3[m_coins.Length];
        foreach (var coin in m_coins)
            coin.Play(coin.Object.Require<SpriteWidget>().Atlas!);
        SetCoinState(CoinAnimationState.Idle);
        ResetCurrency();
        SetState(State.Idle);
    }

    /// <summary>Somebody else plays: the balance shows at once.</summary>
    public void ResetCurrency()
    {
        m_coinBalance = m_newBalance = NONE;
        UpdateCurrency();
    }

    public void UpdateCurrency()
    {
        if (Player.instance?.avatar?.data is not { } record)
            return;
        m_newBalance = record.GetCurrencyBalance(COINS);
        if (m_coinBalance == NONE || m_newBalance <= m_coinBalance + COINS_DELTA_ANIMATION_THRESHOLD)
        {
            Land();
            return;
        }
        SetCoinState(CoinAnimationState.Delay);
        SetState(State.CountUp);
    }

    /// <summary>Coins fly: a popup would cover them.</summary>
    public bool isCelebrating => Running && m_coinAnimationState != CoinAnimationState.Idle;

    /// <summary>Who goes on does not wait for them.</summary>
    public void Land()
    {
        Arrive();
        SetCoinState(CoinAnimationState.Idle);
    }

    private void Arrive()
    {
        m_coinBalance = m_newBalance;
        Show(m_coinBalance);
        SetState(State.Idle);
    }

    private void Show(int balance)
    {
        var text = balance.ToString("n0", CultureInfo.InvariantCulture);
        if (m_coinsLabels.Text != text)
            m_coinsLabels.Text = text;
    }

    private void SetState(State next) => (m_state, m_timer) = (next, 0);

    private void SetCoinState(CoinAnimationState next)
    {
        (m_coinAnimationState, m_coinAnimationTimer) = (next, 0);
        if (next == CoinAnimationState.Delay)
            return;
        m_coinEffect.Object.Active = next != CoinAnimationState.Idle;
        if (next == CoinAnimationState.Up)
            m_coinEffect.Play();
        for (var i = 0; i < m_coins.Length; i++)
        {
            var coin = m_coins[i];
            coin.Object.Active = next != CoinAnimationState.Idle;
            if (next == CoinAnimationState.Idle)
                coin.Object.LocalPosition = Vector3.Zero;
            var place = m_coinsOriginalPositions[i] = coin.Object.LocalPosition;
            if (next == CoinAnimationState.Up)
                coin.FramesPerSecond = Stage.Random.Range(10, 20);
            m_coinsTargetPositions[i] = next == CoinAnimationState.Up
                ? place + new Vector3(Scatter(), HIGHEST + Scatter(), 0)
                : place with { X = place.X + Scatter(), Y = LOWEST };
        }
    }

    private int Scatter() => Stage.Random.Range(-SCATTER, SCATTER);

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        m_coinAnimationTimer += App.Clock.Delta;
        if (m_state == State.CountUp)
        {
            if (m_timer > COUNT_DURATION)
                Arrive();
            else
                Show(m_coinBalance + (int)Easing.Apply(0, m_newBalance - m_coinBalance, m_timer, COUNT_DURATION, EasingType.IN_CUBIC));
        }
        switch (m_coinAnimationState)
        {
            case CoinAnimationState.Delay when m_coinAnimationTimer > COIN_DELAY:
                SetCoinState(CoinAnimationState.Up);
                break;
            case CoinAnimationState.Up:
                Fly(COIN_UP_DURATION, EasingType.OUT_CUBIC, CoinAnimationState.Down);
                break;
            case CoinAnimationState.Down:
                Fly(COIN_DOWN_DURATION, EasingType.IN_SINE, CoinAnimationState.Idle);
                break;
        }
    }

    private void Fly(float duration, EasingType easing, CoinAnimationState next)
    {
        for (var i = 0; i < m_coins.Length; i++)
            m_coins[i].Object.LocalPosition = Easing.Apply(easing, m_coinsOriginalPositions[i], m_coinsTargetPositions[i], m_coinAnimationTimer, duration);
        if (m_coinAnimationTimer > duration)
            SetCoinState(next);
    }
}
