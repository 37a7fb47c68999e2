using System.Xml.Linq;

namespace Nuvra.Activities.Trivia;

public partial class TriviaActivity
{
    /// <summary>The numbers, sounds and colours of the quiz.</summary>
    public sealed class TriviaSettings
    {
        public enum Sounds
        {
            AnswerClick = 0,
            RightAnswerFeedback = 1,
            WrongAnswerFeedback = 2,
            OutOfTime = 3,
            WinFeedback = 4,
            LoseFeedback = 5,
            Music = 6,
            RightAnswerBuzzer = 7,
            WrongAnswerBuzzer = 8,
        }

        /// <summary>Says that no colours of answers are given.</summary>
        private static readonly Color s_none = new(1, 0, 1, 1);

        public TriviaSettings(XElement root)
        {
            var settings = root.Element("Settings");
            NumberOfAnswersToWin = XMLHelper.GetAttributeInt(settings, "numAnswerWin", 1);
            NumberOfAnswersToLose = XMLHelper.GetAttributeInt(settings, "numAnswerLose", 1);
            TimeToAnswerQuestion = XMLHelper.GetAttributeInt(settings, "questionTime", 60);
            MinimumScore = XMLHelper.GetAttributeInt(settings, "minScore");
            MaximumScore = XMLHelper.GetAttributeInt(settings, "maxScore", 1);
            WrongAnswerScore = XMLHelper.GetAttributeInt(settings, "wrongQuestionScore", -5);
            AnswerSpriteName = XMLHelper.GetAttributeString(settings, "answerSpriteName", "Purple_Button_Right")!;
            TextColor = XMLHelper.GetAttributeColor(settings, "fontColor", a: 1);
            var plain = XMLHelper.GetAttributeColor(settings, "answerTextColorDefault", 1, 0, 1, 1);
            if (plain != s_none)
                AnswerColors = [plain, XMLHelper.GetAttributeColor(settings, "answerTextColorCorrect"), XMLHelper.GetAttributeColor(settings, "answerTextColorIncorrect")];

            var sounds = root.Element("Sounds");
            SoundIds = new()
            {
                [Sounds.AnswerClick] = Sound("AnswerClicked", "answer-click"),
                [Sounds.RightAnswerFeedback] = Sound("RightAnswerFeedback", "right-answer-feedback-london"),
                [Sounds.WrongAnswerFeedback] = Sound("WrongAnswerFeedback", "wrong-answer-feedback-london"),
                [Sounds.OutOfTime] = Sound("NoTime", "no-time"),
                [Sounds.WinFeedback] = Sound("Right", "feedback-win-london"),
                [Sounds.LoseFeedback] = Sound("Wrong", "feedback-lose-london"),
                [Sounds.Music] = Sound("Music", "london-trivia"),
                [Sounds.RightAnswerBuzzer] = Sound("RightAnswerBuzzer", "right-answer-buzzer"),
                [Sounds.WrongAnswerBuzzer] = Sound("WrongAnswerBuzzer", "wrong-answer-buzzer"),
            };

            string Sound(string name, string id) => XMLHelper.GetAttributeString(sounds, name, id)!;
        }

        public int NumberOfAnswersToWin { get; }
        public int NumberOfAnswersToLose { get; }

        /// <summary>Seconds.</summary>
        public int TimeToAnswerQuestion { get; }

        /// <summary>What a right answer brings at the last moment, and at once.</summary>
        public int MinimumScore { get; }
        public int MaximumScore { get; }

        /// <summary>Below 0.</summary>
        public int WrongAnswerScore { get; }

        public string AnswerSpriteName { get; }
        public Color TextColor { get; }
        public Dictionary<Sounds, string> SoundIds { get; }

        /// <summary>Before it is known, right, wrong; none for those of the game.</summary>
        public Color[]? AnswerColors { get; }
    }

    public sealed class Question(XElement node)
    {
        public string Text { get; } = XMLHelper.GetAttributeString(node, "text", "Question")!;
        public int NumberOfAnswers { get; } = XMLHelper.GetAttributeInt(node, "numAnswers", 4);
        public List<string> CorrectAnswers { get; } = [.. node.Elements("Correct").Select(static answer => XMLHelper.GetAttributeString(answer, "text", "CorrectAnswer")!)];
        public List<string> WrongAnswers { get; } = [.. node.Elements("Wrong").Select(static answer => XMLHelper.GetAttributeString(answer, "text", "WrongAnswer")!).Distinct()];

        /// <summary>"package:asset"; empty for none.</summary>
        public string Image { get; } = XMLHelper.GetAttributeString(node, "image", "")!;
    }
}
