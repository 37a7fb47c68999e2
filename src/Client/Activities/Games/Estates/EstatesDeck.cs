using PopupType = Nuvra.Activities.Estates.EstatesPopup.PopupType;

namespace Nuvra.Activities.Estates;

/// <summary>The ten cards. Each player's client has a deck of its own, and is told what the other one draws.</summary>
public sealed class EstatesDeck
{
    private readonly List<PopupType> m_deck = [];
    private readonly List<PopupType> m_discards = [.. Enum.GetValues<PopupType>().Where(IsCard)];

    public EstatesDeck() => ReshuffleCards();

    public static bool IsCard(PopupType kind) => kind is >= PopupType.GetCoins and <= PopupType.LoseTurn;

    public PopupType GetRandomCard()
    {
        if (m_deck.Count == 0)
            ReshuffleCards();
        var card = m_deck[^1];
        DiscardCard(card);
        return card;
    }

    /// <summary>It was drawn, here or there.</summary>
    public void DiscardCard(PopupType card)
    {
        if (m_deck.Remove(card))
            m_discards.Add(card);
    }

    private void ReshuffleCards()
    {
        Utils.ShuffleList(m_discards);
        m_deck.AddRange(m_discards);
        m_discards.Clear();
    }
}
