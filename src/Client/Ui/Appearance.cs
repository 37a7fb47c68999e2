namespace Nuvra.Client.Ui;

/// <summary>When something came under the player's fingers.</summary>
internal readonly record struct Appearance(double time, int frame)
{
    /// <summary>Seconds in which two presses may be one double click; frames, where the first one takes long.</summary>
    private const double DOUBLE_CLICK = 0.5;
    private const int DOUBLE_CLICK_FRAMES = 4;

    public static Appearance Now => new(App.Clock.RealTime, App.Clock.Frame);

    /// <summary>It came so lately that a press may still be meant for what was here before.</summary>
    public bool isNew => App.Clock.RealTime - time < DOUBLE_CLICK || App.Clock.Frame - frame < DOUBLE_CLICK_FRAMES;
}
