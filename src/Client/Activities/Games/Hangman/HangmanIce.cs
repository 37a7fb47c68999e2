namespace Nuvra.Activities.Hangman;

/// <summary>The floe under the bear. Its pieces melt one after the other.</summary>
public class HangmanIce : Component
{
    [Bind("../Splashes")] private Moments m_splashes = null!;
    private int m_count;

    public void RemoveIce()
    {
        if (m_count == Object.Children.Count)
            return;
        var piece = Object.Children[m_count++];
        m_splashes.Play("Splash", piece.LocalPosition);
        foreach (var tween in piece.GetAll<Tween>())
            tween.PlayForward();
    }

    public void RemoveAll()
    {
        while (m_count < Object.Children.Count)
            RemoveIce();
    }

    public void ResetGame()
    {
        m_count = 0;
        foreach (var tween in Object.GetAll<Tween>())
        {
            tween.ToStart();
            tween.Enabled = false;
        }
    }
}
