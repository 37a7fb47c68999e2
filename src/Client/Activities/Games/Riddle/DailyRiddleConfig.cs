using System.Xml.Linq;

namespace Nuvra.Activities.Riddle;

/// <summary>All riddles, and what the game says.</summary>
public sealed class DailyRiddleConfig
{
    public enum Sounds
    {
        AnswerButton = 0,
        PrizeWinning = 1,
        CorrectAnswer = 2,
        SurikateAppear = 3,
        RiddleAppear = 4,
        WrongAnswer = 5,
        Music = 6,
    }

    /// <exception cref="InvalidDataException">A riddle has no answers, or two banks have one id.</exception>
    public DailyRiddleConfig(XElement root)
    {
        foreach (var bank in root.Elements("QuestionBank"))
            if (!Questions.TryAdd(XMLHelper.GetAttributeString(bank, "id", "1")!, [.. bank.Elements().Select(static riddle => new DailyRiddleQuestion(riddle))]))
                throw new InvalidDataException($"Two banks of riddles are called '{bank.Attribute("id")?.Value}'");

        var settings = root.Element("Settings");
        NoQuestion = new DailyRiddleQuestion("-1", Text("NoQuestionHeader", "אין חידה להיום!"), Text("NoQuestionText", "נסו מחר."));
        SubmitButtonText = Text("SubmitButtonText", "שליחת תשובה");
        DefaultInputText = Text("AnswerDefaultText", "נא להקליד את התשובה כאן");
        HintButtonText = Text("HintButtonText", "רמז");
        HintText = Text("HintText", "רמז: ");
        RewardPopupHeaderText = Text("RewardPopupHeader", "זכיתם ב:");
        OkButtonText = Text("OkButtonText", "תודה!");
        DelayBeforeRewardPopup = XMLHelper.GetAttributeFloat(settings, "DelayBeforeRewardPopup", 4);
        DelayBeforeRestartRound = XMLHelper.GetAttributeFloat(settings, "DelayBeforeRestartRound", 3);
        AnswerCost = XMLHelper.GetAttributeInt(settings, "AnswerCost", 50);
        ImagesPath = Text("ImagesPath", "activity-riddle:images/");

        var sounds = root.Element("Sounds");
        SoundTags = new()
        {
            [Sounds.AnswerButton] = Sound("AnswerButton", "riddle-answer-button"),
            [Sounds.PrizeWinning] = Sound("PrizeWinning", "riddle-prize-winning"),
            [Sounds.CorrectAnswer] = Sound("CorrectAnswer", "riddle-correct-answer-win"),
            [Sounds.SurikateAppear] = Sound("Emersion", "riddle-surikati-emersion"),
            [Sounds.RiddleAppear] = Sound("RiddleAppear", "riddle-surikati-appear"),
            [Sounds.WrongAnswer] = Sound("WrongAnswer", "riddle-surikati-wrong-answer"),
            [Sounds.Music] = Sound("Music", "daily-riddle"),
        };

        string Text(string name, string usual) => XMLHelper.GetAttributeString(settings, name, usual)!;
        string Sound(string name, string id) => XMLHelper.GetAttributeString(sounds, name, id)!;
    }

    /// <summary>By their banks, both in the order of the file.</summary>
    public OrderedDictionary<string, List<DailyRiddleQuestion>> Questions { get; } = [];

    /// <summary>Shows when there is no riddle today.</summary>
    public DailyRiddleQuestion NoQuestion { get; }

    public string SubmitButtonText { get; }
    public string DefaultInputText { get; }
    public string HintButtonText { get; }
    public string HintText { get; }
    public string RewardPopupHeaderText { get; }
    public string OkButtonText { get; }

    /// <summary>Seconds for which the meerkats cheer, and for which they hide.</summary>
    public float DelayBeforeRewardPopup { get; }
    public float DelayBeforeRestartRound { get; }

    /// <summary>Coins for a hint.</summary>
    public int AnswerCost { get; }

    /// <summary>What the ids of the riddles' pictures begin with.</summary>
    public string ImagesPath { get; }

    public Dictionary<Sounds, string> SoundTags { get; }

    public static RewardModel GetReward(XElement? node) => new()
    {
        count = XMLHelper.GetAttributeInt(node, "count", 1),
        guid = XMLHelper.GetAttributeString(node, "guid", "coins"),
        rewardType = XMLHelper.GetAttributeString(node, "type", "currency") switch
        {
            "currency" => RewardModel.RewardType.Currency,
            "emoticon" => RewardModel.RewardType.Emoticon,
            "item" => RewardModel.RewardType.Item,
            _ => RewardModel.RewardType.XP,
        },
    };

    /// <summary>One riddle.</summary>
    public sealed class DailyRiddleQuestion
    {
        public DailyRiddleQuestion(string id, string header, string text) => (Id, Header, Text) = (id, header, text);

        public DailyRiddleQuestion(XElement node)
        {
            Id = XMLHelper.GetChildString(node, "Day", "-1")!;
            Header = XMLHelper.GetChildString(node, "Header", "כותרת שאלה")!;
            Text = XMLHelper.GetChildString(node, "Text", "גוף השאלה")!;
            Hint = XMLHelper.GetChildString(node, "Hint", "")!;
            ImageName = XMLHelper.GetChildString(node, "Image", "")!;
            Answers = [.. (node.Element("AcceptableAnswers") ?? throw new InvalidDataException($"The riddle {Id} has no answers")).Elements().Select(static answer => answer.Value)];
            Reward = new DailyRiddleReward(GetReward(node.Element("Reward")));
        }

        public string Id { get; }
        public string Header { get; }
        public string Text { get; }

        /// <summary>A "_" for each hidden letter, and the shown one, with blanks between.</summary>
        public string Hint { get; } = "";
        public string ImageName { get; } = "";
        public List<string> Answers { get; } = [];
        public DailyRiddleReward? Reward { get; }

        /// <summary>The picture, once it is there.</summary>
        public Texture? QuestionImage { get; set; }

        public sealed class DailyRiddleReward(RewardModel reward)
        {
            public RewardModel RewardModel { get; } = reward;

            /// <summary>Of an item, once it is there.</summary>
            public Texture? Icon { get; set; }
        }
    }
}
