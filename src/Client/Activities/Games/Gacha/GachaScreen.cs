using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Gacha;

/// <summary>One pays, watches the prizes roll by, and gets the one that stops in the middle.</summary>
public class GachaScreen : MenuScreen
{
    public enum State
    {
        Loading,
        Idle,
        CreateRewards,
        StartGacha,
        StartRolling,
        Rolling,
        EndRolling,
        SelectReward,
        SelectedReward,
        YouWinScaleUp,
        YouWinScaleDown,
    }

    private const string COINS = "coins";

    /// <summary>Seconds in which the banner grows, until it goes, and in which it goes.</summary>
    private const float BANNER_GROWS = 1;
    private const float BANNER_STAYS = 2;
    private const float BANNER_SHRINKS = 0.5f;

    [Bind("RewardsGrid")] private GachaReel m_reel = null!;
    [Bind("Roboto")] private GachaRobot m_robot = null!;
    [Bind("Friend")] private OwnFigure m_friend = null!;
    [Bind] private Button m_gachaButton = null!;
    [Bind] private Label m_gachaButtonLabel = null!;
    [Bind] private Label m_gachaPriceLabel = null!;
    [Bind] private CountingNumber m_coinsLabel = null!;
    [Bind] private SceneObject m_rotatingDial = null!;
    [Bind] private SceneObject m_gachaGlow = null!;
    [Bind] private SceneObject m_youWin = null!;
    [Bind] private SceneObject m_darkOverlay = null!;
    [Bind] private SpriteWidget m_light1 = null!;
    [Bind] private SpriteWidget m_light2 = null!;
    [Bind] private SpriteWidget m_light3 = null!;
    private GachaActivity m_activity = null!;
    private State m_state;
    private float m_timer;
    private float m_rollSpeed;
    private GachaRewardItem? m_selectedItem;

    /// <summary>Of the music, while it is silent for the reel.</summary>
    private float? m_originalVolume;

    public State state => m_state;

    private GachaConfig settings => m_activity.Settings;

    private static AvatarModel? payer => Player.instance?.avatar?.data;

    protected override void OnInit() => m_activity = (GachaActivity)ActivityBase.current!;

    protected override void OnShow(string? param, string? guid)
    {
        m_reel.Fill(m_activity.GachaRewards.Count);
        m_robot.Show(settings);
        StringManager.SetText(m_gachaButtonLabel, "ACTIVITY_GACHA_START_LABEL");
        m_gachaPriceLabel.Text = settings.GachaCost.ToString(CultureInfo.InvariantCulture);
        m_coinsLabel.Set(payer?.GetCurrencyBalance(COINS) ?? 0);
        ShowWin(false);
        SetState(State.Idle);
    }

    protected override void OnHide() => m_state = State.Loading;

    /// <summary>Whatever the way out, the machine falls silent and the music is back.</summary>
    protected override void OnDisabled()
    {
        RestoreMusic();
        if (m_activity != null)
            SoundEffectManager.Instance?.StopSound(m_activity.Sounds.GachaSequence);
    }

    // ---- Buttons

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
        {
            // Who leaves during a spin gives up its prize.
            m_state = State.Loading;
            ActivityBase.PlaySound(m_activity.Sounds.ClaimButton);
            m_activity.Finished();
        }
        else if (name == "GachaButton" && m_state == State.Idle)
            AskForSpin();
    }

    private void AskForSpin()
    {
        ActivityBase.PlaySound(m_activity.Sounds.GachaButton);
        if (payer?.HasCurrency(COINS, settings.GachaCost) != true)
            PopupManager.Instance?.Show("OkNotificationPopup", null, "ACTIVITY_GACHA_INSUFFICIENT_COINS", false);
        else
            PopupManager.Instance?.Show("OkCancelPopup", OnAnswered, $"ACTIVITY_GACHA_CONFIRM_POPUP|{settings.GachaCost}", false);
    }

    private void OnAnswered(bool canceled, string[]? param)
    {
        // Much may have happened since the question.
        if (canceled || Destroyed || m_state != State.Idle || payer is not { } avatar || !avatar.HasCurrency(COINS, settings.GachaCost))
            return;
        avatar.SubtractCurrency(COINS, settings.GachaCost);
        SetState(State.CreateRewards);
        m_activity.DispatchInAppPurchaseMade();
    }

    // ---- States

    private void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
        switch (state)
        {
            case State.Idle:
                m_gachaButton.Enabled = true;
                break;
            case State.CreateRewards:
                Utils.ShuffleList(m_activity.GachaRewards);
                m_reel.Lay(m_activity.GachaRewards, settings.ItemVisualWidth);
                m_coinsLabel.Value = payer!.GetCurrencyBalance(COINS);
                break;
            case State.StartGacha:
                m_gachaButton.Enabled = false;
                ShowWin(false);
                break;
            case State.StartRolling:
                m_originalVolume = MusicManager.instance?.GetVolume();
                MusicManager.instance?.SetVolume(0);
                ActivityBase.PlaySound(m_activity.Sounds.GachaSequence);
                m_robot.Hide();
                m_friend.Play("Hype");
                m_rollSpeed = Stage.Random.Range(settings.MinimumScrollSpeed, settings.MaximumScrollSpeed);
                break;
            case State.SelectReward:
                m_selectedItem = m_reel.FindNext();
                break;
            case State.SelectedReward:
                RestoreMusic();
                GiveReward(m_selectedItem!);
                ShowWin(true);
                m_friend.Play("Victory");
                break;
        }
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.CreateRewards:
                SetState(State.StartGacha);
                break;
            case State.StartGacha:
                SetState(State.StartRolling);
                break;
            case State.StartRolling:
                Roll(Easing.Apply(0, m_rollSpeed, m_timer, settings.AccellerationDuration, EasingType.IN_BACK), settings.AccellerationDuration, State.Rolling);
                break;
            case State.Rolling:
                Roll(m_rollSpeed, settings.FullSpeedScrollDuration, State.EndRolling);
                break;
            case State.EndRolling:
                Roll(Easing.Apply(m_rollSpeed, settings.SpeedWhenCenteringOnItem, m_timer, settings.DeccellerationDuration, EasingType.OUT_CUBIC), settings.DeccellerationDuration, State.SelectReward);
                break;
            case State.SelectReward:
                Move(settings.SpeedWhenCenteringOnItem);
                if (m_selectedItem!.Object.Position.X < 0.001f)
                    SetState(State.SelectedReward);
                break;
            case State.SelectedReward:
                SetState(State.YouWinScaleUp);
                break;
            case State.YouWinScaleUp:
                ScaleBanner(Easing.Apply(0.01f, 1, m_timer, BANNER_GROWS, EasingType.OUT_BACK), BANNER_STAYS, State.YouWinScaleDown);
                break;
            case State.YouWinScaleDown:
                ScaleBanner(Easing.Apply(1, 0.01f, m_timer, BANNER_SHRINKS, EasingType.IN_BACK), BANNER_SHRINKS, State.Idle);
                break;
        }
    }

    private void GiveReward(GachaRewardItem tile)
    {
        if (Player.instance?.GiveRewards([tile.RewardModel]) is { Length: 0 } && payer is { } avatar)
        {
            // Nobody can have this twice, and nobody pays for nothing.
            avatar.AddCurrency(COINS, settings.GachaCost);
            Player.instance.Save();
            tile.ShowPriceBack(settings.GachaCost);
        }
        m_coinsLabel.Value = payer?.GetCurrencyBalance(COINS) ?? 0;
    }

    private void RestoreMusic()
    {
        if (m_originalVolume is { } volume)
            MusicManager.instance?.SetVolume(volume);
        m_originalVolume = null;
    }

    // ---- What moves

    private void Roll(float distance, float duration, State next)
    {
        Move(distance);
        if (m_timer > duration)
            SetState(next);
    }

    private void Move(float distance)
    {
        m_reel.Move(distance);
        m_rotatingDial.LocalEuler += new Vector3(0, 0, settings.DialRotationSpeed);
        if (Stage.Random.Range(0, 3) == 1)
            PickLight().Name = Stage.Random.Range(0, 3) == 1 ? "small_light_001" : "small_light_off_001";
    }

    private SpriteWidget PickLight() => Stage.Random.Range(0, 3) switch { 0 => m_light1, 1 => m_light2, _ => m_light3 };

    private void ScaleBanner(float scale, float duration, State next)
    {
        m_youWin.LocalScale = new Vector3(scale);
        if (m_timer > duration)
            SetState(next);
    }

    private void ShowWin(bool won)
    {
        m_gachaGlow.Active = m_youWin.Active = m_darkOverlay.Active = won;
        m_youWin.LocalScale = new Vector3(0.01f);
        m_selectedItem?.SetSelected(won);
        if (won)
            m_light1.Name = m_light2.Name = m_light3.Name = "small_light_off_001";
    }
}
