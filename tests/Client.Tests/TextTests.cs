using System.Reflection;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>Texts that players read, and texts that they type.</summary>
public sealed partial class TextTests
{
    [Fact]
    public void Both_languages_have_the_same_texts_with_the_same_places_to_fill_in()
    {
        var folder = typeof(TextTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Strings").Value!;
        var hebrew = Directory.GetFiles(folder, "*_he_il.xml");
        Assert.NotEmpty(hebrew);
        Assert.Equal(2 * hebrew.Length, Directory.GetFiles(folder, "*.xml").Length);
        foreach (var file in hebrew)
            Assert.Equal(Read(file), Read(file.Replace("he_il", "en_us", StringComparison.Ordinal)));
    }

    /// <summary>"&lt;" takes the last letter away.</summary>
    [Theory]
    [InlineData(HebrewInput.InputTypes.EmailCharacters, 0, "a+b c@d.e", "a+bc@d.e")]
    [InlineData(HebrewInput.InputTypes.EnglishAndNumbers, 0, "no a_1!", "noa_1")]
    [InlineData(HebrewInput.InputTypes.HebrewOnly, 0, "שלו1ם<ם!", "שלום!")]
    [InlineData(HebrewInput.InputTypes.HebrewAndNumbersNoSpace, 4, "נ ו_12", "נו_1")]
    [InlineData(HebrewInput.InputTypes.EnglishOnly, 3, "abc1d", "abc")]
    [InlineData(HebrewInput.InputTypes.EnglishOnly, 3, "abc<<xyz", "axy")]
    public void Only_what_suits_a_field_is_sent(HebrewInput.InputTypes type, int limit, string typed, string sent)
    {
        var field = new Template($"""<object name="Field"><textInput characterLimit="{limit}"/><HebrewInput inputType="{type}"/></object>""").Make(ClientStage.Make());
        var input = field.Require<TextInput>();
        foreach (var letter in typed)
            input.Change(letter == '<' ? input.Text[..^1] : input.Text + letter);
        input.Submit();
        Assert.Equal(sent, field.Require<HebrewInput>().RawValue);
        Assert.Equal(sent, input.Text);
    }

    private static SortedSet<string> Read(string file) =>
        [.. XElement.Load(file).Elements().Select(static text => $"{text.Attribute("id")!.Value} {string.Join(' ', Places().Matches(text.Attribute("text")!.Value).Select(static place => place.Value).Order())}")];

    [GeneratedRegex(@"\{\d\}")]
    private static partial Regex Places();
}
