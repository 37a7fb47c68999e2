/*
 * Checks how full an album counts as at a given size, and what a screenshot looks like after
 * scaling, lossy packing and reading back.
 */
using Nuvra.Client.Social;
using Nuvra.Engine;
using static Nuvra.Client.Social.PhotosManager.LimitState;

namespace Nuvra.Client.Tests;

public class PhotoTests
{
    /// <summary>
    /// A warning belongs to one exact count: 0.75 of 200 is 150, and 151 is Normal again. With a
    /// factor of 1 the warning falls on the limit itself, so 3 of 3 warns and 4 is Full.
    /// </summary>
    [Theory]
    [InlineData(149, 200, 0.75f, 0.95f, Normal)]
    [InlineData(150, 200, 0.75f, 0.95f, FirstWarning)]
    [InlineData(151, 200, 0.75f, 0.95f, Normal)]
    [InlineData(190, 200, 0.75f, 0.95f, SecondWarning)]
    [InlineData(200, 200, 0.75f, 0.95f, Full)]
    [InlineData(3, 3, 1f, 1f, FirstWarning)]
    [InlineData(4, 3, 1f, 1f, Full)]
    [InlineData(0, 0, 1f, 1f, Full)]
    public void An_album_says_when_it_gets_full(int count, int limit, float first, float second, PhotosManager.LimitState expected) =>
        Assert.Equal(expected, PhotosManager.GetLimitState(count, limit, first, second));

    [Fact]
    public void A_photo_becomes_a_small_file_of_another_size()
    {
        var photo = new Picture(320, 200);
        // The left half gets 200 in each pixel's first byte; its edge moves from column 160 to 120
        // in the smaller picture.
        for (var i = 0; i < photo.Pixels.Length; i += 4)
            (photo.Pixels[i], photo.Pixels[i + 3]) = (i / 4 % 320 < 160 ? (byte)200 : (byte)0, 255);
        var back = PictureFile.Read(ScreenshotController.GetBytes(photo, 240, 150, lossy: true, 0.5f))!;
        Assert.Equal((240, 150), (back.Width, back.Height));
        // Columns 40 and 200 lie far from that edge, and the ranges allow for lossy compression.
        Assert.InRange(back.Pixels[(75 * 240 + 40) * 4], 190, 210);
        Assert.InRange(back.Pixels[(75 * 240 + 200) * 4], 0, 10);
    }
}
