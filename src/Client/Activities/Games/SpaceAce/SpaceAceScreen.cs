namespace Nuvra.Activities.SpaceAce;

/// <summary>The points, what the rocket still stands, and the way out.</summary>
public class SpaceAceScreen : MenuScreen
{
    [Bind("/")] private SpaceAceActivity m_activity = null!;

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
            EndGame();
    }

    public void EndGame() => m_activity.Abort();
}
