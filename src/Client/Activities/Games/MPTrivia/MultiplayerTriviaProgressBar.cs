using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.MPTrivia;

/// <summary>The front of a player's desk: name, portrait and stars.</summary>
public class MultiplayerTriviaProgressBar : Component
{
    private const int STARS = 5;

    private static readonly Vector2 s_litSize = new(140, 140);
    private static readonly Color s_litColor = new(132 / 255f, 250 / 255f, 91 / 255f);
    private static readonly Color s_litLabelColor = new(14 / 255f, 77 / 255f, 198 / 255f);

    [Bind("PlayerNameLabel")] private Label m_playerNameLabel = null!;
    [Bind("ProfilePicture")] private PictureWidget m_playerProfilePicture = null!;
    [Bind("BackgroundColor")] private SpriteWidget m_background = null!;
    [Bind("Mine")] private SceneObject m_mine = null!;
    private readonly SceneObject[] m_stars = new SceneObject[STARS];
    private Photo? m_photoData;
    private int m_playerStarCounter;

    public void Init(string guid, Color color)
    {
        for (var i = 0; i < STARS; i++)
            m_stars[i] = Object.Find("Star" + (i + 1).ToString(CultureInfo.InvariantCulture))!;
        m_background.Color = color;
        m_playerStarCounter = 0;
        PhotoAPI.GetProfilePicture(guid, OnPictureReceived);
        AvatarAPI.GetAvatarNames([guid], OnNameReceived);
    }

    /// <summary>Not everybody has a portrait to know it by.</summary>
    public void ShowAsMine() => m_mine.Active = true;

    private void OnNameReceived(bool success, AvatarPartialName[]? names)
    {
        if (success && !Gone && names is [var first, ..])
            m_playerNameLabel.Text = HebrewInput.HebrewFix(first.name ?? "");
    }

    private void OnPictureReceived(bool success, PhotoModel? picture)
    {
        if (!success || Gone)
            return;
        m_photoData = new Photo(picture!);
        m_photoData.LoadPicture();
    }

    protected override void OnDestroyed() => m_photoData?.UnloadPicture();

    protected override void OnFrameStep()
    {
        if (m_photoData?.pictureState != Photo.LoadState.Loaded)
            return;
        m_playerProfilePicture.Texture = m_photoData.picture;
        m_photoData.UnloadPicture();
        m_photoData = null;
    }

    /// <summary>Lights one more star; there are only five.</summary>
    public void SetNextStart()
    {
        m_playerStarCounter = Math.Min(STARS, m_playerStarCounter + 1);
        foreach (var star in m_stars.AsSpan(0, m_playerStarCounter))
        {
            star.Find("StarColor")!.Require<SpriteWidget>().Color = s_litColor;
            star.Find("StarLabel")!.Require<Label>().Color = s_litLabelColor;
            star.Require<SpriteWidget>().Size = s_litSize;
        }
        m_stars[m_playerStarCounter - 1].GetAll<Tween>().ForEach(static tween => tween.Replay());
    }
}
