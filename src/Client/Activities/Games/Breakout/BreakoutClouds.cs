using System.Numerics;

namespace Nuvra.Activities.Breakout;

/// <summary>Drifts from one house to the other and back, each time at another height.</summary>
public class BreakoutClouds : Component
{
    private const int HIGHEST = 250;

    [Bind(".")] private TweenPosition m_tween = null!;

    /// <summary>The heights at which it drifts begin here.</summary>
    [Field] public float lowest { get; set; }

    public void Init(float left, float right)
    {
        Object.Active = true;
        Object.LocalScale = new Vector3(Stage.Random.Range(0.5f, 1f)) with { Z = 1 };
        m_tween.Duration = Stage.Random.Range(60, 120);
        m_tween.Finished = () => Drift(m_tween.To.X, m_tween.From.X);
        if (Stage.Random.Range(0f, 1f) > 0.5f)
            Drift(left, right);
        else
            Drift(right, left);
        // They are on their way already when somebody comes.
        m_tween.Progress = Stage.Random.Range(0f, 1f);
    }

    private void Drift(float from, float to)
    {
        var height = lowest + Stage.Random.Range(0, HIGHEST);
        (m_tween.From, m_tween.To) = (new Vector3(from, height, 0), new Vector3(to, height, 0));
        m_tween.Replay();
    }
}
