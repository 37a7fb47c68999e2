using System.Text;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Programs for the graphics card; how they are written stands at <see cref="ShaderReader"/>.</summary>
internal sealed class ShaderImporter : IImporter
{
    public IReadOnlyList<string> Endings => [".glsl"];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        var text = Encoding.UTF8.GetString(package.Read(file.Path));
        if (ShaderReader.Read(text, (line, fault) => package.Fault(file.Path, line, 1, fault)) is { } source)
            package.Add(file.AssetName, new Shader(ShaderWriter.Write(source)));
    }
}
