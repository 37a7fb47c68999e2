using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>Gives objects the shape that a layout describes.</summary>
public static class ColliderModelExtension
{
    /// <summary>What is smaller would be hard to touch; in metres.</summary>
    private const float FINGER = 0.9f;

    /// <summary>A box without a size is as large as the thing looks: fingers find what eyes see.</summary>
    public static Collider AttachCollider(this SceneObject target, ColliderModel model)
    {
        if (model.type == ColliderModel.ColliderType.Box)
        {
            var box = target.Add<BoxCollider>();
            (box.Size, box.Center) = (model.size.ToVector3(), model.center.ToVector3());
            if (box.Size == Vector3.Zero && MeshRenderer.BoundsOf(target) is { } seen && Matrix4x4.Invert(target.World, out var inside))
            {
                seen = seen.Transform(inside);
                (box.Size, box.Center) = (Vector3.Max(seen.Size, new Vector3(FINGER) / target.Scale), seen.Center);
            }
            return box;
        }
        var sphere = target.Add<SphereCollider>();
        (sphere.Radius, sphere.Center) = (model.radius, model.center.ToVector3());
        return sphere;
    }
}

/// <summary>Turns objects into the camera volumes that a layout describes.</summary>
public static class ZoneLayoutCameraExtension
{
    public static CameraTrigger AttachCameraTrigger(this SceneObject target, ZoneLayoutCamera camera)
    {
        target.FromTransformModel(camera.transform);
        target.AttachCollider(camera.collider);
        var trigger = target.Add<CameraTrigger>();
        trigger.camParams = new CameraState
        {
            position = camera.position.ToVector3(), rotation = camera.rotation.ToVector3(), fov = camera.fov, followPlayer = camera.follow,
        };
        trigger.inTransition = new CameraTransition
        {
            position = camera.inPosition.ToCameraFieldTransition(), rotation = camera.inRotation.ToCameraFieldTransition(), fov = camera.inFov.ToCameraFieldTransition(),
        };
        trigger.outTransition = new CameraTransition
        {
            position = camera.outPosition.ToCameraFieldTransition(), rotation = camera.outRotation.ToCameraFieldTransition(), fov = camera.outFov.ToCameraFieldTransition(),
        };
        return trigger;
    }
}
