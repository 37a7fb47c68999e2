using System.Globalization;
using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// Plays what a player does, a line each: "wait 0.5", "key Left", "hold Left 0.5", "click Screen/Button", and in interface units
/// from the middle of the window "tap 200 -100", "swipe 0 300" and "swipe 200 -100 0 300", which begins there.
/// </summary>
/// <param name="stage">The running game.</param>
/// <param name="step">Runs one frame with an input.</param>
/// <param name="frame">Seconds that such a frame takes.</param>
public sealed class InputScript(Stage stage, Action<FrameInput> step, float frame)
{
    private const int SwipeFrames = 4;

    private readonly SimulatedPointer m_pointer = new(stage, step);

    /// <summary>Takes the rest of lines that begin with "other": what the second player sends.</summary>
    public Action<string>? Other { get; init; }

    public void Play(string text)
    {
        foreach (var line in text.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
            try
            {
                PlayLine(line, line.Split(' '));
            }
            catch (Exception fault) when (fault is FormatException or IndexOutOfRangeException or ArgumentException)
            {
                throw new FormatException($"'{line}' is no move", fault);
            }
    }

    private void PlayLine(string line, string[] words)
    {
        switch (words[0])
        {
            case "wait":
                Wait(Number(1));
                break;
            case "key":
                step(new FrameInput().Press(KeyAt(1)));
                step(new FrameInput().Release(KeyAt(1)));
                break;
            case "hold":
                step(new FrameInput().Press(KeyAt(1)));
                Wait(Number(2));
                step(new FrameInput().Release(KeyAt(1)));
                break;
            case "click":
                m_pointer.Click(words[1]);
                break;
            case "tap":
                m_pointer.PressAt(Pixel(1));
                m_pointer.Release();
                break;
            case "swipe":
                var start = words.Length > 3 ? Pixel(1) : stage.Size / 2;
                var way = Pixel(words.Length - 2) - stage.Size / 2;
                m_pointer.PressAt(start);
                for (var i = 1; i <= SwipeFrames; i++)
                    m_pointer.MoveTo(start + way * i / SwipeFrames);
                m_pointer.Release();
                break;
            case "other" when Other != null:
                Other(line["other".Length..].Trim());
                break;
            default:
                throw new FormatException();
        }

        float Number(int place) => float.Parse(words[place], CultureInfo.InvariantCulture);
        Key KeyAt(int place) => Enum.Parse<Key>(words[place]);
        Vector2 Pixel(int place) => stage.Size / 2 + new Vector2(Number(place), Number(place + 1)) * Math.Max(stage.Size.X, stage.Size.Y) / 2731;
    }

    private void Wait(float seconds)
    {
        for (var time = 0f; time < seconds; time += frame)
            step(new FrameInput());
    }
}
