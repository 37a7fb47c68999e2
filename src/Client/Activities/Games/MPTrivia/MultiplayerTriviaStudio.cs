namespace Nuvra.Activities.MPTrivia;

/// <summary>
/// Who is in the studio: a vain quizmaster whose tail springs open with each right answer and falls on his head when nobody
/// knows, an audience that loses its popcorn, and both players behind their desks.
/// </summary>
public class MultiplayerTriviaStudio : Component
{
    [Bind("Quizmaster")] private Onlooker m_quizmaster = null!;
    [Bind("Audience")] private Onlooker m_audience = null!;
    [Bind("Desk1")] private SceneObject m_firstDesk = null!;
    [Bind("Desk2")] private SceneObject m_secondDesk = null!;
    [Bind("Popcorn")] private Moments m_popcorn = null!;
    private RemotePaperdollAvatar[] m_players = [];

    public void Init(string first, string second) => m_players = [Seat(first, m_firstDesk), Seat(second, m_secondDesk)];

    public void Greet() => m_quizmaster.React("Greeting", strong: true);

    public void Ask() => m_quizmaster.React("Asking");

    /// <param name="winner">-1 if nobody knew.</param>
    public void React(int winner)
    {
        if (winner >= 0)
        {
            m_quizmaster.React("Proud", strong: true);
            m_audience.React("Cheering");
            MultiplayerDolls.Play(m_players[winner], "Joy");
            return;
        }
        m_quizmaster.React("Covered", strong: true);
        m_audience.React("Gasping");
        m_popcorn.Play("Burst");
    }

    /// <summary>The players wait for the next question.</summary>
    public void Rest()
    {
        foreach (var player in m_players)
            player.avatarAnimation.PlayIdle(true);
    }

    /// <summary>The drums roll; who has won is told behind the curtain.</summary>
    public void Finish()
    {
        m_quizmaster.SetMood("Proud");
        m_audience.SetMood("Cheering");
    }

    private static RemotePaperdollAvatar Seat(string guid, SceneObject desk)
    {
        var doll = RemotePaperdollAvatar.Create(guid);
        doll.AttachPaperdoll(desk, desk.Layer);
        return doll;
    }
}
