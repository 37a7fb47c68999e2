namespace Nuvra.Client.Social;

/// <summary>A page of the passport.</summary>
public abstract class LuggageTabAbstract : Component
{
    /// <summary>Fills the page anew, each time it is opened.</summary>
    /// <param name="param">"remote" for the friends of somebody else.</param>
    /// <param name="avatar">Whose passport it is; none for the player's own.</param>
    public abstract void Init(string? param, CurrentAvatar? avatar);

    /// <summary>Answers the button that is being clicked.</summary>
    public abstract void OnButtonClick();

    /// <summary>Lets the page answer all its buttons, hidden ones too.</summary>
    public virtual void RegisterChildButtons()
    {
        foreach (var button in Object.GetAll<Button>(withInactive: true))
            button.Clicked.Add(OnButtonClick);
    }
}

/// <summary>Shows while another player's record is on its way.</summary>
public class LoadingTab : LuggageTabAbstract
{
    [Bind] private RotatingLoader m_rotatingLoader = null!;

    public override void Init(string? param, CurrentAvatar? avatar) => m_rotatingLoader.Init(1, true);

    public override void OnButtonClick() { }
}
