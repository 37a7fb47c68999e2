using System.Globalization;
using System.Text.RegularExpressions;

namespace Nuvra.Packer;

/// <summary>
/// A drawing with holes: "{light}" takes a value by its name, "{width - 2 * 6}" works it out from several. One recipe
/// serves all pieces that are built alike, whatever their size and colour.
/// </summary>
internal static partial class Recipe
{
    /// <exception cref="FormatException">A hole cannot be filled.</exception>
    public static string Fill(string text, IReadOnlyDictionary<string, string> values) => Hole().Replace(text, match =>
        values.TryGetValue(match.Groups[1].Value, out var value) ? value : new Sum(match.Groups[1].Value, values).Result);

    [GeneratedRegex(@"\{([^{}]+)\}")]
    private static partial Regex Hole();

    /// <summary>Numbers and names with + - * / and brackets.</summary>
    private ref struct Sum(string text, IReadOnlyDictionary<string, string> values)
    {
        private int m_at;

        public string Result
        {
            get
            {
                var result = Add();
                return m_at == text.Length ? result.ToString("0.###", CultureInfo.InvariantCulture) : throw Unclear();
            }
        }

        private double Add()
        {
            var left = Multiply();
            while (Next is '+' or '-')
                left += text[m_at++] == '+' ? Multiply() : -Multiply();
            return left;
        }

        private double Multiply()
        {
            var left = Value();
            while (Next is '*' or '/')
                left = text[m_at++] == '*' ? left * Value() : left / Value();
            return left;
        }

        private double Value()
        {
            if (Next == '(')
            {
                m_at++;
                var inner = Add();
                return Next == ')' && m_at++ >= 0 ? inner : throw Unclear();
            }
            var start = m_at;
            while (m_at < text.Length && (char.IsLetterOrDigit(text[m_at]) || text[m_at] == '.'))
                m_at++;
            var word = text[start..m_at];
            return double.TryParse(values.GetValueOrDefault(word, word), CultureInfo.InvariantCulture, out var number) ? number : throw Unclear();
        }

        /// <summary>The next sign after any blanks; 0 at the end.</summary>
        private char Next
        {
            get
            {
                while (m_at < text.Length && text[m_at] == ' ')
                    m_at++;
                return m_at < text.Length ? text[m_at] : '\0';
            }
        }

        private readonly FormatException Unclear() => new($"'{{{text}}}' cannot be worked out");
    }
}
