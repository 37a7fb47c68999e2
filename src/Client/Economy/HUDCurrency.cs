namespace Nuvra.Client.Economy;

/// <summary>NOT BUILT YET: counts the player's coins. It stays hidden.</summary>
public class HUDCurrency : Component
{
    public void Init() => Object.Active = false;

    public void ResetCurrency() { }

    public void UpdateCurrency() { }
}
