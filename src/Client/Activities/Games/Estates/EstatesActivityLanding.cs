using PopupType = Nuvra.Activities.Estates.EstatesPopup.PopupType;

namespace Nuvra.Activities.Estates;

/// <summary>What happens where the piece of the player on turn stops. That player's client does it, and tells the other one.</summary>
public partial class EstatesActivity
{
    private void Land()
    {
        var cell = m_board.GetCell(currentPlayer.position);
        var type = cell.cellType switch
        {
            EstatesCell.CellType.Zone => LandOnZone(cell),
            EstatesCell.CellType.Card => DrawCard(),
            _ => EstatesRules.Land(cell.cellType, m_board.OwnedZoneExists(currentPlayer)),
        };
        // The rent took the last coin.
        if (IsOver)
            return;
        if (cell.cellType == EstatesCell.CellType.Nuvrazilla)
            EstatesConfig.Play(EstatesConfig.Sound.Nuvrazilla);
        ShowPopup(type, cell);
        SendData(new EstatesShowPopupMessage { popupType = type, cellName = cell.Object.Name });
        Apply(type);
    }

    private PopupType LandOnZone(EstatesCell cell)
    {
        if (cell.owner == otherPlayer)
            ChangeMoney(-cell.GetCurrentPayout(), cell.GetCurrentPayout());
        var owner = cell.owner == null ? EstatesRules.Owner.Nobody : cell.owner == currentPlayer ? EstatesRules.Owner.Self : EstatesRules.Owner.Other;
        return EstatesRules.LandOnZone(cell.zone, cell.housesCount, owner, currentPlayer.money);
    }

    private PopupType DrawCard()
    {
        EstatesConfig.Play(EstatesConfig.Sound.Random_Event);
        var card = m_deck.GetRandomCard();
        SendData(new EstatesDiscardCardMessage { card = card });
        return EstatesRules.Draw(card, m_board.UnownedZoneExists(), m_board.OwnedZoneExists(currentPlayer), m_board.OwnedUpgradableZoneExists(currentPlayer), m_board.OwnedZoneExists(otherPlayer));
    }

    private void Apply(PopupType type)
    {
        var coins = EstatesConfig.CardCoinsAmount;
        switch (type)
        {
            case PopupType.GetCoins or PopupType.StartCell:
                ChangeMoney(coins, 0);
                break;
            case PopupType.LoseCoins:
                ChangeMoney(-coins, 0);
                break;
            case PopupType.OtherCoins:
                ChangeMoney(0, coins);
                break;
            case PopupType.PiratesCell:
                ChangeMoney(coins, -coins);
                break;
            case PopupType.ExtraTurn:
                currentPlayer.extraTurns++;
                SendExtraTurns();
                break;
            case PopupType.LoseTurn:
                currentPlayer.extraTurns = 0;
                GiveTurns(1);
                break;
            case PopupType.SheriffCell:
                GiveTurns(EstatesConfig.SheriffLoseTurns);
                break;
            case PopupType.GetZone:
                ChangeBoth(m_board.GetLeastExpensiveZone(null)!, new EstatesBuyZoneMessage());
                break;
            case PopupType.UpgradeZone:
                ChangeBoth(m_board.GetLeastExpensiveZone(currentPlayer)!, new EstatesUpgradeZoneMessage());
                break;
            case PopupType.LoseZone:
                ChangeBoth(m_board.GetLeastExpensiveZone(currentPlayer)!, new EstatesRemoveOwnerMessage());
                break;
            case PopupType.OtherZone:
                ChangeBoth(m_board.GetLeastExpensiveZone(otherPlayer)!, new EstatesRemoveOwnerMessage());
                break;
            case PopupType.NuvrazillaCell:
                ChangeBoth(m_board.GetMostExpensiveZone(currentPlayer)!, new EstatesRemoveOwnerMessage());
                break;
            case PopupType.GoToStart:
                currentPlayer.ResetPlayer(m_board.GetStartingCell());
                ChangeMoney(coins, 0);
                SendData(new EstatesResetPlayerMessage());
                break;
        }
    }

    /// <summary>The other player's next turns are more than one.</summary>
    private void GiveTurns(int count)
    {
        m_dice.showDouble = false;
        otherPlayer.extraTurns += count;
        SendExtraTurns();
    }

    private void OnPassStartCell()
    {
        m_startPassed = true;
        EstatesConfig.Play(EstatesConfig.Sound.Starting);
        Apply(PopupType.GetCoins);
    }

    private void ChangeMoney(int current, int other)
    {
        currentPlayer.SetMoney(currentPlayer.money + current);
        otherPlayer.SetMoney(otherPlayer.money + other);
        if (!m_startPassed)
            SendData(new EstatesMoneyMessage { hostMoney = m_host.money, guestMoney = m_guest.money });
        m_startPassed = false;
    }

    private void ChangeBoth(EstatesCell zone, EstatesZoneMessage message)
    {
        message.cellName = zone.Object.Name;
        Change(zone, message.mpt);
        SendData(message);
    }

    private void Change(EstatesCell zone, string? kind)
    {
        switch (kind)
        {
            case EstatesBuyZoneMessage.KIND:
                zone.BuyZone(currentPlayer);
                break;
            case EstatesUpgradeZoneMessage.KIND:
                zone.AddHouse();
                EstatesConfig.Play(EstatesConfig.Sound.House);
                break;
            case EstatesRemoveOwnerMessage.KIND:
                zone.RemoveOwner();
                m_monster.SitOn(zone.Object);
                break;
        }
    }

    // ---- The popup

    private void ShowPopup(PopupType type, EstatesCell cell)
    {
        m_popup.ShowPopup(type, cell, IsMyTurn, currentPlayer.money);
        // Where there is nothing else to sit on she takes her own stool.
        if (type == PopupType.LoseZoneNoZones)
            m_monster.SitOn(m_board.GetCell(nameof(EstatesCell.CellType.Nuvrazilla))!.Object);
    }

    private void OnYesButton(EstatesCell cell)
    {
        if (cell.owner == currentPlayer)
        {
            ChangeMoney(-cell.GetNextUpgradeCost(), 0);
            ChangeBoth(cell, new EstatesUpgradeZoneMessage());
        }
        else
        {
            var isOthers = cell.owner == otherPlayer;
            var price = cell.GetCurrentCost() * (isOthers ? 2 : 1);
            ChangeMoney(-price, isOthers ? price : 0);
            ChangeBoth(cell, new EstatesBuyZoneMessage());
        }
        m_popup.HidePopupLocal();
    }

    private void OnPopupClosed()
    {
        SendData(new EstatesHidePopupMessage());
        m_monster.GoHome();
        if (isHost && m_state == State.Popup)
            SetState(State.SwitchPlayers);
    }
}
