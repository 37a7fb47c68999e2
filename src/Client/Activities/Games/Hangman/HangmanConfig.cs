namespace Nuvra.Activities.Hangman;

public sealed class HangmanSettings
{
    /// <summary>Seconds between the loss and the end of the play.</summary>
    public float LosingDelay { get; set; }

    /// <summary>Seconds between a solved word and the next one.</summary>
    public float WinningDelay { get; set; }

    /// <summary>Points at the start, and for each further word.</summary>
    public int InitialScore { get; set; }
    public int LoseScorePerSecond { get; set; }
    public int LoseScorePerStrike { get; set; }

    /// <summary>Wrong letters that end the play, as many as there are pieces of ice.</summary>
    public int MaxStrikes { get; set; }

    /// <summary>Share of a word's letters that show from the start.</summary>
    public float HintToWordLengthRatio { get; set; }
}

public sealed class HangmanStrings
{
    public string Start { get; set; } = "התחילו";
    public string Win { get; set; } = "ניצחת!";
    public string Lose { get; set; } = "הפסדת!";
}

public sealed class HangmanSounds
{
    public string Music { get; set; } = "activity-hangman-music";
    public string Intro { get; set; } = "ruvuzizur-hangman-intro";
    public string Strike { get; set; } = "ruvuzizur-hangman-strike";
    public string Correct { get; set; } = "ruvuzizur-hangman-correct";
    public string Lose { get; set; } = "ruvuzizur-hangman-lose";
    public string Win { get; set; } = "ruvuzizur-hangman-win";
}

/// <summary>Words that have something in common.</summary>
public sealed class HangmanGroup
{
    public string category { get; set; } = "";
    public string[] words { get; set; } = [];
}

public sealed class HangmanConfig
{
    public HangmanSettings Settings { get; set; } = new();
    public HangmanStrings Strings { get; set; } = new();
    public HangmanSounds AudioIds { get; set; } = new();
    public HangmanGroup[] Groups { get; set; } = [];
}
