namespace Nuvra.Client.Account;

// How the avatar shall look.
public partial class RegisterScreen
{
    /// <summary>Seconds after which the new look is shown, even if nobody said that all is saved.</summary>
    private const float LONGEST_SAVE = 5;

    /// <summary>Looks to choose from; the tiles have the same names.</summary>
    private static readonly (string tile, AvatarModel.Gender gender, int skinTone)[] PRESETS =
    [
        ("Male1", AvatarModel.Gender.Male, 0), ("Male2", AvatarModel.Gender.Male, 1), ("Male3", AvatarModel.Gender.Male, 2),
        ("Female1", AvatarModel.Gender.Female, 0), ("Female2", AvatarModel.Gender.Female, 1), ("Female3", AvatarModel.Gender.Female, 2),
    ];

    private readonly OfflineAvatarWidget?[] m_tiles = new OfflineAvatarWidget?[PRESETS.Length];

    [Bind("SelectAvatarButton")] private Button m_select = null!;
    [Bind("ChooseAvatarTitlePress")] private TweenScale m_titleTween = null!;

    private int m_selectedAvatar = -1;

    /// <summary>Seconds that the save of the new look may still take; 0 while nobody waits for one.</summary>
    private float m_saveTimer;

    /// <summary>All six, with the avatar's own look chosen. A new avatar has none yet.</summary>
    private void ShowPresets()
    {
        for (var i = 0; i < PRESETS.Length; i++)
        {
            m_tiles[i]!.SetAvatar(OfflineAvatar.Create(PRESETS[i].gender, PRESETS[i].skinTone, ""));
            m_tiles[i]!.Object.Active = true;
        }
        m_selectedAvatar = -1;
        m_select.Enabled = false;
        if (avatar is { } own && Array.FindIndex(PRESETS, preset => preset.gender == own.gender && preset.skinTone == own.skinTone) is >= 0 and var current)
            Select(current, immediate: true);
    }

    private void Select(int preset, bool immediate)
    {
        if (preset == m_selectedAvatar)
            return;
        if (m_selectedAvatar >= 0)
            m_tiles[m_selectedAvatar]!.SetSelected(false, immediate);
        m_selectedAvatar = preset;
        m_tiles[preset]!.SetSelected(true, immediate);
        m_select.Enabled = true;
        if (immediate)
            return;
        m_titleTween.ToStart();
        m_titleTween.Enabled = false;
    }

    /// <summary>The chosen look; an avatar that looks like none of the six stays as it is.</summary>
    private (AvatarModel.Gender gender, int skinTone) look => m_selectedAvatar >= 0
        ? (PRESETS[m_selectedAvatar].gender, PRESETS[m_selectedAvatar].skinTone)
        : (avatar?.gender ?? default, avatar?.skinTone ?? 0);

    private void ConfirmAppearance()
    {
        ShowTiles(false);
        PopupManager.Instance?.Show("OkCancelPopup", OnAppearanceConfirmed, "SCREEN_REGISTER__CONFIRM_CHANGE_APPEARANCE", false);
    }

    private void OnAppearanceConfirmed(bool canceled, string[]? param)
    {
        if (canceled)
        {
            ShowTiles(true);
            return;
        }
        Wait("SCREEN_LOGIN__PLEASE_WAIT");
        AvatarAPI.UpdateApperance(look.gender, look.skinTone);
    }

    private void OnAppearanceChange(bool success, ErrorResponse? error)
    {
        if (!success || avatar is not { } own)
        {
            App.Log.Warning($"[RegisterScreen] Avatar appearance failed: {error?.data.msg} [{error?.data.code}]");
            BecomeIdle();
            ShowTiles(true);
            TellFailure();
            return;
        }
        own.SetTrackedEvent("avatar_appearance_changed", own.GetTrackedEvent("avatar_appearance_changed") + 1);
        AnalyticsManager.Instance?.ReportEvent("avatar_appearance_changed", new() { ["skinTone"] = look.skinTone, ["gender"] = look.gender.ToString().ToUpperInvariant() });
        m_saveTimer = LONGEST_SAVE;
        Player.instance!.Save();
    }

    /// <summary>Others save, too: only the save that this screen asked for counts.</summary>
    private void OnAvatarSaved()
    {
        if (m_saveTimer > 0)
            BeginAnew();
    }

    private void ShowTiles(bool show)
    {
        foreach (var tile in m_tiles)
            tile!.Object.Active = show;
    }
}
