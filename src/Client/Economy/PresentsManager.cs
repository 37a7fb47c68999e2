namespace Nuvra.Client.Economy;

/// <summary>NOT BUILT YET: lets players choose a present. There are none.</summary>
public static class PresentsManager
{
    public static void GivePresent(string claimId, List<RewardModel> rewards) => ComingSoon.Tell();
}
