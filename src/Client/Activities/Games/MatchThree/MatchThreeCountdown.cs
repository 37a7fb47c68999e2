/*
 * Counts by entering Counting anew for each item: OnEnter shows the item at m_currItem and replays
 * the tweens, and OnStep hides it after TICK_TIME and moves on. StartCountdown begins at the first
 * item, and done is true whenever nothing is counting, even before the first start.
 */
namespace Nuvra.Activities.MatchThree;

/// <summary>Shows its items one after the other, each for a second.</summary>
public class MatchThreeCountdown : StateComponent<MatchThreeCountdown.State>
{
    public enum State
    {
        Idle = 0,
        Counting = 1,
    }

    private const float TICK_TIME = 1;

    [Bind("Sprites")] private SceneObject m_items = null!;
    [Bind] private SceneObject m_glow = null!;
    private int m_currItem;

    public bool done => m_state == State.Idle;

    protected override void OnCreated() => Hide();

    public void Hide()
    {
        foreach (var item in m_items.Children)
            item.Active = false;
        SetState(State.Idle);
    }

    public void StartCountdown()
    {
        m_currItem = 0;
        SetState(State.Counting);
    }

    protected override void OnEnter(State state)
    {
        m_glow.Active = state == State.Counting;
        if (state == State.Idle)
            return;
        m_items.Children[m_currItem].Active = true;
        Object.GetAll<Tween>().ForEach(static tween => tween.Replay());
    }

    protected override void OnStep()
    {
        if (m_state == State.Idle || m_timer < TICK_TIME)
            return;
        m_items.Children[m_currItem].Active = false;
        // With three items the index becomes 1, 2 and then 3, which equals the count and leads to
        // Idle.
        SetState(++m_currItem < m_items.Children.Count ? State.Counting : State.Idle);
    }
}
