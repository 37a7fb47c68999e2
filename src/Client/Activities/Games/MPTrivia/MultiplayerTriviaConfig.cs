using System.Xml.Linq;

namespace Nuvra.Activities.MPTrivia;

public partial class MultiplayerTriviaActivity
{
    /// <summary>Times, sounds and questions of the quiz for two.</summary>
    public sealed class MultiplayerTriviaConfig
    {
        public enum Sound
        {
            SOUND_click_answer = 0,
            SOUND_right_answer = 1,
            SOUND_start = 2,
            SOUND_timesup = 3,
            SOUND_wrong_answer = 4,
            SOUND_music = 5,
        }

        /// <param name="Answers">Each answer, and whether it is right; the right ones come first.</param>
        public readonly record struct MPTriviaQuestion(string QuestionText, Dictionary<string, bool> Answers);

        /// <summary>Seconds for an answer if nobody gives one, and those after which the first one ends the round.</summary>
        public float TIME_TO_ANSWER { get; set; }
        public float GRACE_PERIOD { get; set; }

        /// <summary>Seconds in which something is only shown.</summary>
        public float INTRO_DELAY { get; set; }
        public float TIME_TO_SHOW_SELECTION { get; set; }
        public float TIME_TO_SHOW_RESULT { get; set; }
        public float CLEAR_QUESTION_DELAY { get; set; }
        public float TIME_TO_OUTRO { get; set; }

        public int SCORE_TO_WIN { get; set; }
        public Dictionary<Sound, string> m_soundIds { get; } = [];
    }

    private void ParseConfig(XDocument document)
    {
        m_config = new();
        ParseSettings(document.Root!);
        ParseSounds(document.Root!);
        ParseQuestionsFromConfig(document);
    }

    private void ParseSettings(XElement root)
    {
        m_config.TIME_TO_ANSWER = XMLHelper.GetAttributeFloat(root, "TIME_TO_ANSWER");
        m_config.GRACE_PERIOD = XMLHelper.GetAttributeFloat(root, "GRACE_PERIOD");
        m_config.INTRO_DELAY = XMLHelper.GetAttributeFloat(root, "INTRO_DELAY");
        m_config.TIME_TO_SHOW_SELECTION = XMLHelper.GetAttributeFloat(root, "TIME_TO_SHOW_SELECTION");
        m_config.TIME_TO_SHOW_RESULT = XMLHelper.GetAttributeFloat(root, "TIME_TO_SHOW_RESULT");
        m_config.CLEAR_QUESTION_DELAY = XMLHelper.GetAttributeFloat(root, "CLEAR_QUESTION_DELAY");
        m_config.TIME_TO_OUTRO = XMLHelper.GetAttributeFloat(root, "TIME_TO_OUTRO");
        m_config.SCORE_TO_WIN = XMLHelper.GetAttributeInt(root, "SCORE_TO_WIN");
    }

    private void ParseSounds(XElement root)
    {
        foreach (var sound in Enum.GetValues<MultiplayerTriviaConfig.Sound>())
            m_config.m_soundIds[sound] = XMLHelper.GetAttributeString(root, "SOUND_" + sound.ToString()["SOUND_".Length..].Replace('_', '-'), "")!;
    }

    private void ParseQuestionsFromConfig(XDocument document) => m_questions =
    [
        .. document.Root!.Elements("Questions").Elements("Question").Select(static node =>
        {
            var answers = new Dictionary<string, bool>();
            foreach (var answer in node.Elements("Correct"))
                answers[XMLHelper.GetAttributeString(answer, "text", "CorrectAnswer")!] = true;
            foreach (var answer in node.Elements("Wrong"))
                answers[XMLHelper.GetAttributeString(answer, "text", "WrongAnswer")!] = false;
            return new MultiplayerTriviaConfig.MPTriviaQuestion(XMLHelper.GetAttributeString(node, "text", "Question")!, answers);
        }),
    ];
}
