using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Nuvra.Client.World;

/// <summary>Writes the name of the room's owner on every label of a sign.</summary>
public partial class PlayerRoomNameSign : Component
{
    protected override void OnStarted()
    {
        var name = ReverseOnlyHebrew(ZoneManager.instance?.owner?.name);
        foreach (var label in Object.GetAll<Label>(withInactive: true))
        {
            label.Text = name ?? "";
            // Photos do not tell whose room it is.
            label.Object.SetLayer(Layers.Signs);
        }
    }

    /// <summary>Turns a name into the order in which a text that runs from left to right shows it correctly.</summary>
    public static string? ReverseOnlyHebrew(string? name)
    {
        if (string.IsNullOrEmpty(name))
            return name;
        var result = new StringBuilder();
        foreach (var token in Tokens().Matches(name).Reverse())
            result.Append(Turn(token.Value));
        return result.ToString();
    }

    private static string Turn(string token)
    {
        if (token == " ")
            return token;
        if (int.TryParse(token, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number))
            return number.ToString(CultureInfo.InvariantCulture);
        var word = token.Trim();
        return word.Length > 0 && char.IsAsciiLetterOrDigit(word[0]) ? word : string.Concat(word.Reverse());
    }

    /// <summary>Single spaces, words in Hebrew letters, and whatever is between those.</summary>
    [GeneratedRegex(" |[\u05D0-\u05EA]+|[^ \u05D0-\u05EA]+")]
    private static partial Regex Tokens();
}
