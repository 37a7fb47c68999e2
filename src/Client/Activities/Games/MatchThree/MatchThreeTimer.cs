namespace Nuvra.Activities.MatchThree;

/// <summary>Makes the time red and lets it beat when little is left.</summary>
public class MatchThreeTimer : Component
{
    private static readonly Color CRITICAL_COLOR = new(1, 0, 0);

    [Bind(".")] private Label m_label = null!;
    [Bind(".")] private Tween m_tweener = null!;
    private Color m_originColor;

    /// <summary>It warns.</summary>
    public bool critical { get; private set; }

    protected override void OnCreated() => m_originColor = m_label.Color;

    public void Reset()
    {
        m_label.Color = m_originColor;
        // Whoever left in the middle of a beat would have a larger clock now.
        m_tweener.Progress = 1;
        m_tweener.Enabled = false;
        critical = false;
    }

    public void PlayCritical()
    {
        m_label.Color = CRITICAL_COLOR;
        m_tweener.Style = TweenStyle.Loop;
        m_tweener.Replay();
        critical = true;
    }

    /// <summary>The beat that has begun is the last one.</summary>
    public void Stop() => m_tweener.Style = TweenStyle.Once;
}
