using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Engine;

/// <summary>
/// Plays clips on the objects below its own: poses, switches and components' fields. What a clip does not mention stays as
/// the clip before left it, except that poses go back to how the template has them.
/// </summary>
[Element("clips")]
public sealed class ClipPlayer : Component, IMoving, ITemplateContent, ITemplateCheck
{
    private const float PlainFade = 0.2f;

    private readonly List<Limb> m_limbs = [];
    private readonly Dictionary<Clip, BoundTrack[]> m_bindings = [];
    private readonly Queue<string> m_queue = [];
    private readonly Dictionary<Clip, float> m_speeds = [];
    private Clip? m_clip;
    private float m_time;
    private float m_speed = 1;
    private bool m_playing;

    /// <summary>Seconds that the clip takes to grow out of the pose before it; 0 for none.</summary>
    private float m_fade;
    private float m_faded;

    /// <summary>The clips, unless they stand inside the component's own element.</summary>
    [Field] public ClipSet? Set { get; set; }

    /// <summary>Plays when the player is switched on.</summary>
    [Field] public string Default { get; set; } = "";

    /// <summary>Goes on while the game's time stands still.</summary>
    [Field] public bool RealTime { get; set; }

    /// <summary>The clip that plays or played last; empty before the first.</summary>
    public string Current => m_clip?.Name ?? "";

    /// <summary>Seconds into it.</summary>
    public float Time => m_time;

    /// <summary>Some clip plays. One that does not loop ends by itself.</summary>
    public bool Playing => m_playing;

    /// <summary>The clip goes round and round.</summary>
    public bool Loops => m_clip is { Loop: true };

    public bool IsPlaying(string name) => m_playing && m_clip!.Name == name;

    public bool Has(string name) => Set?.Find(name) != null;

    /// <summary>Seconds that a clip takes; 0 for one that is not there.</summary>
    public float LengthOf(string name) => Set?.Find(name)?.Length ?? 0;

    /// <summary>Sets how fast a clip plays here, now and later; 1 is as it was written, 0 stands still. Below 0 it goes back to its beginning, and calls nothing.</summary>
    public void SetSpeed(string name, float speed)
    {
        if (Set?.Find(name) is not { } clip)
            return;
        m_speeds[clip] = speed;
        if (m_clip == clip)
            m_speed = m_speeds[clip];
    }

    /// <summary>Begins the default clip.</summary>
    public void Play() => Play(Default);

    /// <summary>Begins a clip. One that plays already runs on: a restart is <see cref="Stop"/> and then this.</summary>
    public void Play(string name)
    {
        if (IsPlaying(name) || Set?.Find(name) is not { } clip)
            return;
        m_queue.Clear();
        Begin(clip);
    }

    /// <summary>The same, out of the present pose.</summary>
    public void CrossFade(string name, float seconds = PlainFade)
    {
        if (IsPlaying(name) || Set?.Find(name) is not { } clip)
            return;
        // The first clip of all has no pose before it that anyone should see.
        var fade = m_clip == null ? 0 : Math.Min(seconds, clip.Length);
        Bind(clip);
        foreach (var limb in m_limbs)
            limb.Remember();
        m_queue.Clear();
        Begin(clip, fade);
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
        m_fade = 0;
        Show();
    }

    void ITemplateContent.TakeContent(XElement element, XmlFault report)
    {
        if (element.HasElements)
            Set = ClipReader.Read(element, report);
    }

    string? ITemplateCheck.FindFault() => Default.Length > 0 && Set?.Find(Default) == null ? $"There is no clip '{Default}' to begin with" : null;

    protected internal override void OnEnabled()
    {
        if (!m_playing)
            Play();
    }

    void IMoving.Move(float seconds)
    {
        if (!m_playing)
            return;
        if (RealTime)
            seconds = Stage.Clock.RealDelta;
        var clip = m_clip!;
        var from = m_time;
        m_time += seconds * m_speed;
        m_faded += seconds;
        var ended = m_speed < 0 ? m_time <= 0 : m_time >= clip.Length;
        if (ended && clip.Loop)
            m_time = m_speed < 0 ? clip.Length + m_time % clip.Length : m_time % clip.Length;
        else if (ended)
        {
            m_time = m_speed < 0 ? 0 : clip.Length;
            m_playing = false;
        }
        Show();
        if (m_speed >= 0)
            Call(clip, from, m_time, ended);
        // An event may have begun another clip.
        if (!m_playing && m_clip == clip && m_queue.TryDequeue(out var next) && Set?.Find(next) is { } following)
            Begin(following);
    }

    private void Begin(Clip clip, float fade = 0)
    {
        m_clip = clip;
        m_speed = m_speeds.GetValueOrDefault(clip, 1);
        m_time = 0;
        m_playing = true;
        m_fade = fade;
        m_faded = 0;
        Show();
    }

    // ---- Poses

    /// <summary>An object whose pose some clip moves. What none of them moves stays free for others.</summary>
    private sealed class Limb(SceneObject thing)
    {
        private readonly Vector3 m_restPosition = thing.LocalPosition;
        private readonly Vector3 m_restEuler = thing.LocalEuler;
        private readonly Vector3 m_restScale = thing.LocalScale;
        private Vector3 m_pastPosition, m_pastScale;
        private Quaternion m_pastRotation;

        /// <summary>A bit for each of the first nine channels that some clip moves.</summary>
        private int m_moved;

        public readonly SceneObject Object = thing;
        public Vector3 Position, Euler, Scale;

        public void Claim(Channel channel) => m_moved |= channel == Channel.Scale ? 7 << (int)Channel.ScaleX : 1 << (int)channel;

        /// <summary>Begins with the pose that the object has when the clip says nothing of it.</summary>
        public void Rest()
        {
            Position = m_restPosition;
            Euler = m_restEuler;
            Scale = m_restScale;
        }

        /// <summary>Keeps the present pose, for a fade to grow out of.</summary>
        public void Remember()
        {
            m_pastPosition = Object.LocalPosition;
            m_pastRotation = Object.LocalRotation;
            m_pastScale = Object.LocalScale;
        }

        /// <summary>Gives the object the pose, or a part of the way to it.</summary>
        public void Apply(float part)
        {
            var rotation = (m_moved >> (int)Channel.RotationX & 7) == 0 ? Object.LocalRotation : Poses.Euler(Euler);
            if (part < 1)
            {
                Position = Vector3.Lerp(m_pastPosition, Position, part);
                Scale = Vector3.Lerp(m_pastScale, Scale, part);
                rotation = Quaternion.Slerp(m_pastRotation, rotation, part);
            }
            Object.SetLocal(Take(Position, Object.LocalPosition, m_moved), rotation, Take(Scale, Object.LocalScale, m_moved >> (int)Channel.ScaleX));
        }

        private static Vector3 Take(Vector3 moved, Vector3 present, int axes) => (axes & 7) == 7
            ? moved
            : new Vector3((axes & 1) == 0 ? present.X : moved.X, (axes & 2) == 0 ? present.Y : moved.Y, (axes & 4) == 0 ? present.Z : moved.Z);
    }

    private enum Channel
    {
        PositionX, PositionY, PositionZ, RotationX, RotationY, RotationZ, ScaleX, ScaleY, ScaleZ, Scale, Active, Field,
    }

    private readonly record struct BoundTrack(ClipTrack Track, Channel Channel, Limb? Limb, SceneObject Target, FieldPart? Field);

    private void Show()
    {
        if (m_clip == null)
            return;
        var tracks = Bind(m_clip);
        foreach (var limb in m_limbs)
            limb.Rest();
        Sample(tracks, m_clip, m_time);
        var part = m_faded < m_fade ? m_faded / m_fade : 1;
        part = part * part * (3 - 2 * part);
        foreach (var limb in m_limbs)
            limb.Apply(part);
    }

    private static void Sample(BoundTrack[] tracks, Clip clip, float time)
    {
        foreach (ref readonly var bound in tracks.AsSpan())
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

    private BoundTrack[] Bind(Clip clip)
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
                tracks.Add(new BoundTrack(track, channel, channel < Channel.Active ? FindLimb(target, channel) : null, target, field));
        }
        return m_bindings[clip] = [.. tracks];
    }

    private Limb FindLimb(SceneObject target, Channel channel)
    {
        var limb = m_limbs.Find(limb => limb.Object == target);
        if (limb == null)
            m_limbs.Add(limb = new Limb(target));
        limb.Claim(channel);
        return limb;
    }

    // ---- Events

    /// <summary>Calls what stands between two times of a clip; a loop may have begun anew in between.</summary>
    private void Call(Clip clip, float from, float to, bool ended)
    {
        for (var i = 0; i < clip.Events.Count; i++)
        {
            var time = clip.Events[i].Time;
            if (ended ? time >= from || clip.Loop && time < to : time >= from && time < to)
                Call(clip.Events[i]);
        }
    }

    private void Call(ClipEvent entry)
    {
        if (!Object.Send(entry.Operation, entry.Argument))
            Stage.Log.Warning($"[ClipPlayer] No component on {Object.Path} can '{entry.Operation}'");
    }
}
