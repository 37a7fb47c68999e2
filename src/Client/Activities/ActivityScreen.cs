namespace Nuvra.Client.Activities;

/// <summary>Empty. The client shows it while a game runs, and games whose screen has nothing to do use it, too.</summary>
public class ActivityScreen : MenuScreen
{
    /// <summary>Closes the game that runs over it, by its own way out.</summary>
    public override bool OnEscape() =>
        ActivitiesMenuManager.Instance?.GetCurrentScreen() is { } shown && shown != this ? shown.OnEscape() : base.OnEscape();
}
