namespace Nuvra.Packer;

/// <summary>A value that the game sets.</summary>
/// <param name="Rows">Numbers in a register, or rows of a matrix.</param>
/// <param name="Columns">1, or the columns of a matrix: each takes a register.</param>
/// <param name="Length">Of an array; 0 for a single value.</param>
internal sealed record Uniform(string Name, int Rows, int Columns, int Length)
{
    public int Registers => Columns * Math.Max(1, Length);
}

/// <summary>One way to run the program: the words that are defined for it.</summary>
internal sealed record Technique(string Name, string[] Defines);

/// <summary>A shader file in its parts.</summary>
internal sealed record ShaderSource(
    IReadOnlyList<Technique> Techniques, IReadOnlyList<Uniform> Uniforms, IReadOnlyList<string> Samplers, IReadOnlyList<string> Attributes,
    string Shared, string Vertex, string Pixel);
