namespace Nuvra.Engine;

/// <summary>
/// Switched on and off by clicks. Its child "On" shows while it is on and its child "Off" while it is off. Of the
/// toggles with the same group number at most one is on.
/// </summary>
[Element("toggle")]
public sealed class Toggle : Component, ILaidOut
{
    private bool m_value;
    private TouchArea m_area = null!;
    private SceneObject? m_on;
    private SceneObject? m_off;

    [Field]
    public bool Value
    {
        get => m_value;
        set
        {
            if (m_value == value)
                return;
            m_value = value;
            // Templates set the value before there is anybody to tell.
            if (!HasCreated)
                return;
            if (value && Group != 0)
                SwitchOthersOff();
            Changed.Run(this);
        }
    }

    /// <summary>0 for none.</summary>
    [Field] public int Group { get; set; }

    /// <summary>A click on the one toggle of a group that is on switches it off.</summary>
    [Field] public bool AllowNone { get; set; }

    /// <summary>What a click sounds like; null is silent.</summary>
    [Field] public Sound? Sound { get; set; }

    /// <summary>Called after each change, whoever made it.</summary>
    public Handlers Changed { get; } = new();

    protected internal override void OnCreated()
    {
        m_on = Object.Child("On");
        m_off = Object.Child("Off");
        m_area = Object.GetOrAdd<TouchArea>();
        m_area.Clicked += OnClicked;
    }

    protected internal override void OnDestroyed() => m_area.Clicked -= OnClicked;

    private void OnClicked()
    {
        if (!Enabled || Stage.Interface.IsSecondClick || m_value && Group != 0 && !AllowNone)
            return;
        if (Sound != null)
            Stage.Audio.PlayClick(Sound);
        Value = !m_value;
    }

    private void SwitchOthersOff()
    {
        foreach (var other in Stage.Lookup.All<Toggle>())
            if (other != this && other.Group == Group)
                other.Value = false;
    }

    void ILaidOut.Arrange()
    {
        if (m_on != null)
            m_on.Active = m_value;
        if (m_off != null)
            m_off.Active = !m_value;
    }
}
