namespace Nuvra.Engine.Tests;

public class PictureFileTests
{
    [Fact]
    public void Pictures_come_back_as_they_were_written()
    {
        var picture = new Picture(2, 1, [255, 0, 10, 255, 64, 0, 128, 128]);
        var read = PictureFile.Read(PictureFile.WritePng(picture))!;
        Assert.Equal((2, 1), (read.Width, read.Height));
        Assert.Equal(picture.Pixels, read.Pixels);
    }

    [Fact]
    public void Damaged_and_monstrous_files_are_no_pictures()
    {
        var file = PictureFile.WritePng(new Picture(64, 64));
        Assert.Null(PictureFile.Read([]));
        Assert.Null(PictureFile.Read([1, 2, 3, 4]));
        Assert.Null(PictureFile.Read(file[..(file.Length / 2)]));
        // Claims to be 65,536 pixels wide.
        file[17] = 1;
        Assert.Null(PictureFile.Read(file));
    }

    [Fact]
    public void A_small_file_that_claims_a_huge_part_takes_no_memory()
    {
        var file = PictureFile.WritePng(new Picture(64, 64));
        // The pixels come behind the head, whose part has 25 bytes.
        file[8 + 25] = 0x1F;
        var before = GC.GetAllocatedBytesForCurrentThread();
        Assert.Null(PictureFile.Read(file));
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1 << 20);
    }
}
