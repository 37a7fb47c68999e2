namespace Nuvra.Client.Ui;

/// <summary>When something came under the player's fingers.</summary>
internal readonly record struct Appearance(double time, int frame)
{
    public static Appearance Now => new(App.Clock.RealTime, App.Clock.Frame);

    /// <summary>It came so lately that a press may still be the second half of a double click on what was here before.</summary>
    public bool isNew => App.Clock.RealTime - time < InterfaceSystem.DoubleClick || App.Clock.Frame - frame <= InterfaceSystem.DoubleClickFrames;
}
