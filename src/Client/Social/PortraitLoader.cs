namespace Nuvra.Client.Social;

/// <summary>Fetches somebody's portrait, and holds its picture until it is let go.</summary>
public sealed class PortraitLoader(string avatar)
{
    /// <summary>Seconds after which the blank face stays.</summary>
    private const float PHOTO_LOAD_TIMEOUT = 7;

    private readonly ProfilePicture m_record = new(avatar);
    private float m_timer;

    /// <summary>None until it is known.</summary>
    public Photo? photo => m_record.photo;

    /// <summary>None where there is no portrait, either.</summary>
    public Texture? picture => photo?.picture;

    /// <summary>There is nothing more to wait for.</summary>
    public bool done { get; private set; }

    /// <summary>Waits for it; true in the one frame in which the waiting ends.</summary>
    public bool Step(float seconds)
    {
        if (done)
            return false;
        m_timer += seconds;
        done = m_record.failed || photo?.pictureState is Photo.LoadState.Loaded or Photo.LoadState.Failed || m_timer >= PHOTO_LOAD_TIMEOUT;
        if (!done)
            photo?.LoadPicture();
        return done;
    }

    public void Unload()
    {
        done = true;
        photo?.UnloadPicture();
    }
}
