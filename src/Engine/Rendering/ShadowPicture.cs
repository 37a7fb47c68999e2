namespace Nuvra.Engine;

/// <summary>Where the ground lies in shadow, seen from above with -z at the top: for each pixel 0 for none to 255.</summary>
public sealed class ShadowPicture(int width, int height, byte[] pixels) : Asset
{
    public int Width { get; } = width;
    public int Height { get; } = height;

    /// <summary>None after <see cref="Forget"/>.</summary>
    public byte[] Pixels { get; private set; } = pixels;

    /// <summary>The graphics card has the pixels now, so that they need no room here.</summary>
    public void Forget() => Pixels = [];
}
