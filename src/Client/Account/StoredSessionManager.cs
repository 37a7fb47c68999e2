using System.Text;
using System.Xml;

namespace Nuvra.Client.Account;

/// <summary>Remembers the accounts that were last logged in on this device, in an enciphered file.</summary>
public class StoredSessionManager : ManagerBase<StoredSessionManager>
{
    public const int MAX_STORED_SESSIONS = 5;

    private const string FILE = "session.fff";

    /// <summary>
    /// The same once more. Nobody but this device knows the password of a guest: if its only file were damaged, the child's
    /// avatar would be gone.
    /// </summary>
    private const string COPY = "session.copy";

    /// <summary>Begins the names of the files that are read where the usual ones are missing.</summary>
    private const string ALTERNATIVE_PREFIX = "-";

    /// <summary>Seconds after a list that could not be kept. Where another program holds the file, each try stops the game for a moment.</summary>
    private const double RETRY_DELAY = 60;

    private readonly List<StoredSession> m_storedSessions = [];

    /// <summary>There is a list of accounts that could not be read. It may hold the only copy of a password.</summary>
    private bool m_isUnread;

    /// <summary>When to keep the list anew that is newer than its files, as on a full disk; none if it is kept.</summary>
    private double? m_nextSave;

    /// <summary>Files that had been set aside, whose accounts are in the list again.</summary>
    private readonly List<string> m_rescued = [];

    public bool hasStoredSession => m_storedSessions.Count > 0;

    /// <summary>Newest first.</summary>
    public StoredSession[] allSessions => [.. m_storedSessions];

    /// <summary>The account that is logged in now, if it is remembered.</summary>
    public StoredSession? currentSession { get; private set; }

    protected override void OnInit()
    {
        m_storedSessions.Clear();
        m_rescued.Clear();
        currentSession = null;
        Load();
        SortAndTrim();
        SetReady();
    }

    protected override void OnFrameStep()
    {
        if (m_nextSave <= App.Clock.RealTime)
            Save();
    }

    public void StartSession()
    {
        App.Log.Info("[StoredSessionManager] Starting untracked session");
        currentSession = null;
    }

    public void StartSession(string username)
    {
        App.Log.Info("[StoredSessionManager] Starting tracked session without password");
        StartTracked(username, password: null);
    }

    public void StartSession(string username, string password)
    {
        App.Log.Info("[StoredSessionManager] Starting tracked session WITH password");
        StartTracked(username, password);
    }

    public StoredSession? GetSessionByUsername(string username) => m_storedSessions.Find(session => session.username == username);

    /// <summary>Reads the accounts if that failed before: whoever held their file may have let go of it by now.</summary>
    public void LoadMissed()
    {
        if (!m_isUnread)
            return;
        Load();
        SortAndTrim();
    }

    /// <summary>The file follows with the next login.</summary>
    public bool RemoveSessionByName(string username) => GetSessionByUsername(username) is { } session && m_storedSessions.Remove(session);

    /// <summary>Nobody but this device knows the password of a guest.</summary>
    public void SetGuest(bool isGuest)
    {
        if (currentSession is not { } session || session.isGuest == isGuest)
            return;
        session.isGuest = isGuest;
        Save();
    }

    /// <summary>Keeps how the avatar looks now, for the screen on which players choose among theirs.</summary>
    public void SaveAvatarAppearance(AvatarVisual visual)
    {
        if (currentSession is not { } session)
            return;
        var look = StoredAppearance.Of(visual);
        var text = ToXml(look.Write);
        // It is asked for with each save of the avatar, and hardly ever is there anything new.
        if (text.AsSpan().SequenceEqual(ToXml(session.appearance.Write)))
            return;
        App.Log.Info("[StoredSessionManager] Saving current avatar appearance");
        try
        {
            Write(AppearanceFileOf(session), text);
            session.appearance = look;
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[StoredSessionManager] Could not save avatar appearance data - {fault.Message}");
        }
    }

    private static string AppearanceFileOf(StoredSession session) => $"{session.sid}.session";

    private static void LoadAppearance(StoredSession session)
    {
        try
        {
            if (Read(AppearanceFileOf(session)) is not { } file)
                return;
            App.Log.Info($"[StoredSessionManager] Loading additional session data from {AppearanceFileOf(session)}");
            session.appearance = StoredAppearance.Read(Xml.Parse(Encoding.UTF8.GetString(file)).Root!);
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[StoredSessionManager] Could not load additional data for session - {fault.Message}");
        }
    }

    private static byte[]? Read(string file) => App.platform.Files.Read(file) ?? App.platform.Files.Read(ALTERNATIVE_PREFIX + file);

    /// <summary>The old file is there until the new one is complete.</summary>
    private static void Write(string file, byte[] bytes)
    {
        App.platform.Files.Write(file, bytes);
        App.platform.Files.Delete(ALTERNATIVE_PREFIX + file);
    }

    private static byte[] ToXml(Action<XmlWriter> write)
    {
        var text = new MemoryStream();
        using (var writer = XmlWriter.Create(text, new XmlWriterSettings { OmitXmlDeclaration = true, Encoding = new UTF8Encoding(false) }))
            write(writer);
        return text.ToArray();
    }

    private void StartTracked(string username, string? password)
    {
        var session = GetSessionByUsername(username);
        if (session == null)
            m_storedSessions.Add(session = new StoredSession { username = username });
        // The newest is the one that comes back at the next start, also after the device's clock was set back.
        session.lastAccess = Math.Max(StoredSession.Now(), m_storedSessions[0].lastAccess + 1);
        session.rememberAvatar = session.rememberPassword = password != null;
        session.password = password ?? session.password;
        currentSession = session;
        SortAndTrim();
        Save();
    }

    private void SortAndTrim()
    {
        m_storedSessions.Sort(static (a, b) => b.lastAccess.CompareTo(a.lastAccess));
        while (m_storedSessions.Count > MAX_STORED_SESSIONS)
        {
            // Others can log in again; a guest would be gone for good.
            var oldest = m_storedSessions.FindLastIndex(static session => !session.isGuest);
            m_storedSessions.RemoveAt(oldest > 0 ? oldest : MAX_STORED_SESSIONS);
        }
    }

    private void Load()
    {
        App.Log.Info("[StoredSessionManager] Loading session data");
        m_isUnread = !TryAdd(Read, FILE);
        if (m_isUnread || m_storedSessions.Count == 0)
            TryAdd(App.platform.Files.Read, COPY);
        // What was held by another program at an earlier start.
        foreach (var aside in App.platform.Files.FindAside(FILE))
            if (!m_rescued.Contains(aside) && TryAdd(App.platform.Files.Read, aside))
                m_rescued.Add(aside);
    }

    /// <summary>Adds the accounts of a file that are not known yet; false if it cannot be read.</summary>
    private bool TryAdd(Func<string, byte[]?> read, string name)
    {
        try
        {
            if (read(name) is not { } file)
                return true;
            // Some passwords are a row of spaces.
            var root = Xml.Parse(Encoding.UTF8.GetString(AESUtility.Decrypt(file)), keepsSpaces: true).Root!;
            var sessions = DataCollection.GetCollection<StoredSession>(root).Where(session => GetSessionByUsername(session.username) == null).ToList();
            sessions.ForEach(LoadAppearance);
            m_storedSessions.AddRange(sessions);
            App.Log.Info($"[StoredSessioNManager] Loaded {sessions.Count} sessions from disk");
            return true;
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[StoredSessionManager] Could not load session - {fault.Message}");
            return false;
        }
    }

    private void Save()
    {
        App.Log.Info("[StoredSessionManager] Securely saving session data");
        m_nextSave = App.Clock.RealTime + RETRY_DELAY;
        LoadMissed();
        try
        {
            if (m_isUnread)
                App.Log.Warning($"[StoredSessionManager] The accounts that could not be read are kept as {App.platform.Files.SetAside(FILE) ?? App.platform.Files.SetAside(ALTERNATIVE_PREFIX + FILE)}");
            var text = ToXml(writer => DataCollection.PutCollection(writer, "sessions", "session", m_storedSessions));
            var file = AESUtility.Encrypt(text);
            Write(FILE, file);
            m_isUnread = false;
            m_rescued.ForEach(App.platform.Files.Delete);
            m_rescued.Clear();
            App.platform.Files.Write(COPY, file);
            m_nextSave = null;
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[StoredSessionManager] Could not save session - {fault.Message}");
        }
    }
}
