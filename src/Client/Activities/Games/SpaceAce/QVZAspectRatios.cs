using System.Numerics;
using QVZ.Types;

namespace QVZ;

/// <summary>Fits the camera beside it, a background and what stands at the edges to windows of certain shapes.</summary>
public class QVZAspectRatios : Component
{
    [Field] public SceneObject? backgroundObject { get; set; }
    [Field] public List<SceneObject> topUI { get; set; } = [];
    [Field] public List<SceneObject> bottomUI { get; set; } = [];
    [Field] public List<CustomAspects> customAspect { get; set; } = [];

    protected override void OnCreated()
    {
        foreach (var custom in customAspect)
        {
            if (MathF.Round(Stage.Size.X / Stage.Size.Y * 100) != MathF.Round(custom.aspect.X / custom.aspect.Y * 100))
                continue;
            if (Object.Get<Camera>() is { } camera)
                camera.HalfHeight = custom.cameraSize;
            if (backgroundObject != null)
                backgroundObject.LocalScale = new Vector3(custom.backgroundScale, backgroundObject.LocalScale.Z);
            foreach (var thing in topUI)
                thing.Position += Vector3.UnitY * custom.topUIOffsetY;
            foreach (var thing in bottomUI)
                thing.Position += Vector3.UnitY * custom.bottomUIOffsetY;
        }
    }
}
