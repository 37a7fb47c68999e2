using System.Numerics;
using System.Runtime.InteropServices;

namespace Nuvra.Engine;

/// <summary>One corner of a mesh, laid out as the graphics card reads it: 44 bytes.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 1)]
public struct MeshVertex
{
    public Vector3 Position;
    public Vector3 Normal;

    /// <summary>R, G, B, A. Under an opaque material the last byte is the share of the material's outline width (0 = no outline here).</summary>
    public uint Color;

    public Vector2 Uv;

    /// <summary>Four numbers of bones, a byte each.</summary>
    public uint Bones;

    /// <summary>Their weights, a byte each, 255 together. 0 altogether: the vertex follows the mesh's own object.</summary>
    public uint Weights;
}

/// <summary>A run of triangles that one material draws.</summary>
/// <param name="Material">The id of the material that it has before anybody sets another; empty for the plain one.</param>
public sealed record MeshPart(int FirstIndex, int IndexCount, string Material);

/// <summary>A bone by name, with its pose relative to its parent while the mesh is at rest.</summary>
/// <param name="Parent">Number of the parent bone, always smaller than the bone's own; -1 for none.</param>
public sealed record Bone(string Name, int Parent, Vector3 Position, Quaternion Rotation);

/// <summary>
/// Triangles with colours. Front faces run clockwise on screen. A mesh with bones follows scene objects of the bones'
/// names, its own or another body's.
/// </summary>
public sealed class Mesh : Asset
{
    public Mesh(MeshVertex[] vertices, int[] indices, IReadOnlyList<MeshPart> parts, IReadOnlyList<Bone>? bones = null)
    {
        Vertices = vertices;
        Indices = indices;
        Parts = parts;
        PartMaterials = new Material?[parts.Count];
        Bones = bones ?? [];
        var min = new Vector3(float.MaxValue);
        var max = new Vector3(float.MinValue);
        foreach (var vertex in vertices)
        {
            min = Vector3.Min(min, vertex.Position);
            max = Vector3.Max(max, vertex.Position);
        }
        Bounds = vertices.Length == 0 ? default : new Bounds(min, max);
        var rest = new Matrix4x4[Bones.Count];
        InverseRest = new Matrix4x4[Bones.Count];
        for (var i = 0; i < rest.Length; i++)
        {
            var bone = Bones[i];
            var own = Matrix4x4.CreateFromQuaternion(bone.Rotation) * Matrix4x4.CreateTranslation(bone.Position);
            rest[i] = bone.Parent < 0 ? own : own * rest[bone.Parent];
            Matrix4x4.Invert(rest[i], out InverseRest[i]);
        }
    }

    public MeshVertex[] Vertices { get; }
    public int[] Indices { get; }
    public IReadOnlyList<MeshPart> Parts { get; }
    /// <summary>The parts' own materials, found when the package is loaded; none for the plain one.</summary>
    public Material?[] PartMaterials { get; }

    public IReadOnlyList<Bone> Bones { get; }
    public Bounds Bounds { get; }

    /// <summary>The level of detail for when it is small in the picture: fewer triangles, part for part; none if that saves little.</summary>
    public Mesh? Coarse { get; init; }

    /// <summary>For each bone the matrix from the mesh at rest into the bone's own space.</summary>
    public Matrix4x4[] InverseRest { get; }
}
