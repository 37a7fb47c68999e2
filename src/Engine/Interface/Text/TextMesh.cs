using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// A text as triangles in its object's own space. They are kept until something about the text changes, so that drawing
/// it again, also elsewhere, is little more than a copy of memory.
/// </summary>
internal sealed class TextMesh
{
    /// <summary>Everything besides its lines that the triangles depend on.</summary>
    public readonly record struct Look(
        int Step, int Generation, TextAlign Align, Vector2 Pivot, uint Color, uint Edge, float EdgeWidth, float Drop);

    private readonly List<(Texture Page, int End)> m_runs = [];
    private DrawVertex[] m_vertices = [];
    private int m_count;
    private Look? m_look;

    public void Forget() => m_look = null;

    /// <summary>Says whether it must be made anew; the caller then adds all its letters.</summary>
    public bool Begin(in Look look)
    {
        if (m_look is { } known && known == look)
            return false;
        m_look = look;
        m_count = 0;
        m_runs.Clear();
        return true;
    }

    /// <summary>Adds a line of letters from a point on its base line, all in the object's own space.</summary>
    /// <param name="outline">How much the letters grow on all sides, as a share of the font size.</param>
    /// <param name="crop">Nothing shows outside.</param>
    public void AddLine(GlyphCache glyphs, ReadOnlySpan<char> line, Font font, float points, Vector2 pen, float outline, uint color, Rect? crop = null)
    {
        foreach (var letter in line)
        {
            if (letter != ' ')
                Add(Find(glyphs, font, letter, outline), pen, points, color, crop);
            pen.X += font.Advance(letter) * points;
        }
    }

    /// <summary>A letter's picture in the size of this text.</summary>
    public Glyph Find(GlyphCache glyphs, Font font, char letter, float outline) => glyphs.Find(font, letter, m_look!.Value.Step, outline);

    /// <summary>Adds one picture, so many times as large.</summary>
    public void Add(Glyph glyph, Vector2 pen, float scale, uint color, Rect? crop = null)
    {
        if (glyph.Page == null)
            return;
        var left = pen.X + glyph.Place.X * scale;
        var right = pen.X + glyph.Place.Right * scale;
        var bottom = pen.Y + glyph.Place.Y * scale;
        var top = pen.Y + glyph.Place.Top * scale;
        var uvStart = new Vector2(glyph.UvLeft, glyph.UvTop);
        var uvEnd = new Vector2(glyph.UvRight, glyph.UvBottom);
        if (crop is { } limit)
        {
            var uvPerUnit = (uvEnd - uvStart) / new Vector2(right - left, top - bottom);
            uvStart += uvPerUnit * new Vector2(Math.Max(0, limit.X - left), Math.Max(0, top - limit.Top));
            uvEnd -= uvPerUnit * new Vector2(Math.Max(0, right - limit.Right), Math.Max(0, limit.Y - bottom));
            left = Math.Max(left, limit.X);
            right = Math.Min(right, limit.Right);
            bottom = Math.Max(bottom, limit.Y);
            top = Math.Min(top, limit.Top);
            if (left >= right || bottom >= top)
                return;
        }
        if (m_count + 4 > m_vertices.Length)
            Array.Resize(ref m_vertices, Math.Max(64, m_vertices.Length * 2));
        m_vertices[m_count] = Corner(left, top, uvStart.X, uvStart.Y);
        m_vertices[m_count + 1] = Corner(right, top, uvEnd.X, uvStart.Y);
        m_vertices[m_count + 2] = Corner(right, bottom, uvEnd.X, uvEnd.Y);
        m_vertices[m_count + 3] = Corner(left, bottom, uvStart.X, uvEnd.Y);
        m_count += 4;
        if (m_runs.Count > 0 && m_runs[^1].Page == glyph.Page)
            m_runs[^1] = (glyph.Page, m_count);
        else
            m_runs.Add((glyph.Page, m_count));

        DrawVertex Corner(float x, float y, float u, float v) =>
            new() { Position = new Vector3(x, y, 0), Color = color, Uv = new Vector2(u, v) };
    }

    public void Draw(DrawList list, GlyphCache glyphs, in Matrix4x4 world)
    {
        var right = new Vector3(world.M11, world.M12, world.M13);
        var up = new Vector3(world.M21, world.M22, world.M23);
        var origin = world.Translation;
        var first = 0;
        foreach (var (page, end) in m_runs)
        {
            var vertices = list.AddTriangles(page, end - first, glyphs.Quads((end - first) / 4));
            m_vertices.AsSpan(first, end - first).CopyTo(vertices);
            foreach (ref var vertex in vertices)
                vertex.Position = origin + right * vertex.Position.X + up * vertex.Position.Y;
            first = end;
        }
    }
}
