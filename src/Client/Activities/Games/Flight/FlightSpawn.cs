using System.Numerics;

namespace Nuvra.Activities.Flight;

/// <summary>A place in a chunk at which something appears when the chunk is laid out.</summary>
public abstract class FlightSpawn : Component
{
    public abstract void Init(FlightActivity activity);

    /// <summary>Puts a copy here, as large as its original.</summary>
    protected void Place(SceneObject original) => original.Copy(Object).SetLocal(Vector3.Zero, Quaternion.Identity, original.LocalScale);
}
