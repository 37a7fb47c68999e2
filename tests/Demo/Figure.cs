using System.Numerics;
using Nuvra.Engine;

namespace Nuvra.Demo;

/// <summary>What a figure wears.</summary>
internal sealed record Outfit(string HairColor, string Hair, string Top, string Bottom, string Shoe);

/// <summary>Dresses bodies.</summary>
internal static class Figure
{
    /// <summary>Makes a body with hair and clothes on, all from the package "avatar-model".</summary>
    public static SceneObject Make(Stage stage, SceneObject parent, Vector3 place, Outfit outfit)
    {
        var body = Get<Template>(stage, "avatar-model:avatar").Make(stage, parent);
        body.LocalPosition = place;
        // Hair and shoes sit on their places as they are; clothes bend with the whole body.
        Wear(outfit.Hair, "LOC_Hair").Materials = [Get<Material>(stage, "avatar-model:" + outfit.HairColor)];
        Wear(outfit.Shoe, "LOC_Foot_L");
        Wear(outfit.Shoe, "LOC_Foot_R").Object.LocalScale = new Vector3(-1, 1, 1);
        Wear(outfit.Top, "").Skeleton = body;
        Wear(outfit.Bottom, "").Skeleton = body;
        return body;

        MeshRenderer Wear(string mesh, string place)
        {
            var renderer = stage.Create(mesh, place.Length == 0 ? body : body.Find(place)).Add<MeshRenderer>();
            renderer.Mesh = Get<Mesh>(stage, "avatar-model:" + mesh);
            return renderer;
        }
    }

    private static T Get<T>(Stage stage, string id) where T : Asset =>
        stage.Assets.Get<T>(id) ?? throw new InvalidOperationException($"The scene needs {id}; is its package loaded?");
}
