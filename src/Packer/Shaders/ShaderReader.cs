using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Nuvra.Packer;

/// <summary>
/// Reads a shader: GLSL 1.10 in one file.
/// <list type="bullet">
/// <item>"#pragma technique NAME WORD…" names a way to run it, with the words defined.</item>
/// <item>What comes before "#pragma vertex" is shared; then come the vertex and, after "#pragma pixel", the pixel program.</item>
/// <item>Uniforms are shared and of type float, vec2 to vec4, mat4 or mat4x3 (a pose). An array NAME[n] is read as NAME(i).</item>
/// <item>Matrices are those of the game: a point is multiplied from the left, "point * World".</item>
/// <item>Attributes are named like the fields of MeshVertex.</item>
/// </list>
/// </summary>
internal static partial class ShaderReader
{
    /// <param name="text">The file.</param>
    /// <param name="fault">Hears what is wrong, with the line.</param>
    public static ShaderSource? Read(string text, Action<int, string> fault)
    {
        var techniques = new List<Technique>();
        var uniforms = new List<Uniform>();
        var samplers = new List<string>();
        var attributes = new List<string>();
        var parts = new[] { new StringBuilder(), new StringBuilder(), new StringBuilder() };
        var part = 0;
        var sound = true;
        var number = 0;
        foreach (var line in text.ReplaceLineEndings("\n").Split('\n'))
        {
            number++;
            var words = line.Split([' ', '\t', ';'], StringSplitOptions.RemoveEmptyEntries);
            if (words is ["#pragma", "technique", var name, ..])
                techniques.Add(new Technique(name, words[3..]));
            else if (words is ["#pragma", "vertex"])
                part = 1;
            else if (words is ["#pragma", "pixel"])
                part = 2;
            else if (words is ["uniform", "sampler2D", var sampler, ..])
            {
                samplers.Add(sampler);
                parts[part].AppendLine(line);
            }
            else if (words is ["uniform", ..])
            {
                if (ReadUniform(line) is { } uniform)
                    uniforms.Add(uniform);
                else
                    Report("This uniform is of no type that the game can set: float, vec2, vec3, vec4, mat4, mat4x3");
            }
            else
            {
                if (words is ["attribute", _, var attribute, ..])
                {
                    if (!ShaderWriter.Usages.ContainsKey(attribute))
                        Report($"Corners have no {attribute}, only {string.Join(", ", ShaderWriter.Usages.Keys)}");
                    attributes.Add(attribute);
                }
                parts[part].AppendLine(line);
            }
        }
        if (techniques.Count == 0 || parts[1].Length == 0 || parts[2].Length == 0)
            Report("A shader needs lines with \"#pragma technique NAME\", \"#pragma vertex\" and \"#pragma pixel\"");
        return sound ? new ShaderSource(techniques, uniforms, samplers, attributes, parts[0].ToString(), parts[1].ToString(), parts[2].ToString()) : null;

        void Report(string what)
        {
            sound = false;
            fault(number, what);
        }
    }

    private static Uniform? ReadUniform(string line)
    {
        var match = UniformLine().Match(line);
        if (!match.Success)
            return null;
        var (rows, columns) = match.Groups["type"].Value switch
        {
            "float" => (1, 1),
            "vec2" => (2, 1),
            "vec3" => (3, 1),
            "vec4" => (4, 1),
            "mat4x3" => (4, 3),
            _ => (4, 4),
        };
        var length = match.Groups["length"];
        return new Uniform(match.Groups["name"].Value, rows, columns, length.Success ? int.Parse(length.Value, CultureInfo.InvariantCulture) : 0);
    }

    [GeneratedRegex(@"^\s*uniform\s+(?<type>float|vec[234]|mat4(x3)?)\s+(?<name>\w+)(\[(?<length>\d{1,3})\])?\s*;")]
    private static partial Regex UniformLine();
}
