using System.Numerics;

namespace Nuvra.Client.Social;

/// <summary>The passport's tabs. The chosen one runs into the page and shows its name; it cannot be chosen again.</summary>
public class LuggageTabRow : Component
{
    private const string OPEN = "UI_Passport_Blue_Button_Highlight";
    private const string CLOSED = "UI_Passport_Blue_Button";
    private const float GAP = 16;

    /// <summary>The chosen tab's foot lies deeper, over the panel's outline.</summary>
    private const float SINKING = 20;

    private static readonly Vector2 CLOSED_SIZE = new(176, 114);
    private static readonly Vector2 OPEN_SIZE = new(400, 162);
    private static readonly Vector3 ICON_PLACE = new(-124, 86, 0);
    private static readonly Vector3 LABEL_PLACE = new(52, 86, 0);

    /// <param name="chosen">None while no page is open.</param>
    public void Choose(Button? chosen)
    {
        var direction = ReadingDirection.Sign;
        var tabs = Object.Children;
        var x = -direction * (CLOSED_SIZE.X * (tabs.Count - 1) + OPEN_SIZE.X + GAP * (tabs.Count - 1)) / 2;
        foreach (var tab in tabs)
        {
            var isChosen = tab == chosen?.Object;
            var size = isChosen ? OPEN_SIZE : CLOSED_SIZE;
            // Not the button itself, which would look switched off.
            tab.Require<TouchArea>().Enabled = !isChosen;
            var back = tab.Require<SpriteWidget>();
            back.Name = isChosen ? OPEN : CLOSED;
            back.Size = size;
            tab.LocalPosition = new Vector3(x + direction * size.X / 2, isChosen ? -SINKING : 0, 0);
            tab.Child("Icon")!.LocalPosition = isChosen ? ICON_PLACE with { X = direction * ICON_PLACE.X } : new Vector3(0, 56, 0);
            var label = tab.Child("Label")!;
            label.Active = isChosen;
            label.LocalPosition = LABEL_PLACE with { X = direction * LABEL_PLACE.X };
            x += direction * (size.X + GAP);
        }
    }
}
