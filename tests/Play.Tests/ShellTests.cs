using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

/// <summary>Sounds, music and long texts, with the fonts and files of the game.</summary>
[Collection("One game at a time")]
public sealed class ShellTests : IDisposable
{
    private readonly TestGame m_game = new("he_IL");

    public ShellTests() => m_game.EnterWorld();

    public void Dispose() => m_game.Dispose();

    [Theory]
    [InlineData("This is a long English text that somebody wrote while the game itself speaks Hebrew to everybody.")]
    [InlineData("זה טקסט ארוך בעברית, עם Green Island Beach Club באמצע, והוא ממשיך עוד קצת כדי לתפוס שורות.")]
    public void Long_texts_are_read_from_the_top(string text)
    {
        var label = PopupManager.Instance!.GetPopup("OkNotificationPopup")!.Object.Find("MessageLabel")!.Require<Label>();
        HebrewInput.SetLabelReversed(HebrewInput.HebrewFix(text), ref label);
        var lines = label.Text.Split('\n');
        Assert.True(lines.Length > 1);
        Assert.Equal(text, string.Join(' ', lines.Select(static line => RightToLeft.Fix(line).Trim())));
    }

    [Fact]
    public void A_sound_whose_file_comes_late_is_as_loud_as_effects_are_by_then()
    {
        var sounds = SoundEffectManager.Instance!;
        Assert.Null(sounds.Play("Viz squeak"));
        sounds.SetVolume(0.5f);
        m_game.RunUntil(() => sounds.isSoundPlaying("Viz squeak"), atMost: 5);
        Assert.Equal(0.5f, m_game.Stage.Lookup.All<SoundEffect>().First(static effect => effect.Id == "Viz squeak").volume);
    }

    [Fact]
    public void A_sound_that_a_long_frame_outran_is_still_heard_to_its_end()
    {
        var sounds = SoundEffectManager.Instance!;
        sounds.Play("Viz squeak");
        m_game.RunUntil(() => sounds.isSoundPlaying("Viz squeak"), atMost: 5);
        var source = m_game.Stage.Audio.Sources.Single(static source => source.Sound!.Name == "viz-landing:duck_squeak");
        m_game.Stage.Step(1);
        m_game.Run(0.1f);
        Assert.False(sounds.isSoundPlaying("Viz squeak"));
        sounds.Play("Viz bell");
        m_game.Run(0.1f);
        // At 0 a device would cut it off.
        Assert.Equal(source.Sound!.Length, source.Position);
    }

    [Fact]
    public void A_sound_that_goes_on_and_on_ends_with_its_game_whatever_was_asked_for_meanwhile()
    {
        var sounds = SoundEffectManager.Instance!;
        sounds.Play("Viz straws", default, null, loop: true, 1, 1);
        // Its file comes later: another city has it.
        sounds.Play("London phone");
        m_game.RunUntil(() => sounds.isSoundPlaying("Viz straws"), atMost: 5);
        sounds.StopLoops();
        Assert.False(sounds.isSoundPlaying("Viz straws"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_sound_that_was_stopped_before_its_file_came_stays_silent(bool all)
    {
        var sounds = SoundEffectManager.Instance!;
        Assert.Null(sounds.Play("Viz squeak"));
        if (all)
            sounds.Stop();
        else
            Assert.True(sounds.StopSound("Viz squeak"));
        // This one comes with the same package.
        sounds.Play("Viz straws");
        m_game.RunUntil(() => sounds.isSoundPlaying("Viz straws"), atMost: 5);
        Assert.False(sounds.isSoundPlaying("Viz squeak"));
    }

    [Fact]
    public void Music_that_is_called_back_while_it_fades_out_goes_on()
    {
        var music = MusicManager.instance!;
        music.Play("Beach", -1);
        m_game.RunUntil(() => music.currentTrack is { IsPlaying: true }, atMost: 5);
        music.CrossFade("", 0.75f);
        m_game.Run(0.3f);
        music.Play("Beach", -1);
        m_game.Run(1);
        Assert.True(music.currentTrack is { IsPlaying: true, Volume: 1 });
    }

    [Fact]
    public void Two_sounds_that_are_asked_for_at_once_are_both_heard_also_the_first_time()
    {
        var sounds = SoundEffectManager.Instance!;
        string[] both = ["Viz squeak", "Viz straws"];
        foreach (var id in both)
            Assert.Null(sounds.Play(id));
        var heard = new HashSet<string>();
        m_game.RunUntil(() =>
        {
            heard.UnionWith(both.Where(sounds.isSoundPlaying));
            return heard.Count == both.Length;
        }, atMost: 5);
    }
}
