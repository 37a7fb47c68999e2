using System.Numerics;
using DrolvitGame;

namespace Nuvra.Activities.Drolvit;

/// <summary>One hears how near the nearest crocodile is, also if it comes from behind.</summary>
public class DrolvitTicking : Component
{
    private const float FAR = 5;
    private const float SLOWEST = 0.9f;
    private const float QUICKEST = 0.13f;

    [Bind("/Arena/GameController")] private QDXGameController m_game = null!;
    private float m_left;

    [Field] public string sound { get; set; } = "";

    protected override void OnFrameStep()
    {
        if ((m_left -= Stage.Clock.Delta) > 0 || m_game.PlayerTransform is not { } player)
            return;
        var nearest = FAR;
        var enemies = Stage.Lookup.All<QDXEnemy>();
        for (var i = 0; i < enemies.Count; i++)
            nearest = Math.Min(nearest, Vector3.Distance(enemies[i].Object.LocalPosition, player.LocalPosition));
        var part = nearest / FAR;
        m_left = float.Lerp(QUICKEST, SLOWEST, part);
        if (enemies.Count > 0)
            ActivityBase.PlaySound(sound, 1.25f - part / 2);
    }
}
