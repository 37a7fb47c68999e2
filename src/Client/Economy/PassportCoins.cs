using System.Globalization;

namespace Nuvra.Client.Economy;

/// <summary>The coins of whoever's passport is open.</summary>
public class PassportCoins : Component
{
    private const int NOBODY = -1;
    private const int NO_RECORD = -2;

    [Bind("CoinsLabel")] private Label m_amountOfCoins = null!;
    private CurrentAvatar? m_currentAvatar;
    private int? m_shownAmount;

    public void Init(CurrentAvatar currentAvatar) => m_currentAvatar = currentAvatar;

    /// <summary>Below zero while nobody is known.</summary>
    public int GetBalance() => m_currentAvatar == null ? NOBODY : m_currentAvatar.data?.GetCurrencyBalance("coins") ?? NO_RECORD;

    /// <summary>It may be called each frame.</summary>
    public void SetAmount(int amount)
    {
        if (amount == m_shownAmount)
            return;
        m_shownAmount = amount;
        m_amountOfCoins.Text = amount < 0 ? "" : amount.ToString("n0", CultureInfo.InvariantCulture);
    }
}
