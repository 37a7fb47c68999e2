using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Estates;

/// <summary>A player's panel with name, portrait and coins, and the piece that walks for them.</summary>
public class EstatesPlayer : MultiplayerPlayerPanel
{
    public enum State
    {
        Loading = 0,
        Idle = 1,
        Moving = 2,
    }

    /// <summary>So far beside the middle of a cell, as a share of the board, both have room on it.</summary>
    private const float OFFSET = 0.05f;

    [Bind("MoneyLabel")] private Label m_moneyLabel = null!;
    [Bind("Disabled")] private SceneObject m_disabled = null!;
    [Bind("OSF")] private EstatesOSF m_osf = null!;
    private State m_state;
    private EstatesCell[] m_cells = [];
    private int m_index;
    private float m_moveTimer;
    private Vector3 m_offset;

    /// <summary>The piece on the board.</summary>
    [Field] public ClipPlayer Player { get; set; } = null!;

    /// <summary>What stands on this player's zones.</summary>
    [Field] public Template HousePrefab { get; set; } = null!;
    [Field] public Color Color { get; set; }

    public event Action? OnPassStartCell;
    public event Action<EstatesPlayer>? OnNoMoneyLeft;

    public int money { get; private set; }

    /// <summary>Number of the cell on which the piece stands.</summary>
    public int position { get; private set; }
    public int extraTurns { get; set; }
    public bool Moving => m_state == State.Moving;

    public void Init(string guid)
    {
        m_offset = (Object.Name.Contains("Host", StringComparison.Ordinal) ? OFFSET : -OFFSET) * new Vector3(1, 1, 0);
        m_osf.Init();
        money = EstatesConfig.StartingMoney;
        ShowMoney();
        SetActiveState(false);
        FetchPlayer(guid);
    }

    // ---- Coins

    /// <summary>Who has none left has lost.</summary>
    public void SetMoney(int amount)
    {
        if (amount <= 0)
            OnNoMoneyLeft?.Invoke(this);
        amount = Math.Max(0, amount);
        if (amount != money)
            ShowOSF(amount - money);
        money = amount;
        ShowMoney();
    }

    private void ShowMoney() => m_moneyLabel.Text = money.ToString(CultureInfo.InvariantCulture);

    private void ShowOSF(int change)
    {
        var osf = m_osf.Object.Copy(Object).Require<EstatesOSF>();
        osf.Init();
        osf.Show(change.ToString("+0;-0", CultureInfo.InvariantCulture));
    }

    public void SetActiveState(bool isActive) => m_disabled.Active = !isActive;

    // ---- The piece

    public void ResetPlayer(EstatesCell startCell) => SetPosition(0, startCell);

    public void SetPosition(int index, EstatesCell cell)
    {
        position = index;
        Player.Object.Position = GetPlace(cell);
    }

    /// <param name="cells">The way, beginning with the cell on which the piece stands.</param>
    public void Walk(EstatesCell[] cells)
    {
        m_cells = cells;
        m_index = 0;
        m_moveTimer = 0;
        m_state = State.Moving;
        Player.CrossFade("Walking", 0.1f);
    }

    protected override void OnFrameStep()
    {
        if (m_state == State.Loading && ShowPortrait())
            m_state = State.Idle;
        else if (m_state == State.Moving)
            Step();
    }

    private void Step()
    {
        m_moveTimer += App.Clock.Delta;
        if (m_index == m_cells.Length - 1)
        {
            m_state = State.Idle;
            Player.CrossFade("Standing", 0.1f);
        }
        else if (m_moveTimer <= EstatesConfig.MovingTime)
            Player.Object.Position = Easing.Apply(EasingType.IN_OUT_CUBIC, GetPlace(m_cells[m_index]), GetPlace(m_cells[m_index + 1]), m_moveTimer, EstatesConfig.MovingTime);
        else
        {
            m_moveTimer = 0;
            position = (position + 1) % EstatesConfig.TotalBoardCells;
            if (m_cells[++m_index].cellType == EstatesCell.CellType.Start)
                OnPassStartCell?.Invoke();
        }
    }

    /// <summary>The board is one unit wide, as its cells see it.</summary>
    private Vector3 GetPlace(EstatesCell cell) => cell.Object.Parent!.ToWorld(cell.Object.LocalPosition + m_offset);
}
