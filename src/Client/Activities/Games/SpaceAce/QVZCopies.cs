using System.Numerics;

namespace QVZ;

/// <summary>
/// Copies of the originals that wait switched off in the template. Whatever goes (a shot, an enemy, a puff of smoke) is
/// switched off, and used again.
/// </summary>
public class QVZCopies : Component
{
    private readonly Dictionary<SceneObject, List<Copy>> m_made = [];

    /// <summary>Shows a copy below this object.</summary>
    /// <param name="place">In this object's own space.</param>
    /// <param name="angle">Degrees about the view axis.</param>
    public SceneObject Make(SceneObject original, Vector3 place, float angle = 0)
    {
        if (!m_made.TryGetValue(original, out var made))
        {
            original.Active = false;
            m_made[original] = made = [];
        }
        var copy = made.Find(static copy => !copy.Thing.Active);
        if (copy == null)
            made.Add(copy = new Copy(original.Copy(Object)));
        copy.Thing.LocalPosition = place;
        copy.Thing.LocalEuler = new Vector3(0, 0, angle);
        copy.Thing.Active = true;
        copy.Replay();
        return copy.Thing;
    }

    /// <summary>Takes all back.</summary>
    public void Clear()
    {
        foreach (var made in m_made.Values)
            foreach (var copy in made)
                copy.Thing.Active = false;
    }

    private sealed class Copy(SceneObject thing)
    {
        private readonly List<Tween> m_tweens = thing.GetAll<Tween>(withInactive: true);
        private readonly List<Particles> m_particles = thing.GetAll<Particles>(withInactive: true);

        public SceneObject Thing { get; } = thing;

        public void Replay()
        {
            foreach (var tween in m_tweens)
                tween.Replay();
            foreach (var particles in m_particles)
            {
                particles.Clear();
                particles.Play();
            }
        }
    }
}
