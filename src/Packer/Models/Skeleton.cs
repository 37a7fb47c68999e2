using System.Globalization;
using System.Numerics;
using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// The bones of a body as a content file gives them: nested &lt;bone&gt; elements with their joints' places in the whole
/// body, and &lt;place&gt; elements for what can be worn or held there. All bones are unturned while the body is at rest.
/// </summary>
internal sealed class Skeleton
{
    /// <param name="At">The joint, in the space of the whole body.</param>
    /// <param name="Soft">How far the surface bends on each side of the joint, in metres.</param>
    private sealed record Joint(string Name, int Parent, Vector3 At, float Soft);

    private readonly List<Joint> m_joints = [];

    private Skeleton()
    {
    }

    /// <summary>The bones as a mesh carries them.</summary>
    public IReadOnlyList<Bone> Bones => [.. m_joints.Select(joint =>
        new Bone(joint.Name, joint.Parent, joint.Parent < 0 ? joint.At : joint.At - m_joints[joint.Parent].At, Quaternion.Identity))];

    /// <summary>The same bones and places as a template of objects.</summary>
    public XElement Objects { get; private set; } = new("object");

    public static Skeleton Read(ModelElement top)
    {
        var skeleton = new Skeleton();
        var bones = top.Children.ToList();
        top.ReportUnknown();
        if (bones.Count == 1 && bones[0].Name == "bone")
            skeleton.Objects = skeleton.Add(bones[0], -1, Vector3.Zero);
        else
            top.Fault("A skeleton holds one bone, which holds all others");
        return skeleton;
    }

    public int Find(string name) => m_joints.FindIndex(joint => joint.Name == name);

    /// <summary>
    /// Numbers and weights of the bones that a point follows, out of a chain of them: it goes over from one to the next
    /// round the joint between them.
    /// </summary>
    public (uint Bones, uint Weights) Weigh(IReadOnlyList<int> chain, Vector3 point)
    {
        var shares = new float[chain.Count];
        var left = 1f;
        for (var i = 0; i < chain.Count; i++)
        {
            var next = i + 1 < chain.Count ? left * Passed(chain, i + 1, point) : 0;
            shares[i] = left - next;
            left = next;
        }
        // The card takes four bones a corner and counts their weights in 255ths.
        var strongest = Enumerable.Range(0, chain.Count).OrderByDescending(i => shares[i]).Take(4).ToArray();
        var sum = strongest.Sum(i => shares[i]);
        uint bones = 0, weights = 0;
        var rest = 255;
        for (var place = strongest.Length - 1; place >= 0; place--)
        {
            // The strongest comes last and takes what rounding left over.
            var weight = place == 0 ? rest : (int)(shares[strongest[place]] / sum * 255);
            rest -= weight;
            bones |= (uint)chain[strongest[place]] << place * 8;
            weights |= (uint)weight << place * 8;
        }
        return (bones, weights);
    }

    /// <summary>From 0 before the joint where a bone of the chain begins to 1 behind it.</summary>
    private float Passed(IReadOnlyList<int> chain, int i, Vector3 point)
    {
        var joint = m_joints[chain[i]];
        var before = m_joints[chain[i - 1]].At;
        var after = i + 1 < chain.Count ? m_joints[chain[i + 1]].At : joint.At * 2 - before;
        return Curves.Step(-joint.Soft, joint.Soft, Vector3.Dot(point - joint.At, Vector3.Normalize(after - before)));
    }

    private XElement Add(ModelElement element, int parent, Vector3 parentAt)
    {
        var name = element.Text("name") ?? "";
        var at = element.Vector("at", Vector3.Zero);
        var position = at - parentAt;
        var node = new XElement("object", new XAttribute("name", name),
            new XAttribute("pos", string.Create(CultureInfo.InvariantCulture, $"{position.X:0.####} {position.Y:0.####} {position.Z:0.####}")));
        var own = parent;
        if (name == "")
            element.Fault("A bone needs a name");
        if (element.Name == "bone")
        {
            if (Find(name) >= 0)
                element.Fault($"There are two bones named '{name}'");
            own = m_joints.Count;
            m_joints.Add(new Joint(name, parent, at, Math.Max(1e-4f, element.Number("soft", 0.03f))));
        }
        else if (element.Name != "place")
            element.Fault($"<{element.Name}> is unknown in a skeleton; there are <bone> and <place>");
        foreach (var child in element.Children)
            node.Add(Add(child, own, at));
        element.ReportUnknown();
        return node;
    }
}
