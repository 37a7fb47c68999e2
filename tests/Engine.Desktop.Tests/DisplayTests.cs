namespace Nuvra.Engine.Desktop.Tests;

public sealed class DisplayTests
{
    [Theory]
    [InlineData("LANG=he_IL.UTF-8", "he")]
    [InlineData("LANG=he_IL.UTF-8 LANGUAGE=en_US:en", "en")]
    [InlineData("LANG=en_US.UTF-8 LC_MESSAGES=he_IL LC_ALL=", "he")]
    [InlineData("LC_ALL=C LANG=he_IL.UTF-8 LANGUAGE=he", "")]
    [InlineData("", "")]
    public void The_language_is_that_of_texts_and_not_of_dates(string environment, string language)
    {
        var variables = environment.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(static word => word.Split('=')).ToDictionary(static word => word[0], static word => word[1]);
        Assert.Equal(language, Display.FindLanguage(variables.GetValueOrDefault));
    }
}
