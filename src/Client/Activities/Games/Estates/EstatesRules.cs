using PopupType = Nuvra.Activities.Estates.EstatesPopup.PopupType;

namespace Nuvra.Activities.Estates;

/// <summary>What a landing comes to for the player on turn.</summary>
public static class EstatesRules
{
    public enum Owner
    {
        Nobody,
        Self,
        Other,
    }

    public const int MOST_HOUSES = 3;

    /// <param name="cell">Neither a zone nor a card.</param>
    /// <param name="ownsZone">The player has something to sit down on.</param>
    public static PopupType Land(EstatesCell.CellType cell, bool ownsZone) => cell switch
    {
        EstatesCell.CellType.Sheriff => PopupType.SheriffCell,
        EstatesCell.CellType.Pirates => PopupType.PiratesCell,
        EstatesCell.CellType.Nuvrazilla => ownsZone ? PopupType.NuvrazillaCell : PopupType.LoseZoneNoZones,
        _ => PopupType.StartCell,
    };

    /// <param name="zone">Where the player stands.</param>
    /// <param name="houses">How many there are.</param>
    /// <param name="owner">As the player sees it.</param>
    /// <param name="coins">What is left after the rent. The last one is never spent.</param>
    public static PopupType LandOnZone(EstatesConfig.Zone zone, int houses, Owner owner, int coins) => owner switch
    {
        Owner.Self when houses >= MOST_HOUSES => PopupType.UpgradesMaxed,
        Owner.Self when zone.Upgrades[houses] < coins => PopupType.BuyHouse,
        Owner.Nobody when zone.GetCost(houses) < coins => PopupType.BuyZone,
        Owner.Other when 2 * zone.GetCost(houses) < coins => PopupType.BuyOwnedZone,
        _ => PopupType.NoCoins,
    };

    /// <summary>A card about zones needs one.</summary>
    /// <param name="card">The one that was drawn.</param>
    /// <param name="isAnyFree">There is a zone without owner.</param>
    /// <param name="ownsZone">The player has one.</param>
    /// <param name="ownsUpgradable">The player has one with room for a house.</param>
    /// <param name="otherOwnsZone">The other player has one.</param>
    public static PopupType Draw(PopupType card, bool isAnyFree, bool ownsZone, bool ownsUpgradable, bool otherOwnsZone) => card switch
    {
        PopupType.GetZone when !isAnyFree => PopupType.GetZoneNoZones,
        PopupType.LoseZone when !ownsZone => PopupType.LoseZoneNoZones,
        PopupType.OtherZone when !otherOwnsZone => PopupType.OtherZoneNoZones,
        PopupType.UpgradeZone when !ownsUpgradable => PopupType.UpgradeZoneNoZones,
        _ => card,
    };
}
