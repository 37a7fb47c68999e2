namespace Nuvra.Engine.Tests;

public class AudioTests
{
    private readonly Stage m_stage = new();
    private readonly Sound m_second = new(new short[2000 * 8], 2, 8000);

    [Theory]
    [InlineData(1f, 10)]
    [InlineData(2f, 5)]
    [InlineData(0.5f, 20)]
    public void A_sound_ends_on_stepped_time(float pitch, int steps)
    {
        var source = m_stage.Audio.Play(m_second);
        source.Pitch = pitch;
        Step(steps - 1);
        Assert.True(source.IsPlaying);
        Step(2);
        Assert.Equal((AudioState.Stopped, 1f), (source.State, source.Position));
        Assert.Empty(m_stage.Audio.Sources);
    }

    [Fact]
    public void Music_runs_round_while_the_game_stands_still_and_waits_while_paused()
    {
        var music = m_stage.Audio.CreateSource();
        music.Sound = m_second;
        music.Loop = true;
        music.Play();
        m_stage.Clock.Scale = 0;
        Step(13);
        Assert.Equal(0.3f, music.Position, 3);

        music.Pause();
        Step(5);
        Assert.Equal((AudioState.Paused, 0.3f), (music.State, MathF.Round(music.Position, 3)));
        music.Resume();
        Step(1);
        Assert.Equal(0.4f, music.Position, 3);

        music.Stop();
        music.Resume();
        Step(1);
        Assert.Equal((AudioState.Stopped, 0f), (music.State, music.Position));
        Assert.Empty(m_stage.Audio.Sources);
    }

    [Fact]
    public void A_source_can_be_started_again_and_is_never_taken_by_another_sound()
    {
        var held = m_stage.Audio.Play(m_second);
        for (var i = 0; i < 40; i++)
            m_stage.Audio.Play(m_second);
        Step(5);
        held.Play();
        Assert.Equal(41, m_stage.Audio.Sources.Count);
        Step(7);
        Assert.Equal([held], m_stage.Audio.Sources);
        m_stage.Audio.Play(m_second);
        Assert.Equal(0.7f, held.Position, 3);
    }

    [Theory]
    [InlineData(5f, 1f, 2f, 1f)]
    [InlineData(-5f, 0f, 0.5f, -1f)]
    [InlineData(float.NaN, 0f, 0.5f, -1f)]
    public void Values_that_no_device_takes_are_limited(float value, float volume, float pitch, float pan)
    {
        var source = m_stage.Audio.Play(m_second, value);
        source.Pitch = source.Pan = value;
        m_stage.Audio.Volume = m_stage.Audio.ClickVolume = value;
        Assert.Equal((volume, pitch, pan), (source.Volume, source.Pitch, source.Pan));
        Assert.Equal((volume, volume), (m_stage.Audio.Volume, m_stage.Audio.ClickVolume));
    }

    [Fact]
    public void Playing_sounds_allocate_nothing_while_they_go_on()
    {
        for (var i = 0; i < 40; i++)
            m_stage.Audio.Play(m_second).Loop = true;
        Step(3);
        Assert.Equal(0, Allocations.In(() => Step(50)));
    }

    [Theory]
    [InlineData(0.25f, 1, 0)]
    [InlineData(0.25f, 2, 0)]
    [InlineData(4f, 1, 0.06)]
    [InlineData(4f, 2, 0.06)]
    public void A_sound_survives_its_package(float seconds, int channels, double tolerance)
    {
        var samples = new short[(int)(24000 * seconds) * channels];
        for (var i = 0; i < samples.Length; i++)
            samples[i] = (short)(12000 * Math.Cos(i / channels * 0.05 * (1 + i % channels)));
        var sound = new Sound(samples, channels, 24000);

        var data = SoundCodec.Encode(sound);
        var back = SoundCodec.Decode(data);
        var heard = back.GetSamples();
        Assert.Equal((channels, 24000, samples.Length), (back.Channels, back.Rate, heard.Length));
        double error = 0, power = 0;
        for (var i = 0; i < samples.Length; i++)
        {
            error += Math.Pow(samples[i] - heard[i], 2);
            power += Math.Pow(samples[i], 2);
        }
        Assert.InRange(Math.Sqrt(error / power), 0, tolerance);
        Assert.InRange(Math.Abs(samples[0] - heard[0]), 0, 12000 * tolerance);
        if (tolerance > 0)
            Assert.InRange(data.Length, 0, samples.Length / 4);
    }

    [Theory]
    [InlineData(0, 9)]
    [InlineData(1, 3)]
    [InlineData(4, 1)]
    [InlineData(8, 77)]
    [InlineData(11, 255)]
    [InlineData(12, 4)]
    [InlineData(13, 200)]
    public void Damaged_sounds_are_refused(int place, byte value)
    {
        var data = SoundCodec.Encode(new Sound(new short[8000 * 3], 1, 8000));
        data[place] = value;
        Assert.Throws<InvalidDataException>(() => SoundCodec.Decode(data));
        Assert.Throws<InvalidDataException>(() => SoundCodec.Decode(data.AsSpan(0, 7)));
    }

    private void Step(int times)
    {
        for (var i = 0; i < times; i++)
            m_stage.Step(0.1f);
    }
}
