namespace Nuvra.Client.Social;

/// <summary>Makes pictures of what a camera sees, and files of pictures.</summary>
public static class ScreenshotController
{
    public static Picture TakeScreenshot(Camera camera, int width, int height) => camera.Stage.Offscreen.Render(camera, width, height, transparent: false);

    /// <param name="picture">What was photographed.</param>
    /// <param name="width">Another size than the picture's makes it larger or smaller.</param>
    /// <param name="height">The same.</param>
    /// <param name="lossy">JPG instead of PNG.</param>
    /// <param name="compression">How good a JPG is, from 0 to 1.</param>
    public static byte[] GetBytes(Picture picture, int width, int height, bool lossy, float compression)
    {
        var sized = (width, height) == (picture.Width, picture.Height) ? picture : ResizeNearestNeighbor(picture, width, height)!;
        return lossy ? PictureFile.WriteJpg(sized, (int)(Math.Clamp(compression, 0, 1) * 100)) : PictureFile.WritePng(sized);
    }

    public static Picture? ResizeNearestNeighbor(Picture source, int width, int height)
    {
        if (width == 0 || height == 0)
            return null;
        var target = new Picture(width, height);
        // Steps in 1/65536 of a pixel.
        var (stepX, stepY) = ((source.Width << 16) / width + 1, (source.Height << 16) / height + 1);
        for (var y = 0; y < height; y++)
            for (var x = 0; x < width; x++)
                source.Pixels.AsSpan((((y * stepY) >> 16) * source.Width + ((x * stepX) >> 16)) * 4, 4).CopyTo(target.Pixels.AsSpan((y * width + x) * 4));
        return target;
    }
}
