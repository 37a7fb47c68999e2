using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.MPTrivia;

/// <summary>The front of a player's desk: name, portrait and stars.</summary>
public class MultiplayerTriviaProgressBar : MultiplayerPlayerPanel
{
    private const int STARS = 5;

    private static readonly Vector2 s_litSize = new(140, 140);
    private static readonly Color s_litColor = new(132 / 255f, 250 / 255f, 91 / 255f);
    private static readonly Color s_litLabelColor = new(14 / 255f, 77 / 255f, 198 / 255f);

    [Bind("BackgroundColor")] private SpriteWidget m_background = null!;
    private readonly SceneObject[] m_stars = new SceneObject[STARS];
    private int m_playerStarCounter;

    /// <summary>Where it belongs in the studio, in any shape of window.</summary>
    [Field] public SceneObject? Desk { get; set; }

    public void Init(string guid, Color color)
    {
        for (var i = 0; i < STARS; i++)
            m_stars[i] = Object.Find("Star" + (i + 1).ToString(CultureInfo.InvariantCulture))!;
        m_background.Color = color;
        m_playerStarCounter = 0;
        FetchPlayer(guid);
    }

    protected override void OnFrameStep()
    {
        if (Desk != null)
            Object.LocalPosition = Utils.ToInterface(Desk.Position, Stage.Cameras.Main, Object.Parent!);
        ShowPortrait();
    }

    /// <summary>Lights one more star; there are only five.</summary>
    public void SetNextStart()
    {
        m_playerStarCounter = Math.Min(STARS, m_playerStarCounter + 1);
        foreach (var star in m_stars.AsSpan(0, m_playerStarCounter))
        {
            star.Find("StarColor")!.Require<SpriteWidget>().Color = s_litColor;
            star.Find("StarLabel")!.Require<Label>().Color = s_litLabelColor;
            star.Require<SpriteWidget>().Size = s_litSize;
        }
        m_stars[m_playerStarCounter - 1].GetAll<Tween>().ForEach(static tween => tween.Replay());
    }
}
