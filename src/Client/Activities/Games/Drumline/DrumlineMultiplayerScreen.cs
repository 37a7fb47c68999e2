namespace Nuvra.Activities.Drumline;

/// <summary>Four drums for each of two players.</summary>
public class DrumlineMultiplayerScreen : DrumlineScreen
{
    protected override string[] drums => ["-1", "-2"];

    /// <param name="drum">The player and the colour, both from 1.</param>
    protected override void Strike(string drum) => m_activity.SelectColor(drum[0] - '1', drum[1] - '1');
}
