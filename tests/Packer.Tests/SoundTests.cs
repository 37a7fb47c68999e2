using Nuvra.Engine;

namespace Nuvra.Packer.Tests;

public class SoundTests
{
    // A pure tone for each note, and one bar of 2 s: short enough to listen to every step.
    private const string Tune = """
        <music tempo="120" order="A">
          <instrument name="pipe"><tone attack="0.005" release="0.01"/></instrument>
          <instrument name="bell"><tone length="0.1" release="0.8"/></instrument><instrument name="string"><pluck decay="3" soft="24"/></instrument>
          <section name="A"><chords>{0}</chords><line instrument="{1}" lowest="C4">{2}</line></section>
        </music>
        """;

    [Theory]
    [InlineData("C", "C5 . A4 -", "C5", "", "A4", "A4")]
    [InlineData("Am", "1 3 5 8", "A4", "C5", "E5", "A5")]
    [InlineData("F G7", "x - - -", "C4 F4 A4", "C4 F4 A4", "F4 G4 B4", "F4 G4 B4")]
    [InlineData("C", "F#4 - | Bb4", "F#4", "F#4", "F#4", "F#4", "Bb4", "Bb4", "Bb4", "Bb4")]
    public void A_line_plays_what_is_written(string chords, string line, params string[] heard)
    {
        if (heard.Length > 4)
            chords += " | " + chords;
        var sound = PlayTune(chords, "pipe", line);
        Assert.Equal(heard.Length * 0.5f, sound.Length, 3);
        for (var i = 0; i < heard.Length; i++)
            Assert.Equal(heard[i], NotesAt(sound, i * 0.5f + 0.1f));
    }

    [Fact]
    public void A_plucked_string_is_in_tune() => Assert.Equal("A4", NotesAt(PlayTune("C", "string", "A4"), 0.1f));

    [Fact]
    public void What_is_heard_often_can_be_softer()
    {
        var (plain, soft) = (Loudest(""), Loudest("level='-6'"));
        Assert.Equal(0.5, soft / plain, 2);

        static double Loudest(string level) =>
            SoundImporter.Play($"<sound {level}><tone pitch='C5' length='0.2'/></sound>", (_, _, fault) => Assert.Fail(fault))!.GetSamples().Max();
    }

    [Fact]
    public void What_rings_past_the_end_of_music_goes_on_at_its_beginning()
    {
        var sound = PlayTune("C", "bell", ". . . A4");
        Assert.Equal("A4", NotesAt(sound, 0));
        var (seam, elsewhere) = (0, 0);
        for (var i = 0; i < sound.GetSamples().Length; i++)
        {
            var jump = Math.Abs(sound.GetSamples()[i] - sound.GetSamples()[(i + 2) % sound.GetSamples().Length]);
            if (i < sound.GetSamples().Length - 2)
                elsewhere = Math.Max(elsewhere, jump);
            else
                seam = Math.Max(seam, jump);
        }
        Assert.InRange(seam, 1, elsewhere);
    }

    [Theory]
    [InlineData("<sound>\n<tone pitch='H5' length='1'/></sound>", 2, "'H5' is no pitch")]
    [InlineData("<sound>\n<tone pitch='C5'/></sound>", 2, "needs a length")]
    [InlineData("<sound>\n\n<noise pitch='900' length='9999'/></sound>", 3, "'9999' is no length")]
    [InlineData("<sound>\n<tone pitch='C5' length='1' colour='red'/></sound>", 2, "no attribute 'colour'")]
    [InlineData("<sound>\n<tone pitch='C5' length='1' partials='1 x'/></sound>", 2, "'x' is no partial")]
    [InlineData("<sound>\n<drum/></sound>", 2, "<drum> is no layer")]
    [InlineData("<sound/>", 1, "no layers")]
    [InlineData("<sound>\n<tone", 2, "")]
    [InlineData("<noise/>", 1, "<noise> is no sound")]
    [InlineData("<sound><tone pitch='C5' length='0.001' attack='0.0005' release='0.002'/></sound>", 1, "peaks")]
    public void Faults_of_sounds_name_their_line(string text, int line, string part) =>
        Assert.Contains(Faults(text), fault => fault.Line == line && fault.Text.Contains(part, StringComparison.Ordinal));

    [Theory]
    [InlineData("C", "bell", "C5 .\n | C5 C5 C5", 5, "A bar of 3 steps does not fit 4 beats")]
    [InlineData("C", "bell", "C5\n Q", 5, "'Q' is no step")]
    [InlineData("C", "bell", "C5 | C5", 4, "This line has 2 bars, which do not fill a section of 1")]
    [InlineData("C", "gong", "C5", 4, "no instrument 'gong'")]
    [InlineData("C |\n Hm", "bell", "C5", 5, "'Hm' is no chord")]
    [InlineData("C | ", "bell", "C5", 4, "A bar is empty")]
    [InlineData("C", "bell", "C5", 1, "This music lasts 2 s")]
    public void Faults_of_music_name_their_line(string chords, string instrument, string notes, int line, string part) =>
        Assert.Contains(Faults(string.Format(null, Tune, chords, instrument, notes)), fault => fault.Line == line && fault.Text.Contains(part, StringComparison.Ordinal));

    [Fact]
    public void All_sounds_of_the_game_are_clean_and_those_of_widgets_are_short()
    {
        string[] widgets = ["click", "back", "popup_open", "popup_close", "tab", "toggle_on", "type_key", "error"];
        var files = Directory.GetFiles(Path.Combine(Root(), "content"), "*.sound.xml", SearchOption.AllDirectories);
        Assert.Superset(widgets.Select(name => $"sound_{name}.sound.xml").ToHashSet(), files.Select(Path.GetFileName).ToHashSet()!);
        foreach (var file in files)
        {
            var text = File.ReadAllText(file);
            var sound = SoundImporter.Play(text, (line, column, fault) => Assert.Fail($"{file}({line},{column}): {fault}"))!;
            Assert.True(sound.GetSamples().SequenceEqual(SoundImporter.Play(text, delegate { })!.GetSamples()), $"{file} comes out differently each time");
            Assert.True(Math.Abs((int)sound.GetSamples()[0]) < 100 && Math.Abs((int)sound.GetSamples()[^1]) < 100, $"{file} begins or ends with a crack");
            if (widgets.Any(name => Path.GetFileName(file) == $"sound_{name}.sound.xml"))
                Assert.True(sound.Length < 0.25f, $"{file} lasts {sound.Length} s");
        }
    }

    private static Sound PlayTune(string chords, string instrument, string line)
    {
        var root = Xml.Parse(string.Format(null, Tune, chords, instrument, line)).Root!;
        return new Tune(root, (line, column, fault) => Assert.Fail($"{line},{column}: {fault}")).Play().FinishMusic(0.05, out _);
    }

    private static List<(int Line, string Text)> Faults(string text)
    {
        var faults = new List<(int, string)>();
        Assert.Null(SoundImporter.Play(text, (line, _, fault) => faults.Add((line, fault))));
        return faults;
    }

    /// <summary>The names of the notes from C4 to B5 that sound in the fifth of a second after a time.</summary>
    private static string NotesAt(Sound sound, float time)
    {
        string[] names = ["C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "Bb", "B"];
        var heard = new List<string>();
        for (var note = 60; note < 84; note++)
        {
            var turn = Math.Tau * Pitches.Frequency(note) / sound.Rate;
            double real = 0, imaginary = 0;
            var first = (int)(time * sound.Rate);
            var count = sound.Rate / 5;
            for (var i = 0; i < count; i++)
            {
                // A window without edges keeps neighbours apart.
                var sample = sound.GetSamples()[(first + i) * 2] * (1 - Math.Cos(Math.Tau * i / count));
                real += sample * Math.Cos(turn * i);
                imaginary += sample * Math.Sin(turn * i);
            }
            if (Math.Sqrt(real * real + imaginary * imaginary) / count > 250)
                heard.Add($"{names[note % 12]}{note / 12 - 1}");
        }
        return string.Join(' ', heard);
    }

    private static string Root()
    {
        var folder = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(folder, "Nuvra.slnx")))
            folder = Path.GetDirectoryName(folder)!;
        return folder;
    }
}
