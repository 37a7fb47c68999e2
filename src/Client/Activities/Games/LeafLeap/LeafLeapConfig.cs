using System.Runtime.CompilerServices;
using System.Xml.Linq;

namespace Nuvra.Activities.LeafLeap;

/// <summary>Each setting is an attribute of its name. Durations are seconds, lengths metres.</summary>
public sealed class LeafLeapConfig(XElement root)
{
    public enum Audio
    {
        Jump = 0,
        Fall = 1,
        Music = 2,
    }

    /// <summary>From leaf to leaf, and from the stem to a leaf's middle.</summary>
    public readonly float ROW_HEIGHT = Number(root);
    public readonly float SIDE_OFFSET = Number(root);

    /// <summary>An avatar stands so far before its stem.</summary>
    public readonly float DEPTH_OFFSET = Number(root);
    public readonly float FLOWER_BLOOM_SPEED = Number(root);

    public readonly float INTRO_DURATION = Number(root);
    public readonly float COUNTDOWN_DURATION = Number(root);
    public readonly float GAME_DURATION = Number(root);

    /// <summary>How long the host waits for the other one's result.</summary>
    public readonly float DONE_TIMEOUT = Number(root);
    public readonly float OUTRO_DURATION = Number(root);
    public readonly float FINAL_OUTRO_DURATION = Number(root);

    public readonly float CAMERA_Y_OFFSET = Number(root);

    /// <summary>In a frame.</summary>
    public readonly float CAMERA_SLIDE_DOWN_SPEED = Number(root);
    public readonly float CAMERA_SLIDE_UP_SPEED = Number(root);

    public readonly float JUMP_START_TIME = Number(root);
    public readonly float JUMP_IDLE_TIME = Number(root);
    public readonly float JUMP_LAND_TIME = Number(root);
    public readonly float FALL_TIME_PER_LEVEL = Number(root);
    public readonly float DAZE_TIME = Number(root);

    public readonly string START_OSF = Text(root);

    public readonly Dictionary<Audio, string> m_audio = new()
    {
        [Audio.Jump] = Text(root, "AUDIO_JUMP"), [Audio.Fall] = Text(root, "AUDIO_FALL"), [Audio.Music] = Text(root, "AUDIO_MUSIC"),
    };

    private static float Number(XElement root, [CallerMemberName] string name = "") => XMLHelper.GetAttributeFloat(root, name);

    private static string Text(XElement root, [CallerMemberName] string name = "") => XMLHelper.GetAttributeString(root, name, "")!;
}
