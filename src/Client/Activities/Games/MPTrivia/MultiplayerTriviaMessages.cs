using Nuvra.Activities.Multiplayer.Messages;

/// <summary>The one who is not the host has pressed an answer.</summary>
public sealed class MultiplayerTriviaInputMessage : ActivityMessage
{
    public new const string TYPE = "mpt-trivia-input";

    public MultiplayerTriviaInputMessage() => (type, mpt) = (ActivityMessage.TYPE, TYPE);

    /// <summary>Seconds since the answers opened there.</summary>
    public float time { get; set; }

    /// <summary>1 to 4.</summary>
    public int answer { get; set; }
}

/// <summary>The host has entered a state. Only what that state needs is filled.</summary>
public sealed class MultiplayerTriviaStateMessage : ActivityMessage
{
    public new const string TYPE = "mpt-trivia-state";

    public MultiplayerTriviaStateMessage() => (type, mpt) = (ActivityMessage.TYPE, TYPE);

    /// <summary>Place in the order of questions.</summary>
    public int currentQuestionIndex { get; set; }
    public int[]? indicesArray { get; set; }

    /// <summary>On which place of the screen each answer stands.</summary>
    public int[]? answersOrder { get; set; }
    public int state { get; set; }

    /// <summary>Nobody fills or reads it.</summary>
    public float roundStartTime { get; set; }
    public float p1time { get; set; }
    public float p2time { get; set; }
    public bool p1interact { get; set; }
    public bool p2interact { get; set; }
    public int p1answerIndex { get; set; }
    public int p2answerIndex { get; set; }
    public int p1Score { get; set; }
    public int p2Score { get; set; }

    /// <summary>-1 for nobody.</summary>
    public int lastRoundWinner { get; set; }
}
