/*
 * Builds a question with its answers in chance order and plays its animations as a state machine:
 * OnEnter prepares a state, OnStep moves it by m_timer and goes on to the next. Init leaves it
 * invisible in Loading until TriviaScreen, having resized its board, sets FadeInQuestion; the text
 * and then the answers appear, and Idle makes it Ready. Later the activity calls ShowOsf with the
 * result and at last sets FadeOutQuestion. ShowOsf has to come before the fade, which uses the
 * m_osf chosen there.
 */
using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Trivia;

/// <summary>A question with its picture and its answers, from fading in to fading out.</summary>
public class TriviaQuestion : StateComponent<TriviaQuestion.State>
{
    public enum State
    {
        Loading = 0,
        FadeInQuestion = 1,
        FadeInAnswers = 2,
        ShowOsf = 3,
        FadeOutQuestion = 4,
        Idle = 5,
    }

    private const float QUESTION_FADES_IN = 0.5f;
    private const float ANSWER_FADES_IN = 0.1f;
    private const float OSF_SHOW_LENGTH = 0.2f;
    private const float FADE_OUT_LENGTH = 0.65f;

    /// <summary>Answers' names tell nothing about their order.</summary>
    private const int NAMES = 20;

    /// <summary>
    /// In the order of TriviaAnswer.AnswerStatus; used when the settings give no colours.
    /// </summary>
    private static readonly Color[] s_colors = [Color.White, new(85 / 255f, 117 / 255f, 0), Color.White];

    [Bind("TriviaQuestionLabel")] private Label m_questionLabel = null!;
    [Bind("AnswersGrid")] private Grid m_answersGrid = null!;
    [Bind("TriviaQuestionImage")] private PictureWidget m_image = null!;
    [Bind("OSFCorrect")] private SpriteWidget m_osfCorrect = null!;
    [Bind("OSFWrong")] private SpriteWidget m_osfWrong = null!;
    [Bind("OSFOutOfTime")] private SpriteWidget m_osfOutOfTime = null!;
    private readonly List<TriviaAnswer> m_answers = [];
    private readonly List<string> m_usedWrongAnswers = [];
    private TriviaActivity.Question m_questionData = null!;
    private AssetRequest? m_imageRequest;
    private SpriteWidget? m_osf;
    private int m_answerFadeIndex;
    private bool m_setText;

    public IReadOnlyList<TriviaAnswer> Answers => m_answers;

    /// <summary>
    /// True again after the result has popped up or the question has faded out, so callers check
    /// their own state as well.
    /// </summary>
    public bool Ready => m_state == State.Idle;

    /// <summary>Where the text stands, above the picture if there is one.</summary>
    public float TextHeight { set => m_questionLabel.Object.LocalPosition = new Vector3(0, value, 0); }

    public void Init(int index, TriviaActivity.Question question, SceneObject answerPrefab, string answerSpriteName, Color textColor, Color[]? answerColors)
    {
        App.Log.Info($"[TriviaQuestion] Question {index}");
        m_questionData = question;
        m_questionLabel.Color = textColor.WithAlpha(0);
        m_image.Color = m_image.Color.WithAlpha(0);
        m_image.Object.Active = question.Image.Length > 0;
        if (m_image.Object.Active)
            m_imageRequest = PackageManager.instance!.GetAsset(question.Image);
        InitAnswers(answerPrefab, answerSpriteName, answerColors ?? s_colors);
        SetOsf("");
        SetState(State.Loading);
    }

    /// <summary>What would have been right.</summary>
    public void RevealCorrect() => m_answers.Find(static answer => answer.IsAnswerCorrect)!.Color(TriviaAnswer.AnswerStatus.Correct);

    public void ShowOsf(bool isCorrect, bool isOutOfTime)
    {
        SetOsf(isOutOfTime ? "OSFOutOfTime" : isCorrect ? "OSFCorrect" : "OSFWrong");
        SetState(State.ShowOsf);
    }

    /// <summary>Shows the one of that name, and none else.</summary>
    public void SetOsf(string name)
    {
        foreach (var osf in (SpriteWidget[])[m_osfCorrect, m_osfWrong, m_osfOutOfTime])
        {
            // A name that matches none hides all three and leaves m_osf as it was.
            osf.Object.Active = osf.Object.Name == name;
            if (osf.Object.Active)
                m_osf = osf;
        }
    }

    private void InitAnswers(SceneObject prefab, string spriteName, Color[] colors)
    {
        // One right answer and at most all the wrong ones: 4 wanted with 2 wrong texts gives
        // min(4, 3) = 3. This also keeps PickWrong from being asked for more texts than there are.
        var count = Math.Min(m_questionData.NumberOfAnswers, m_questionData.WrongAnswers.Count + 1);
        // Chosen before the loop, so that exactly one slot is right, which RevealCorrect counts
        // on.
        var correct = Stage.Random.Range(0, count);
        for (var slot = 0; slot < count; slot++)
        {
            var answer = prefab.Copy(m_answersGrid.Object);
            answer.Active = true;
            answer.Name = "Answer" + Stage.Random.Range(0, NAMES).ToString(CultureInfo.InvariantCulture);
            m_answers.Add(answer.Require<TriviaAnswer>());
            m_answers[slot].Init(slot, slot == correct ? Pick(m_questionData.CorrectAnswers) : PickWrong(), slot == correct, spriteName, colors);
        }
        m_answersGrid.Arrange();
    }

    private string Pick(List<string> texts) => texts[Stage.Random.Range(0, texts.Count)];

    /// <summary>
    /// Draws until it finds a text not used yet in this question, so the wrong texts must differ
    /// from one another for the loop to end.
    /// </summary>
    private string PickWrong()
    {
        string text;
        do
            text = Pick(m_questionData.WrongAnswers);
        while (m_usedWrongAnswers.Contains(text));
        m_usedWrongAnswers.Add(text);
        return text;
    }

    protected override void OnEnter(State state)
    {
        if (state == State.FadeInAnswers)
            m_answerFadeIndex = 0;
        else if (state == State.ShowOsf)
        {
            m_osf!.Color = m_osf.Color.WithAlpha(1);
            m_osf.Object.LocalScale = new Vector3(0.01f);
        }
    }

    protected override void OnStep()
    {
        if (!m_setText)
        {
            m_setText = true;
            HebrewInput.SetLabel(m_questionLabel, m_questionData.Text);
        }
        // The picture may come in during any state; ShowPicture clears the request, so this
        // happens once. A result that is no texture leaves the question without a picture.
        if (m_imageRequest is { isComplete: true })
            ShowPicture(m_imageRequest.result as Texture);
        switch (m_state)
        {
            case State.FadeInQuestion:
                SetAlpha(Math.Min(1, m_timer / QUESTION_FADES_IN));
                if (m_timer >= QUESTION_FADES_IN)
                    SetState(State.FadeInAnswers);
                break;
            // One answer after another, 0.1 seconds each: four answers take about 0.4 seconds. The
            // timer starts over for each, and after the last the state must change, because the
            // index then equals the count.
            case State.FadeInAnswers:
                m_answers[m_answerFadeIndex].Alpha = Math.Min(1, m_timer / ANSWER_FADES_IN);
                if (m_timer < ANSWER_FADES_IN)
                    break;
                m_timer = 0;
                if (++m_answerFadeIndex == m_answers.Count)
                    SetState(State.Idle);
                break;
            case State.ShowOsf:
                // OUT_BACK shoots a little past full size before it settles at 1.
                m_osf!.Object.LocalScale = new Vector3(Easing.Apply(0.01f, 1, m_timer, OSF_SHOW_LENGTH, EasingType.OUT_BACK, 0.75f));
                if (m_timer >= OSF_SHOW_LENGTH)
                    SetState(State.Idle);
                break;
            case State.FadeOutQuestion:
                FadeOut(1 - Math.Min(1, m_timer / FADE_OUT_LENGTH));
                if (m_timer >= FADE_OUT_LENGTH)
                    SetState(State.Idle);
                break;
        }
    }

    private void ShowPicture(Texture? picture)
    {
        m_imageRequest = null;
        m_image.Texture = picture;
        if (picture != null)
            m_image.Size = new Vector2(picture.Width, picture.Height);
    }

    private void SetAlpha(float alpha)
    {
        m_questionLabel.Color = m_questionLabel.Color.WithAlpha(alpha);
        m_image.Color = m_image.Color.WithAlpha(alpha);
    }

    private void FadeOut(float alpha)
    {
        SetAlpha(alpha);
        // The text runs 0.2 ahead of the rest: at alpha 0.5 it stands at 0.3, and it is gone after
        // 80 percent of the 0.65 seconds, at 0.52. This must follow SetAlpha, which sets the label
        // too.
        m_questionLabel.Color = m_questionLabel.Color.WithAlpha(Math.Max(0, alpha - 0.2f));
        m_osf!.Color = m_osf.Color.WithAlpha(alpha);
        foreach (var answer in m_answers)
            answer.Alpha = alpha;
    }
}
