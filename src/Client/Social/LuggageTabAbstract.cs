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
    /// <summary>Seconds after which the player is told that it may never come. It is shown all the same if it does.</summary>
    private const float PATIENCE = 10;

    [Bind] private RotatingLoader m_rotatingLoader = null!;
    [Bind] private Label m_loadingLabel = null!;
    private float m_timer;

    public override void Init(string? param, CurrentAvatar? avatar)
    {
        m_timer = 0;
        m_rotatingLoader.Object.Active = true;
        m_rotatingLoader.Init(1, true);
        StringManager.SetText(m_loadingLabel, "SCREEN_LUGGAGE__LOADING");
    }

    public override void OnButtonClick() { }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        if (m_timer < PATIENCE || !m_rotatingLoader.Object.Active)
            return;
        m_rotatingLoader.Object.Active = false;
        StringManager.SetText(m_loadingLabel, "SCREEN_LUGGAGE__NOT_FOUND");
    }
}
