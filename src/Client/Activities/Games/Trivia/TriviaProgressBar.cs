/*
 * Lays out numbered step buttons along a line and colours them by how far the ride has come. The
 * bar keeps its buttons between calls: init copies the prefab only for those still lacking, then
 * gives each its number and status, which StepButton turns into sprite, text colour and marker.
 */
using System.Globalization;

namespace Nuvra.Activities.Trivia;

/// <summary>The stops of the ride, in a row.</summary>
public class TriviaProgressBar : Component
{
    public enum StepStatus
    {
        ToBeDone = 0,
        Active = 1,
        Done = 2,
    }

    [Bind("StepsGrid")] private Grid m_stepsGrid = null!;
    [Bind("Line")] private SpriteWidget m_line = null!;
    private readonly List<StepButton> m_stepButtons = [];

    /// <summary>Shows which stop comes next; the first call makes them all.</summary>
    public void init(int steps, int current, SceneObject stepPrefab)
    {
        for (var i = m_stepButtons.Count; i < steps; i++)
        {
            var step = stepPrefab.Copy(m_stepsGrid.Object);
            step.Active = true;
            step.Name = "Step" + i.ToString(CultureInfo.InvariantCulture);
            m_stepButtons.Add(step.Require<StepButton>());
        }
        // With 5 steps and current 2, stops 1 and 2 are done, 3 is active, 4 and 5 are to be done.
        // When current reaches steps, all are done and none is active.
        for (var i = 0; i < m_stepButtons.Count; i++)
            m_stepButtons[i].Init(i + 1, i < current ? StepStatus.Done : i == current ? StepStatus.Active : StepStatus.ToBeDone);
        // There is one gap fewer than steps: 5 steps on a line of 400 are 400 / 4 = 100 apart. A
        // single step gets 0, which avoids dividing by zero.
        m_stepsGrid.Cell = m_stepsGrid.Cell with { X = steps > 1 ? (int)m_line.Size.X / (steps - 1) : 0 };
        m_stepsGrid.Arrange();
    }
}

public class StepButton : Component
{
    private static readonly Color s_done = new(85 / 255f, 117 / 255f, 0);
    private static readonly Color s_active = new(237 / 255f, 157 / 255f, 28 / 255f);

    [Bind("StepBackground")] private SpriteWidget m_stepBackground = null!;
    [Bind("StepNumberLabel")] private Label m_stepNumber = null!;
    [Bind("Marker")] private SceneObject m_marker = null!;

    public void Init(int number, TriviaProgressBar.StepStatus status)
    {
        m_stepNumber.Text = number.ToString(CultureInfo.InvariantCulture);
        UpdateStep(status);
    }

    public void UpdateStep(TriviaProgressBar.StepStatus status)
    {
        (m_stepBackground.Name, m_stepNumber.Color) = status switch
        {
            TriviaProgressBar.StepStatus.Done => ("Prograsion_Green", s_done),
            TriviaProgressBar.StepStatus.Active => ("Prograsion_Yellow", s_active),
            _ => ("Prograsion_Blue", Color.White),
        };
        m_marker.Active = status == TriviaProgressBar.StepStatus.Active;
    }
}
