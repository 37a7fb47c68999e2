namespace Nuvra.Client.Ui;

/// <summary>The named places of a page's template, which a catalog fills with texts, pictures and things.</summary>
public sealed class CatalogLayout
{
    private readonly Dictionary<string, SceneObject> m_places = [];

    /// <param name="page">A copy of the template. After a name that occurs twice no more places are known.</param>
    public CatalogLayout(SceneObject page) => Guard("exception0: ", () => Map(page));

    /// <summary>By the names of their places.</summary>
    public Dictionary<string, string> Texts { get; } = [];

    public SceneObject? Find(string? name) => m_places.GetValueOrDefault(name ?? "");

    /// <summary>What is wrong with one part of a page costs no other part.</summary>
    /// <param name="warning">Beginning of the line to log.</param>
    public static void Guard(string warning, Action load)
    {
        try
        {
            load();
        }
        catch (Exception fault)
        {
            App.Log.Warning(warning + fault.Message);
        }
    }

    public void LoadTexts(CatalogPlacementModel[] texts) => Guard("Exception loading texts: ", () =>
    {
        foreach (var text in texts)
            Texts.Add(text.id!, text.value ?? "");
    });

    public void ShowTexts() => Guard("Exception applying template: ", () =>
    {
        foreach (var (id, text) in Texts)
            if (Find(id)?.Get<Label>() is { } label)
                label.Text = HebrewInput.HebrewFix(text);
    });

    private void Map(SceneObject node)
    {
        m_places.Add(node.Name, node);
        foreach (var child in node.Children)
            Map(child);
    }
}
