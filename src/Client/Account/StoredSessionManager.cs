using System.Text;
using System.Xml;

namespace Nuvra.Client.Account;

/// <summary>Remembers the accounts that were last logged in on this device, in an enciphered file.</summary>
public class StoredSessionManager : ManagerBase
{
    public const int MAX_STORED_SESSIONS = 5;

    private const string FILE = "session.fff";

    private readonly List<StoredSession> m_storedSessions = [];

    public static StoredSessionManager? instance { get; private set; }

    public bool hasStoredSession => m_storedSessions.Count > 0;

    /// <summary>Newest first.</summary>
    public StoredSession[] allSessions => [.. m_storedSessions];

    /// <summary>The account that is logged in now, if it is remembered.</summary>
    public StoredSession? currentSession { get; private set; }

    protected override void OnInit()
    {
        m_storedSessions.Clear();
        currentSession = null;
        Load();
        SortAndTrim();
        SetReady();
    }

    protected override void CreateGlobalInstance() => instance = this;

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

    /// <summary>The file follows with the next login.</summary>
    public bool RemoveSessionByName(string username) => GetSessionByUsername(username) is { } session && m_storedSessions.Remove(session);

    /// <summary>Keeps how the avatar looks now, for the screen on which players choose among theirs.</summary>
    public void SaveAvatarAppearance(AvatarVisual visual)
    {
        if (currentSession is not { } session)
            return;
        App.Log.Info("[StoredSessionManager] Saving current avatar appearance");
        session.appearance = StoredAppearance.Of(visual);
        try
        {
            App.platform.Files.Write(AppearanceFileOf(session), ToXml(session.appearance.Write));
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
            if (App.platform.Files.Read(AppearanceFileOf(session)) is { } file)
                session.appearance = StoredAppearance.Read(Xml.Parse(Encoding.UTF8.GetString(file)).Root!);
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[StoredSessionManager] Could not load additional data for session - {fault.Message}");
        }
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
        if (m_storedSessions.Count > MAX_STORED_SESSIONS)
            m_storedSessions.RemoveRange(MAX_STORED_SESSIONS, m_storedSessions.Count - MAX_STORED_SESSIONS);
    }

    private void Load()
    {
        App.Log.Info("[StoredSessionManager] Loading session data");
        try
        {
            if (App.platform.Files.Read(FILE) is not { } file)
                return;
            var root = Xml.Parse(Encoding.UTF8.GetString(AESUtility.Decrypt(file))).Root!;
            m_storedSessions.AddRange(DataCollection.GetCollection<StoredSession>(root));
            App.Log.Info($"[StoredSessioNManager] Loaded {m_storedSessions.Count} sessions from disk");
            m_storedSessions.ForEach(LoadAppearance);
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[StoredSessionManager] Could not load session - {fault.Message}");
        }
    }

    private void Save()
    {
        App.Log.Info("[StoredSessionManager] Securely saving session data");
        try
        {
            var text = ToXml(writer => DataCollection.PutCollection(writer, "sessions", "session", m_storedSessions));
            // The old file is there until the new one is complete: a temporary account's password exists nowhere else.
            App.platform.Files.Write(FILE, AESUtility.Encrypt(text));
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[StoredSessionManager] Could not save session - {fault.Message}");
        }
    }
}
