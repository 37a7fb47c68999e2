using System.Numerics;
using Nuvra.Engine;

namespace Nuvra.Demo;

/// <summary>The buttons over the beach, and the panel with one of every widget.</summary>
internal sealed class Controls
{
    /// <summary>After so many metres the bar is full.</summary>
    private const float FullWalk = 50;

    private static readonly string[] s_friends = ["Maya", "Noam", "Tom", "Lia", "Adam", "Yael", "Ben", "Nora"];
    private static readonly string[] s_prizes = ["Hat", "Gem", "Gift", "Star"];

    private readonly SceneObject m_buttons;
    private readonly SceneObject m_panel;
    private readonly Texts m_texts;
    private readonly Label m_steps;
    private readonly ProgressBar m_walked;
    private readonly Toggle m_friendsTab;
    private readonly SceneObject m_rows;
    private readonly TextInput m_name;

    public event Action<string>? Said;
    public event Action<string>? Moved;
    public event Action<float>? Louder;
    public event Action? Turned;

    public Controls(SceneObject buttons, SceneObject panel, Texts texts)
    {
        m_buttons = buttons;
        m_panel = panel;
        m_texts = texts;
        m_steps = Find<Label>("Steps/Label");
        m_walked = Find<ProgressBar>("Walked");
        m_friendsTab = Find<Toggle>("FriendsTab");
        m_rows = panel.Find("View/Content")!;

        OnClick("WaveButton", () => Perform("Hello", "Hello"));
        OnClick("DanceButton", () => Perform("Dance1", "Dancing"));
        OnClick("JoyButton", () => Perform("Joy", "Joy"));
        OnClick("LanguageButton", () => Turned?.Invoke());
        OnClick("PanelButton", () => m_panel.Active = true);
        OnClick("CloseButton", () => m_panel.Active = false);
        OnClick("OkButton", () => m_panel.Active = false);
        var (loudness, music) = (Find<Slider>("Loudness"), Find<Toggle>("Music"));
        loudness.Changed.Add(() => Louder?.Invoke(Volume));
        music.Changed.Add(() => Louder?.Invoke(Volume));
        m_friendsTab.Changed.Add(FillList);
        m_name = Find<TextInput>("NameInput");
        m_name.Submitted.Add(() => Said?.Invoke($"{m_texts["Hello"]} {m_name.Text}"));
        m_panel.Active = false;
    }

    public float Volume => Find<Toggle>("Music").Value ? Find<Slider>("Loudness").Value : 0;

    public float Walked
    {
        set
        {
            var metres = (int)value;
            if (m_walked.Value == Math.Min(1, metres / FullWalk))
                return;
            m_walked.Value = metres / FullWalk;
            m_steps.Text = metres.ToString(System.Globalization.CultureInfo.InvariantCulture);
        }
    }

    /// <summary>Puts all texts in the language that is on.</summary>
    public void Write()
    {
        foreach (var name in m_texts.Names)
            if ((m_panel.Find(name) ?? m_buttons.Find(name)) is { } thing)
                foreach (var label in thing.GetAll<Label>(withInactive: true))
                {
                    label.Text = m_texts[name];
                    if (label.Align != TextAlign.Center)
                        label.Align = m_texts.Hebrew ? TextAlign.Right : TextAlign.Left;
                }
        m_name.DefaultText = m_texts["NameInput"];
        FillList();
    }

    private void Perform(string clip, string words)
    {
        Moved?.Invoke(clip);
        Said?.Invoke(m_texts[words]);
    }

    private void FillList()
    {
        foreach (var row in m_rows.Children.ToArray())
            row.Destroy();
        var names = m_friendsTab.Value ? s_friends : s_prizes;
        for (var i = 0; i < names.Length; i++)
        {
            var row = m_rows.Stage.Assets.Get<Template>("builtin:list_row")!.Make(m_rows.Stage, m_rows);
            row.Get<SpriteWidget>()!.Size = new Vector2(660, 104);
            row.Child("Icon")!.LocalPosition = new Vector3(-270, 0, 0);
            row.Child("Icon")!.Get<SpriteWidget>()!.Name = m_friendsTab.Value ? s_faces[i % s_faces.Length] : names[i].ToLowerInvariant();
            row.Child("Label")!.LocalPosition = new Vector3(-210, 0, 0);
            row.Child("Label")!.Get<Label>()!.Text = m_texts[names[i]];
            row.Child("Value")!.LocalPosition = new Vector3(300, 0, 0);
            row.Child("Value")!.Get<Label>()!.Text = $"{(names.Length - i) * 120}";
        }
        m_rows.Get<Grid>()!.Arrange();
    }

    private static readonly string[] s_faces = ["face-smile", "face-cool", "face-laugh", "face-love", "face-wow"];

    private void OnClick(string button, Action action) => Find<Button>(button).Clicked.Add(action);

    private T Find<T>(string path) where T : Component => (m_panel.Find(path) ?? m_buttons.Find(path))!.Require<T>();
}
