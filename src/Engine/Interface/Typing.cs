namespace Nuvra.Engine;

/// <summary>
/// The keyboard focus: brings what is typed into the line that the player writes in. Keys that went there are no commands
/// for anybody else; only Escape never belongs to a line.
/// </summary>
internal sealed class Typing(Stage stage, Touches touches)
{
    private TextInput? m_interrupted;

    /// <summary>Letters came since the interruption: the player looks at the keys, not at what came up.</summary>
    private bool m_writesOn;

    public TextInput? Interrupted => m_interrupted is { Running: true } ? m_interrupted : null;

    public void Interrupt(TextInput? line)
    {
        if (line != null && line.Object == touches.Selected)
            touches.Selected = null;
        m_interrupted = line;
        m_writesOn = false;
    }

    public void Step()
    {
        var keyboard = stage.Input.Keyboard;
        for (var i = 0; i < keyboard.Count; i++)
        {
            // Looked for anew each time: a form may refuse a letter, and Enter or Tab lead elsewhere.
            var chosen = touches.Selected?.Get<TextInput>();
            var line = chosen ?? Interrupted;
            var happened = keyboard[i];
            if (line is not { Running: true } || happened.Change == KeyChange.Released)
                continue;
            var isLetter = happened.Change == KeyChange.Typed;
            if (chosen == null)
                m_writesOn |= isLetter;
            if (!isLetter && (happened.Key == Key.Escape || happened.Key == Key.Enter && chosen == null && !m_writesOn))
                continue;
            if (!isLetter)
                stage.Input.Use(happened.Key);
            try
            {
                line.Take(happened);
            }
            catch (Exception fault)
            {
                stage.Log.Error($"[InterfaceSystem] {line.Object.Path} was written in: {fault}");
            }
        }
    }

    /// <summary>The next line of the same screen or popup; null after the last one.</summary>
    public static TextInput? After(TextInput line)
    {
        var lines = LinesBeside(line);
        return lines.ElementAtOrDefault(lines.IndexOf(line) + 1);
    }

    public static TextInput First(TextInput line) => LinesBeside(line)[0];

    private static List<TextInput> LinesBeside(TextInput line) => FormOf(line).GetAll<TextInput>().FindAll(static other => !other.Locked);

    private static SceneObject FormOf(TextInput line)
    {
        var form = line.Object;
        for (var place = line.Object; place != null; place = place.Parent)
            if (place.Get<Panel>() != null)
                form = place;
        return form;
    }
}
