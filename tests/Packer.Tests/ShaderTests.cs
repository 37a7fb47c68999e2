namespace Nuvra.Packer.Tests;

public class ShaderTests
{
    private const string Head = "#pragma technique Plain\n";
    private const string Tail = "#pragma vertex\nvoid main() {}\n#pragma pixel\nvoid main() {}";

    [Theory]
    [InlineData(Head + "uniform float Size;\nuniform mat2 Turn;\n" + Tail, 3, "type")]
    [InlineData(Head + "uniform vec4 Colors[];\n" + Tail, 2, "type")]
    [InlineData(Head + "#pragma vertex\nattribute vec3 Tangent;\nvoid main() {}\n#pragma pixel\nvoid main() {}", 3, "Tangent")]
    [InlineData(Tail, 4, "#pragma technique NAME")]
    [InlineData(Head + "void main() {}", 2, "#pragma vertex")]
    public void Faults_are_told_with_their_line(string text, int line, string part)
    {
        var faults = new List<(int Line, string Text)>();
        Assert.Null(ShaderReader.Read(text, (at, fault) => faults.Add((at, fault))));
        var (foundLine, foundText) = Assert.Single(faults);
        Assert.Equal(line, foundLine);
        Assert.Contains(part, foundText);
    }

    [Fact]
    public void Each_value_has_its_place_and_an_array_has_places_of_its_own()
    {
        var source = ShaderReader.Read(
            Head + "uniform mat4 World;\nuniform vec2 Shift;\nuniform mat4x3 Bones[3];\n#pragma vertex\nvoid main() { World; Shift; Bones(1); }\n#pragma pixel\nvoid main() { Shift; }",
            (line, fault) => Assert.Fail($"{line}: {fault}"))!;
        var text = System.Text.Encoding.ASCII.GetString(ShaderWriter.Write(source));
        Assert.Contains("uniform vec4 vs_uniforms_vec4[5];", text);
        Assert.Contains("#define Shift vs_uniforms_vec4[4].xy", text);
        Assert.Contains("uniform vec4 vs_Bones[9];", text);
        Assert.Contains("#define Shift ps_uniforms_vec4[0].xy", text);
    }
}
