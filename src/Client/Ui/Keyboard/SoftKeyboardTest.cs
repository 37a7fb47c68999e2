namespace Nuvra.Client.Ui;

/// <summary>For trying out a keyboard's template by itself: reports every button that is clicked.</summary>
public class SoftKeyboardTest : Component
{
    public event Action<Button>? KeyPressedEvent;

    public void Init()
    {
        App.Log.Info("Initializing keyboard");
        foreach (var button in Object.GetAll<Button>(withInactive: true))
            button.Clicked.Add(OnClicked);
    }

    private void OnClicked()
    {
        if (Stage.Interface.Sender is Button button)
            KeyPressedEvent?.Invoke(button);
    }
}
