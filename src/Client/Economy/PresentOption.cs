/*
 * Draws the choices of a present and keeps track of which one is picked. PresentChoice.Show
 * switches on one of two layouts, wraps its option objects in new PresentOption instances and
 * hands out the rewards. An option with a picture then moves from LoadingData through LoadingImage
 * to Ready as Step is called; the others are drawn at once. Presses go through Press to
 * SelectItem, which moves the highlight and enables the accept button only while a reward is
 * selected. Before Show and after Hide there are no options, and Step does nothing.
 */
using System.Globalization;

namespace Nuvra.Client.Economy;

/// <summary>One of the things between which a present lets choose.</summary>
public sealed class PresentOption
{
    public enum State
    {
        Inactive = 0,
        LoadingData = 1,
        LoadingImage = 2,
        Ready = 3,
    }

    private readonly SpriteWidget m_highlight;
    private readonly PictureWidget m_itemTexture;
    private readonly SpriteWidget m_coinSprite;
    private readonly SpriteWidget m_emoticonSprite;
    private readonly SpriteWidget m_logo;
    private readonly SpriteWidget m_spinner;
    private readonly Label m_countLabel;
    private AssetRequest? m_iconRequest;

    public PresentOption(SceneObject root)
    {
        // Set first, because Part looks up the widgets below Root.
        Root = root;
        m_highlight = Part<SpriteWidget>("SelectedHighlight");
        m_itemTexture = Part<PictureWidget>("ItemTexture");
        m_coinSprite = Part<SpriteWidget>("CoinSprite");
        m_emoticonSprite = Part<SpriteWidget>("EmoticonSprite");
        m_logo = Part<SpriteWidget>("Logo");
        m_spinner = Part<SpriteWidget>("Spinner");
        m_countLabel = Part<Label>("CountLabel");
        // PresentChoice.Show builds new instances over the same scene objects, so a highlight or
        // picture left from the last present is made transparent here.
        foreach (var hidden in new Widget[] { m_highlight, m_itemTexture, m_coinSprite, m_emoticonSprite, m_countLabel })
            Fade(hidden, 0);
        Fade(m_logo, 1);
        Fade(m_spinner, 1);
    }

    public SceneObject Root { get; }

    public RewardModel? Reward { get; private set; }

    public State state { get; private set; }

    public bool IsHighlighted
    {
        set => Fade(m_highlight, value ? 1 : 0);
    }

    /// <param name="reward">What it is.</param>
    /// <param name="hasPicture">It has one of its own, which must be loaded.</param>
    public void Show(RewardModel reward, bool hasPicture)
    {
        // Stays null for an option that got no choice, and SelectItem refuses to select such an
        // option.
        Reward = reward;
        if (hasPicture)
        {
            reward.Init();
            state = State.LoadingData;
        }
        else
            Display();
    }

    /// <summary>
    /// Both tests run in one call, so a picture that is loaded at once is shown in the same step.
    /// While the data is not ready or FindPicture gives null, the state stays LoadingData and the
    /// next call tries again.
    /// </summary>
    public void Step()
    {
        if (state == State.LoadingData && Reward is { ready: true } reward && FindPicture(reward) is { } picture)
        {
            m_iconRequest = PackageManager.instance!.GetAsset(picture);
            state = State.LoadingImage;
        }
        if (state == State.LoadingImage && m_iconRequest!.state == AsyncState.Success)
            Display();
    }

    private static string? FindPicture(RewardModel reward) => reward.rewardType == RewardModel.RewardType.Buff
        ? BuffsManager.instance?.GetBuffFromID(reward.guid) is { } buff ? $"{BuffsManager.package}:{buff.rewardIconName}" : null
        : reward.itemData?.icon;

    private void Display()
    {
        state = State.Ready;
        Fade(m_logo, 0);
        Fade(m_spinner, 0);
        var guid = Reward!.guid ?? "";
        switch (Reward.rewardType)
        {
            case RewardModel.RewardType.Currency:
                ShowAmount("general_coin_icon");
                break;
            case RewardModel.RewardType.XP:
                // A guid of "london" gives "london_stars"; one outside these three gives
                // "xp_icon".
                ShowAmount(guid is "london" or "viz" or "kruger" ? $"{guid}_stars" : "xp_icon");
                break;
            case RewardModel.RewardType.Emoticon:
                m_emoticonSprite.Atlas = EmoticonManager.instance?.pictures ?? m_emoticonSprite.Atlas;
                m_emoticonSprite.Name = guid;
                Fade(m_emoticonSprite, 1);
                break;
            default:
                if (m_iconRequest?.result is not Texture picture)
                    break;
                m_itemTexture.Texture = picture;
                Fade(m_itemTexture, 1);
                break;
        }
    }

    private void ShowAmount(string sprite)
    {
        m_coinSprite.Name = sprite;
        m_countLabel.Text = Reward!.count.ToString(CultureInfo.InvariantCulture);
        Fade(m_coinSprite, 1);
        Fade(m_countLabel, 1);
    }

    private T Part<T>(string name) where T : class => Root.Find(name)!.Require<T>();

    private static void Fade(Widget widget, float alpha) => widget.Color = widget.Color.WithAlpha(alpha);
}

/// <summary>The layouts of a present: "Single" for one thing, "Multiple" for a choice of up to three.</summary>
internal sealed class PresentChoice(SceneObject owner, Button accept, Func<RewardModel.RewardType, bool> hasPicture)
{
    /// <summary>
    /// Goes together with the names in Press: a fourth option would need its name there too.
    /// </summary>
    private const int MOST = 3;

    private readonly SceneObject m_single = owner.Find("Single")!;
    private readonly SceneObject m_multiple = owner.Find("Multiple")!;
    private PresentOption[] m_options = [];

    /// <summary>-1 for none.</summary>
    public int SelectedIndex { get; private set; } = -1;

    public RewardModel? Selected => SelectedIndex < 0 ? null : m_options[SelectedIndex].Reward;

    public void Show(IReadOnlyList<RewardModel> choices)
    {
        var isSingle = choices.Count == 1;
        m_single.Active = isSingle;
        m_multiple.Active = !isSingle;
        var layout = isSingle ? m_single : m_multiple;
        m_options = [.. Enumerable.Range(1, isSingle ? 1 : MOST).Select(i => new PresentOption(layout.Find(string.Create(CultureInfo.InvariantCulture, $"Option{i}"))!))];
        // Of four choices the first three are shown; of two, the third option keeps a null Reward.
        for (var i = 0; i < Math.Min(m_options.Length, choices.Count); i++)
            m_options[i].Show(choices[i], hasPicture(choices[i].rewardType));
        if (!isSingle)
        {
            // Comes before Arrange, so that the grid is laid out with the third option already off
            // when there are two choices.
            m_options[^1].Root.Active = choices.Count != 2;
            m_multiple.Find("Choices")!.Require<Grid>().Arrange();
        }
        // Must follow the loop, since SelectItem accepts only an option whose Reward is set. A
        // single reward is selected at once and can be accepted while its picture still loads.
        SelectItem(isSingle ? 0 : -1);
    }

    /// <summary>Chooses by the name of a button; false for any other name.</summary>
    public bool Press(string button)
    {
        if (button is not ("Option1" or "Option2" or "Option3"))
            return false;
        // For "Option3", '3' - '1' is 2, the last index. Pressing an option without a reward
        // clears the selection, yet still counts as handled.
        SelectItem(button[^1] - '1');
        return true;
    }

    private void SelectItem(int index)
    {
        // If Show is called again without Hide, the index may come from the earlier layout: 2 from
        // three options does not fit a single one.
        if (SelectedIndex >= 0 && SelectedIndex < m_options.Length)
            m_options[SelectedIndex].IsHighlighted = false;
        SelectedIndex = index < m_options.Length && index >= 0 && m_options[index].Reward != null ? index : -1;
        accept.Enabled = SelectedIndex >= 0;
        if (SelectedIndex >= 0)
            m_options[SelectedIndex].IsHighlighted = true;
    }

    public void Step() => Array.ForEach(m_options, static option => option.Step());

    public void Hide()
    {
        // Brings back the third option that Show switched off for two choices.
        Array.ForEach(m_options, static option => option.Root.Active = true);
        m_options = [];
        SelectedIndex = -1;
    }

    /// <summary>Tells the reports what was chosen.</summary>
    public static void Report(RewardModel reward) => AnalyticsManager.Instance?.ReportEvent("present_given", new() { ["itemName"] = reward.guid ?? "" });
}
