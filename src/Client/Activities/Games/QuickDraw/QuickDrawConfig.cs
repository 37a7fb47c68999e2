using System.Runtime.CompilerServices;
using System.Xml.Linq;

namespace Nuvra.Activities.QuickDraw;

public partial class QuickDrawActivity
{
    /// <summary>Each setting is an attribute of its name.</summary>
    public sealed class QuickDrawConfig(XElement root)
    {
        public enum Sound
        {
            BulletHit = 0,
            BulletMiss = 1,
            SlingshotStretch = 2,
            WesternAmbient = 3,
            WhistleWestern = 4,
            Shlof = 5,
            Zlof = 6,
        }

        /// <summary>Rounds to win.</summary>
        public int targetScore { get; } = XMLHelper.GetAttributeInt(root, nameof(targetScore));

        /// <summary>Seconds of the states.</summary>
        public float roundCountDuration { get; } = Number(root);
        public float readyDuration { get; } = Number(root);
        public float roundOverDuration { get; } = Number(root);
        public float outroDuration { get; } = Number(root);

        /// <summary>Seconds before the signal, by chance between the two.</summary>
        public float drawMinimumDuration { get; } = Number(root);
        public float drawMaximumDuration { get; } = Number(root);

        /// <summary>Seconds after the host's shot in which a faster one may still arrive.</summary>
        public float interactGracePeriod { get; } = Number(root);

        // Movements of the avatars, by their sides.
        public string LEFT_IDLE_ANIMATION { get; } = Text(root);
        public string RIGHT_IDLE_ANIMATION { get; } = Text(root);
        public string LEFT_READY_ANIMATION { get; } = Text(root);
        public string RIGHT_READY_ANIMATION { get; } = Text(root);
        public string LEFT_READY_POSE { get; } = Text(root);
        public string RIGHT_READY_POSE { get; } = Text(root);
        public string LEFT_DRAW_ANIMATION { get; } = Text(root);
        public string RIGHT_DRAW_ANIMATION { get; } = Text(root);
        public string LEFT_MISS_ANIMATION { get; } = Text(root);
        public string RIGHT_MISS_ANIMATION { get; } = Text(root);
        public string LEFT_FEAR_ANIMATION { get; } = Text(root);
        public string RIGHT_FEAR_ANIMATION { get; } = Text(root);
        public string ROUND_LOSER_ANIMATION_LEFT { get; } = Text(root);
        public string ROUND_LOSER_ANIMATION_RIGHT { get; } = Text(root);
        public string GAME_WINNER_ANIMATION { get; } = Text(root);
        public string GAME_LOSER_ANIMATION { get; } = Text(root);

        public string TOO_EARLY_TEXT { get; } = Text(root);
        public string TOO_LATE_TEXT { get; } = Text(root);
        public string TIME_TEXT { get; } = Text(root);
        public string ROUND_TEXT { get; } = Text(root);

        public Dictionary<Sound, string> sounds { get; } = new()
        {
            [Sound.BulletHit] = Text(root, "SOUND_bullet-hit"),
            [Sound.BulletMiss] = Text(root, "SOUND_bullet-miss"),
            [Sound.SlingshotStretch] = Text(root, "SOUND_slingshot-stretch"),
            [Sound.WesternAmbient] = Text(root, "SOUND_western-ambient"),
            [Sound.WhistleWestern] = Text(root, "SOUND_whistle_western"),
            [Sound.Shlof] = Text(root, "SOUND_Shlof"),
            [Sound.Zlof] = Text(root, "SOUND_Zlof"),
        };

        private static float Number(XElement root, [CallerMemberName] string name = "") => XMLHelper.GetAttributeFloat(root, name);

        private static string Text(XElement root, [CallerMemberName] string name = "") => XMLHelper.GetAttributeString(root, name, "")!;
    }

    public static QuickDrawConfig ParseConfig(XDocument document) => new(document.Root!);
}
