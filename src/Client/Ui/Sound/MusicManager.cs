using System.Xml.Linq;

namespace Nuvra.Client.Ui;

/// <summary>
/// Plays one piece of music at a time, and fades from one to the next. Each is loaded when it is first asked for, and let go when
/// another one plays: with a tune for each place and game, all together would be far too much.
/// </summary>
public class MusicManager : ManagerBase
{
    public sealed class MusicTrack(string id, string path, AudioSource audioSource)
    {
        public string id { get; } = id;
        public string path { get; } = path;
        public AudioSource audioSource { get; } = audioSource;

        /// <summary>While it is on its way.</summary>
        public AssetRequest? request { get; set; }
    }

    public enum PlayMode
    {
        Play = 0,
        CrossFade = 1,
    }

    /// <summary>What was asked of a piece that is still on its way.</summary>
    public sealed record QueuedAction(string id, PlayMode mode);

    private const float PLAIN_VOLUME = -1;
    private const float QUEUED_FADE = 0.75f;

    private readonly Dictionary<string, MusicTrack> m_tracks = [];
    private AssetRequest? m_mainData;
    private QueuedAction? m_queued;
    private AudioSource? m_previousTrack;
    private float m_crossFadeTimer;
    private float m_crossFadeDuration;
    private bool m_crossFadeActive;
    private bool m_crossFadePaused;
    private float m_volume = 1;
    private string MAIN_MANIFEST_PATH = "";

    public static MusicManager? instance { get; private set; }

    public AudioSource? currentTrack { get; private set; }

    protected override void OnInit()
    {
        MAIN_MANIFEST_PATH = DataPaths.Find("music");
        m_mainData = PackageManager.instance!.GetAsset(MAIN_MANIFEST_PATH);
        SetReady();
    }

    protected override void CreateGlobalInstance()
    {
        if (instance.Exists())
            App.Log.Warning("Multiple instances of MusicManager found");
        else
            instance = this;
        Stage.Scenes.KeepForever(Object);
    }

    protected override void OnDestroyed()
    {
        foreach (var track in m_tracks.Values)
            track.audioSource.Stop();
        if (instance == this)
            instance = null;
    }

    public string? GetCurrentTrackId() => m_tracks.Values.FirstOrDefault(track => track.audioSource == currentTrack)?.id;

    /// <summary>What plays, or will as soon as it has come.</summary>
    public string? GetWantedTrackId() => m_queued?.id ?? GetCurrentTrackId();

    /// <summary>Changes to a piece at once.</summary>
    /// <param name="id">An unknown one ends the music.</param>
    /// <param name="volumeScaler">Part of the music's volume, or -1 for all of it.</param>
    public void Play(string? id, float volumeScaler)
    {
        App.Log.Info($"[MusicManager] Playing {id}");
        if (!Resolve(id, PlayMode.Play, "playing", out var track) || track == currentTrack)
            return;
        LetGo(currentTrack);
        currentTrack = track;
        // The end of a fade must not stop what plays now.
        if (m_previousTrack == track)
            m_previousTrack = null;
        if (track == null)
            return;
        track.Volume = m_volume * (volumeScaler == PLAIN_VOLUME ? 1 : volumeScaler);
        track.Play();
    }

    /// <summary>Fades to a piece, or to silence for an unknown one.</summary>
    public void CrossFade(string? id, float duration)
    {
        if (!Resolve(id, PlayMode.CrossFade, "crossfade", out var track) || track == currentTrack)
            return;
        // A third piece that still fades out would otherwise go on for ever.
        if (m_previousTrack != track)
            LetGo(m_previousTrack);
        m_previousTrack = currentTrack;
        currentTrack = track;
        m_crossFadeTimer = 0;
        m_crossFadeDuration = duration;
        m_crossFadeActive = true;
        m_crossFadePaused = false;
        if (track == null)
            return;
        track.Volume = 0;
        track.Play();
    }

    public void Stop()
    {
        m_queued = null;
        App.Log.Info("[MusicManager] Stopping.");
        LetGo(currentTrack);
        LetGo(m_previousTrack);
        m_crossFadeActive = false;
        currentTrack = m_previousTrack = null;
    }

    public void Pause()
    {
        m_queued = null;
        currentTrack?.Pause();
        if (!m_crossFadeActive || m_previousTrack == null)
            return;
        m_previousTrack.Pause();
        m_crossFadePaused = true;
    }

    public void Resume()
    {
        m_queued = null;
        currentTrack?.Resume();
        if (!m_crossFadeActive || m_previousTrack == null)
            return;
        m_previousTrack.Resume();
        m_crossFadePaused = false;
    }

    public void SetVolume(float volume)
    {
        foreach (var track in m_tracks.Values)
            track.audioSource.Volume = volume;
        m_volume = volume;
    }

    public float GetVolume() => m_volume;

    /// <summary>False for a piece on its way: it will be played when it comes.</summary>
    private bool Resolve(string? id, PlayMode mode, string verb, out AudioSource? track)
    {
        var known = id == null ? null : m_tracks.GetValueOrDefault(id);
        if (known == null && !string.IsNullOrEmpty(id) && initialized)
            App.Log.Warning($"[MusicManager] There is no track '{id}'");
        if (known is { audioSource.Sound: null })
        {
            known.request ??= PackageManager.instance!.GetAsset(known.path);
            // A game brings its own music: that need not wait, and is as loud as it was asked for.
            known.audioSource.Sound = known.request.Find<Sound>();
        }
        var isLoading = known is { audioSource.Sound: null };
        track = isLoading ? null : known?.audioSource;
        m_queued = isLoading ? new QueuedAction(id!, mode) : null;
        if (!isLoading)
            return true;
        App.Log.Info($"[MusicManager] Track is loading, will start {verb} once done... {id}");
        return false;
    }

    /// <summary>Ends a piece and forgets its sound.</summary>
    private static void LetGo(AudioSource? track)
    {
        if (track == null)
            return;
        track.Stop();
        track.Sound = null;
    }

    protected override void OnFrameStep()
    {
        if (!initialized)
            return;
        if (m_mainData is { isComplete: true } request)
        {
            m_mainData = null;
            ReadManifest(request);
            ZoneManager.instance?.PlayZoneMusic();
        }
        foreach (var track in m_tracks.Values)
            if (track.request is { isComplete: true })
                Take(track);
        Fade();
    }

    private void ReadManifest(AssetRequest request)
    {
        if (request.state != AsyncState.Success)
        {
            App.Log.Warning($"[MusicManager] Could not load main manifest `{MAIN_MANIFEST_PATH}` (result={request.state}, message={request.errorMessage})");
            return;
        }
        try
        {
            foreach (XElement node in XMLHelper.LoadFromTextAsset((TextAsset)request.result!)!.Elements("Music").Elements("Track"))
                Add(XMLHelper.GetAttributeString(node, "id", "")!, XMLHelper.GetAttributeString(node, "path", "")!);
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[MusicManager] Could not load main manifest `{MAIN_MANIFEST_PATH}` (exception={fault.Message})");
        }
    }

    private void Add(string id, string path)
    {
        if (m_tracks.ContainsKey(id))
        {
            App.Log.Warning($"[MusicManager] Could not load track `{id}`, a track with that ID already exists!");
            return;
        }
        var source = Stage.Audio.CreateSource();
        source.Loop = true;
        source.Volume = m_volume;
        m_tracks[id] = new MusicTrack(id, path, source);
    }

    private void Take(MusicTrack track)
    {
        var request = track.request!;
        track.request = null;
        // By now another one may be wanted.
        if (m_queued?.id != track.id)
            return;
        var queued = m_queued;
        if (request.result is Sound sound)
        {
            track.audioSource.Sound = sound;
            if (queued.mode == PlayMode.CrossFade)
                CrossFade(track.id, QUEUED_FADE);
            else
                Play(track.id, PLAIN_VOLUME);
            return;
        }
        App.Log.Warning(request.state == AsyncState.Success
            ? $"[MusicManager] Could not load track `{track.id}`, loaded asset is not an audio clip!"
            : $"[MusicManager] Could not load track `{track.id}` (result={request.state}, message={request.errorMessage})");
        App.Log.Warning("[MusicManager] Queued playback cancelled due to loading error...");
        m_queued = null;
    }

    /// <summary>On real time, so that music changes also while the game stands still.</summary>
    private void Fade()
    {
        if (!m_crossFadeActive || m_crossFadePaused)
            return;
        m_crossFadeTimer += App.Clock.RealDelta;
        var part = Easing.Apply(0, 1, m_crossFadeTimer, m_crossFadeDuration, EasingType.LINEAR);
        if (currentTrack != null)
            currentTrack.Volume = part * m_volume;
        if (m_previousTrack == null)
            return;
        m_previousTrack.Volume = (1 - part) * m_volume;
        if (m_crossFadeTimer < m_crossFadeDuration)
            return;
        LetGo(m_previousTrack);
        m_previousTrack = null;
        m_crossFadeActive = false;
    }
}
