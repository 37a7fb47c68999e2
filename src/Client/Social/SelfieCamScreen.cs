using System.Numerics;

namespace Nuvra.Client.Social;

/// <summary>The player photographs its own figure, which can dance for it.</summary>
public class SelfieCamScreen : MenuScreen
{
    [Bind] private CameraWidget m_cameraWidget = null!;
    [Bind] private SceneObject m_lock = null!;
    [Bind("AnimationButtons")] private ScrollView m_animationButtons = null!;
    private Camera? m_mainCamera;
    private bool m_isInCar;

    private static PlayerAvatar? Avatar => Player.instance?.avatar;

    protected override void OnInit()
    {
        SetText("SelfieTitleLabel", "SELFIE_CAM_SCREEN__TITLE_LABEL");
        m_cameraWidget.Init();
    }

    protected override void OnShow(string? param, string? guid)
    {
        // Each session brings a new one.
        m_mainCamera = Stage.Cameras.Main;
        m_cameraWidget.OnShow();
        if (Avatar is { } avatar)
        {
            avatar.Stop();
            avatar.Object.LocalRotation = Quaternion.Identity;
            // They hover where the picture ends.
            avatar.visual.ShowBuffs(false);
        }
        if (m_mainCamera.Exists())
            m_mainCamera.Enabled = false;
        m_lock.Active = Avatar?.visual.hasAnimatedItem != true;
        PlayerInput.instance?.DisableInput();
    }

    protected override void OnHide()
    {
        Avatar?.visual.ShowBuffs(true);
        CameraWidget.ShowOthers();
        PlayerInput.instance?.EnableInput();
        if (m_mainCamera.Exists())
            m_mainCamera.Enabled = true;
    }

    /// <summary>Who sits in a car cannot dance.</summary>
    protected override void OnFrameStep()
    {
        var isInCar = Avatar?.visual.IsCarEquipped == true;
        if (isInCar == m_isInCar)
            return;
        m_isInCar = isInCar;
        foreach (var button in m_animationButtons.Object.GetAll<Button>())
            button.Enabled = !isInCar;
    }

    public override bool OnEscape()
    {
        m_cameraWidget.Exit();
        return true;
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "AnimationRightButton" or "AnimationLeftButton":
                SoundEffectManager.Instance?.Play("Low Menu Move Left OR Right Or Choose");
                m_animationButtons.Step(name == "AnimationRightButton" ? 1 : -1);
                break;
            case "Animation18":
                Avatar?.PlayAnimatedItem();
                break;
            default:
                if (HUD.EMOTES.TryGetValue(name, out var clip))
                    PlayAnimation(clip);
                break;
        }
    }

    public void PlayAnimation(string name)
    {
        if (!m_isInCar)
            Avatar?.Emote(name);
    }
}
