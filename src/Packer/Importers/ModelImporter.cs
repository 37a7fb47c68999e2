using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Makes meshes out of models written as text, and templates of objects out of skeletons.</summary>
internal sealed class ModelImporter : IImporter
{
    public IReadOnlyList<string> Endings => [ModelReader.ModelEnding, ModelReader.SkeletonEnding];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        var reader = new ModelReader(package);
        if (!file.Path.EndsWith(ModelReader.SkeletonEnding, StringComparison.Ordinal))
            package.Add(file.AssetName, reader.Read(file.Path));
        else if (reader.ReadSkeleton(file.Path) is { } skeleton)
            package.Add(file.AssetName, new Template(skeleton.Objects.ToString()));
    }
}
