using System.Numerics;

namespace Nuvra.Client.Activities;

/// <summary>
/// Shows what lies below it for a moment: a star, a splash, a cheer. Each child is an original that never shows itself; a
/// copy does, goes when its tweens, clips and particles have ended, and is used again.
/// </summary>
public class Moments : Component
{
    private readonly Dictionary<string, List<Moment>> m_made = [];
    private readonly List<Moment> m_playing = [];

    /// <summary>Something shows.</summary>
    public bool Playing => m_playing.Count > 0;

    protected override void OnCreated()
    {
        foreach (var original in Object.Children)
            original.Active = false;
    }

    /// <summary>What shows goes at once, and nobody hears of its end.</summary>
    protected override void OnDisabled() => Clear();

    /// <param name="name">The child's.</param>
    /// <param name="place">Below this object; the child's own place is added.</param>
    /// <param name="text">For its labels; without, they keep theirs.</param>
    /// <param name="over">Called when it has gone by itself.</param>
    /// <returns>What shows, for whoever wants to turn or colour it.</returns>
    public SceneObject Play(string name, Vector3 place = default, string? text = null, Action? over = null)
    {
        if (!m_made.TryGetValue(name, out var made))
            m_made[name] = made = [];
        var free = made.Find(static moment => !moment.Holder.Active);
        if (free == null)
            made.Add(free = new Moment(Stage.Create("Shown", Object), Object.Child(name) ?? throw new ArgumentException($"{Object.Path} has nothing called '{name}' to show")));
        free.Play(place, text, over);
        m_playing.Add(free);
        return free.Thing;
    }

    /// <summary>The same over something that the main camera sees, for moments in the interface.</summary>
    public SceneObject PlayOver(string name, Vector3 worldPoint, string? text = null, Action? over = null) =>
        Play(name, Utils.ToInterface(worldPoint, Stage.Cameras.Main, Object), text, over);

    /// <summary>Takes back what shows.</summary>
    public void Clear()
    {
        foreach (var moment in m_playing)
            moment.Holder.Active = false;
        m_playing.Clear();
    }

    protected override void OnFrameStep()
    {
        for (var i = m_playing.Count - 1; i >= 0 && i < m_playing.Count; i--)
            if (m_playing[i] is { Ended: true } moment)
            {
                m_playing.RemoveAt(i);
                moment.Holder.Active = false;
                moment.Over?.Invoke();
            }
    }

    /// <summary>A copy in a holder of its own, since tweens move it.</summary>
    private sealed class Moment
    {
        private readonly List<Tween> m_tweens;
        private readonly List<ClipPlayer> m_clips;
        private readonly List<Particles> m_particles;
        private readonly List<Label> m_labels;

        public Moment(SceneObject holder, SceneObject original)
        {
            Holder = holder;
            Thing = original.Copy(holder);
            Thing.Active = true;
            m_tweens = Thing.GetAll<Tween>(withInactive: true);
            m_clips = Thing.GetAll<ClipPlayer>(withInactive: true);
            m_particles = Thing.GetAll<Particles>(withInactive: true);
            m_labels = Thing.GetAll<Label>(withInactive: true);
        }

        public SceneObject Holder { get; }
        public SceneObject Thing { get; }
        public Action? Over { get; private set; }

        /// <summary>What goes round and round does not count.</summary>
        public bool Ended => !m_tweens.Exists(static tween => tween is { Enabled: true, Style: TweenStyle.Once }) && !m_clips.Exists(static clips => clips is { Playing: true, Loops: false })
            && !m_particles.Exists(static particles => particles.Alive);

        public void Play(Vector3 place, string? text, Action? over)
        {
            Over = over;
            Holder.LocalPosition = place;
            Holder.Active = true;
            if (text != null)
                foreach (var label in m_labels)
                    label.Text = text;
            foreach (var tween in m_tweens)
                tween.Replay();
            foreach (var clips in m_clips)
            {
                clips.Stop();
                clips.Play();
            }
            foreach (var particles in m_particles)
            {
                particles.Clear();
                particles.Play();
            }
        }
    }
}
