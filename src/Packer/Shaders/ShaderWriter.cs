using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;

namespace Nuvra.Packer;

/// <summary>
/// Writes a shader in the form of the graphics library's compiled effects, which for OpenGL hold plain GLSL. All
/// values lie in registers of four numbers, and names are turned into places there.
/// </summary>
internal static class ShaderWriter
{
    /// <summary>The library's numbers for what a vertex holds, by the names that shaders use.</summary>
    public static readonly IReadOnlyDictionary<string, (byte Usage, byte Index)> Usages = new Dictionary<string, (byte, byte)>
    {
        ["Position"] = (0, 0), ["Color"] = (1, 0), ["Uv"] = (2, 0), ["Normal"] = (3, 0), ["Bones"] = (6, 0),
        // Only colours reach the program as shares of 255.
        ["Weights"] = (1, 1),
    };

    private const string Signature = "MGFX";
    private const byte Version = 10;
    private const byte OpenGL = 0;

    private const byte NumberType = 3;
    private const byte TextureType = 7;

    /// <summary>Values that lie side by side in registers, under one name of the program.</summary>
    private sealed record Block(string Name, List<(int Parameter, int Register)> Values, int Registers);

    private sealed record Program(bool Vertex, string Text, List<int> Blocks);

    public static byte[] Write(ShaderSource source)
    {
        var blocks = new List<Block>();
        var vertex = MakeBlocks(source, source.Vertex, "vs", blocks, out var vertexHead);
        var pixel = MakeBlocks(source, source.Pixel, "ps", blocks, out var pixelHead);
        // The library's pictures stand on their head, and its depth runs from 0: both are put right at the very end.
        var turned = Regex.Replace(source.Vertex, @"void\s+main\s*\(\s*\)", "void place()") + """

            uniform vec4 posFixup;
            void main()
            {
                place();
                gl_Position.y *= posFixup.y;
                gl_Position.xy += posFixup.zw * gl_Position.ww;
                gl_Position.z = gl_Position.z * 2.0 - gl_Position.w;
            }

            """;
        var programs = new List<Program>();
        foreach (var technique in source.Techniques)
        {
            var defines = string.Concat(technique.Defines.Select(static word => $"#define {word}\n"));
            programs.Add(new Program(true, defines + vertexHead + source.Shared + turned, vertex));
            programs.Add(new Program(false, defines + "#ifdef GL_ES\nprecision highp float;\n#endif\n" + pixelHead + source.Shared + source.Pixel, pixel));
        }

        var body = new MemoryStream();
        using (var writer = new BinaryWriter(body, Encoding.UTF8, leaveOpen: true))
        {
            writer.Write(blocks.Count);
            foreach (var block in blocks)
                WriteBlock(writer, block);
            writer.Write(programs.Count);
            foreach (var program in programs)
                WriteProgram(writer, program, source);
            writer.Write(source.Uniforms.Count + source.Samplers.Count);
            foreach (var uniform in source.Uniforms)
                WriteParameter(writer, uniform.Name, uniform);
            foreach (var sampler in source.Samplers)
                WriteParameter(writer, sampler, null);
            WriteTechniques(writer, source);
            writer.Write(Encoding.ASCII.GetBytes(Signature));
        }

        var bytes = body.ToArray();
        var file = new MemoryStream();
        using (var writer = new BinaryWriter(file))
        {
            writer.Write(Encoding.ASCII.GetBytes(Signature));
            writer.Write(Version);
            writer.Write(OpenGL);
            // The library takes two effects with the same key for one.
            writer.Write(SHA256.HashData(bytes).AsSpan(0, 4));
            writer.Write(bytes);
        }
        return file.ToArray();
    }

    /// <summary>Gives places to the values that one of the two programs names, and the lines that lead there.</summary>
    private static List<int> MakeBlocks(ShaderSource source, string text, string prefix, List<Block> blocks, out string head)
    {
        var lines = new StringBuilder();
        var used = new List<int>();
        var single = new Block($"{prefix}_uniforms_vec4", [], 0);
        for (var i = 0; i < source.Uniforms.Count; i++)
        {
            var uniform = source.Uniforms[i];
            if (!Regex.IsMatch(text, $@"\b{uniform.Name}\b"))
                continue;
            if (uniform.Length > 0)
            {
                // An array has registers of its own, which only those techniques load that read it.
                used.Add(blocks.Count);
                blocks.Add(new Block($"{prefix}_{uniform.Name}", [(i, 0)], uniform.Registers));
                lines.Append($"uniform vec4 {prefix}_{uniform.Name}[{uniform.Registers}];\n");
                lines.Append($"#define {uniform.Name}(i) {Access(uniform, $"{prefix}_{uniform.Name}", $"(i) * {uniform.Columns} + ", 0)}\n");
                continue;
            }
            lines.Append($"#define {uniform.Name} {Access(uniform, single.Name, "", single.Registers)}\n");
            single.Values.Add((i, single.Registers));
            single = single with { Registers = single.Registers + uniform.Registers };
        }
        if (single.Registers > 0)
        {
            used.Add(blocks.Count);
            blocks.Add(single);
            lines.Insert(0, $"uniform vec4 {single.Name}[{single.Registers}];\n");
        }
        head = lines.ToString();
        return used;
    }

    private static string Access(Uniform uniform, string block, string start, int register)
    {
        string At(int column) => $"{block}[{start}{register + column}]";
        return (uniform.Columns, uniform.Rows) switch
        {
            (4, _) => $"mat4({At(0)}, {At(1)}, {At(2)}, {At(3)})",
            (3, _) => $"mat4({At(0)}, {At(1)}, {At(2)}, vec4(0.0, 0.0, 0.0, 1.0))",
            (_, 4) => At(0),
            (_, var rows) => $"{At(0)}.{"xyz"[..rows]}",
        };
    }

    private static void WriteBlock(BinaryWriter writer, Block block)
    {
        writer.Write(block.Name);
        writer.Write((short)(block.Registers * 16));
        writer.Write(block.Values.Count);
        foreach (var (parameter, register) in block.Values)
        {
            writer.Write(parameter);
            writer.Write((ushort)(register * 16));
        }
    }

    private static void WriteProgram(BinaryWriter writer, Program program, ShaderSource source)
    {
        writer.Write(program.Vertex);
        var text = Encoding.ASCII.GetBytes(program.Text.ReplaceLineEndings("\n") + "\0");
        writer.Write(text.Length);
        writer.Write(text);
        var samplers = program.Vertex ? [] : source.Samplers;
        writer.Write((byte)samplers.Count);
        for (var i = 0; i < samplers.Count; i++)
        {
            writer.Write((byte)0);
            writer.Write((byte)i);
            writer.Write((byte)i);
            writer.Write(false);
            writer.Write(samplers[i]);
            writer.Write((byte)(source.Uniforms.Count + i));
        }
        writer.Write((byte)program.Blocks.Count);
        foreach (var block in program.Blocks)
            writer.Write((byte)block);
        var attributes = program.Vertex ? source.Attributes : [];
        writer.Write((byte)attributes.Count);
        foreach (var attribute in attributes)
        {
            var (usage, index) = Usages[attribute];
            writer.Write(attribute);
            writer.Write(usage);
            writer.Write(index);
            writer.Write((short)0);
        }
    }

    /// <summary>Without a uniform it is a texture.</summary>
    private static void WriteParameter(BinaryWriter writer, string name, Uniform? uniform, bool element = false)
    {
        writer.Write((byte)(uniform switch { null => 3, { Columns: > 1 } => 2, { Rows: > 1 } => 1, _ => 0 }));
        writer.Write(uniform == null ? TextureType : NumberType);
        writer.Write(name);
        writer.Write("");
        writer.Write(0);
        // The library counts a vector as one row, and a matrix as the game does.
        var (rows, columns) = uniform switch { null => (0, 0), { Columns: > 1 } => (uniform.Rows, uniform.Columns), _ => (1, uniform.Rows) };
        writer.Write((byte)rows);
        writer.Write((byte)columns);
        var elements = uniform == null || element ? 0 : uniform.Length;
        writer.Write(elements);
        for (var i = 0; i < elements; i++)
            WriteParameter(writer, "", uniform, element: true);
        writer.Write(0);
        if (uniform != null && elements == 0)
            for (var i = 0; i < rows * columns; i++)
                writer.Write(0f);
    }

    private static void WriteTechniques(BinaryWriter writer, ShaderSource source)
    {
        writer.Write(source.Techniques.Count);
        for (var i = 0; i < source.Techniques.Count; i++)
        {
            writer.Write(source.Techniques[i].Name);
            writer.Write(0);
            writer.Write(1);
            writer.Write("");
            writer.Write(0);
            writer.Write(i * 2);
            writer.Write(i * 2 + 1);
            // Neither blending, depth nor edges are fixed here.
            writer.Write(false);
            writer.Write(false);
            writer.Write(false);
        }
    }
}
