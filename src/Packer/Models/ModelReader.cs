using System.Numerics;
using System.Xml;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// Builds a mesh from a model's text: shapes (see <see cref="ShapeElements"/>) in groups, mirrored, repeated or taken over
/// from other models. Any of them has pos, rot and scale, and hands down to those inside it: color (at the top), bottom
/// (else darker and cooler), material, outline (share of the material's outline width), light (share of a soft daylight that
/// is painted on, for materials on which none falls), bones, detail, and uv (how often a texture lies across and down each
/// shape, and by how many textures it is shifted).
/// </summary>
/// <param name="package">What the model belongs to.</param>
/// <param name="detail">For all of it, on top of what its text says.</param>
internal sealed class ModelReader(IPackageBuilder package, float detail = 1)
{
    public const string ModelEnding = ".model.xml";
    public const string SkeletonEnding = ".skeleton.xml";

    /// <summary>How much darker and cooler each part is at its bottom.</summary>
    private static readonly Color s_bottomTint = new(0.84f, 0.80f, 0.90f);

    /// <summary>The same for the inner side of sheets that show both.</summary>
    private static readonly Color s_innerTint = new(0.70f, 0.66f, 0.78f);

    /// <summary>What painted light leaves of a colour where it does not reach.</summary>
    private static readonly Color s_shadow = new(0.64f, 0.57f, 0.76f);

    /// <summary>It comes from above, a little from one side, and from behind as much as from the front.</summary>
    private static readonly Vector3 s_toLight = new(0.2f, 0.6f, 0.45f);

    /// <summary>What an element hands down to those inside it.</summary>
    private readonly record struct Setting(Matrix4x4 Place, Color Color, Color? Bottom, string Material, float Outline, float Light, string Bones, float Detail, Vector4 Uv, bool Mirrored);

    private readonly List<MeshVertex> m_vertices = [];
    private readonly Dictionary<string, List<int>> m_indicesByMaterial = [];
    private readonly Stack<string> m_files = [];
    private Skeleton? m_skeleton;

    public Mesh Read(string path)
    {
        ReadFile(path, new Setting(Matrix4x4.Identity, Color.White, null, "", 1, 0, "", detail, new Vector4(1, 1, 0, 0), false), null);
        var indices = new List<int>();
        var parts = new List<MeshPart>();
        foreach (var (material, own) in m_indicesByMaterial)
        {
            parts.Add(new MeshPart(indices.Count, own.Count, material));
            indices.AddRange(own);
        }
        return new Mesh([.. m_vertices], [.. indices], parts, m_skeleton?.Bones);
    }

    /// <summary>Reads a skeleton's file; null when that fails.</summary>
    /// <param name="user">The element that names it.</param>
    public Skeleton? ReadSkeleton(string path, ModelElement? user = null) => Open(path, user) is { } top ? Skeleton.Read(top) : null;

    private void ReadFile(string path, Setting setting, ModelElement? user)
    {
        if (m_files.Contains(path))
        {
            user?.Fault("A model cannot use itself, not even through others");
            return;
        }
        if (Open(path, user) is not { } top)
            return;
        m_files.Push(path);
        // A model that another one uses follows the bones of that one.
        if (top.Text("skeleton") is { } skeleton && user == null)
            m_skeleton = ReadSkeleton(Beside(skeleton + SkeletonEnding), top);
        ReadGroup(top, setting);
        m_files.Pop();
    }

    private ModelElement? Open(string path, ModelElement? user)
    {
        try
        {
            var document = Xml.Parse(new StreamReader(new MemoryStream(package.Read(path))).ReadToEnd());
            return new ModelElement(document.Root!, (place, text) => package.Fault(path, place.LineNumber, place.LinePosition, text));
        }
        catch (XmlException fault)
        {
            package.Fault(path, fault.LineNumber, fault.LinePosition, fault.Message);
        }
        catch (IOException fault) when (user != null)
        {
            user.Fault(fault.Message);
        }
        return null;
    }

    /// <summary>The path of a file that the current one names, from its own folder.</summary>
    private string Beside(string name) => Path.GetFullPath(Path.Combine(Path.GetDirectoryName(m_files.Peek())!, name));

    private void ReadGroup(ModelElement group, Setting outer)
    {
        var inner = ReadSetting(group, outer);
        group.ReportUnknown();
        foreach (var child in group.Children)
            ReadElement(child, inner);
    }

    private void ReadElement(ModelElement element, Setting outer)
    {
        switch (element.Name)
        {
            case "group":
                ReadGroup(element, outer);
                break;
            case "mirror":
                var inner = ReadSetting(element, outer);
                element.ReportUnknown();
                foreach (var child in element.Children)
                    ReadElement(child, inner);
                inner = inner with { Place = Matrix4x4.CreateScale(-1, 1, 1) * inner.Place, Mirrored = !inner.Mirrored };
                foreach (var child in element.Children)
                    ReadElement(child, inner);
                break;
            case "repeat":
                ReadRepeat(element, ReadSetting(element, outer));
                break;
            case "use":
                var setting = ReadSetting(element, outer);
                var model = element.Text("model");
                element.ReportUnknown();
                if (model == null)
                    element.Fault("<use> needs model");
                else
                    ReadFile(Beside(model + ModelEnding), setting, element);
                break;
            default:
                ReadShape(element, outer);
                break;
        }
    }

    /// <summary>Copies of what is inside, each further moved, turned and scaled than the one before, in colours that take turns.</summary>
    private void ReadRepeat(ModelElement element, Setting setting)
    {
        var count = element.Count("count", 1);
        var (step, turn) = (element.Vector("step", Vector3.Zero), element.Vector("turn", Vector3.Zero));
        var (grow, colors) = (element.Number("grow", 1), element.Colors("colors"));
        element.ReportUnknown();
        for (var i = 0; i < count; i++)
        {
            var place = Poses.Matrix(step * i, Poses.Euler(turn * i), new Vector3(MathF.Pow(grow, i)));
            var copy = setting with { Place = place * setting.Place };
            if (colors.Length > 0)
                copy = copy with { Color = colors[i % colors.Length], Bottom = null };
            foreach (var child in element.Children)
                ReadElement(child, copy);
        }
    }

    private Setting ReadSetting(ModelElement element, Setting outer)
    {
        var place = Poses.Matrix(element.Vector("pos", Vector3.Zero), Poses.Euler(element.Vector("rot", Vector3.Zero)), element.Size("scale", Vector3.One));
        var color = element.Color("color");
        var material = element.Text("material");
        if (material != null && !material.Contains(':'))
            material = $"{package.Name}:{material}";
        return outer with
        {
            Place = place * outer.Place,
            Color = color ?? outer.Color,
            Bottom = element.Color("bottom") ?? (color == null ? outer.Bottom : null),
            Material = material ?? outer.Material,
            Outline = Math.Clamp(element.Number("outline", outer.Outline), 0, 1),
            Light = Math.Clamp(element.Number("light", outer.Light), 0, 1),
            Bones = element.Text("bones") ?? outer.Bones,
            Detail = Math.Clamp(element.Number("detail", 1), 0.1f, 10) * outer.Detail,
            Uv = element.Numbers("uv", 4, [outer.Uv.X, outer.Uv.Y, outer.Uv.Z, outer.Uv.W]) is var uv ? new Vector4(uv[0], uv[1], uv[2], uv[3]) : default,
        };
    }

    private void ReadShape(ModelElement element, Setting outer)
    {
        var setting = ReadSetting(element, outer);
        if (ShapeElements.Make(element, setting.Detail) is not { } shape)
        {
            element.Fault($"<{element.Name}> is unknown; there are group, mirror, repeat, use, {string.Join(", ", ShapeElements.Names)}");
            return;
        }
        ShapeElements.Bend(element, shape);
        var both = element.Flag("both");
        element.ReportUnknown();
        var chain = FindBones(element, setting);
        Add(shape, setting, chain);
        if (both)
        {
            shape.TurnOver();
            Add(shape, setting with { Color = setting.Color * s_innerTint, Bottom = setting.Bottom * s_innerTint }, chain);
        }
    }

    /// <summary>The bones that a shape names; those of the other side in a mirror image.</summary>
    private int[] FindBones(ModelElement element, Setting setting)
    {
        if (m_skeleton == null)
        {
            if (setting.Bones != "")
                element.Fault("Bones need a model with a skeleton");
            return [];
        }
        var names = setting.Bones.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (names.Length == 0)
            element.Fault("In a model with a skeleton each shape names the bones that it follows");
        var chain = new List<int>();
        foreach (var name in names)
        {
            var side = !setting.Mirrored ? name : name.EndsWith("_L") ? name[..^1] + "R" : name.EndsWith("_R") ? name[..^1] + "L" : name;
            var bone = m_skeleton.Find(side);
            if (bone >= 0)
                chain.Add(bone);
            else
                element.Fault($"The skeleton has no bone '{side}'");
        }
        return [.. chain];
    }

    private void Add(Shape shape, Setting setting, int[] chain)
    {
        var first = m_vertices.Count;
        var turn = NormalMatrix(setting.Place);
        var points = shape.Points.Select(point => Vector3.Transform(point, setting.Place)).ToArray();
        var (low, high) = (points.Min(point => point.Y), points.Max(point => point.Y));
        var bottom = setting.Bottom ?? setting.Color * s_bottomTint;
        for (var i = 0; i < points.Length; i++)
        {
            var color = shape.Colors?[i] * setting.Color ?? Color.Lerp(bottom, setting.Color, high > low ? (points[i].Y - low) / (high - low) : 1);
            if (shape.Shades?[i] is { } shade)
                color *= new Color(shade, shade, shade);
            var normal = Vector3.TransformNormal(shape.Normals[i], turn);
            if (setting.Light > 0)
                color *= Color.Lerp(Color.White, Daylight(normal), setting.Light);
            var (bones, weights) = chain.Length == 0 ? default : m_skeleton!.Weigh(chain, points[i]);
            m_vertices.Add(new MeshVertex
            {
                Position = points[i],
                Normal = normal.LengthSquared() > 1e-16f ? Vector3.Normalize(normal) : Vector3.UnitY,
                Color = color.WithAlpha(color.A * setting.Outline).ToBytes(),
                Uv = shape.Uvs[i] * setting.Uv.AsVector2() + new Vector2(setting.Uv.Z, setting.Uv.W),
                Bones = bones,
                Weights = weights,
            });
        }
        if (!m_indicesByMaterial.TryGetValue(setting.Material, out var indices))
            m_indicesByMaterial[setting.Material] = indices = [];
        for (var i = 0; i < shape.Triangles.Count; i += 3)
        {
            var (a, b, c) = (shape.Triangles[i] + first, shape.Triangles[i + 1] + first, shape.Triangles[i + 2] + first);
            var facing = Vector3.Cross(m_vertices[b].Position - m_vertices[a].Position, m_vertices[c].Position - m_vertices[a].Position);
            // Poles and tips make triangles without a surface.
            if (facing.LengthSquared() < 1e-16f)
                continue;
            // Clockwise for who looks at the outside.
            var outside = Vector3.Dot(facing, m_vertices[a].Normal + m_vertices[b].Normal + m_vertices[c].Normal) >= 0;
            indices.AddRange(outside ? [a, b, c] : [a, c, b]);
        }
    }

    private static Color Daylight(Vector3 normal)
    {
        var facing = Vector3.Dot(normal with { Z = MathF.Abs(normal.Z) }, s_toLight) / Math.Max(1e-6f, normal.Length());
        return Color.Lerp(s_shadow, Color.White, Curves.Step(-0.45f, 0.45f, facing));
    }

    /// <summary>Turns normals so that they stay upright on the surface, whatever the scale; also when one axis is flat.</summary>
    private static Matrix4x4 NormalMatrix(in Matrix4x4 m)
    {
        var (x, y, z) = (new Vector3(m.M11, m.M12, m.M13), new Vector3(m.M21, m.M22, m.M23), new Vector3(m.M31, m.M32, m.M33));
        var (nx, ny, nz) = (Vector3.Cross(y, z), Vector3.Cross(z, x), Vector3.Cross(x, y));
        var side = Vector3.Dot(x, nx) < 0 ? -1f : 1f;
        return new Matrix4x4(nx.X, nx.Y, nx.Z, 0, ny.X, ny.Y, ny.Z, 0, nz.X, nz.Y, nz.Z, 0, 0, 0, 0, 1) * side;
    }
}
