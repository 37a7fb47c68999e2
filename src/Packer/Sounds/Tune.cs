using System.Xml;
using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// A piece of music: sections with chords and lines, played in the order that the text gives. All lines are written in
/// bars between "|", and the steps of a bar divide its time evenly:
/// <code>
/// C5  F#4  Bb3   a note                  1 3 5 7 8   a tone of the chord, counted from its root
/// x              the whole chord, a drum -           the step before goes on
/// X  C5!  1!     the same, stronger      .           silence
/// </code>
/// </summary>
internal sealed class Tune
{
    // Nobody plays like a clock: so much sooner or later, in seconds, and so much softer.
    private const float LooseTime = 0.004f;
    private const float LooseStrength = 0.12f;

    private readonly SoundFault m_fault;
    private readonly Dictionary<string, Instrument> m_instruments = [];
    private readonly Dictionary<string, List<Line>> m_grooves = [];
    private readonly Dictionary<string, Section> m_sections = [];
    private readonly List<Section> m_order = [];
    private readonly float m_tempo;
    private readonly int m_beats;
    private readonly float m_swing;
    private readonly float m_room;
    private readonly float m_roomSeconds;

    /// <param name="band">Instruments that it may use besides its own.</param>
    public Tune(XElement root, SoundFault fault, IReadOnlyDictionary<string, Instrument>? band = null)
    {
        m_fault = fault;
        var xml = new SoundXml(root, fault);
        m_tempo = xml.Number("tempo", 100, 30, 240);
        m_beats = (int)xml.Number("beats", 4, 2, 7);
        m_swing = xml.Number("swing", 0, 0, 0.5f);
        m_room = xml.Number("room", 0, 0, 1);
        m_roomSeconds = xml.Number("roomSeconds", 1.2f, 0.1f, 5);
        Level = xml.Number("level", 0, -24, 0);
        var order = xml.Text("order").Split(' ', StringSplitOptions.RemoveEmptyEntries);
        xml.ReportUnknown();
        foreach (var element in root.Elements())
            if (element.Name == "instrument")
                Name(element, m_instruments, _ => new Instrument(element, false, fault));
        foreach (var (name, instrument) in band ?? new Dictionary<string, Instrument>())
            m_instruments.TryAdd(name, instrument);
        foreach (var element in root.Elements())
            if (element.Name == "groove")
                Name(element, m_grooves, _ => ReadLines(element));
        foreach (var element in root.Elements())
            if (element.Name == "section")
                Name(element, m_sections, ReadSection);
            else if (element.Name != "instrument" && element.Name != "groove")
                new SoundXml(element, fault).Fault($"<{element.Name}> is no part of music: instrument, groove or section is expected");
        foreach (var name in order)
            if (m_sections.TryGetValue(name, out var section))
                m_order.Add(section);
            else
                xml.Fault("order", $"There is no section '{name}'");
        if (order.Length == 0)
            xml.Fault("order", "Music needs an order: the names of its sections as they are played");
    }

    private double BarSeconds => m_beats * 60 / m_tempo;

    /// <summary>How much softer than other music it is meant to be, in decibels below 0.</summary>
    public float Level { get; }

    public double Seconds => m_order.Sum(section => section.Chords.Count) * BarSeconds;

    public Mix Play()
    {
        var mix = new Mix(Seconds, round: true);
        var random = new RandomSource(1);
        var bar = 0;
        foreach (var section in m_order)
        {
            foreach (var line in section.Lines)
                Play(line, section.Chords, bar, mix, random);
            bar += section.Chords.Count;
        }
        mix.AddRoom(m_room, m_roomSeconds);
        return mix;
    }

    // ---- Playing

    private void Play(Line line, List<Chord[]> chords, int firstBar, Mix mix, RandomSource random)
    {
        var sounding = default(Step);
        var soundingChord = default(Chord);
        double from = 0;
        for (var bar = 0; bar < chords.Count; bar++)
        {
            var steps = line.Bars[bar % line.Bars.Count];
            for (var i = 0; i < steps.Length; i++)
            {
                var time = bar + (double)i / steps.Length;
                var chord = chords[bar][i * chords[bar].Length / steps.Length];
                var step = steps[i];
                if (step.Kind == StepKind.Hold)
                {
                    // What is held follows the chords.
                    if (sounding.Kind is not (StepKind.Chord or StepKind.ChordTone) || chord == soundingChord)
                        continue;
                    step = sounding;
                }
                Strike(line, sounding, soundingChord, firstBar + from, firstBar + time, mix, random);
                (sounding, soundingChord, from) = (step, chord, time);
            }
        }
        Strike(line, sounding, soundingChord, firstBar + from, firstBar + chords.Count, mix, random);
    }

    private void Strike(Line line, Step step, Chord chord, double from, double to, Mix mix, RandomSource random)
    {
        if (step.Kind is StepKind.Rest or StepKind.Hold)
            return;
        var stroke = new Stroke(
            SecondsAt(from) + random.Range(-LooseTime, LooseTime),
            step.Kind == StepKind.ChordTone ? chord.Tone((int)step.Note, line.Lowest) : step.Note,
            SecondsAt(to) - SecondsAt(from),
            (step.Strong ? 1 : 0.75f) * (1 - random.Range(0, LooseStrength)),
            line.Volume,
            line.Pan);
        if (step.Kind != StepKind.Chord || !line.Instrument.IsTuned)
        {
            line.Instrument.Play(mix, stroke, random);
            return;
        }
        // As close together as a hand can hold them. With too few voices the fifth is missed least; further ones repeat
        // the lowest an octave higher.
        Span<double> notes = stackalloc double[line.Voices];
        var needed = chord.Tones.Where((_, i) => i != 2 || chord.Tones.Length <= line.Voices);
        var tones = needed.Select(tone => Chord.Above(line.Lowest, chord.Root + tone)).Order().ToArray();
        for (var i = 0; i < notes.Length; i++)
            notes[i] = tones[i % tones.Length] + i / tones.Length * 12;
        // Down on the beat, up and lighter between the beats.
        var up = from * m_beats % 1 > 0.01;
        if (up)
            notes.Reverse();
        for (var i = 0; i < notes.Length; i++)
            line.Instrument.Play(mix, stroke with { At = stroke.At + line.Strum * i, Note = notes[i], Strength = stroke.Strength * (up ? 0.8f : 1) }, random);
    }

    /// <summary>The time of a place in bars; between the beats, swing puts it off.</summary>
    private double SecondsAt(double bar)
    {
        var beat = bar * m_beats;
        var whole = Math.Floor(beat + 1e-6);
        var part = Math.Max(0, beat - whole);
        part = part < 0.5 ? part * (1 + m_swing) : 1 - (1 - part) * (1 - m_swing);
        return (whole + part) * 60 / m_tempo;
    }

    // ---- Reading

    private void Name<T>(XElement element, Dictionary<string, T> known, Func<SoundXml, T> read)
    {
        var xml = new SoundXml(element, m_fault);
        var name = xml.Text("name");
        var value = read(xml);
        xml.ReportUnknown();
        if (name.Length == 0 || name.Contains(' '))
            xml.Fault("name", $"<{element.Name}> needs a name without spaces");
        else if (!known.TryAdd(name, value))
            xml.Fault("name", $"There are two of <{element.Name} name=\"{name}\">");
    }

    private Section ReadSection(SoundXml xml)
    {
        var chords = new List<Chord[]>();
        if (xml.Element.Element("chords") is { } text)
            foreach (var bar in ReadBars(text))
                chords.Add([.. bar.Select(word => ReadChord(word))]);
        if (chords.Count == 0)
            xml.Fault("A section needs <chords>, which also say how many bars it has");
        var lines = ReadLines(xml.Element);
        foreach (var name in xml.Text("grooves").Split(' ', StringSplitOptions.RemoveEmptyEntries))
            if (m_grooves.TryGetValue(name, out var groove))
                lines.AddRange(groove);
            else
                xml.Fault("grooves", $"There is no groove '{name}'");
        foreach (var line in lines)
            if (line.Bars.Count > 0 && chords.Count % line.Bars.Count != 0)
                line.Xml.Fault($"This line has {line.Bars.Count} bars, which do not fill a section of {chords.Count}");
        return new Section(chords, lines);
    }

    private Chord ReadChord(Word word)
    {
        if (!Pitches.TryChord(word.Text, out var chord))
            m_fault(word.Line, word.Column, $"'{word.Text}' is no chord: C, F#m, Bb7 or the like is expected");
        return chord;
    }

    private List<Line> ReadLines(XElement parent)
    {
        var lines = new List<Line>();
        foreach (var element in parent.Elements())
        {
            var xml = new SoundXml(element, m_fault);
            if (element.Name == "chords" && parent.Name == "section")
                continue;
            if (element.Name != "line")
            {
                xml.Fault($"<{element.Name}> is not known here: a line is expected");
                continue;
            }
            if (!m_instruments.TryGetValue(xml.Text("instrument"), out var instrument))
                xml.Fault("instrument", $"There is no instrument '{xml.Text("instrument")}'");
            if (!Pitches.TryNote(xml.Text("lowest", "C4"), out var lowest))
                xml.Fault("lowest", $"'{xml.Text("lowest")}' is no note");
            var bars = ReadBars(element).ConvertAll(bar => bar.ConvertAll(ReadStep).ToArray());
            var line = new Line(xml, instrument!, bars, Math.Round(lowest), xml.Number("volume", 1, 0, 2), xml.Number("pan", 0, -1, 1),
                xml.Number("strum", 0, 0, 0.1f), (int)xml.Number("voices", 3, 1, 8));
            xml.ReportUnknown();
            if (instrument != null && bars.Count > 0)
                lines.Add(line);
        }
        return lines;
    }

    private Step ReadStep(Word word)
    {
        var strong = word.Text[^1] is '!' or 'X';
        var text = word.Text.TrimEnd('!');
        if (text == "-")
            return new Step(StepKind.Hold);
        if (text == ".")
            return new Step(StepKind.Rest);
        if (text is "x" or "X")
            return new Step(StepKind.Chord, 0, strong);
        if (text is "1" or "3" or "5" or "7" or "8")
            return new Step(StepKind.ChordTone, text[0] - '0', strong);
        if (!char.IsAsciiLetterUpper(word.Text[0]) || !Pitches.TryNote(text, out var note))
        {
            m_fault(word.Line, word.Column, $"'{word.Text}' is no step: a note such as C5, a tone of the chord (1 3 5 7 8), x, - or . is expected");
            return default;
        }
        return new Step(StepKind.Note, note, strong);
    }

    /// <summary>The words of an element's text, bar by bar, each with its place in the file.</summary>
    private List<List<Word>> ReadBars(XElement element)
    {
        var bars = new List<List<Word>>();
        if (element.FirstNode is not XText text)
        {
            new SoundXml(element, m_fault).Fault($"<{element.Name}> is empty");
            return bars;
        }
        var (line, column) = (((IXmlLineInfo)text).LineNumber, ((IXmlLineInfo)text).LinePosition);
        var bar = new List<Word>();
        var value = text.Value;
        for (var i = 0; i <= value.Length; i++)
        {
            if (i == value.Length || value[i] == '|')
            {
                CheckBar(bar, line, column);
                bars.Add(bar);
                bar = [];
            }
            else if (value[i] == '\n')
                (line, column) = (line + 1, 0);
            else if (!char.IsWhiteSpace(value[i]))
            {
                var start = i;
                while (i + 1 < value.Length && !char.IsWhiteSpace(value[i + 1]) && value[i + 1] != '|')
                    i++;
                bar.Add(new Word(value[start..(i + 1)], line, column));
                column += i - start;
            }
            column++;
        }
        return bars;
    }

    private void CheckBar(List<Word> bar, int line, int column)
    {
        if (bar.Count == 0)
            m_fault(line, column, "A bar is empty; write . for silence");
        else if (bar.Count % m_beats != 0 && m_beats % bar.Count != 0 || bar.Count > m_beats * 8)
            m_fault(bar[0].Line, bar[0].Column, $"A bar of {bar.Count} steps does not fit {m_beats} beats");
    }

    private enum StepKind : byte
    {
        Rest,
        Hold,
        Note,
        Chord,
        ChordTone,
    }

    /// <param name="Note">The note, or the number of the chord's tone.</param>
    private readonly record struct Step(StepKind Kind, double Note = 0, bool Strong = false);

    private readonly record struct Word(string Text, int Line, int Column);

    /// <param name="Lowest">Chords and their tones are laid from here upwards.</param>
    /// <param name="Strum">Seconds from one string of a chord to the next.</param>
    private sealed record Line(SoundXml Xml, Instrument Instrument, List<Step[]> Bars, double Lowest, float Volume, float Pan, float Strum, int Voices);

    private sealed record Section(List<Chord[]> Chords, List<Line> Lines);
}
