using System.Numerics;
using Nuvra.Engine;

namespace Nuvra.Demo;

/// <summary>Figures by the dozen, for measuring.</summary>
public static class Crowd
{
    private static readonly Outfit[] s_outfits =
    [
        new("hair_dark", "hair_bob", "tee_heart", "skirt", "sandal"), new("hair_brown", "hair_crop", "tee_stripes", "shorts", "sneaker"),
        new("hair_red", "hair_pigtails", "hoodie", "jeans", "sneaker"), new("hair_blond", "hair_ponytail", "tank_star", "shorts", "sandal"),
        new("hair_black", "hair_spiky", "tee", "jeans", "sneaker"),
    ];

    private static readonly string[] s_clips = ["Idle", "WalkLoop", "Dance1"];

    /// <summary>Adds a dressed figure that moves for ever and says something.</summary>
    /// <param name="number">Chooses clothes and movement.</param>
    public static SceneObject Add(Stage stage, Vector3 place, int number)
    {
        var figure = Figure.Make(stage, stage.Create($"Place{number}"), place, s_outfits[number % s_outfits.Length]);
        figure.Require<ClipPlayer>().Play(s_clips[number % s_clips.Length]);
        var bubble = new Bubble(stage.Assets.Get<Template>("demo:speech")!.Make(stage, figure));
        bubble.Follow(figure);
        bubble.Say("Hello, everybody!");
        return figure;
    }
}
