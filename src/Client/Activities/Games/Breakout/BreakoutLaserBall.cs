namespace Nuvra.Activities.Breakout;

/// <summary>The long tongue of a party horn: it rolls out along a row or column, tickles whatever hangs there, and rolls back.</summary>
public class BreakoutLaserBall : Component
{
    [Bind(".")] private TweenScale m_tween = null!;

    protected override void OnCreated()
    {
        m_tween.Finished = () =>
        {
            if (m_tween.Progress > 0)
                m_tween.PlayReverse();
            else
                Object.Active = false;
        };
        Object.Require<Collider>().Entered += static other =>
        {
            if (other.Object.Tag == Tags.Hittable)
                other.Object.Require<BreakoutBrick>().DecreaseHitsLeft();
        };
    }

    /// <summary>Also if it is out already: then it touches all anew.</summary>
    public void Blow()
    {
        Object.Active = false;
        Object.Active = true;
        m_tween.Replay();
    }
}
