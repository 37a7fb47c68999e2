using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Flat pictures in the scene that turn to whoever looks, drawn after everything solid.</summary>
public interface IBillboard
{
    /// <param name="list">Where to add them.</param>
    /// <param name="right">The viewer's right.</param>
    /// <param name="up">The viewer's up.</param>
    void Draw(DrawList list, Vector3 right, Vector3 up);
}
