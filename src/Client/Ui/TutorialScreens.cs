using System.Globalization;

namespace Nuvra.Client.Ui;

/// <summary>Greets a new player with a chest full of coins. Its button ends the first tour and pays for it.</summary>
public class FTUEScreen : MenuScreen
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        Idle = 2,
        CountingCoins = 3,
        Done = 4,
    }

    private const float COUNTING_DURATION = 1;
    private const string COINS = "coins";

    private static readonly Color s_emptyColor = new(156 / 255f, 128 / 255f, 64 / 255f, 1);
    private static readonly Color s_filledColor = new(240 / 255f, 186 / 255f, 58 / 255f, 1);

    /// <summary>Seconds before the chest opens.</summary>
    [Field] public float Duration;

    private Label? m_titleLabel;
    private Label? m_bodyLabel;
    private Label? m_okLabel;
    private Label? m_chatLabel;
    private SceneObject? m_closed;
    private SceneObject? m_open;
    private Label? m_coinsAmountLabel;
    private int m_amountOfCoinsRewarded;
    private State m_state;
    private float m_timer;

    public State state => m_state;

    protected override void OnInit()
    {
        SetState(State.Loading);
        Binding.BindComponent(this, ref m_titleLabel, "TitleLabel");
        Binding.BindComponent(this, ref m_bodyLabel, "BodyLabel");
        Binding.BindComponent(this, ref m_okLabel, "OkLabel");
        Binding.BindComponent(this, ref m_chatLabel, "ChatLabel");
        Binding.BindGameObject(this, ref m_closed, "Closed");
        Binding.BindGameObject(this, ref m_open, "Open");
        Binding.BindComponent(this, ref m_coinsAmountLabel, "CoinAmountLabel");
        m_open!.Active = false;
        StringManager.SetText(m_titleLabel, "TUTORIAL_POPUP__TITLE");
        StringManager.SetText(m_bodyLabel, "TUTORIAL_POPUP__BODY");
        StringManager.SetText(m_okLabel, "OK_NOTIFICATION_POPUP__MESSAGE_BEGIN_LABEL");
        StringManager.SetText(m_chatLabel, "HUD__TYPE_HERE_LABEL");
        ShowCoins(0, s_emptyColor);
        m_amountOfCoinsRewarded = Config.Instance?.GetValue("ftue_coins_amount", 0) ?? 0;
    }

    /// <summary>The chest's movement calls it once the lid is open.</summary>
    public void StartCoinsAnimation()
    {
        // The movement runs again each time the screen is shown, but coins are counted once.
        if (m_state == State.Idle)
            SetState(State.CountingCoins);
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.Loading when m_timer >= Duration:
                m_closed!.Active = false;
                m_open!.Active = true;
                SetState(State.Idle);
                break;
            case State.CountingCoins:
                ShowCoins((int)Easing.Apply(0, m_amountOfCoinsRewarded, m_timer, COUNTING_DURATION, EasingType.OUT_CUBIC), s_filledColor);
                if (m_timer >= COUNTING_DURATION)
                    SetState(State.Done);
                break;
        }
    }

    protected override void OnButtonClicked(string name)
    {
        if (name != "OkButton")
            return;
        App.Log.Info("[FTUEScreen] FTUE complete");
        var avatar = Player.instance?.avatar?.data;
        avatar?.SetTrackedEvent("ftue", 0);
        DailyBonusManager.instance?.DispatchClaimed();
        avatar?.AddCurrency(COINS, m_amountOfCoinsRewarded);
        if (PlayerLevelManager.instance is { } levels && levels.GetLevelsAtZone(AvatarModel.GENERAL_LEVEL) is [var first, ..])
            levels.AddExpToCurrentPlayer(AvatarModel.GENERAL_LEVEL, first);
        m_menuManager?.SetScreen("HUD", true);
        PopupManager.Instance?.Show("TutorialCompletePopup", null, null, false);
    }

    private void SetState(State next)
    {
        m_state = next;
        m_timer = 0;
        if (next is State.Idle or State.CountingCoins)
            ShowCoins(0, s_filledColor);
    }

    private void ShowCoins(int amount, Color color)
    {
        m_coinsAmountLabel!.Text = amount.ToString("n0", CultureInfo.InvariantCulture);
        m_coinsAmountLabel.Color = color;
    }
}

/// <summary>Lets a new player choose what to do first.</summary>
public class TutorialScreen : MenuScreen
{
    [Field] public string AdventureStoryline = "";
    [Field] public string GamesStoryline = "";
    [Field] public string FriendsStoryline = "";

    private Label? m_titleLabel;
    private Label? m_bodyLabel;
    private Label? m_adventureLabel;
    private Label? m_gamesLabel;
    private Label? m_friendsLabel;

    protected override void OnInit()
    {
        Binding.BindComponent(this, ref m_titleLabel, "TitleLabel");
        Binding.BindComponent(this, ref m_bodyLabel, "BodyLabel");
        Binding.BindComponent(this, ref m_adventureLabel, "AdventureLabel");
        Binding.BindComponent(this, ref m_gamesLabel, "GamesLabel");
        Binding.BindComponent(this, ref m_friendsLabel, "FriendsLabel");
    }

    protected override void OnShow(string? param, string? guid)
    {
        HebrewInput.SetLabelReversed(StringManager.Format("TUTORIAL_SCREEN__TITLE_LABEL"), ref m_titleLabel!);
        HebrewInput.SetLabelReversed(StringManager.Format("TUTORIAL_SCREEN__BODY_LABEL"), ref m_bodyLabel!);
        HebrewInput.SetLabelReversed(StringManager.Format("TUTORIAL_SCREEN__ADVENTURE_LABEL"), ref m_adventureLabel!);
        HebrewInput.SetLabelReversed(StringManager.Format("TUTORIAL_SCREEN__GAMES_LABEL"), ref m_gamesLabel!);
        HebrewInput.SetLabelReversed(StringManager.Format("TUTORIAL_SCREEN__FRIENDS_LABEL"), ref m_friendsLabel!);
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "ExitButton":
                m_menuManager?.Back();
                break;
            case "AdventureButton":
                MissionManager.instance?.StartStoryline(AdventureStoryline);
                break;
            case "GamesButton":
                MissionManager.instance?.StartStoryline(GamesStoryline);
                break;
            case "FriendsButton":
                MissionManager.instance?.StartStoryline(FriendsStoryline);
                break;
        }
    }
}

/// <summary>A page with a title and a text, for templates.</summary>
public class FTUEPage : Component
{
    private Label? m_title;
    private Label? m_body;

    public void Init()
    {
        Binding.BindComponent(this, ref m_title, "Title");
        Binding.BindComponent(this, ref m_body, "Body");
    }

    public void SetLabels(string title, string body)
    {
        HebrewInput.SetLabelReversed(title, ref m_title!);
        HebrewInput.SetLabelReversed(body, ref m_body!);
    }
}
