using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>Which clip an avatar plays: for what it is told, and for what it does when nobody tells it anything.</summary>
public sealed class MovementTests : IDisposable
{
    private readonly LoggedInPlayer m_game;
    private readonly AvatarVisual m_look;
    private readonly AvatarAnimation m_animation;

    public MovementTests()
    {
        var packages = new PackageSource();
        packages.Offer("avatar-model", PackageSource.Hash('1'), new Dictionary<string, Asset>
        {
            ["avatar"] = new Template("""
                <object name="avatar"><clips>
                  <clip name="Stand" length="1"/><clip name="Sit" length="1"/><clip name="Pose" length="1"/><clip name="Walk" length="1" wrap="loop"/><clip name="Limp" length="1" wrap="loop"/>
                  <clip name="Hop" length="1"/><clip name="Jump" length="1"/><clip name="Drum" length="1"/>
                </clips></object>
                """),
            ["avatar-animations"] = new TextAsset("""
                <AvatarAnimations>
                  <Animation id="Idle"><Clip name="Stand"/></Animation><Animation id="CarIdle"><Clip name="Sit"/></Animation><Animation id="UIIdle"><Clip name="Pose"/></Animation>
                  <Animation id="WalkLoop"><Clip name="Walk"/><Clip name="Limp"/></Animation>
                  <Animation id="Joy"><Clip name="Hop"/><Clip name="Jump"/></Animation><Animation id="Joy"><Clip name="Drum"/></Animation><Animation id="Nothing"/>
                </AvatarAnimations>
                """),
        });
        m_game = new LoggedInPlayer(packages: packages);
        m_game.LoadBodies();
        var figure = packages.Wire.Stage.Create("Figure");
        m_look = figure.Add<AvatarVisual>();
        m_look.InitializeOffline(AvatarModel.Gender.Female, 9);
        m_animation = figure.Add<AvatarAnimation>();
        m_animation.Init();
    }

    public void Dispose() => m_game.Dispose();

    /// <summary>Each case: what happens one after the other, and the clip that plays at the end, in brackets if it has ended.</summary>
    [Theory]
    [InlineData("stand wait", "Stand")]
    [InlineData("stand car", "Sit")]
    [InlineData("stand car walk", "Sit")]
    [InlineData("stand car foot", "Stand")]
    [InlineData("screen pose wait", "Pose")]
    [InlineData("screen pose stand walk", "Pose")]
    [InlineData("screen pose car", "Sit")]
    [InlineData("stand Drum", "Drum")]
    [InlineData("stand Drum wait", "(Drum)")]
    [InlineData("stand Nothing", "Stand")]
    [InlineData("stand lent Drum car", "Stand")]
    public void It_plays_what_fits_where_it_is(string happens, string clip)
    {
        foreach (var step in happens.Split(' '))
            Play(step);
        var player = m_look.avatarAnimation!;
        Assert.Equal(clip, player.Playing ? player.Current : $"({player.Current})");
    }

    [Fact]
    public void Variants_take_turns_but_a_walk_stays_as_it_began()
    {
        var seen = new HashSet<string>();
        for (var i = 0; i < 50; i++)
        {
            m_animation.PlayEmote("Joy", isCrossfade: false);
            seen.Add(m_look.avatarAnimation!.Current);
        }
        Assert.Equal(["Hop", "Jump"], seen.Order());
        Play("walk");
        var walk = m_look.avatarAnimation!.Current;
        for (var i = 0; i < 50; i++)
        {
            Play("walk");
            Assert.Equal(walk, m_look.avatarAnimation.Current);
        }
    }

    private void Play(string step)
    {
        switch (step)
        {
            case "stand":
                m_animation.PlayIdle(true);
                break;
            case "pose":
                m_animation.PlayUIIdle(true);
                break;
            case "walk":
                m_animation.PlayMove();
                break;
            case "car" or "foot":
                m_animation.isInCar = step == "car";
                break;
            case "screen":
                m_animation.SetMode(AvatarAnimation.AnimationMode.UI);
                break;
            case "lent":
                m_animation.SetMode(AvatarAnimation.AnimationMode.ManualOverride);
                break;
            case "wait":
                for (var i = 0; i < 30; i++)
                    m_game.Step(0.05f);
                break;
            default:
                m_animation.PlayEmote(step, isCrossfade: true);
                break;
        }
    }
}
