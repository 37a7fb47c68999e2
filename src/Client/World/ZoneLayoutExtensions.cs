namespace Nuvra.Client.World;

/// <summary>Gives objects the shape that a layout describes.</summary>
public static class ColliderModelExtension
{
    public static Collider AttachCollider(this SceneObject target, ColliderModel model)
    {
        if (model.type == ColliderModel.ColliderType.Box)
        {
            var box = target.Add<BoxCollider>();
            (box.Size, box.Center) = (model.size.ToVector3(), model.center.ToVector3());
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
