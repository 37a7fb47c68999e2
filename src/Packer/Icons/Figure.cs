using System.Numerics;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// Meshes as they stand before whoever draws them, from any number of templates. The viewer looks along -z, as in the
/// world, so x grows to the left.
/// </summary>
internal sealed class Figure
{
    /// <summary>A corner where it stands, with the colour of its mesh.</summary>
    public readonly record struct Corner(Vector3 Place, Vector3 Normal, uint Color, Vector2 Uv);

    /// <summary>Triangles under one material.</summary>
    /// <param name="Indices">Three corners for each; the front runs clockwise.</param>
    /// <param name="Layer">0 for a mesh's own surface, more for what is laid over it.</param>
    public sealed record Part(Corner[] Corners, int[] Indices, Material Material, int Layer);

    /// <summary>Pieces of each edge where a surface is round, and the cosine from which it counts as flat.</summary>
    private const int Divisions = 3;
    private const float Straight = 0.9995f;

    private readonly List<Part> m_parts = [];

    public IReadOnlyList<Part> Parts => m_parts;

    /// <summary>What lies before this plane does not show.</summary>
    public Plane Cut { get; set; }

    /// <summary>All corners of triangles that show.</summary>
    public IEnumerable<Vector3> Places
    {
        get
        {
            foreach (var part in m_parts)
                foreach (var index in part.Indices)
                    if (Plane.DotCoordinate(Cut, part.Corners[index].Place) <= 0)
                        yield return part.Corners[index].Place;
        }
    }

    /// <summary>Adds what shows of a template.</summary>
    /// <param name="top">The template's objects, which may be asleep.</param>
    /// <param name="place">From there to here.</param>
    /// <param name="bone">Only what hangs on this bone, if one is named.</param>
    public void Add(SceneObject top, Matrix4x4 place, string? bone = null)
    {
        foreach (var renderer in ZoneShadows.Parts<MeshRenderer>(top))
            if (renderer.Mesh is { } mesh)
                Add(renderer, mesh, place, bone == null ? null : Enumerable.Range(0, mesh.Bones.Count).Where(i => mesh.Bones[i].Name == bone).ToHashSet());
    }

    private void Add(MeshRenderer renderer, Mesh mesh, Matrix4x4 place, HashSet<int>? bones)
    {
        var own = renderer.Object.World * place;
        var poses = new Matrix4x4[mesh.Bones.Count];
        renderer.FillBones(poses);
        for (var i = 0; i < poses.Length; i++)
            poses[i] *= place;
        var corners = Array.ConvertAll(mesh.Vertices, vertex => Put(vertex, own, poses));
        var isMirrored = (poses.Length > 0 ? poses[0] : own).GetDeterminant() < 0;
        for (var slot = 0; slot < Math.Max(mesh.Parts.Count, renderer.Materials.Count); slot++)
        {
            // A halo has nothing behind it here to shine on, and would only take up room.
            if (renderer.MaterialOf(slot) is not { Surface: not Surface.Glow } material)
                continue;
            var indices = slot < mesh.Parts.Count ? mesh.Indices.AsSpan(mesh.Parts[slot].FirstIndex, mesh.Parts[slot].IndexCount) : mesh.Indices;
            var chosen = new List<int>(indices.Length);
            for (var i = 0; i < indices.Length; i += 3)
                // The strongest bone comes first.
                if (bones == null || bones.Contains((int)(mesh.Vertices[indices[i]].Bones & 0xFF)))
                    chosen.AddRange(isMirrored ? [indices[i], indices[i + 2], indices[i + 1]] : indices.Slice(i, 3));
            if (chosen.Count > 0)
                m_parts.Add(new Part(corners, [.. chosen], material, Math.Max(0, slot - mesh.Parts.Count + 1)));
        }
    }

    private static Corner Put(in MeshVertex vertex, Matrix4x4 own, Matrix4x4[] poses)
    {
        var pose = own;
        if (vertex.Weights != 0)
        {
            pose = default;
            for (var i = 0; i < 32; i += 8)
                if ((vertex.Weights >> i & 0xFF) is > 0 and var weight)
                    pose += poses[vertex.Bones >> i & 0xFF] * (weight / 255f);
        }
        // By the products of the axes, so that normals stay upright on what is stretched, mirrored or flat.
        var (x, y, z) = (new Vector3(pose.M11, pose.M12, pose.M13), new Vector3(pose.M21, pose.M22, pose.M23), new Vector3(pose.M31, pose.M32, pose.M33));
        var normal = vertex.Normal.X * Vector3.Cross(y, z) + vertex.Normal.Y * Vector3.Cross(z, x) + vertex.Normal.Z * Vector3.Cross(x, y);
        normal *= (pose.GetDeterminant() < 0 ? -1 : 1) / MathF.Max(normal.Length(), 1e-15f);
        return new Corner(Vector3.Transform(vertex.Position, pose), normal, vertex.Color, vertex.Uv);
    }

    /// <summary>
    /// The same with each triangle divided and bulged as its corners lean: models are made for a zone, and show their edges
    /// when a small one fills a picture.
    /// </summary>
    public Figure Rounded()
    {
        var rounded = new Figure { Cut = Cut };
        foreach (var part in m_parts)
        {
            // Flat ones stay whole, so the room that all need together is counted first.
            var (cornerCount, indexCount) = (0, 0);
            for (var i = 0; i < part.Indices.Length; i += 3)
            {
                var count = Pieces(part, i);
                cornerCount += (count + 1) * (count + 2) / 2;
                indexCount += count * count * 3;
            }
            var corners = new Corner[cornerCount];
            var indices = new int[indexCount];
            (cornerCount, indexCount) = (0, 0);
            for (var i = 0; i < part.Indices.Length; i += 3)
                Divide(part, i, corners, ref cornerCount, indices, ref indexCount);
            rounded.m_parts.Add(part with { Corners = corners, Indices = indices });
        }
        return rounded;
    }

    /// <summary>Into how many pieces each edge of a triangle is divided.</summary>
    private static int Pieces(Part part, int first)
    {
        var (a, b, c) = (part.Corners[part.Indices[first]].Normal, part.Corners[part.Indices[first + 1]].Normal, part.Corners[part.Indices[first + 2]].Normal);
        return Vector3.Dot(a, b) > Straight && Vector3.Dot(b, c) > Straight && Vector3.Dot(c, a) > Straight ? 1 : Divisions;
    }

    private static void Divide(Part part, int first, Corner[] corners, ref int corner, int[] indices, ref int index)
    {
        var count = Pieces(part, first);
        for (var row = 0; row <= count; row++)
            for (var column = 0; column <= count - row; column++)
            {
                var next = corner + count - row + 1;
                if (column < count - row)
                    (indices[index++], indices[index++], indices[index++]) = (corner, corner + 1, next);
                if (column < count - row - 1)
                    (indices[index++], indices[index++], indices[index++]) = (corner + 1, next + 1, next);
                corners[corner++] = Between(part.Corners[part.Indices[first]], part.Corners[part.Indices[first + 1]], part.Corners[part.Indices[first + 2]],
                    new Vector3(count - row - column, column, row) / count);
            }
    }

    private static Corner Between(in Corner a, in Corner b, in Corner c, Vector3 shares)
    {
        var place = a.Place * shares.X + b.Place * shares.Y + c.Place * shares.Z;
        // Halfway to the planes on which the corners lie: on a ball, that is its surface.
        var bulge = a.Normal * (shares.X * Vector3.Dot(a.Place - place, a.Normal)) + b.Normal * (shares.Y * Vector3.Dot(b.Place - place, b.Normal)) + c.Normal * (shares.Z * Vector3.Dot(c.Place - place, c.Normal));
        var color = 0u;
        for (var i = 0; i < 32; i += 8)
            color |= (uint)((a.Color >> i & 0xFF) * shares.X + (b.Color >> i & 0xFF) * shares.Y + (c.Color >> i & 0xFF) * shares.Z + 0.5f) << i;
        return new Corner(place + bulge / 2, Vector3.Normalize(a.Normal * shares.X + b.Normal * shares.Y + c.Normal * shares.Z), color, a.Uv * shares.X + b.Uv * shares.Y + c.Uv * shares.Z);
    }

    /// <summary>The box around all of it.</summary>
    public Bounds Bounds
    {
        get
        {
            var (min, max) = (new Vector3(float.MaxValue), new Vector3(float.MinValue));
            foreach (var place in Places)
                (min, max) = (Vector3.Min(min, place), Vector3.Max(max, place));
            return new Bounds(min, max);
        }
    }

    /// <summary>Stands for everything that a picture of it shows.</summary>
    /// <param name="hashOf">Gives the hash of a texture; many figures share one.</param>
    public string Hash(Func<Texture, string> hashOf)
    {
        using var sum = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        sum.AppendData(MemoryMarshal.AsBytes<Plane>([Cut]));
        foreach (var part in m_parts)
        {
            sum.AppendData(MemoryMarshal.AsBytes<Corner>(part.Corners));
            sum.AppendData(MemoryMarshal.AsBytes<int>(part.Indices));
            sum.AppendData(PackageFile.Pack("", part.Material).Bytes);
            if (part.Material.Texture is { } texture)
                sum.AppendData(Convert.FromHexString(hashOf(texture)));
        }
        return Convert.ToHexStringLower(sum.GetHashAndReset());
    }
}
