using System.Numerics;
using Nuvra.Engine;

namespace Nuvra.Demo;

/// <summary>
/// The engine's own scene: a beach with figures, on which everything that the engine can do is at work. Click on the sand
/// to walk there.
/// </summary>
public sealed class Beach : Component
{
    private const string Package = "demo:";

    /// <summary>Where figures can walk: half the width, and from the sea to the front.</summary>
    private static readonly Vector3 s_sandFrom = new(-6.2f, 0, 0.6f);
    private static readonly Vector3 s_sandTo = new(6.2f, 0, 5.6f);

    private static readonly Outfit s_girl = new("hair_dark", "hair_bob", "tee_heart", "skirt", "sandal");

    private readonly Texts m_texts = new();
    private Walker m_player = null!;
    private Bubble m_bubble = null!;
    private Controls m_controls = null!;
    private AudioSource m_music = null!;

    /// <summary>Makes the scene. The packages "avatar-model", "scenery" and "demo" must be loaded.</summary>
    public static Beach Make(Stage stage, bool hebrew = false)
    {
        var beach = stage.Create("Beach").Add<Beach>();
        beach.SetLanguage(hebrew);
        return beach;
    }

    public Walker Player => m_player;

    protected override void OnCreated()
    {
        Stage.Assets.Get<Template>("scenery:island")!.Make(Stage, Object);
        Object.Add<GroundShadow>().Area = new Vector2(28, 20);

        var seer = Stage.Create("Camera", Object);
        seer.Tag = Tags.MainCamera;
        seer.Position = new Vector3(0, 3.95f, 11.5f);
        seer.LookAt(new Vector3(0, 1.5f, 0));
        var camera = seer.Add<Camera>();
        camera.Angle = 37;
        camera.LayerMask = ~Layers.Mask(Layers.Interface);

        m_player = AddFigure(new Vector3(1.7f, 0, 3.4f), "Idle", s_girl);
        AddFigure(new Vector3(-1, 0, 4.1f), "Hello", new Outfit("hair_brown", "hair_crop", "tee_stripes", "shorts", "sneaker"));
        AddFigure(new Vector3(-3.9f, 0, 3.7f), "Dance1", new Outfit("hair_red", "hair_pigtails", "hoodie", "jeans", "sneaker"));
        m_bubble = new Bubble(Template("speech").Make(Stage, Object));

        var root = InterfaceRoot.Create(Stage, "Interface");
        var panel = Template("everything").Make(Stage, root.Object);
        Figure.Make(Stage, panel.Find("Figure")!, Vector3.Zero, s_girl);
        m_controls = new Controls(Template("controls").Make(Stage, root.Object), panel, m_texts);
        m_controls.Said += m_bubble.Say;
        m_controls.Moved += clip => m_player.Perform(clip);
        m_controls.Turned += () => SetLanguage(!m_texts.Hebrew);
        m_controls.Louder += volume => m_music.Volume = volume;

        m_music = Stage.Audio.CreateSource();
        m_music.Sound = Stage.Assets.Get<Sound>("viz-landing:island_tune");
        m_music.Loop = true;
        m_music.Volume = m_controls.Volume;
        m_music.Play();
    }

    protected override void OnDestroyed() => m_music.Stop();

    protected override void OnFrameStep()
    {
        if (Stage.Interface.WorldWentDown)
            WalkTo(Stage.Input.Pointer);
        m_controls.Walked = m_player.Walked;
    }

    protected override void OnLateStep() => m_bubble.Follow(m_player.Object);

    private void SetLanguage(bool hebrew)
    {
        m_texts.Read(Stage.Assets.Get<TextAsset>(Package + (hebrew ? "texts_he" : "texts_en"))!.Text, hebrew);
        m_controls.Write();
        m_bubble.Say(m_texts["Greeting"]);
    }

    private void WalkTo(Vector2 pixel)
    {
        if (Stage.Cameras.Main!.RayThrough(pixel).Meets(Vector3.Zero, Vector3.UnitY, out var place))
            m_player.WalkTo(Vector3.Clamp(place, s_sandFrom, s_sandTo));
    }

    private Walker AddFigure(Vector3 place, string clip, Outfit outfit)
    {
        var walker = Figure.Make(Stage, Object, place, outfit).Add<Walker>();
        walker.Perform(clip);
        return walker;
    }

    private Template Template(string name) => Stage.Assets.Get<Template>(Package + name)!;
}
