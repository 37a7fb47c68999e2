namespace Nuvra.Activities.Drolvit;

/// <summary>Only the way out: points, level and tokens belong to the controller.</summary>
public class DrolvitScreen : MenuScreen
{
    [Bind("/")] private DrolvitActivity m_activity = null!;

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
            m_activity.Game.RunGameOver();
    }

    public void EndGame() => m_activity.Abort();
}
