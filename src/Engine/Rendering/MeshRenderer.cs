using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Shows a mesh at its object's place, or bent by the bones of a body.</summary>
[Element("mesh")]
public sealed class MeshRenderer : Component
{
    [Field] public Mesh? Mesh { get; set; }

    /// <summary>
    /// One material for each part of the mesh; missing ones are the mesh's own. Further ones are drawn over the whole
    /// surface in their order: a base, then tinted layers.
    /// </summary>
    [Field] public List<Material> Materials { get; set; } = [];

    /// <summary>
    /// The object below which the mesh's bones are looked for by name: a garment is given the body of its wearer.
    /// Without one they are looked for below the mesh's own object.
    /// </summary>
    [Field] public SceneObject? Skeleton { get; set; }

    /// <summary>Its objects for the mesh's bones, in their order; found when first needed. Null where there is none.</summary>
    public SceneObject?[] BoneObjects
    {
        get
        {
            if (m_bones == null || m_bonesOf != Mesh || m_bonesBelow != Skeleton)
            {
                m_bonesOf = Mesh;
                m_bonesBelow = Skeleton;
                m_bones = Mesh == null ? [] : [.. Mesh.Bones.Select(bone => (Skeleton ?? Object).FindFromHere(bone.Name))];
            }
            return m_bones;
        }
    }

    private static readonly Material s_plain = new();

    private SceneObject?[]? m_bones;
    private Mesh? m_bonesOf;
    private SceneObject? m_bonesBelow;

    /// <summary>The material of a part of the mesh, or one that is laid over all of it.</summary>
    public Material MaterialOf(int slot) =>
        (slot < Materials.Count ? Materials[slot] : null) ?? (slot < Mesh!.PartMaterials.Length ? Mesh.PartMaterials[slot] : null) ?? s_plain;

    public Bounds LocalBounds => Mesh?.Bounds ?? default;

    public Bounds WorldBounds => LocalBounds.Transform(Object.World);

    /// <summary>The box in the world around everything of a thing that is drawn; none if nothing is.</summary>
    public static Bounds? BoundsOf(SceneObject thing)
    {
        Bounds? all = null;
        foreach (var renderer in thing.GetAll<MeshRenderer>())
            if (renderer is { Running: true, Mesh: not null })
                all = all?.Include(renderer.WorldBounds) ?? renderer.WorldBounds;
        return all;
    }

    /// <summary>
    /// Fills in, for each bone, the skinning matrix from the mesh at rest into the world. What hangs on a missing bone stays
    /// at rest: a garment that nobody wears keeps its shape.
    /// </summary>
    public void FillBones(Span<Matrix4x4> matrices)
    {
        var bones = BoneObjects;
        for (var i = 0; i < bones.Length; i++)
            matrices[i] = bones[i] is { } bone ? Mesh!.InverseRest[i] * bone.World : Object.World;
    }
}
