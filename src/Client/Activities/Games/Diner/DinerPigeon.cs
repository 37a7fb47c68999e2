using System.Numerics;

namespace Nuvra.Activities.Diner;

/// <summary>Eats every sandwich that nobody ordered, and gets rounder by it.</summary>
public class DinerPigeon : Onlooker
{
    private const float GROWTH = 0.13f;
    private const int MOST = 6;

    /// <summary>By its id.</summary>
    [Field] private string m_gulp = "diner-gulp";
    [Bind("Roundness")] private SceneObject m_body = null!;
    private int m_meals;

    public void Reset()
    {
        m_meals = 0;
        m_body.LocalScale = Vector3.One;
    }

    public void Eat()
    {
        m_meals = Math.Min(m_meals + 1, MOST);
        m_body.LocalScale = new Vector3(1 + GROWTH * m_meals, 1 + GROWTH * m_meals / 3, 1 + GROWTH * m_meals);
        ActivityBase.PlaySound(m_gulp);
        React("Gulping", strong: true);
    }
}
