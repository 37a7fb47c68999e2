using System.Globalization;
using System.Xml.Linq;
using Nuvra.Activities.Multiplayer.Messages;

namespace Nuvra.Activities.MPTrivia;

/// <summary>
/// A quiz on television: two players see the same question, and the first right answer brings a star. The host draws the
/// questions and decides each round; only numbers travel, so that each player reads them in their own language.
/// </summary>
public partial class MultiplayerTriviaActivity : MultiplayerActivityBase
{
    public enum State
    {
        Loading = 0,
        Intro = 1,
        WaitingForPlayersReady = 2,
        ShowQuestion = 3,
        WaitForAnswers = 4,
        ShowPlayerSelection = 5,
        ShowResult = 6,
        ClearQuestion = 7,
        Outro = 8,
        EndActivity = 9,
    }

    /// <summary>What a player did in this round, and has reached so far.</summary>
    public sealed class PlayerState
    {
        /// <summary>Seconds until the answer.</summary>
        public float time { get; set; }
        public int score { get; set; }
        public bool didInteract { get; set; }

        /// <summary>Place of the answer on the screen; -1 for none.</summary>
        public int answerSelected { get; set; } = NONE;

        /// <summary>The player's avatar.</summary>
        public string id { get; init; } = "";
    }

    /// <summary>Nobody, or no answer.</summary>
    public const int NONE = -1;

    private const int ANSWERS = 4;
    private const float MUSIC_VOLUME = 0.5f;

    /// <summary>Seconds that an answer takes at least. No honest client tells less, not even when the news that one may answer came after the question.</summary>
    private const float REACTION = 0.1f;

    [Bind("Studio")] private MultiplayerTriviaStudio m_studio = null!;
    private MultiplayerTriviaScreen m_screen = null!;
    private State m_state;

    /// <summary>Seconds in the state.</summary>
    private float m_timer;
    private PlayerState[] m_players = [];
    private int m_myIndex;
    private int m_lastRoundWinnerIndex = NONE;
    private MultiplayerTriviaConfig.MPTriviaQuestion[] m_questions = [];

    /// <summary>In which order they are asked, and which of them it is now.</summary>
    private int[] m_questionIndicesOrder = [];
    private int m_questionIndex;

    /// <summary>On which place of the screen each answer stands.</summary>
    private int[] m_answerIndices = [];
    private MultiplayerTriviaConfig m_config = new();

    public MultiplayerTriviaConfig config => m_config;
    public State state => m_state;

    protected override bool isDecided => m_state >= State.Outro || DidPlayerWin();

    // ---- What the session asks for

    protected override void Init(XDocument config)
    {
        m_players = [new PlayerState { id = teams[0][0] ?? "" }, new PlayerState { id = teams[1][0] ?? "" }];
        m_myIndex = isHost ? 0 : 1;
        ParseConfig(config);
        if (isHost)
        {
            m_questionIndicesOrder = [.. Enumerable.Range(0, m_questions.Length)];
            m_answerIndices = [.. Enumerable.Range(0, ANSWERS)];
            Utils.ShuffleArray(m_questionIndicesOrder);
            Utils.ShuffleArray(m_answerIndices);
        }
        m_studio.Init(m_players[0].id, m_players[1].id);
        SetState(State.Loading);
    }

    protected override void OnHostStart()
    {
        InitScreen();
        SendData(new MultiplayerTriviaStateMessage { state = (int)State.Intro, currentQuestionIndex = 0, indicesArray = m_questionIndicesOrder, answersOrder = m_answerIndices });
        SetState(State.Intro);
    }

    protected override void OnClientStart() => InitScreen();

    private void InitScreen()
    {
        menu!.SetScreen("MPTriviaScreen");
        m_screen = (MultiplayerTriviaScreen)menu.GetCurrentScreen()!;
    }

    protected override void OnClientUpdate() => SharedUpdate();

    protected override void OnHostUpdate()
    {
        SharedUpdate();
        switch (m_state)
        {
            case State.Intro when m_timer >= m_config.INTRO_DELAY:
                Tell(new() { state = (int)State.ShowQuestion, currentQuestionIndex = m_questionIndex, indicesArray = m_questionIndicesOrder, answersOrder = m_answerIndices });
                break;
            case State.ShowQuestion:
                m_screen.SetAnswersActive(false);
                Tell(new() { state = (int)State.WaitForAnswers });
                break;
            case State.WaitForAnswers:
                WaitForAnswers();
                break;
            case State.ShowPlayerSelection when m_timer >= m_config.TIME_TO_SHOW_SELECTION:
                SetState(State.ShowResult);
                break;
            case State.ShowResult when m_timer >= m_config.TIME_TO_SHOW_RESULT:
                Tell(new() { state = (int)State.ClearQuestion });
                break;
            case State.ClearQuestion when m_timer >= m_config.CLEAR_QUESTION_DELAY:
                GoOn();
                break;
            case State.Outro when m_timer >= m_config.TIME_TO_OUTRO:
                SendEndMessage(new EndMessage { reason = EndMessage.EndReason.ActivityComplete });
                (m_state, m_timer) = (State.EndActivity, 0);
                break;
        }
    }

    private void SharedUpdate()
    {
        m_timer += App.Clock.RealDelta;
        if (m_state == State.WaitForAnswers)
            m_screen.ShowTimeLeft((int)(m_config.TIME_TO_ANSWER - m_timer));
    }

    protected override void OnActivityData(ActivityMessage message)
    {
        switch (message.mpt)
        {
            case MultiplayerTriviaStateMessage.TYPE when !isHost && message.raw.AsModel<MultiplayerTriviaStateMessage>()! is var next && IsPossible(next):
                Follow(next);
                break;
            // Once both have seen what the other one chose it is too late.
            case MultiplayerTriviaInputMessage.TYPE when isHost && m_state == State.WaitForAnswers:
                var input = message.raw.AsModel<MultiplayerTriviaInputMessage>()!;
                InputRecieved(input.answer, GetPossibleTime(input.time), 1);
                break;
        }
    }

    // ---- States, alike on both sides

    public void SetState(State next)
    {
        m_timer = 0;
        switch (next)
        {
            case State.Loading:
                DispatchLoadingComplete();
                MusicManager.instance?.Play(m_config.m_soundIds[MultiplayerTriviaConfig.Sound.SOUND_music], MUSIC_VOLUME);
                break;
            case State.Intro:
                m_screen.Greet(m_config.SCORE_TO_WIN);
                m_studio.Greet();
                break;
            case State.ShowQuestion:
                Play(MultiplayerTriviaConfig.Sound.SOUND_start);
                m_screen.ResetAnswers();
                m_screen.SetAnswersActive(false);
                InitNextRound();
                var question = m_questions[m_questionIndicesOrder[m_questionIndex]];
                m_screen.ShowQuestion(question.QuestionText, question.Answers, m_answerIndices);
                m_screen.ShowTimeLeft((int)m_config.TIME_TO_ANSWER);
                m_studio.Ask();
                break;
            case State.WaitForAnswers:
                m_screen.SetAnswersActive(true);
                break;
            case State.ShowPlayerSelection:
                m_screen.SetAnswersActive(false);
                ShowPlayerSelection();
                break;
            case State.ShowResult:
                // Nobody may have pressed one, and now it is too late.
                m_screen.SetAnswersActive(false);
                ShowResult();
                break;
            case State.ClearQuestion:
                m_screen.HideQuestion();
                m_studio.Rest();
                break;
            case State.Outro:
                m_screen.SayGoodbye();
                m_studio.Finish();
                break;
        }
        m_state = next;
    }

    private void ShowResult()
    {
        m_screen.ShowResult(m_players[0].answerSelected, m_players[1].answerSelected);
        if (isHost)
        {
            DetermineAndSetWinner();
            SendData(new MultiplayerTriviaStateMessage { state = (int)State.ShowResult, lastRoundWinner = m_lastRoundWinnerIndex, p1Score = m_players[0].score, p2Score = m_players[1].score });
        }
        for (var i = 0; i < m_players.Length; i++)
            RecordScore(i, m_players[i].score);
        m_screen.ProgressPlayerScore(m_lastRoundWinnerIndex);
        m_studio.React(m_lastRoundWinnerIndex);
        m_screen.Comment(m_lastRoundWinnerIndex, IsRight(0) && IsRight(1) ? Math.Abs(m_players[0].time - m_players[1].time) : null);
    }

    public void ShowPlayerSelection() => m_screen.ShowSelection(m_players[0].answerSelected, m_players[1].answerSelected);

    public void InitNextRound()
    {
        foreach (var player in m_players)
            (player.didInteract, player.time, player.answerSelected) = (false, 0, NONE);
    }

    // ---- The host decides

    /// <summary>Both sides enter the state, each with all that its message says.</summary>
    private void Tell(MultiplayerTriviaStateMessage message)
    {
        SendData(message);
        SetState((State)message.state);
    }

    private void WaitForAnswers()
    {
        if (DidAnyPlayerChoose())
        {
            if (m_timer >= m_config.GRACE_PERIOD || Array.TrueForAll(m_players, static player => player.didInteract))
                Tell(new()
                {
                    state = (int)State.ShowPlayerSelection,
                    p1answerIndex = m_players[0].answerSelected, p1time = m_players[0].time, p2answerIndex = m_players[1].answerSelected, p2time = m_players[1].time,
                });
        }
        else if (m_timer >= m_config.TIME_TO_ANSWER)
        {
            Play(MultiplayerTriviaConfig.Sound.SOUND_timesup);
            SetState(State.ShowResult);
        }
    }

    private void GoOn()
    {
        if (DidPlayerWin() || m_questionIndex + 1 >= m_questions.Length)
        {
            Tell(new() { state = (int)State.Outro });
            return;
        }
        m_questionIndex++;
        Utils.ShuffleArray(m_answerIndices);
        Tell(new() { state = (int)State.ShowQuestion, currentQuestionIndex = m_questionIndex, answersOrder = m_answerIndices });
    }

    public bool DidAnyPlayerChoose() => Array.Exists(m_players, static player => player.didInteract);

    public bool DidPlayerWin() => Array.Exists(m_players, player => player.score >= m_config.SCORE_TO_WIN);

    /// <summary>Of two right answers the faster one counts; of two at the same moment chance picks the star, and nobody gets the point.</summary>
    public void DetermineAndSetWinner()
    {
        var (first, second) = (m_players[0], m_players[1]);
        m_lastRoundWinnerIndex = (IsRight(0), IsRight(1)) switch
        {
            (true, true) when first.time == second.time => Stage.Random.Range(0, m_players.Length),
            (true, true) => first.time < second.time ? 0 : 1,
            (true, false) => 0,
            (false, true) => 1,
            _ => NONE,
        };
        if (m_lastRoundWinnerIndex != NONE && !(IsRight(0) && IsRight(1) && first.time == second.time))
            m_players[m_lastRoundWinnerIndex].score++;
    }

    private bool IsRight(int player) =>
        m_screen.GetAnswerText(m_players[player].answerSelected) is { Length: > 0 } text && m_questions[m_questionIndicesOrder[m_questionIndex]].Answers[text];

    // ---- The other one follows

    /// <summary>All that it names exists.</summary>
    private bool IsPossible(MultiplayerTriviaStateMessage message)
    {
        var next = (State)message.state;
        var order = next == State.Intro ? message.indicesArray ?? [] : m_questionIndicesOrder;
        return next switch
        {
            State.Intro or State.ShowQuestion => message.currentQuestionIndex >= 0 && message.currentQuestionIndex < order.Length
                && Array.TrueForAll(order, index => index >= 0 && index < m_questions.Length) && message.answersOrder?.Order().SequenceEqual(Enumerable.Range(0, ANSWERS)) == true,
            State.ShowPlayerSelection => message is { p1answerIndex: >= NONE and < ANSWERS, p2answerIndex: >= NONE and < ANSWERS },
            State.ShowResult => message.lastRoundWinner is >= NONE and <= 1,
            _ => next is State.WaitForAnswers or State.ClearQuestion or State.Outro,
        };
    }

    private void Follow(MultiplayerTriviaStateMessage message)
    {
        var next = (State)message.state;
        switch (next)
        {
            case State.Intro or State.ShowQuestion:
                if (next == State.Intro)
                    m_questionIndicesOrder = message.indicesArray!;
                m_questionIndex = message.currentQuestionIndex;
                m_answerIndices = message.answersOrder!;
                break;
            case State.ShowPlayerSelection:
                (m_players[0].didInteract, m_players[0].answerSelected, m_players[0].time) = (message.p1interact, message.p1answerIndex, message.p1time);
                (m_players[1].didInteract, m_players[1].answerSelected, m_players[1].time) = (message.p2interact, message.p2answerIndex, message.p2time);
                break;
            case State.ShowResult:
                m_lastRoundWinnerIndex = message.lastRoundWinner;
                (m_players[0].score, m_players[1].score) = (message.p1Score, message.p2Score);
                if (m_lastRoundWinnerIndex == NONE)
                    Play(MultiplayerTriviaConfig.Sound.SOUND_timesup);
                break;
        }
        SetState(next);
    }

    // ---- Answers

    public void AnswerPressed(Button button)
    {
        var answer = int.Parse(button.Object.Name.Replace("Answer", "", StringComparison.Ordinal), CultureInfo.InvariantCulture);
        App.Log.Info($"Player chose answer: {answer}");
        var time = Math.Max(m_timer, REACTION);
        InputRecieved(answer, time, m_myIndex);
        if (!isHost)
            SendData(new MultiplayerTriviaInputMessage { answer = answer, time = time });
    }

    /// <summary>
    /// What the guest's own clock says counts, so that a slow line costs nothing. But no answer was given longer ago than a slow line
    /// explains, and one with an impossible time counts from its arrival.
    /// </summary>
    private float GetPossibleTime(float told) => told >= REACTION ? Math.Max(told, m_timer - MOST_DELAY) : m_timer;

    /// <param name="answer">1 to 4; what is no answer is passed over.</param>
    public void InputRecieved(int answer, float time, int playerIndex)
    {
        App.Log.Info($"[MPTriviaActivity] Answer receieved: {answer} from player {playerIndex}");
        if (answer is < 0 or > ANSWERS || time is not >= 0)
            return;
        var player = m_players[playerIndex];
        (player.answerSelected, player.didInteract, player.time) = (Math.Max(0, answer - 1), true, time);
        ShowPlayerSelection();
    }

    private void Play(MultiplayerTriviaConfig.Sound sound) => ActivityBase.PlaySound(m_config.m_soundIds[sound]);
}
