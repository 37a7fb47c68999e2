namespace Nuvra.Bot.Tasks;

/// <summary>Opens a passport and turns some of its pages.</summary>
public abstract class PassportTask(params string[] tabs) : BotTask
{
    private const float INTERVAL = 2;

    protected int m_phase;

    protected void Open(string param, string? guid)
    {
        m_phase = 0;
        MenuManager.Instance?.SetScreen("LuggageScreen", param, false, guid);
    }

    protected override void OnUpdate()
    {
        if (m_timer < INTERVAL)
            return;
        m_timer = 0;
        if (m_phase++ < tabs.Length)
        {
            if (!Press(tabs[m_phase - 1]))
                Done();
            return;
        }
        Press("ExitButton");
        Done();
    }
}

public class OpenOtherPassportTask() : PassportTask("StickersTabButton", "PhotosTabButton")
{
    private const string AVATAR = "Avatar:";

    private string m_guid = "";

    public override string taskName => "OpenOtherPassport";

    protected override void OnRun()
    {
        var others = AvatarManager.instance?.Object.Find("Avatars")?.Children
            .Where(static thing => thing.Name.StartsWith(AVATAR, StringComparison.Ordinal)).Select(static thing => thing.Name[AVATAR.Length..])
            .Where(static guid => guid != avatar?.guid).ToList() ?? [];
        if (others.Count == 0)
        {
            Done();
            return;
        }
        m_guid = Draw(others);
        Open("RemotePassport", m_guid);
    }

    public override string ToString() => $"timer={m_timer:0.0}, guid={m_guid}, phase={m_phase}";
}

public class OpenPassportTask() : PassportTask("StickersTabButton", "PhotosTabButton", "InventoryTabButton", "FriendsTabButton")
{
    public override string taskName => "OpenPassport";

    protected override void OnRun() => Open("Passport", null);

    public override string ToString() => $"timer={m_timer:0.0}, phase={m_phase}";
}

public class SelfieTask : BotTask
{
    private const float BEFORE = 1;
    private const float AFTER = 2;

    /// <summary>A full album takes no photo, and says nothing.</summary>
    private const float LONGEST_UPLOAD = 30;

    private int m_phase;

    public override string taskName => "Selfie";

    protected override void OnRun()
    {
        m_phase = 0;
        StopListening();
        MenuManager.Instance?.SetScreen("SelfieCamScreen", null, false, null);
    }

    protected override void OnUpdate()
    {
        switch (m_phase)
        {
            case 0 when m_timer > BEFORE:
                Advance();
                PhotosManager.OnPhotoUploaded += OnPhotoUploaded;
                PhotosManager.OnPhotoUploadFailed += OnPhotoUploadFailed;
                if (!Press("ShootButton"))
                {
                    StopListening();
                    Done();
                }
                break;
            case 1 when m_timer > LONGEST_UPLOAD:
                OnPhotoUploadFailed();
                break;
            case 2 when m_timer > AFTER:
                Advance();
                Press("ExitCamera");
                Done();
                break;
        }
    }

    public void OnPhotoUploaded()
    {
        StopListening();
        Advance();
    }

    public void OnPhotoUploadFailed() => OnPhotoUploaded();

    private void Advance()
    {
        m_timer = 0;
        m_phase++;
    }

    private void StopListening()
    {
        PhotosManager.OnPhotoUploaded -= OnPhotoUploaded;
        PhotosManager.OnPhotoUploadFailed -= OnPhotoUploadFailed;
    }

    public override string ToString() => $"timer={m_timer:0.0}, phase={m_phase}";
}
