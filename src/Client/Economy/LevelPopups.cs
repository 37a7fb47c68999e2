using System.Globalization;
using System.Numerics;

namespace Nuvra.Client.Economy;

/// <summary>Celebrates a new general level, and gives what it brings.</summary>
public class GradeUpPopup : PopupBase
{
    /// <summary>The record's tracked event for the last level whose rewards were given. The next session goes on from there.</summary>
    public const string LAST_LEVEL = "last_level_shown";

    private const float SCALE_DURATION = 0.6f;

    /// <summary>Seconds from one reward to the next.</summary>
    private const float NEXT_REWARD = 0.06f;

    /// <summary>How much larger a reward is that comes alone.</summary>
    private const float LONE_REWARD = 1.5f;

    /// <summary>Seconds, with a moment in which it stands still.</summary>
    private const float APPEARING_DURATION = 1;

    private static readonly Vector3 STARTING_SCALE = new(0.001f);

    [Bind] private Label m_wellDoneLabel = null!;
    [Bind] private Label m_headerLabel = null!;
    [Bind] private Label m_okLabel = null!;
    [Bind] private Label m_playerNameLabel = null!;
    [Bind] private SpriteWidget m_badgeSprite = null!;
    [Bind] private Label m_badgeNameLabel = null!;
    [Bind] private Label m_levelLabel = null!;
    [Bind] private SceneObject m_unlockedContent = null!;
    [Bind] private Grid m_rewardsGrid = null!;
    [Bind] private Label m_rewardsLabel = null!;
    [Bind("Row")] private Grid m_row = null!;
    private HUD? m_hud;
    private float m_appearTimer;

    protected override void OnInit() => Object.LocalScale = STARTING_SCALE;

    public override void Show(ClosedCallback? callback, string? param, bool immediate)
    {
        base.Show(callback, param, immediate);
        m_appearTimer = 0;
        Object.LocalScale = STARTING_SCALE;
    }

    protected override void OnShow(string? param)
    {
        m_hud = MenuManager.Instance?.GetScreen("HUD") as HUD;
        if (Player.instance?.avatar?.data is not { } record)
            return;
        var level = int.TryParse(param, CultureInfo.InvariantCulture, out var told) ? told : record.GetRank();
        StringManager.SetText(m_okLabel, "OK_NOTIFICATION_POPUP__MESSAGE_OK_LABEL");
        StringManager.SetText(m_wellDoneLabel, "LEVEL_UP_POPUP_WELLDONE");
        StringManager.SetText(m_headerLabel, "LEVEL_UP_POPUP_HEADER");
        StringManager.SetText(m_rewardsLabel, "LEVEL_UP_POPUP_REWARDS");
        m_playerNameLabel.Text = HebrewInput.HebrewFix(record.name ?? "");
        m_levelLabel.Text = level.ToString(CultureInfo.InvariantCulture);
        m_badgeSprite.Name = PlayerLevelManager.instance?.GetBadgeSpriteName(level) ?? "";
        m_badgeNameLabel.Text = StringManager.Instance?.GetString(PlayerLevelManager.instance?.GetBadgeName(level)) ?? "";
        ShowRewards(level);
        // Only now: the tiles show the amounts with the boosts of this moment, and so are they given.
        GiveRewards(record, level);
    }

    private void ShowRewards(int level)
    {
        var rewards = PlayerLevelUpRewardsManager.instance;
        m_rewardsGrid.Object.DestroyChildren();
        var tiles = rewards?.GetRewardObjects(level) ?? [];
        m_rewardsLabel.Object.Active = tiles.Length > 0;
        for (var i = 0; i < tiles.Length; i++)
        {
            Place(tiles[i], m_rewardsGrid.Object);
            if (tiles[i].Get<TweenScale>() is not { } pop)
                continue;
            pop.Delay = SCALE_DURATION + i * NEXT_REWARD;
            pop.Replay();
        }
        m_rewardsGrid.Arrange();
        m_rewardsGrid.Object.LocalScale = new Vector3(tiles.Length == 1 ? LONE_REWARD : 1);
        m_unlockedContent.DestroyChildren();
        m_unlockedContent.Active = false;
        if (rewards?.GetImage(level) is { } picture)
        {
            m_unlockedContent.Active = true;
            Place(picture, m_unlockedContent);
        }
        m_row.Arrange();
    }

    private static void Place(SceneObject thing, SceneObject container)
    {
        thing.SetParent(container, Keep.Nothing);
        thing.SetLayer(container.Layer);
    }

    /// <summary>A popup that another one covered is shown again, but a level pays once.</summary>
    private static void GiveRewards(AvatarModel record, int level)
    {
        if (level <= record.GetTrackedEvent(LAST_LEVEL) || PlayerLevelUpRewardsManager.instance is not { knowsRewards: true } rewards)
            return;
        record.SetTrackedEvent(LAST_LEVEL, level);
        rewards.GiveRewards(level);
        Player.instance!.Save();
    }

    protected override void OnHide() { }

    protected override void OnUpdate() { }

    protected override void OnFrameStep()
    {
        if (state != State.APPEARING)
        {
            base.OnFrameStep();
            return;
        }
        m_appearTimer += App.Clock.Delta;
        if (m_appearTimer > APPEARING_DURATION)
            SetState(State.SHOWING);
        else
            Object.LocalScale = new Vector3(Easing.Apply(STARTING_SCALE.X, 1, m_appearTimer, SCALE_DURATION, EasingType.OUT_BACK));
    }

    protected override void OnButtonClicked(string name)
    {
        var callback = m_callback;
        var isCanceled = name == "CloseButton";
        if (isCanceled)
            callback?.Invoke(true, null);
        m_popupManager?.Back();
        if (!isCanceled)
            callback?.Invoke(false, null);
        m_hud?.TriggerRewards();
    }
}

/// <summary>Celebrates a new level in one city: another star.</summary>
public class LocalLevelUpPopup : PopupBase
{
    public new enum State
    {
        Disabled = 0,
        Loading = 1,
        Idle = 2,
        Animate = 3,
    }

    private const float FADE_DURATION = 0.25f;
    private const float FALL_DURATION = 1;

    /// <summary>From which the new star falls onto its place.</summary>
    private const float HIGH_ABOVE = 4;

    private static readonly string[] CITIES = ["London", "Viz", "Kruger", "Devad", "Ruvuzizur", "Hollywood"];

    [Bind] private Label m_okLabel = null!;
    [Bind] private Label m_playerNameLabel = null!;
    [Bind] private Label m_wellDoneLabel = null!;
    [Bind] private Label m_headerLabel = null!;
    [Bind("Stars")] private SceneObject m_starsContainer = null!;
    private readonly Dictionary<string, SceneObject> m_cities = [];
    private SceneObject[] m_stars = [];
    private SpriteWidget? m_newStar;
    private State m_popupState;
    private float m_popupTimer;

    protected override void OnInit()
    {
        m_popupState = State.Loading;
        StringManager.SetText(m_wellDoneLabel, "LEVEL_UP_POPUP_WELLDONE");
        StringManager.SetText(m_headerLabel, "LEVEL_UP_POPUP_HEADER");
        m_stars = [.. m_starsContainer.Children.OrderBy(static star => star.Name, StringComparer.Ordinal)];
        foreach (var star in m_stars)
            star.Active = false;
        foreach (var city in CITIES)
        {
            var shown = m_cities[city.ToLowerInvariant()] = Object.Find(city)!;
            StringManager.SetText(shown.Find($"{city}Label")!.Get<Label>(), $"ZONE_GROUP_{city.ToUpperInvariant()}");
            shown.Active = false;
        }
        m_popupState = State.Idle;
    }

    protected override void OnShow(string? param)
    {
        var record = Player.instance?.avatar?.data;
        StringManager.SetText(m_okLabel, "OK_NOTIFICATION_POPUP__MESSAGE_OK_LABEL");
        m_playerNameLabel.Text = HebrewInput.HebrewFix(record?.name ?? "");
        foreach (var (city, shown) in m_cities)
            shown.Active = city == param?.Trim().ToLowerInvariant();
        var level = Math.Clamp(record?.GetLevelAtZone(param ?? "") ?? 0, 0, m_stars.Length);
        for (var i = 0; i < m_stars.Length; i++)
            ShowStar(m_stars[i].Require<SpriteWidget>(), i < level - 1);
        m_newStar = m_stars[Math.Max(0, level - 1)].Require<SpriteWidget>();
        m_newStar.Object.Active = true;
        // It is not there before it falls.
        SetAlpha(m_newStar, 0);
        m_popupState = State.Animate;
        m_popupTimer = 0;
    }

    private static void ShowStar(SpriteWidget star, bool isActive)
    {
        star.Object.Active = isActive;
        star.Object.LocalScale = Vector3.One;
        SetAlpha(star, 1);
    }

    private static void SetAlpha(SpriteWidget star, float alpha) => star.Color = star.Color with { A = alpha };

    protected override void OnHide() { }

    protected override void OnUpdate()
    {
        if (m_popupState != State.Animate)
            return;
        m_popupTimer += App.Clock.Delta;
        SetAlpha(m_newStar!, Easing.Apply(0, 1, m_popupTimer, FADE_DURATION, EasingType.LINEAR));
        m_newStar!.Object.LocalScale = new Vector3(Easing.Apply(HIGH_ABOVE, 1, m_popupTimer, FALL_DURATION, EasingType.OUT_BOUNCE));
        if (m_popupTimer > FALL_DURATION)
            m_popupState = State.Idle;
    }

    protected override void OnButtonClicked(string name)
    {
        var callback = m_callback;
        m_popupManager?.Back();
        callback?.Invoke(false, null);
    }
}
