using System.Numerics;
using Nuvra.Client.Avatar;
using Nuvra.Client.Social;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Program;

/// <summary>Lets whoever plays for the previews take photos of itself, all along the place where it stands.</summary>
internal sealed class PreviewAlbum(Stage stage, Action<float> play, Action<Func<bool>, string> playUntil)
{
    private const int Count = 40;
    private const int Width = 1280;
    private const int Height = 800;

    /// <summary>Metres to both sides.</summary>
    private const float Reach = 14;

    private static readonly string[] s_movements = ["Hello", "Joy", "Dance1", "Love", "Victory", "Dab", "Happy"];

    private bool m_isFull;

    public void Fill()
    {
        if (m_isFull)
            return;
        m_isFull = true;
        var avatar = Player.instance!.avatar!;
        var home = avatar.Object.Position;
        avatar.visual.ShowBuffs(false);
        var seer = stage.Create("AlbumCamera");
        var camera = seer.Add<Camera>();
        (camera.Angle, camera.Near, camera.DrawOrder) = (54, 0.1f, -100);
        camera.LayerMask = Layers.Mask(Layers.Default, Layers.Interactive, Layers.Avatar, Layers.Background3D);
        var sent = 0;
        for (var i = 0; i < Count; i++)
        {
            avatar.Object.Position = home with { X = (i * 0.37f % 1 * 2 - 1) * Reach };
            avatar.Object.Rotation = Quaternion.Identity;
            avatar.Emote(s_movements[i % s_movements.Length]);
            play(0.8f);
            seer.Position = avatar.Object.Position + new Vector3(i % 3 * 0.5f - 0.5f, 1, 2.2f);
            seer.LookAt(avatar.Object.Position + new Vector3(0, 0.84f, 0));
            PhotosManager.instance!.UploadPhoto(ScreenshotController.TakeScreenshot(camera, Width, Height), ZoneManager.instance!.data!.displayName!, "viz", _ => sent++);
        }
        playUntil(() => sent == Count, "its album");
        avatar.visual.ShowBuffs(true);
        seer.Destroy();
        avatar.Object.Position = home;
    }
}
