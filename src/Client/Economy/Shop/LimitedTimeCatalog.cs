using System.Globalization;

namespace Nuvra.Client.Economy;

/// <summary>
/// Stands in a zone for a shop that comes and goes: it counts down to the opening, then to the closing, and can be used
/// only in between.
/// </summary>
public class LimitedTimeCatalog : Component
{
    public enum ObjectState
    {
        /// <summary>The shop's times are not known, and may never be.</summary>
        None = 0,
        PreActive = 1,
        Active = 2,
        PostActive = 3,
    }

    /// <summary>Days, hours, minutes, seconds.</summary>
    private const string TIMER_TEXT_TEMPLATE = "{0:D2}:{1:D2}:{2:D2}:{3:D2}";

    [Field] private string m_catalogName = "";
    [Bind("PreActiveState")] private SceneObject m_preActive = null!;
    [Bind("ActiveState")] private SceneObject m_active = null!;
    [Bind("PostActiveState")] private SceneObject m_postActive = null!;
    [Bind("TimeTextMesh1")] private Label m_timeText1 = null!;
    [Bind("TimeTextMesh2")] private Label m_timeText2 = null!;
    [Bind("TimeTextMesh3")] private Label m_timeText3 = null!;

    private BoxCollider m_collider = null!;
    private CatalogModel? m_catalog;
    private long m_shownSeconds;

    public ObjectState objectState { get; private set; }

    protected override void OnCreated()
    {
        m_collider = Object.Require<BoxCollider>();
        Object.Get<ActionSetScreen>()?.SetDataString($"{nameof(ClothesCatalogScreen)}|{m_catalogName}");
        SetState(ObjectState.None);
        CatalogAPI.GetCatalog(m_catalogName, (success, catalog) => m_catalog = success ? catalog : null);
    }

    protected override void OnFrameStep()
    {
        if (m_catalog == null)
            return;
        // Calendar values, whatever zone they are of.
        var now = App.Clock.Now;
        var state = now < m_catalog.catalogStartDate ? ObjectState.PreActive : now < m_catalog.catalogExpirationDate ? ObjectState.Active : ObjectState.PostActive;
        if (state != objectState)
            SetState(state);
        Show(state switch
        {
            ObjectState.PreActive => m_catalog.catalogStartDate - now,
            ObjectState.Active => m_catalog.catalogExpirationDate - now,
            _ => TimeSpan.Zero,
        });
    }

    private void SetState(ObjectState state)
    {
        objectState = state;
        m_shownSeconds = -1;
        m_timeText1.Text = m_timeText2.Text = m_timeText3.Text = "";
        m_preActive.Active = state == ObjectState.PreActive;
        m_active.Active = m_collider.Enabled = state == ObjectState.Active;
        m_postActive.Active = state == ObjectState.PostActive;
    }

    private void Show(TimeSpan left)
    {
        if ((long)left.TotalSeconds == m_shownSeconds)
            return;
        m_shownSeconds = (long)left.TotalSeconds;
        m_timeText1.Text = m_timeText2.Text = m_timeText3.Text = string.Format(CultureInfo.InvariantCulture, TIMER_TEXT_TEMPLATE, left.Days, left.Hours, left.Minutes, left.Seconds);
    }
}
