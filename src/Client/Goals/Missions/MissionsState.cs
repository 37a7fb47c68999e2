namespace Nuvra.Client.Goals;

/// <summary>NOT BUILT YET: the player's missions, and what they bring.</summary>
public class MissionsState : MissionsScreenStateBase
{
    public override void OnInit() { }

    public override void OnShow(string? param) { }
}
