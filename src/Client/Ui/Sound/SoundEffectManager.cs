using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Client.Ui;

/// <summary>Limits how many sounds of a kind play at once.</summary>
public sealed class SoundEffectTag(string id, int limit)
{
    public const int UNLIMITED = -1;

    public string id { get; } = id;
    public int limit { get; } = limit > 0 ? limit : UNLIMITED;
    public int count { get; set; }

    public bool isFull => limit != UNLIMITED && count >= limit;
}

/// <summary>A sound that was asked for before its clips were there.</summary>
/// <param name="volume">Part of the volume of all effects.</param>
internal sealed record SoundRequest(Vector3 position, SceneObject? attach, bool loop, float volume, float pitch);

/// <summary>A sound of the list; each time one of its clips is played by chance.</summary>
public sealed class SoundEffectProperties(string id, string[] clipsToLoad, List<SoundEffectTag> tags)
{
    private readonly List<AssetRequest> m_loadingClips = [];
    private readonly List<Sound> m_clips = [];

    public string id { get; } = id;
    public List<SoundEffectTag> tags { get; } = tags;
    public bool loading => m_loadingClips.Count > 0;
    public bool loaded => m_clips.Count > 0;

    /// <summary>How to play it once the first clip is there.</summary>
    internal SoundRequest? request { get; set; }

    public Sound? clip => loaded ? m_clips[App.stage.Random.Range(0, m_clips.Count)] : null;

    public void Load()
    {
        foreach (var clipToLoad in clipsToLoad)
            if (clipToLoad.Length > 0)
                m_loadingClips.Add(PackageManager.instance!.GetAsset(clipToLoad));
    }

    /// <summary>Takes the clips that have arrived; true once none is on its way.</summary>
    public bool TakeClips()
    {
        for (var i = m_loadingClips.Count - 1; i >= 0; i--)
        {
            if (!m_loadingClips[i].isComplete)
                continue;
            if (m_loadingClips[i].result is Sound arrived)
                m_clips.Add(arrived);
            m_loadingClips.RemoveAt(i);
        }
        return !loading;
    }
}

/// <summary>One source of the pool.</summary>
public class SoundEffect : Component
{
    public enum State
    {
        STOPPED = 0,
        PLAYING = 1,
        PAUSED = 2,
    }

    private AudioSource? m_source;
    private SoundEffectProperties? m_properties;
    private State m_state;

    public State state => m_state;
    public string Id => m_properties?.id ?? "";
    public bool isPlaying => m_source is { IsPlaying: true };
    public SceneObject? Attach { get; set; }
    public Vector3 Position { get; set; }
    public bool Loop { get; set; }
    public float Pitch { get; set; } = 1;

    /// <summary>World x that is heard fully on one side; 0 for the middle always.</summary>
    public float panFactor { get; set; }

    public float volume
    {
        get => m_state == State.PAUSED ? 0 : m_source?.Volume ?? 0;
        set
        {
            if (m_state != State.STOPPED && m_source != null)
                m_source.Volume = value;
        }
    }

    public bool Play(SoundEffectProperties? props, Vector3 position, SceneObject? attach, bool loop, float volume, float pitch)
    {
        if (props == null || m_state != State.STOPPED)
            return false;
        m_properties = props;
        if (props.tags.Exists(static tag => tag.isFull) || props.clip is not { } clip)
            return false;
        foreach (var tag in props.tags)
            tag.count++;
        (Attach, Position, Loop, Pitch) = (attach, position, loop, pitch);
        Object.Position = position;
        // One of its own: the device may still play the end of the sound before.
        m_source = Stage.Audio.CreateSource();
        m_source.Sound = clip;
        m_source.Volume = volume;
        m_source.Loop = loop;
        m_source.Pitch = loop ? pitch : Stage.Audio.VaryPitch(pitch);
        m_source.Pan = Pan;
        m_source.Play();
        m_state = State.PLAYING;
        return true;
    }

    public bool Stop()
    {
        if (m_state == State.STOPPED)
            return false;
        m_source!.Stop();
        End();
        return true;
    }

    /// <summary>Another sound may take its place.</summary>
    private void End()
    {
        foreach (var tag in m_properties!.tags)
            tag.count = Math.Max(0, tag.count - 1);
        m_state = State.STOPPED;
    }

    public bool Pause()
    {
        if (m_state != State.PLAYING)
            return false;
        m_source!.Pause();
        m_state = State.PAUSED;
        return true;
    }

    public bool Resume()
    {
        if (m_state != State.PAUSED)
            return false;
        m_source!.Resume();
        m_state = State.PLAYING;
        return true;
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.PLAYING)
            return;
        if (Attach.Exists())
        {
            Object.Position = Attach.Position;
            m_source!.Pan = Pan;
        }
        // The source is not stopped: what began in a long frame has run out here, and is yet to be heard.
        if (!isPlaying)
            End();
    }

    private float Pan => panFactor == 0 ? 0 : Math.Clamp(Object.Position.X / panFactor, -1, 1);
}

/// <summary>Plays short sounds by their ids.</summary>
public class SoundEffectManager : ManagerBase
{
    private const int POOL_SIZE = 32;

    /// <summary>Of one sound at once. More are only louder.</summary>
    private const int MOST_OF_ONE = 8;

    [Field] private float m_panFactor;
    private readonly List<SoundEffectProperties> m_loadingProps = [];
    private readonly Dictionary<string, SoundEffectTag> m_tags = [];
    private readonly Dictionary<string, SoundEffectProperties> m_props = [];
    private readonly List<SoundEffect> m_effects = [];
    private AssetRequest? m_mainData;
    private float m_volume = 1;
    private string MAIN_MANIFEST_PATH = "";

    public static SoundEffectManager? Instance { get; private set; }

    protected override void OnInit()
    {
        MAIN_MANIFEST_PATH = DataPaths.Find("sounds");
        for (var i = 0; i < POOL_SIZE; i++)
            AddSource();
        m_mainData = PackageManager.instance!.GetAsset(MAIN_MANIFEST_PATH);
        m_volume = 1;
        SetReady();
    }

    protected override void CreateGlobalInstance()
    {
        if (Instance.Exists())
        {
            Object.Destroy();
            return;
        }
        Instance = this;
        Stage.Scenes.KeepForever(Object);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    public SoundEffect? Play(string id, float volume = 1, float pitch = 1) => Play(id, default, null, false, volume, pitch);

    /// <summary>Plays a sound, once its clips are there.</summary>
    /// <param name="id">As in the list of sounds.</param>
    /// <param name="position">A place in the world.</param>
    /// <param name="attach">An object to follow, or none.</param>
    /// <param name="loop">It plays until it is stopped.</param>
    /// <param name="volume">0 to 1, of the volume of all effects.</param>
    /// <param name="pitch">Factor of its speed.</param>
    public SoundEffect? Play(string id, Vector3 position, SceneObject? attach, bool loop, float volume, float pitch)
    {
        if (string.IsNullOrEmpty(id))
            return null;
        if (!m_props.TryGetValue(id, out var props))
        {
            App.Log.Warning($"[SoundEffectManager] Trying to play an undefined sound effect: '{id}'");
            return null;
        }
        if (props is { loaded: false, loading: false })
        {
            props.Load();
            m_loadingProps.Add(props);
        }
        if (m_effects.Count(effect => effect.state != SoundEffect.State.STOPPED && effect.Id == id) >= MOST_OF_ONE)
            return null;
        var source = m_effects.Find(static effect => effect.state == SoundEffect.State.STOPPED) ?? AddSource();
        if (!props.loaded)
            props.request = new SoundRequest(position, attach, loop, volume, pitch);
        return source.Play(props, position, attach, loop, Math.Clamp(m_volume * volume, 0, 1), pitch) ? source : null;
    }

    public void Stop()
    {
        Forget(static _ => true);
        m_effects.ForEach(static effect => effect.Stop());
    }

    public void Pause() => m_effects.ForEach(static effect => effect.Pause());

    public void Resume() => m_effects.ForEach(static effect => effect.Resume());

    public bool isSoundPlaying(string id) => GetSoundCount(id) > 0;

    public int GetSoundCount(string id) => m_effects.Count(effect => effect.isPlaying && effect.Id == id);

    public bool StopSound(string id) =>
        m_effects.Find(effect => effect.isPlaying && effect.Id == id) is { } playing ? playing.Stop() : Forget(props => props.id == id);

    /// <summary>Ends the sounds that would play until somebody stops them.</summary>
    public void StopLoops()
    {
        Forget(static props => props.request!.loop);
        foreach (var effect in m_effects)
            if (effect.Loop)
                effect.Stop();
    }

    /// <summary>What is stopped before its file has come does not begin later. False if nothing waited.</summary>
    private bool Forget(Predicate<SoundEffectProperties> isMeant)
    {
        var waiting = m_loadingProps.FindAll(props => props.request != null && isMeant(props));
        waiting.ForEach(static props => props.request = null);
        return waiting.Count > 0;
    }

    /// <summary>All sounds that play get this volume, whatever they had.</summary>
    public void SetVolume(float volume)
    {
        foreach (var effect in m_effects)
            effect.volume = volume;
        m_volume = volume;
        Stage.Audio.ClickVolume = volume;
    }

    public float GetVolume() => m_volume;

    public void OnProfileLoaded() => SetVolume(1);

    private SoundEffect AddSource()
    {
        var effect = Stage.Create("SoundEffect", Object).Add<SoundEffect>();
        effect.panFactor = m_panFactor;
        m_effects.Add(effect);
        return effect;
    }

    protected override void OnFrameStep()
    {
        if (!initialized)
            return;
        if (m_mainData is { isComplete: true } request)
        {
            m_mainData = null;
            ReadManifest(request);
        }
        for (var i = m_loadingProps.Count - 1; i >= 0; i--)
        {
            var props = m_loadingProps[i];
            if (props.TakeClips())
                m_loadingProps.RemoveAt(i);
            if (!props.loaded || props.request is not { } wanted)
                continue;
            // On any free source: the one that was free when it was asked for may play another sound by now.
            props.request = null;
            Play(props.id, wanted.position, wanted.attach, wanted.loop, wanted.volume, wanted.pitch);
        }
    }

    private void ReadManifest(AssetRequest request)
    {
        if (request.state != AsyncState.Success)
        {
            App.Log.Warning($"[SoundEffectManager] Could not load main manifest `{MAIN_MANIFEST_PATH}` (result={request.state}, message={request.errorMessage})");
            return;
        }
        try
        {
            var root = XMLHelper.LoadFromTextAsset((TextAsset)request.result!)!.Element("SoundsEffects")!;
            foreach (var node in root.Elements("Tags").Elements())
            {
                var tag = new SoundEffectTag(XMLHelper.GetAttributeString(node, "id", "")!, XMLHelper.GetAttributeInt(node, "limit"));
                if (!m_tags.TryAdd(tag.id, tag))
                    App.Log.Warning($"[SoundEffectManager] Multiple definitions found for sound effect tag ID '{tag.id}'");
            }
            foreach (var node in root.Elements("Effects").Elements("Effect"))
                AddSound(node);
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[SoundEffectManager] Could not load main manifest `{MAIN_MANIFEST_PATH}` (exception={fault.Message})");
        }
    }

    private void AddSound(XElement node)
    {
        var id = XMLHelper.GetAttributeString(node, "id", "")!;
        var tags = new List<SoundEffectTag>();
        foreach (var entry in node.Elements("Tags").Elements("Tag"))
            if (m_tags.TryGetValue(XMLHelper.GetAttributeString(entry, "id", "")!, out var tag))
                tags.Add(tag);
            else
                App.Log.Warning($"Invalid tag defined for sound effect '{id}': '{XMLHelper.GetAttributeString(entry, "id")}'");
        string[] clips = [.. node.Elements("Files").Elements().Select(static file => XMLHelper.GetAttributeString(file, "path", "")!)];
        if (!m_props.TryAdd(id, new SoundEffectProperties(id, clips, tags)))
            App.Log.Warning($"[SoundEffectManager] Multiple definitions found for sound effect ID '{id}'");
    }
}

/// <summary>Where the client's own lists lie.</summary>
public static class DataPaths
{
    /// <summary>The id of one of them, such as "sounds", also before there is a session.</summary>
    public static string Find(string name) =>
        $"{(Game.instance != null ? Game.instance.GetDataFolderName() : $"data_{Config.Instance?.GetValue<string>("locale", null)}")}:{name}";
}
