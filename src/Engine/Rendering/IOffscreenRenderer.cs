namespace Nuvra.Engine;

/// <summary>Makes pictures of what a camera sees.</summary>
public interface IOffscreenRenderer
{
    /// <summary>
    /// Draws one camera once into a picture of its own, whatever its part of the window is. A transparent one starts
    /// from nothing instead of the camera's background. The camera is left as it was.
    /// </summary>
    Picture Render(Camera camera, int width, int height, bool transparent = true);
}

/// <summary>Stands in where nothing can be drawn.</summary>
public sealed class NullOffscreenRenderer : IOffscreenRenderer
{
    public Picture Render(Camera camera, int width, int height, bool transparent = true) => new(width, height);
}
