using System.Numerics;

namespace Nuvra.Client.Activities;

/// <summary>Shows short words and pictures over a game, by their ids. They are made at the start, and used again and again.</summary>
public class OSFManager : ManagerBase
{
    private const string PATH = "XML/OSF.xml";

    private static OSFManager? m_instance;

    private readonly EffectPools<OSF> m_osfs;

    public OSFManager() => m_osfs = new EffectPools<OSF>(this);

    public static OSFManager? Instance => m_instance;

    protected override void OnInit()
    {
        m_osfs.Read(PATH, "OSFs", "OSF");
        // Whatever is wrong with the list: one can play without words.
        SetReady();
    }

    protected override void CreateGlobalInstance()
    {
        m_instance = this;
        Stage.Scenes.KeepForever(Object);
    }

    protected override void OnDestroyed()
    {
        if (m_instance == this)
            m_instance = null;
    }

    public OSF? Play(string id, SceneObject parent, float delay, string text) => Play(id, parent, default, 0, null, delay, text, true);

    /// <summary>Plays a free instance and gives it back, or none.</summary>
    /// <param name="id">As in the list.</param>
    /// <param name="parent">A part of the interface.</param>
    /// <param name="position">Below the parent.</param>
    /// <param name="rotationAngle">Degrees, on the screen.</param>
    /// <param name="attach">It follows this object of the world, and ends with it.</param>
    /// <param name="delay">Seconds before it begins.</param>
    /// <param name="text">For its labels; an empty one leaves theirs.</param>
    /// <param name="create">Makes another instance when all are playing.</param>
    public OSF? Play(string id, SceneObject parent, Vector3 position, float rotationAngle, SceneObject? attach, float delay, string text, bool create)
    {
        var free = GetFreeOSF(id, create);
        free?.Play(position, parent, rotationAngle, attach, delay, text);
        return free;
    }

    /// <summary>The same over a place in the world.</summary>
    public OSF? PlayInWorldPosition(string id, SceneObject parent, Vector3 position, float rotationAngle, SceneObject? attach, float delay, string text, bool create)
    {
        var free = GetFreeOSF(id, create);
        free?.PlayInWorldPosition(position, parent, rotationAngle, attach, delay, text);
        return free;
    }

    public void Stop() => m_osfs.Stop();

    /// <summary>Makes more instances and gives back the last of them.</summary>
    public OSF? Cache(string id, int count) => m_osfs.Cache(id, count);

    public OSF? GetFreeOSF(string id, bool create) => m_osfs.GetFree(id, create);
}

/// <summary>An instance that goes back to its pool when its last tween has ended.</summary>
public class OSF : Component, IPooledEffect
{
    public enum State
    {
        INITIAL = 0,
        READY = 1,
        DELAY = 2,
        PLAYING = 3,
    }

    private State m_state;
    private float m_timer;
    private SceneObject? m_originalParent;
    private List<Tween> m_tweeners = [];
    private List<Label> m_labels = [];
    private SceneObject? m_attach;
    private bool m_attached;
    private float m_delayDuration;
    private Camera? m_gameCamera;

    public bool ready => m_state == State.READY;

    public void Init(string path)
    {
        if (Stage.Assets.BuiltIn<Template>(path) is { } template)
            template.Make(Stage, Object).LocalPosition = default;
        else
            App.Log.Error($"OSF prefab not found: '{path}'. Make sure that the path:\n* Does not include a file extension\n* Does not start with a '/'");
        m_originalParent = Object.Parent;
        m_tweeners = Object.GetAll<Tween>(withInactive: true);
        m_labels = Object.GetAll<Label>(withInactive: true);
        Object.Name = path[(path.LastIndexOf('/') + 1)..];
        SetState(State.READY);
    }

    public void Play(Vector3 position, SceneObject parent, float rotationAngle, SceneObject? attach, float delay, string text)
    {
        if (!ready)
            return;
        m_gameCamera = Stage.Cameras.Main;
        Object.SetParent(parent, Keep.Nothing);
        Object.SetLayer(parent.Layer);
        Place(position, rotationAngle);
        m_attach = attach;
        m_attached = attach != null;
        if (text.Length > 0)
            foreach (var label in m_labels)
                label.Text = text;
        Object.Active = true;
        m_delayDuration = delay;
        SetState(delay > 0 ? State.DELAY : State.PLAYING);
    }

    public void PlayInWorldPosition(Vector3 position, SceneObject parent, float rotationAngle, SceneObject? attach, float delay, string text)
    {
        m_gameCamera = Stage.Cameras.Main;
        Play(Utils.ToInterface(position, m_gameCamera, parent), parent, rotationAngle, attach, delay, text);
    }

    public void Stop()
    {
        if (m_state is State.DELAY or State.PLAYING)
            SetState(State.READY);
    }

    public void SetState(State next)
    {
        m_state = next;
        m_timer = 0;
        if (next == State.PLAYING)
            m_tweeners.ForEach(static tween => tween.PlayForward());
        else if (next == State.READY)
        {
            m_attach = null;
            foreach (var tween in m_tweeners)
            {
                tween.ToStart();
                tween.Enabled = false;
            }
            Object.Active = false;
            Object.SetParent(m_originalParent, Keep.Nothing);
        }
    }

    protected override void OnFrameStep()
    {
        if (m_state == State.DELAY)
        {
            m_timer += App.Clock.Delta;
            if (m_timer >= m_delayDuration)
                SetState(State.PLAYING);
        }
        else if (m_state == State.PLAYING)
        {
            var isAbandoned = m_attached && m_attach is not { Destroyed: false, Live: true };
            if (isAbandoned || !m_tweeners.Exists(static tween => tween.Enabled))
                SetState(State.READY);
            else if (m_attach != null)
                // Only its turn on the screen: letters must not be seen from the side.
                Place(Utils.ToInterface(m_attach.Position, m_gameCamera, Object.Parent!), m_attach.LocalEuler.Z);
        }
    }

    private void Place(Vector3 position, float angle)
    {
        Object.LocalPosition = position;
        Object.LocalEuler = new Vector3(0, 0, angle);
    }
}
