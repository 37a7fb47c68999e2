using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Nuvra.Engine;

/// <summary>How each kind of asset lies inside a package.</summary>
internal static class AssetCodec
{
    private const int LargestTexture = 8192;

    /// <summary>The steps in which normals and places on textures are kept: a twentieth of a degree, an eighth of the largest texture's pixel.</summary>
    private const float NormalStep = 1 / 1024f, UvStep = 1 / 65536f;

    public static AssetKind KindOf(Asset asset) => asset switch
    {
        TextAsset => AssetKind.Text,
        Texture => AssetKind.Texture,
        Atlas => AssetKind.Atlas,
        Font => AssetKind.Font,
        Mesh => AssetKind.Mesh,
        Material => AssetKind.Material,
        Sound => AssetKind.Sound,
        ClipSet => AssetKind.Clips,
        Template => AssetKind.Template,
        Shader => AssetKind.Shader,
        ShadowPicture => AssetKind.Shadow,
        _ => throw new ArgumentException($"{asset.GetType()} is no kind of asset that a package holds"),
    };

    public static void Write(BinaryWriter writer, Asset asset)
    {
        switch (asset)
        {
            case TextAsset text:
                writer.Write(text.Text);
                break;
            case Template template:
                writer.Write(template.Text);
                break;
            case Font font:
                WriteBytes(writer, font.File);
                break;
            case Shader shader:
                WriteBytes(writer, shader.Program);
                break;
            case ShadowPicture shadow:
                writer.Write(shadow.Width);
                writer.Write(shadow.Height);
                writer.Write(shadow.Pixels);
                break;
            case Sound sound:
                WriteBytes(writer, SoundCodec.Encode(sound));
                break;
            case Texture texture:
                WriteTexture(writer, texture);
                break;
            case Atlas atlas:
                writer.Write(atlas.Sprites.Count);
                foreach (var sprite in atlas.Sprites)
                    WriteSprite(writer, sprite);
                WriteTexture(writer, atlas.Texture);
                break;
            case Mesh mesh:
                WriteMesh(writer, mesh);
                break;
            case Material material:
                WriteMaterial(writer, material);
                break;
            case ClipSet clips:
                WriteClips(writer, clips);
                break;
        }
    }

    /// <summary>Reads whatever has no pixels; for the others there is <see cref="ReadClosed"/>.</summary>
    public static Asset Read(BinaryReader reader, AssetKind kind) => kind switch
    {
        AssetKind.Text => new TextAsset(reader.ReadString()),
        AssetKind.Template => new Template(reader.ReadString()),
        AssetKind.Font => new Font(ReadBytes(reader)),
        AssetKind.Shader => new Shader(ReadBytes(reader)),
        AssetKind.Sound => SoundCodec.Decode(ReadBytes(reader)),
        AssetKind.Mesh => ReadMesh(reader),
        AssetKind.Material => ReadMaterial(reader),
        AssetKind.Clips => ReadClips(reader),
        AssetKind.Shadow => ReadShadow(reader),
        _ => throw new InvalidDataException($"There is no kind {kind} of asset"),
    };

    /// <summary>Smaller levels are halves of the largest, so that they need no room.</summary>
    private static void WriteTexture(BinaryWriter writer, Texture texture)
    {
        writer.Write(texture.Width);
        writer.Write(texture.Height);
        writer.Write(texture.Levels.Count > 1);
        writer.Write(texture.Levels[0].Pixels);
    }

    private static Picture[] ReadLevels(BinaryReader reader)
    {
        var (width, height) = ReadSize(reader);
        var hasMipmaps = reader.ReadBoolean();
        var picture = new Picture(width, height, GC.AllocateUninitializedArray<byte>(CheckCount(reader, width * height * 4)));
        reader.BaseStream.ReadExactly(picture.Pixels);
        return hasMipmaps ? picture.WithMipmaps() : [picture];
    }

    /// <summary>Reads a texture or an atlas, and leaves the pixels for later.</summary>
    /// <param name="reader">At the asset's beginning.</param>
    /// <param name="again">Comes to that beginning once more.</param>
    public static Asset ReadClosed(BinaryReader reader, AssetKind kind, Func<BinaryReader> again)
    {
        var sprites = kind == AssetKind.Atlas ? ReadList(reader, ReadSprite) : [];
        var start = (int)reader.BaseStream.Position;
        var (width, height) = ReadSize(reader);
        CheckCount(reader, width * height * 4);
        var texture = new Texture(width, height, () =>
        {
            try
            {
                using var pixels = again();
                pixels.ReadBytes(start);
                return ReadLevels(pixels);
            }
            catch (Exception)
            {
                // The package was sound when it was read, so whoever made it packed nonsense: that is no reason to end the game.
                return [new Picture(width, height)];
            }
        }) { IsFixed = true };
        return kind == AssetKind.Atlas ? new Atlas(texture, sprites) : texture;
    }

    private static ShadowPicture ReadShadow(BinaryReader reader)
    {
        var (width, height) = ReadSize(reader);
        return new ShadowPicture(width, height, reader.ReadBytes(CheckCount(reader, width * height)));
    }

    private static (int Width, int Height) ReadSize(BinaryReader reader)
    {
        var (width, height) = (reader.ReadInt32(), reader.ReadInt32());
        return width is > 0 and <= LargestTexture && height is > 0 and <= LargestTexture
            ? (width, height)
            : throw new InvalidDataException($"A texture of {width} x {height} pixels cannot be");
    }

    private static void WriteSprite(BinaryWriter writer, Sprite sprite)
    {
        writer.Write(sprite.Name);
        foreach (var number in (ReadOnlySpan<int>)[sprite.X, sprite.Y, sprite.Width, sprite.Height, sprite.BorderLeft, sprite.BorderTop, sprite.BorderRight, sprite.BorderBottom, sprite.Margin])
            writer.Write(number);
    }

    private static Sprite ReadSprite(BinaryReader reader) => new(
        reader.ReadString(), reader.ReadInt32(), reader.ReadInt32(), reader.ReadInt32(), reader.ReadInt32(),
        reader.ReadInt32(), reader.ReadInt32(), reader.ReadInt32(), reader.ReadInt32(), reader.ReadInt32());

    private static void WriteMesh(BinaryWriter writer, Mesh mesh)
    {
        WriteTriangles(writer, mesh);
        writer.Write(mesh.Bones.Count);
        foreach (var bone in mesh.Bones)
        {
            writer.Write(bone.Name);
            writer.Write(bone.Parent);
            WriteNumbers(writer, [bone.Position]);
            WriteNumbers(writer, [bone.Rotation]);
        }
        writer.Write(mesh.Coarse != null);
        if (mesh.Coarse != null)
            WriteTriangles(writer, mesh.Coarse);
    }

    private static void WriteTriangles(BinaryWriter writer, Mesh mesh)
    {
        // About a millionth of the size. All steps are powers of two: where two meshes meet, their corners stay on one grid.
        var largest = Vector3.Max(Vector3.Abs(mesh.Bounds.Min), Vector3.Abs(mesh.Bounds.Max));
        var step = MathF.ScaleB(1, Math.Max(-100, MathF.ILogB(MathF.Max(largest.X, MathF.Max(largest.Y, largest.Z)))) - 19);
        writer.Write(step);
        WriteColumns(writer, MemoryMarshal.Cast<MeshVertex, int>(mesh.Vertices), VertexSteps(step));
        WriteColumns(writer, mesh.Indices, [0]);
        writer.Write(mesh.Parts.Count);
        foreach (var part in mesh.Parts)
        {
            writer.Write(part.FirstIndex);
            writer.Write(part.IndexCount);
            writer.Write(part.Material);
        }
    }

    private static Mesh ReadMesh(BinaryReader reader)
    {
        var (vertices, indices, parts) = ReadTriangles(reader);
        var bones = ReadList(reader, static reader => new Bone(reader.ReadString(), reader.ReadInt32(), ReadNumbers<Vector3>(reader)[0], ReadNumbers<Quaternion>(reader)[0]));
        if (!reader.ReadBoolean())
            return new Mesh(vertices, indices, parts, bones);
        var coarse = ReadTriangles(reader);
        if (coarse.Parts.Length != parts.Length)
            throw new InvalidDataException("The coarse form of a mesh has other parts");
        return new Mesh(vertices, indices, parts, bones) { Coarse = new Mesh(coarse.Vertices, coarse.Indices, coarse.Parts, bones) };
    }

    private static (MeshVertex[] Vertices, int[] Indices, MeshPart[] Parts) ReadTriangles(BinaryReader reader)
    {
        var vertices = ReadColumns<MeshVertex>(reader, VertexSteps(reader.ReadSingle()));
        var indices = ReadColumns<int>(reader, [0]);
        if (indices.Length > 0 && (vertices.Length == 0 || MemoryMarshal.Cast<int, uint>(indices).ContainsAnyExceptInRange(0u, (uint)vertices.Length - 1)))
            throw new InvalidDataException($"A mesh of {vertices.Length} corners names others");
        var parts = ReadList(reader, static reader => new MeshPart(reader.ReadInt32(), reader.ReadInt32(), reader.ReadString()));
        foreach (var part in parts)
            if (part.FirstIndex < 0 || part.IndexCount < 0 || part.FirstIndex + (long)part.IndexCount > indices.Length)
                throw new InvalidDataException("A part of a mesh lies outside it");
        return (vertices, indices, parts);
    }

    private static float[] VertexSteps(float position) => [position, position, position, NormalStep, NormalStep, NormalStep, 0, UvStep, UvStep, 0, 0];

    /// <summary>
    /// Writes rows that resemble their neighbours column by column, as differences to the row before, the lowest bytes of all
    /// first: compressed, that is a fifth as long.
    /// </summary>
    /// <param name="steps">For each column: fractions become whole numbers of these steps; 0 for what is whole already.</param>
    private static void WriteColumns(BinaryWriter writer, ReadOnlySpan<int> rows, float[] steps)
    {
        var count = rows.Length / steps.Length;
        writer.Write(count);
        var bytes = new byte[count * 4];
        for (var column = 0; column < steps.Length; column++)
        {
            var before = 0;
            for (var row = 0; row < count; row++)
            {
                var number = rows[row * steps.Length + column];
                if (steps[column] != 0)
                    number = (int)MathF.Round(BitConverter.Int32BitsToSingle(number) / steps[column]);
                var difference = number - before;
                before = number;
                // The sign goes into the lowest bit, so that small numbers below 0 have small bytes, too.
                var folded = difference << 1 ^ difference >> 31;
                for (var part = 0; part < 4; part++)
                    bytes[part * count + row] = (byte)(folded >> part * 8);
            }
            writer.Write(bytes);
        }
    }

    private static T[] ReadColumns<T>(BinaryReader reader, float[] steps) where T : unmanaged
    {
        var list = new T[ReadCount(reader, Unsafe.SizeOf<T>())];
        var rows = MemoryMarshal.Cast<T, int>(list.AsSpan());
        var bytes = new byte[list.Length * 4];
        for (var column = 0; column < steps.Length; column++)
        {
            reader.BaseStream.ReadExactly(bytes);
            var number = 0;
            for (var row = 0; row < list.Length; row++)
            {
                var folded = bytes[row] | bytes[row + list.Length] << 8 | bytes[row + list.Length * 2] << 16 | bytes[row + list.Length * 3] << 24;
                number += folded >>> 1 ^ -(folded & 1);
                rows[row * steps.Length + column] = steps[column] == 0 ? number : BitConverter.SingleToInt32Bits(number * steps[column]);
            }
        }
        return list;
    }

    private static void WriteMaterial(BinaryWriter writer, Material material)
    {
        writer.Write((byte)material.Surface);
        writer.Write(material.TextureName);
        WriteNumbers(writer, [
            material.Color.R, material.Color.G, material.Color.B, material.Color.A, material.TextureOffset.X, material.TextureOffset.Y,
            material.TextureScale.X, material.TextureScale.Y, material.Shine, material.ShinePower, material.Outline]);
        writer.Write(material.Order);
        writer.Write(material.Wrap);
        writer.Write(material.Fog);
        writer.Write(material.TwoSided);
        writer.Write(material.CastsShadow);
    }

    private static Material ReadMaterial(BinaryReader reader)
    {
        var surface = (Surface)reader.ReadByte();
        var texture = reader.ReadString();
        if (!Enum.IsDefined(surface) || ReadNumbers<float>(reader) is not [var r, var g, var b, var a, var u, var v, var width, var height, var shine, var power, var outline])
            throw new InvalidDataException("A material is damaged");
        return new Material
        {
            Surface = surface, TextureName = texture, Color = new Color(r, g, b, a), TextureOffset = new Vector2(u, v), TextureScale = new Vector2(width, height),
            Shine = shine, ShinePower = power, Outline = outline, Order = reader.ReadInt32(), Wrap = reader.ReadBoolean(), Fog = reader.ReadBoolean(),
            TwoSided = reader.ReadBoolean(), CastsShadow = reader.ReadBoolean(),
        };
    }

    private static void WriteClips(BinaryWriter writer, ClipSet set)
    {
        writer.Write(set.Clips.Count);
        foreach (var clip in set.Clips)
        {
            writer.Write(clip.Name);
            writer.Write(clip.Length);
            writer.Write(clip.Loop);
            writer.Write(clip.Tracks.Count);
            foreach (var track in clip.Tracks)
            {
                writer.Write(track.Target);
                writer.Write(track.Field);
                writer.Write((byte)track.Curve);
                WriteNumbers(writer, track.Keys);
            }
            writer.Write(clip.Events.Count);
            foreach (var entry in clip.Events)
            {
                writer.Write(entry.Time);
                writer.Write(entry.Operation);
                writer.Write(entry.Argument);
            }
        }
    }

    private static ClipSet ReadClips(BinaryReader reader)
    {
        var clips = ReadList(reader, static reader => new Clip(
            reader.ReadString(), reader.ReadSingle(), reader.ReadBoolean(),
            ReadList(reader, static reader => new ClipTrack(reader.ReadString(), reader.ReadString(), (KeyCurve)reader.ReadByte(), ReadNumbers<ClipKey>(reader))),
            ReadList(reader, static reader => new ClipEvent(reader.ReadSingle(), reader.ReadString(), reader.ReadString()))));
        foreach (var clip in clips)
            if (!(clip.Length > 0) || !float.IsFinite(clip.Length) || clip.Tracks.Any(track => track.Keys.Length == 0))
                throw new InvalidDataException($"The clip '{clip.Name}' is damaged");
        return new ClipSet(clips);
    }

    private static T[] ReadList<T>(BinaryReader reader, Func<BinaryReader, T> read)
    {
        var list = new T[ReadCount(reader)];
        for (var i = 0; i < list.Length; i++)
            list[i] = read(reader);
        return list;
    }

    private static void WriteNumbers<T>(BinaryWriter writer, T[] numbers) where T : unmanaged
    {
        writer.Write(numbers.Length);
        writer.Write(MemoryMarshal.AsBytes(numbers.AsSpan()));
    }

    private static T[] ReadNumbers<T>(BinaryReader reader) where T : unmanaged
    {
        var numbers = new T[ReadCount(reader, Unsafe.SizeOf<T>())];
        reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(numbers.AsSpan()));
        return numbers;
    }

    private static void WriteBytes(BinaryWriter writer, byte[] bytes)
    {
        writer.Write(bytes.Length);
        writer.Write(bytes);
    }

    private static byte[] ReadBytes(BinaryReader reader) => reader.ReadBytes(ReadCount(reader));

    private static int ReadCount(BinaryReader reader, int entrySize = 1) => CheckCount(reader, reader.ReadInt32(), entrySize);

    /// <summary>A list cannot have more entries than the rest of the asset has room for.</summary>
    private static int CheckCount(BinaryReader reader, int count, int entrySize = 1) =>
        count >= 0 && count <= (reader.BaseStream.Length - reader.BaseStream.Position) / entrySize
            ? count
            : throw new InvalidDataException($"A list of {count} entries is longer than the asset");
}
