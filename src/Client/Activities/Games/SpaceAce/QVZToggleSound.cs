using System.Globalization;
using System.Text;
using QVZ.Types;

namespace QVZ;

/// <summary>Switches the music between some volumes, and remembers the last one on this machine.</summary>
public class QVZToggleSound : Component
{
    private float m_plainVolume = 1;

    /// <summary>Name of the file that remembers it.</summary>
    [Field] public string playerPref { get; set; } = "MusicVolume";
    [Field] public List<SoundState> soundStates { get; set; } = [];
    [Field] public int currentState { get; set; }

    /// <summary>Shows the picture of the state.</summary>
    [Bind("Icon")] private SpriteWidget m_icon = null!;

    protected override void OnCreated()
    {
        m_plainVolume = MusicManager.instance?.GetVolume() ?? 1;
        if (App.platform.Files.Read(playerPref) is { } stored && int.TryParse(Encoding.ASCII.GetString(stored), CultureInfo.InvariantCulture, out var state)
            && state >= 0 && state < soundStates.Count)
            currentState = state;
        Object.Require<Button>().Clicked.Add(ToggleSound);
        SetSound();
    }

    /// <summary>The world's music is as loud as before.</summary>
    protected override void OnDestroyed() => MusicManager.instance?.SetVolume(m_plainVolume);

    public void ToggleSound()
    {
        if (soundStates.Count == 0)
            return;
        currentState = (currentState + 1) % soundStates.Count;
        App.platform.Files.Write(playerPref, Encoding.ASCII.GetBytes(currentState.ToString(CultureInfo.InvariantCulture)));
        SetSound();
    }

    /// <summary>The tune begins anew.</summary>
    public void StartSound() => MusicManager.instance?.currentTrack?.Play();

    public void SetSound()
    {
        if (soundStates.Count == 0)
            return;
        m_icon.Name = soundStates[currentState].soundSprite;
        MusicManager.instance?.SetVolume(m_plainVolume * soundStates[currentState].soundVolume);
    }
}
