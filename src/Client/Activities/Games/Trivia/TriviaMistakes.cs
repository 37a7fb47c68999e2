/*
 * Draws a row of marks, one for each mistake up to the total, by throwing the old ones away and
 * copying the prefab anew at each update; Init hides the prefab itself, so each copy is switched
 * on.
 */
using System.Globalization;

namespace Nuvra.Activities.Trivia;

/// <summary>How many tyres are flat, and how many there are.</summary>
public class TriviaMistakes : Component
{
    private const string SPRITE_USED = "mistakes_x_red";
    private const string SPRITE_UNUSED = "mistakes_x_gray";
    private const float MARGINS = 30;

    [Bind("MistakesBackground")] private SpriteWidget m_background = null!;
    [Bind("MistakesGrid")] private Grid m_mistakesGrid = null!;
    [Bind("MistakePrefab")] private SceneObject m_mistakePrefab = null!;

    public void Init() => m_mistakePrefab.Active = false;

    public void UpdateMistakes(int total, int used)
    {
        m_mistakesGrid.Object.DestroyChildren();
        for (var number = 1; number <= total; number++)
        {
            var mistake = m_mistakePrefab.Copy(m_mistakesGrid.Object);
            mistake.Active = true;
            mistake.Name = "Mistake " + number.ToString(CultureInfo.InvariantCulture);
            mistake.Require<SpriteWidget>().Name = number <= used ? SPRITE_USED : SPRITE_UNUSED;
        }
        m_mistakesGrid.Arrange();
        // Three marks in cells 40 wide give 3 * 40 + 30 = 150, so the background grows with the
        // total.
        m_background.Size = m_background.Size with { X = total * m_mistakesGrid.Cell.X + MARGINS };
    }
}
