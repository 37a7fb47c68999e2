namespace Nuvra.Packer;

/// <summary>A fault in the content, in the form that a build shows as an error.</summary>
internal sealed record Fault(string Path, int Line, int Column, string Text)
{
    public override string ToString() => $"{Path}({Line},{Column}): error PACK001: {Text}";
}
