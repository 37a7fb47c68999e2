using System.Globalization;
using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Engine;

/// <summary>
/// Plays clips on the objects below its own: poses, switches and components' fields. What a clip does not mention stays as
/// the clip before left it, except that poses go back to how the template has them.
/// </summary>
[Element("clips")]
public sealed class ClipPlayer : Component, IMoving, ITemplateContent
{
    private const float PlainFade = 0.2f;

    private readonly List<Limb> m_limbs = [];
    private readonly Dictionary<Clip, Binding> m_bindings = [];
    private readonly Queue<string> m_queue = [];
    private Clip? m_clip;
    private float m_time;
    private bool m_playing;

    // What the present clip grows out of.
    private Clip? m_before;
    private float m_timeBefore;
    private float m_faded;
    private float m_fade;

    /// <summary>The clips, unless they stand inside the component's own element.</summary>
    [Field] public ClipSet? Set { get; set; }

    /// <summary>Plays when the player is switched on.</summary>
    [Field] public string Default { get; set; } = "";

    /// <summary>The clip that plays or played last; empty before the first.</summary>
    public string Current => m_clip?.Name ?? "";

    /// <summary>Seconds into it.</summary>
    public float Time => m_time;

    /// <summary>Some clip plays. One that does not loop ends by itself.</summary>
    public bool Playing => m_playing;

    public bool IsPlaying(string name) => m_playing && m_clip!.Name == name;

    public bool Has(string name) => Set?.Find(name) != null;

    /// <summary>Seconds that a clip takes; 0 for one that is not there.</summary>
    public float LengthOf(string name) => Set?.Find(name)?.Length ?? 0;

    /// <summary>Begins a clip. One that plays already runs on: a restart is <see cref="Stop"/> and then this.</summary>
    public void Play(string name)
    {
        if (IsPlaying(name) || Set?.Find(name) is not { } clip)
            return;
        m_before = null;
        Begin(clip);
    }

    /// <summary>The same, out of the present pose.</summary>
    public void CrossFade(string name, float seconds = PlainFade)
    {
        if (IsPlaying(name) || Set?.Find(name) is not { } clip)
            return;
        m_before = seconds > 0 ? m_clip : null;
        m_timeBefore = m_time;
        m_fade = seconds;
        m_faded = 0;
        Begin(clip);
    }

    /// <summary>Plays a clip once those before it have ended; behind a loop it waits for ever.</summary>
    public void Queue(string name)
    {
        if (!m_playing)
            Play(name);
        else if (Has(name))
            m_queue.Enqueue(name);
    }

    /// <summary>Stops where it is.</summary>
    public void Stop()
    {
        m_playing = false;
        m_queue.Clear();
    }

    /// <summary>Goes back to the beginning of the clip and shows it.</summary>
    public void Rewind()
    {
        m_time = 0;
        m_before = null;
        Show();
    }

    void ITemplateContent.TakeContent(XElement element, XmlFault report)
    {
        if (element.HasElements)
            Set = ClipReader.Read(element, report);
    }

    protected internal override void OnEnabled()
    {
        if (!m_playing && Default.Length > 0)
            Play(Default);
    }

    void IMoving.Move(float seconds)
    {
        if (!m_playing)
            return;
        var from = m_time;
        m_time += seconds;
        m_faded += seconds;
        if (m_before != null)
        {
            m_timeBefore = m_before.Loop ? (m_timeBefore + seconds) % m_before.Length : Math.Min(m_timeBefore + seconds, m_before.Length);
            if (m_faded >= m_fade)
                m_before = null;
        }
        var clip = m_clip!;
        var rounds = clip.Loop && m_time >= clip.Length;
        if (rounds)
            m_time %= clip.Length;
        else if (m_time >= clip.Length)
        {
            m_time = clip.Length;
            m_playing = false;
        }
        Show();
        if (clip.Events.Count > 0)
            Call(clip, from, rounds);
        if (!m_playing && m_clip == clip && m_queue.TryDequeue(out var next))
            Play(next);
    }

    private void Begin(Clip clip)
    {
        m_clip = clip;
        m_time = 0;
        m_playing = true;
        m_queue.Clear();
        if (m_before == null)
            Show();
    }

    // ---- Poses

    /// <summary>An object whose pose some clip moves, with the pose it has when none does.</summary>
    private sealed class Limb(SceneObject thing)
    {
        public readonly SceneObject Object = thing;
        public readonly Vector3 RestPosition = thing.LocalPosition;
        public readonly Vector3 RestEuler = thing.LocalEuler;
        public readonly Vector3 RestScale = thing.LocalScale;
        public Vector3 Position, Euler, Scale;

        public void Rest()
        {
            Position = RestPosition;
            Euler = RestEuler;
            Scale = RestScale;
        }
    }

    private enum Channel
    {
        PositionX, PositionY, PositionZ, RotationX, RotationY, RotationZ, ScaleX, ScaleY, ScaleZ, Scale, Active, Field,
    }

    private readonly record struct BoundTrack(ClipTrack Track, Channel Channel, Limb? Limb, SceneObject Target, FieldPart? Field);

    /// <summary>A clip's tracks with what they move, found once.</summary>
    private sealed record Binding(BoundTrack[] Tracks, Limb[] Limbs);

    private void Show()
    {
        if (m_clip == null)
            return;
        var present = Bind(m_clip);
        if (m_before == null)
        {
            Sample(present, m_clip, m_time);
            foreach (var limb in m_limbs)
                limb.Object.SetLocal(limb.Position, Poses.Euler(limb.Euler), limb.Scale);
            return;
        }
        var part = m_faded / m_fade;
        part = part * part * (3 - 2 * part);
        Sample(Bind(m_before), m_before, m_timeBefore);
        foreach (var limb in m_limbs)
            limb.Object.SetLocal(limb.Position, Poses.Euler(limb.Euler), limb.Scale);
        Sample(present, m_clip, m_time);
        foreach (var limb in m_limbs)
            limb.Object.SetLocal(
                Vector3.Lerp(limb.Object.LocalPosition, limb.Position, part),
                Quaternion.Slerp(limb.Object.LocalRotation, Poses.Euler(limb.Euler), part),
                Vector3.Lerp(limb.Object.LocalScale, limb.Scale, part));
    }

    private void Sample(Binding binding, Clip clip, float time)
    {
        foreach (var limb in m_limbs)
            limb.Rest();
        foreach (ref readonly var bound in binding.Tracks.AsSpan())
        {
            var value = bound.Track.At(time, clip);
            switch (bound.Channel)
            {
                case Channel.Active:
                    bound.Target.Active = value > 0.5f;
                    break;
                case Channel.Field:
                    bound.Field!.Set(value);
                    break;
                case Channel.Scale:
                    bound.Limb!.Scale = new Vector3(value);
                    break;
                case < Channel.RotationX:
                    bound.Limb!.Position[bound.Channel - Channel.PositionX] = value;
                    break;
                case < Channel.ScaleX:
                    bound.Limb!.Euler[bound.Channel - Channel.RotationX] = value;
                    break;
                default:
                    bound.Limb!.Scale[bound.Channel - Channel.ScaleX] = value;
                    break;
            }
        }
    }

    private Binding Bind(Clip clip)
    {
        if (m_bindings.TryGetValue(clip, out var known))
            return known;
        var tracks = new List<BoundTrack>();
        foreach (var track in clip.Tracks)
        {
            var target = track.Target.Length == 0 ? Object : Object.Find(track.Target);
            var channel = track.Field switch
            {
                "pos.x" => Channel.PositionX, "pos.y" => Channel.PositionY, "pos.z" => Channel.PositionZ,
                "rot.x" => Channel.RotationX, "rot.y" => Channel.RotationY, "rot.z" => Channel.RotationZ,
                "scale.x" => Channel.ScaleX, "scale.y" => Channel.ScaleY, "scale.z" => Channel.ScaleZ,
                "scale" => Channel.Scale, "active" => Channel.Active, _ => Channel.Field,
            };
            var field = channel == Channel.Field && target != null ? FieldPart.Find(target, track.Field) : null;
            if (target == null || channel == Channel.Field && field == null)
                Stage.Log.Warning($"[ClipPlayer] The clip '{clip.Name}' moves {track.Field} of '{track.Target}', which {Object.Path} does not have");
            else
                tracks.Add(new BoundTrack(track, channel, channel < Channel.Active ? FindLimb(target) : null, target, field));
        }
        return m_bindings[clip] = new Binding([.. tracks], [.. m_limbs]);
    }

    private Limb FindLimb(SceneObject target)
    {
        foreach (var limb in m_limbs)
            if (limb.Object == target)
                return limb;
        m_limbs.Add(new Limb(target));
        return m_limbs[^1];
    }

    // ---- Events

    private void Call(Clip clip, float from, bool rounds)
    {
        foreach (var entry in clip.Events)
            if (rounds ? entry.Time >= from || entry.Time < m_time : entry.Time >= from && (entry.Time < m_time || !m_playing))
                Call(entry);
    }

    private void Call(ClipEvent entry)
    {
        foreach (var component in Object.Components)
            if (component.GetType().GetMethod(entry.Operation) is { } operation)
            {
                var parameters = operation.GetParameters();
                operation.Invoke(component, parameters.Length == 0
                    ? null
                    : [Convert.ChangeType(entry.Argument, parameters[0].ParameterType, CultureInfo.InvariantCulture)]);
                return;
            }
        Stage.Log.Warning($"[ClipPlayer] No component on {Object.Path} can '{entry.Operation}'");
    }
}
