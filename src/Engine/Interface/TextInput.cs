namespace Nuvra.Engine;
public sealed class TextInput : Component
{
    public string Text { get; set; } = ""; public string DefaultText = ""; public int CharacterLimit; public bool Selected; public bool SelectAllOnFocus;
    public Handlers Changed { get; } = new(); public Handlers Submitted { get; } = new();
    public void CaretToEnd() {} public void DeleteBeforeCaret() {} public void ShowDefault() {}
}
