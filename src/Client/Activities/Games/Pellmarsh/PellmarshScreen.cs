namespace Nuvra.Activities.Pellmarsh;

/// <summary>Points, lives and the way out. Whenever it is shown, a play begins.</summary>
public class PellmarshScreen : MenuScreen
{
    [Bind("/")] private PellmarshActivity m_activity = null!;

    protected override void OnShow(string? param, string? guid) => m_activity.Game.Init(m_activity);

    protected override void OnButtonClicked(string name)
    {
        if (name == "PellmarshExitButton")
            m_activity.Abort();
    }
}
