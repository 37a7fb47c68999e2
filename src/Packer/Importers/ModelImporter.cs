using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Makes meshes out of models written as text, and templates of objects out of skeletons.</summary>
internal sealed class ModelImporter : IImporter
{
    /// <summary>Smaller models stay as they are when they are far away.</summary>
    private const int FewestTriangles = 300;
    private const float CoarseDetail = 0.72f;
    private const float MostKept = 0.75f;

    public IReadOnlyList<string> Endings => [ModelReader.ModelEnding, ModelReader.SkeletonEnding];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        var reader = new ModelReader(package);
        if (!file.Path.EndsWith(ModelReader.SkeletonEnding, StringComparison.Ordinal))
            package.Add(file.AssetName, WithCoarse(reader.Read(file.Path), package, file.Path));
        else if (reader.ReadSkeleton(file.Path) is { } skeleton)
            package.Add(file.AssetName, new Template(skeleton.Objects.ToString()));
    }

    private static Mesh WithCoarse(Mesh mesh, IPackageBuilder package, string path)
    {
        if (mesh.Indices.Length < FewestTriangles * 3)
            return mesh;
        var coarse = new ModelReader(package, CoarseDetail).Read(path);
        return coarse.Indices.Length > mesh.Indices.Length * MostKept ? mesh : new Mesh(mesh.Vertices, mesh.Indices, mesh.Parts, mesh.Bones) { Coarse = coarse };
    }
}
