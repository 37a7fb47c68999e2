using System.Globalization;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Client.World;
using Nuvra.Engine;
using Check = Nuvra.Client.Goals.PrerequisitesValidator.PrerequisiteCheck;

namespace Nuvra.Client.Tests;

/// <summary>How experience becomes levels, what those open, and what they bring.</summary>
public sealed class LevelTests : IDisposable
{
    private const string Levels = """
        <Levels>
          <LevelGroup id="general"><a xp="100"/><b xp="200"/><c xp="300"/></LevelGroup>
          <LevelGroup id="viz"><a xp="60"/></LevelGroup>
          <LevelGroup id="viz"><a xp="1"/></LevelGroup>
          <LevelGroup id="empty"/>
          <Segments>
            <Segment rank="1" minimumLevel="1" maximumLevel="2"/>
            <Segment rank="2" minimumLevel="4"/>
          </Segments>
        </Levels>
        """;

    private const string Rewards = """
        <Levels>
          <Level><Rank>1</Rank><Rewards><a guid="coins" type="Currency" count="100"/><b guid="coins" type="Currency" count="5"/></Rewards><Image>art:news</Image></Level>
          <Level><Rank>2</Rank><Rewards><a guid="coins" type="Currency" count="1"/></Rewards><BonusRewards><a guid="coins" type="Currency" count="30"/></BonusRewards></Level>
          <Level><Rank>2</Rank><Rewards><a guid="coins" type="Currency" count="7"/></Rewards></Level>
        </Levels>
        """;

    private readonly LoggedInPlayer m_player;
    private readonly PlayerLevelManager m_levels;
    private readonly List<string> m_told = [];

    public LevelTests()
    {
        var packages = new PackageSource();
        packages.Offer("data_he_il", PackageSource.Hash('1'), ("levels", Levels), ("rank-popup-config", Rewards));
        packages.Offer("art", PackageSource.Hash('2'), new Dictionary<string, Asset> { ["news"] = new Texture(new Picture(1, 1)) });
        // Without the session there is no language, either.
        packages.Offer("ui_popups_", PackageSource.Hash('3'), new Dictionary<string, Asset>
        {
            ["RankUpPopup/LevelRewardItem"] = new Template("""
                <object name="Tile">
                  <LevelUpReward/>
                  <object name="ItemGlow"/><object name="ItemIcon"><picture/></object><object name="ItemName"><label/></object>
                  <object name="EmoticonSprite"><sprite/></object><object name="Coin"><sprite/></object>
                </object>
                """),
            ["RankUpPopup/UnlockedTexture"] = new Template("<object name='News'><picture/><LevelUpTexture/></object>"),
        });
        m_player = new LoggedInPlayer("""{"currencies":[{"guid":"coins","balance":99}]}""", packages: packages);
        m_levels = m_player.Start<PlayerLevelManager>();
        for (var i = 0; i < 50 && !m_levels.initialized; i++)
            m_player.Step();
        PlayerLevelManager.OnAvatarLevelUp += (id, level) => m_told.Add($"{id} rises to {level}");
        PlayerLevelManager.OnXpChange += (id, level) => m_told.Add($"{id} is {level}");
    }

    public void Dispose() => m_player.Dispose();

    private AvatarModel Record => m_player.Player.avatar!.data!;

    [Theory]
    [InlineData("general", 0, 100, 1, "general is 1")]
    [InlineData("general", 0.5f, 300, 2.1667f, "general rises to 1, general rises to 2, general is 2")]
    [InlineData("general", 2.5f, 1000, 3, "general rises to 3, general is 3")]
    [InlineData("general", 3, 50, 3, "general is 3")]
    [InlineData("general", 1.25f, 0, 1.25f, "general is 1")]
    [InlineData("viz", 0, 30, 0.5f, "viz is 0")]
    [InlineData("mars", 0, 30, 0, "")]
    public void Experience_becomes_levels(string id, float before, float amount, float after, string told)
    {
        Record.SetExpAtZone(id, before);
        m_levels.AddExpToCurrentPlayer(id, amount);
        Assert.Equal(after, Record.GetLevelAtZone(id) + Record.GetExpAtZone(id), 0.001f);
        Assert.Equal(told, string.Join(", ", m_told));
    }

    [Fact]
    public void A_level_that_was_filled_in_small_steps_is_full()
    {
        Record.SetExpAtZone("general", 1);
        for (var i = 0; i < 20; i++)
            m_levels.AddExpToCurrentPlayer("general", 10);
        Assert.Equal((2, 0), (Record.GetRank(), Record.GetExpAtZone("general")));
    }

    [Theory]
    [InlineData(0, "", "", -1)]
    [InlineData(2, "Guest", "BADGE_GUEST", 1)]
    [InlineData(3, "Guest", "BADGE_GUEST", -1)]
    [InlineData(40, "Visitor", "BADGE_VISITOR", 2)]
    public void A_level_belongs_to_a_rank(int level, string badge, string name, int rank) =>
        Assert.Equal((badge, name, rank), (m_levels.GetBadgeSpriteName(level), m_levels.GetBadgeName(level), m_levels.GetSegement(level)));

    [Theory]
    [InlineData("viz", 60)]
    [InlineData("empty", 1)]
    [InlineData("mars", 1)]
    public void Whoever_asks_for_levels_gets_some(string zone, int first) => Assert.Equal(first, m_levels.GetLevelsAtZone(zone)[0]);

    [Theory]
    [InlineData("", "", PrerequisitesValidator.ErrorDisplay.None)]
    [InlineData("general 4", "", PrerequisitesValidator.ErrorDisplay.None)]
    [InlineData("viz 3, general 5, viz 1", "XpZone 3>1, XpGeneral 5>4", PrerequisitesValidator.ErrorDisplay.XpGeneral)]
    [InlineData("viz 3, coins 100", "XpZone 3>1, Currency 100>99", PrerequisitesValidator.ErrorDisplay.XpZone)]
    [InlineData("coins 99, coins 100", "Currency 100>99", PrerequisitesValidator.ErrorDisplay.Currency)]
    [InlineData("general 5, mail 1", "XpGeneral 5>4, Validation 1>0", PrerequisitesValidator.ErrorDisplay.Validation)]
    public void What_is_missing_is_found_and_the_weightiest_is_told(string needed, string missing, PrerequisitesValidator.ErrorDisplay display)
    {
        Record.SetExpAtZone("general", 4.9f);
        Record.SetExpAtZone("viz", 1);
        var parts = needed.Split(", ", StringSplitOptions.RemoveEmptyEntries).Select(static part => part.Split(' '))
            .Select(static part => (Id: part[0], Value: float.Parse(part[1], CultureInfo.InvariantCulture))).ToList();
        var errors = PrerequisitesValidator.Validate(
            parts.Where(static part => part.Id != "coins").Select(static part => new PrerequisiteModel
            {
                type = part.Id == "mail" ? PrerequisiteModel.PrerequisiteType.Validation : PrerequisiteModel.PrerequisiteType.Level, guid = part.Id, value = part.Value,
            }),
            parts.Where(static part => part.Id == "coins").Select(static part => new CurrencyModel { guid = part.Id, balance = part.Value }));
        Assert.Equal(missing, string.Join(", ", (errors.errors ?? []).Select(static error => $"{error.check} {error.expected}>{error.available}")));
        Assert.Equal((missing == "", display), (errors.valid, PrerequisitesValidator.GetErrorToDisplay(errors)));
        Assert.Equal(missing.Contains("Currency", StringComparison.Ordinal), errors.Contains(Check.Currency));
    }

    [Fact]
    public void Whoever_asks_gets_words_of_its_own()
    {
        var popups = m_player.Start<PlayerTests.Popups>();
        foreach (var name in new[] { "MissingGlobalLevelPopup", "MissingLocalLevelPopup", "MissingCurrencyPopup" })
            popups.Register(name, App.stage.Create(name).Add<PopupTests.NotedPopup>());
        Assert.Equal("MissingGlobalLevelPopup ENTER_ROOM_MISSING_XP_GENERAL|4.5|Visitor", Tell(App.stage.Create("Session").Add<ChatManager>(), Check.XpGeneral, 4.5f));
        Assert.Equal("MissingLocalLevelPopup BUY_ROOM_MISSING_XP_ZONE|3", Tell(App.stage.Create("Store").Add<PlayerRoomStore>(), Check.XpZone, 3));
        Assert.Equal("MissingCurrencyPopup ", Tell(this, Check.Currency, 3));

        string Tell(object source, Check check, float expected)
        {
            PrerequisitesValidator.DisplayError(source, new PrerequisitesValidator.PrerequisiteErrors(new PrerequisitesValidator.PrerequisiteError(check, expected, 0, "")));
            return $"{popups.currentPopupName} {((PopupTests.NotedPopup)popups.GetCurrentPopup()!).Param}";
        }
    }

    [Fact]
    public void A_passport_tells_the_coins_of_whoever_it_belongs_to()
    {
        var coins = new Template("<object name='Tab'><PassportCoins/><object name='CoinsLabel'><label text='?'/></object></object>").Make(App.stage).Require<PassportCoins>();
        Assert.Equal("", Show());
        coins.Init(new CurrentAvatar(m_player.Player.avatar!));
        Assert.Equal("99", Show());
        Record.AddCurrency("coins", 12381);
        Assert.Equal("12,480", Show());

        string Show()
        {
            coins.SetAmount(coins.GetBalance());
            return coins.Object.Find("CoinsLabel")!.Require<Label>().Text;
        }
    }

    [Theory]
    [InlineData(1, 2, true, 204)]
    [InlineData(2, 1, false, 129)]
    [InlineData(3, 0, false, 99)]
    public void A_level_brings_what_its_first_entry_says(int level, int tiles, bool hasPicture, int coins)
    {
        var rewards = m_player.Start<PlayerLevelUpRewardsManager>();
        m_player.Source.Step(50);
        Assert.Equal(tiles, rewards.GetRewardObjects(level).Length);
        var picture = rewards.GetImage(level);
        m_player.Source.Step(50);
        Assert.Equal(hasPicture, picture?.Require<PictureWidget>().Texture != null);
        rewards.GiveRewards(level);
        Assert.Equal(coins, Record.GetCurrencyBalance("coins"));
    }

    [Fact]
    public void A_missing_file_keeps_nobody_waiting_for_ever()
    {
        using var player = new LoggedInPlayer();
        var levels = player.Start<PlayerLevelManager>();
        Assert.False(levels.initialized);
        player.Source.Step(10);
        Assert.True(levels.initialized);
        Assert.Equal(1, levels.GetLevelsAtZone("viz")[0]);
    }
}
