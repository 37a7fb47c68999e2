namespace Nuvra.Activities.SafeCrack;

/// <summary>The way out.</summary>
public class SafeCrackScreen : MenuScreen
{
    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
            (ActivityBase.current as SafeCrackActivity)?.Abort();
    }
}
