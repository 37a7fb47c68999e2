using System.Globalization;

namespace Nuvra.Activities.Finder;

/// <summary>What people miss, a row for each kind, with its picture for those who can't read yet.</summary>
public class FinderObjectivesTable : Component
{
    /// <summary>Height of the paper without its rows.</summary>
    private const float HEADING = 150;

    private static readonly Color DISABLED_COLOR = new(0.5f, 0.5f, 0.5f);

    [Bind("ObjectivesGrid")] private Grid m_grid = null!;
    [Bind(".")] private SpriteWidget m_paper = null!;
    private Label[] m_labels = [];
    private SpriteWidget[] m_pictures = [];
    private Color m_activeColor;

    /// <summary>No more kinds can be wanted at once.</summary>
    public int LabelCount => m_labels.Length;

    public void Init()
    {
        m_labels = [.. m_grid.Object.Children.Select(static row => row.Require<Label>())];
        m_pictures = [.. m_labels.Select(static label => label.Object.Child("Picture")!.Require<SpriteWidget>())];
        m_activeColor = m_labels[0].Color;
        HideObjectives();
    }

    public void CreateObjectivesTable(IReadOnlyCollection<FinderObjectiveItem> objectives)
    {
        HideObjectives();
        var row = 0;
        foreach (var objective in objectives)
        {
            objective.row = row++;
            var label = m_labels[objective.row];
            label.Object.Active = true;
            label.Color = m_activeColor;
            m_pictures[objective.row].Name = objective.spriteName;
            m_pictures[objective.row].Color = Color.White;
            label.Text = Describe(objective);
        }
        m_grid.Arrange();
        m_paper.Size = m_paper.Size with { Y = HEADING + row * m_grid.Cell.Y };
    }

    /// <summary>One of a kind was found.</summary>
    public void RemoveObjectiveFromTable(FinderObjectiveItem objective)
    {
        var label = m_labels[objective.row];
        if (objective.totalObjectives > 0)
        {
            label.Text = Describe(objective);
            return;
        }
        label.Color = DISABLED_COLOR;
        label.Text = "[s]" + Describe(objective) + "[/s]";
        m_pictures[objective.row].Color = Color.White.WithAlpha(0.4f);
    }

    public void HideObjectives()
    {
        foreach (var label in m_labels)
            label.Object.Active = false;
    }

    private static string Describe(FinderObjectiveItem objective) => objective.totalObjectives > 1 ? DuplicateItemLabel(objective.totalObjectives, objective.itemName) : HebrewInput.HebrewFix(objective.itemName);

    public static string DuplicateItemLabel(int amount, string name) => amount.ToString(CultureInfo.InvariantCulture) + " x " + HebrewInput.HebrewFix(name);
}
