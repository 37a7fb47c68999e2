using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>Buttons that open when the player has what it takes.</summary>
public sealed class LockTests : IDisposable
{
    private const string Config = """
        <ButtonPrerequisites>
          <Button id="events"><a><prereqType>level</prereqType><guid>general</guid><value>2</value></a></Button>
          <Button id="letters"><a><prereqType>validation</prereqType><value>1</value></a></Button>
        </ButtonPrerequisites>
        """;

    private const string Lock = """
        <object name="Lock">
          <panel/>
          <object name="lock-icon"><object name="Level"><label text="?"/></object></object>
          <object name="lock-mail"/>
        </object>
        """;

    private readonly PackageSource m_packages = new();
    private LoggedInPlayer? m_player;

    public void Dispose() => m_packages.Dispose();

    /// <param name="config">None if it cannot be loaded.</param>
    /// <param name="picture">What the lock looks like.</param>
    private UIPrerequisitesManager Begin(string? config, string picture = "Templates/LockTemplate")
    {
        m_packages.Offer("data_he_il", PackageSource.Hash('1'), config == null ? [] : [("button_prerequisites", config)]);
        m_packages.Offer("ui_sharedart", PackageSource.Hash('2'), new Dictionary<string, Asset> { [picture] = new Template(Lock) });
        m_player = new LoggedInPlayer("""{"levels":[{"guid":"general","xp":1.9}]}""", packages: m_packages);
        m_player.Start<PrerequisitesValidator>();
        return m_player.Start<UIPrerequisitesManager>();
    }

    private SceneObject Show(string id)
    {
        var button = new Template($"<object name='Events'><sprite size='100 100'/><button/><ButtonPrerequisite buttonId='{id}' positionOffset='30 20'/></object>").Make(App.stage);
        Wait(1);
        return button;
    }

    [Fact]
    public void A_lock_shows_what_is_missing_and_goes_when_it_is_there()
    {
        var manager = Begin(Config);
        Wait(1);
        Assert.True(manager.initialized);
        Assert.True(Show("unheard of").Require<Button>().Enabled);
        Assert.Equal((false, true), (Show("letters").Find("lock-icon")!.Active, Show("letters").Find("lock-mail")!.Active));

        var button = Show("events");
        Assert.False(button.Require<Button>().Enabled);
        Assert.Equal("2", button.Find("Level")!.Require<Label>().Text);
        m_player!.Player.avatar!.data!.SetExpAtZone("general", 2);
        Wait(10);
        Assert.Equal((true, false), (button.Require<Button>().Enabled, button.Find("Lock")!.Active));
    }

    [Theory]
    [InlineData(null)]
    [InlineData("<ButtonPrerequisites><Button id='events'")]
    [InlineData("<ButtonPrerequisites><Button id='events'/><Button id='events'/></ButtonPrerequisites>")]
    public void Without_a_configuration_nobody_waits_and_nothing_is_locked(string? config)
    {
        var manager = Begin(config);
        Wait(6);
        Assert.True(manager.initialized);
        Assert.True(Show("events").Require<Button>().Enabled);
    }

    [Fact]
    public void A_lock_that_cannot_be_loaded_is_asked_for_every_ten_seconds()
    {
        Begin(Config, picture: "Templates/Another");
        Wait(1);
        var complaints = 0;
        App.Log.Written += (_, text) => complaints += text.Contains("Template load error", StringComparison.Ordinal) ? 1 : 0;
        var button = Show("events");
        Wait(24);
        Assert.Equal((3, true), (complaints, button.Require<Button>().Enabled));
    }

    private void Wait(float seconds)
    {
        for (var time = 0f; time <= seconds; time += 0.1f)
            m_player!.Step(0.1f);
    }
}
