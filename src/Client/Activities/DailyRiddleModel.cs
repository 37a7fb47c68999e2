namespace Nuvra.Client.Activities;

/// <summary>How far the player is with the daily riddle, as the avatar's record keeps it.</summary>
public sealed class DailyRiddleModel
{
    public string? questionBankId { get; set; }
    public int lastQuestionDay { get; set; }
    public string? questionOfTheDay { get; set; }
    public string[]? questionsAnswered { get; set; }
}
