/*
 * Gives the sliding bar its two heights and the names of the objects it binds.
 */
namespace Nuvra.Client.Ui;

/// <summary>The bar of movements.</summary>
public class HudAnimationSelection : SlidingBar
{
    protected override float VisibleHeight => 0;

    protected override float HiddenHeight => -120;

    public void Init() => Init("SelectionBubble", "AnimationSelectionLeftButton", "AnimationSelectionRightButton", "AnimationIcons");
}
