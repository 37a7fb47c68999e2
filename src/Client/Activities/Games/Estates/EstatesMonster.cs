using System.Numerics;

namespace Nuvra.Activities.Estates;

/// <summary>Only wants to sit down somewhere. What was there before is flat then.</summary>
public class EstatesMonster : Component
{
    /// <summary>Seconds of a leap, and how high it goes.</summary>
    private const float LEAP_DURATION = 0.7f;
    private const float LEAP_HEIGHT = 1.6f;

    /// <summary>How far above her feet her head is while she sits.</summary>
    private static readonly Vector3 s_head = new(0, 1.4f, 0);

    [Bind(".")] private ClipPlayer m_clips = null!;
    [Bind("Dust")] private Particles m_dust = null!;
    [Bind("/Interface/Moments")] private Moments m_moments = null!;
    private Vector3 m_home;
    private Vector3 m_from;
    private Vector3 m_to;
    private float m_timer = LEAP_DURATION;
    private bool m_isHurried;

    protected override void OnCreated() => m_home = m_to = Object.Position;

    public void SitOn(SceneObject place) => LeapTo(place.Position);

    /// <summary>Gets up again, if she has found a place.</summary>
    public void GoHome()
    {
        if (m_to != m_home)
            LeapTo(m_home);
    }

    /// <summary>She dances with the winner. Who has lost sees that she has her seat at last.</summary>
    public void End(bool hasWon)
    {
        m_timer = LEAP_DURATION;
        Object.Position = m_to = m_home;
        m_clips.CrossFade(hasWon ? "Dancing" : "Resting");
    }

    /// <summary>She taps her foot when somebody takes very long.</summary>
    public void SetHurry(bool isHurried)
    {
        if (isHurried == m_isHurried)
            return;
        m_isHurried = isHurried;
        if (m_to == m_home)
            m_clips.CrossFade(isHurried ? "Hurrying" : "Waiting");
    }

    private void LeapTo(Vector3 place)
    {
        m_from = Object.Position;
        m_to = place;
        m_timer = 0;
        // She sighs only while she sits.
        m_moments.Clear();
        m_clips.CrossFade("Leaping", 0.1f);
    }

    protected override void OnFrameStep()
    {
        if (m_timer >= LEAP_DURATION)
            return;
        m_timer = Math.Min(LEAP_DURATION, m_timer + App.Clock.Delta);
        var part = m_timer / LEAP_DURATION;
        Object.Position = Vector3.Lerp(m_from, m_to, part) + new Vector3(0, LEAP_HEIGHT * 4 * part * (1 - part), 0);
        if (m_timer < LEAP_DURATION)
            return;
        m_dust.Play();
        m_clips.CrossFade(m_to == m_home ? "Waiting" : "Sitting", 0.1f);
        if (m_to != m_home)
            m_moments.PlayOver("Sigh", m_to + s_head);
    }
}
