using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Hangman;

/// <summary>The row of boxes for the word's letters, below the name of its group.</summary>
public class HangmanSolution : Component
{
    /// <summary>A long word gets smaller boxes, a short one larger ones, up to this.</summary>
    private const float WIDTH = 1000;
    private const float MOST_GROWTH = 1.5f;

    private static readonly Color s_hint = Color.Parse("#8E7CD8");
    private static readonly Color s_found = Color.Parse("#2B2358");
    private static readonly Color s_missed = Color.Parse("#DB3068");

    [Bind] private Label m_categoryLabel = null!;
    [Bind] private Grid m_solutionGrid = null!;
    [Bind("../Instatiables/SolutionItem")] private TweenScale m_solutionItem = null!;
    private readonly List<Label> m_solutionLabels = [];
    private Pool<TweenScale> m_solutionItems = null!;

    public void Init() => m_solutionItems = new Pool<TweenScale>(m_solutionItem, m_solutionGrid.Object);

    public void CreateSolutionGrid(HangmanRules rules)
    {
        m_categoryLabel.Text = HebrewInput.HebrewFix(rules.Category);
        m_solutionItems.Clear();
        m_solutionLabels.Clear();
        for (var place = 0; place < rules.Word.Length; place++)
        {
            var label = m_solutionItems.Take().Object.Child("SolutionLabel")!.Require<Label>();
            label.Text = "";
            m_solutionLabels.Add(label);
        }
        m_solutionGrid.Arrange();
        m_solutionGrid.Object.LocalScale = new Vector3(Math.Min(MOST_GROWTH, WIDTH / (Math.Abs(m_solutionGrid.Cell.X) * rules.Word.Length)));
        Show(rules, s_hint, all: false);
    }

    /// <summary>Shows what has been found since the last time.</summary>
    public void Show(HangmanRules rules) => Show(rules, s_found, all: false);

    /// <summary>Shows what nobody has found.</summary>
    public void ShowAll(HangmanRules rules) => Show(rules, s_missed, all: true);

    private void Show(HangmanRules rules, Color color, bool all)
    {
        for (var place = 0; place < m_solutionLabels.Count; place++)
            if (m_solutionLabels[place] is { Text.Length: 0 } label && (all || rules.IsShown(place)))
            {
                label.Text = rules.Word[place].ToString(CultureInfo.InvariantCulture);
                label.Color = color;
                label.Object.Parent!.Require<TweenScale>().Replay();
            }
    }
}
