using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Client.Avatar;

/// <summary>Which slot covers which: what is worn in a slot hides everything worn in the slots below it.</summary>
public sealed class AvatarVisibilityGraph
{
    public sealed class Node(Slot slot, params Node[] children)
    {
        public Slot slot { get; } = slot;
        public Node? parent { get; internal set; }
        public Node[] children { get; } = children;

        /// <summary>Everything below, each child with what is below it before the next.</summary>
        public IEnumerable<Node> GetChildren()
        {
            foreach (var child in children)
            {
                yield return child;
                foreach (var lower in child.GetChildren())
                    yield return lower;
            }
        }

        /// <summary>Everything above, the nearest first.</summary>
        public IEnumerable<Node> GetAncestors()
        {
            for (var above = parent; above != null; above = above.parent)
                yield return above;
        }
    }

    private readonly Node m_root =
        new(Slot.Root,
            new(Slot.Costume,
                new(Slot.CostumeHead,
                    new(Slot.Hair),
                    new(Slot.Hat, new Node(Slot.HairProp)),
                    new(Slot.Earring),
                    new(Slot.FullMask, new(Slot.ShortMask, new Node(Slot.Sunglasses)), new(Slot.Mustache))),
                new(Slot.CostumeBody,
                    new(Slot.FullBody, new(Slot.TopBody), new(Slot.LowerBody), new(Slot.Bracelet)),
                    new(Slot.Shoes),
                    new(Slot.Back))),
            new(Slot.Car));

    private readonly Dictionary<Slot, Node> m_quickNodeLookup = [];

    public AvatarVisibilityGraph() => CacheNode(m_root);

    public Slot root => m_root.slot;

    public Slot[] GetAllChildren(Slot slot) => Slots(slot, static node => node.GetChildren());

    public Slot[] GetImmediateChildren(Slot slot) => Slots(slot, static node => node.children);

    /// <summary>What covers it first; none for the topmost.</summary>
    public Slot? GetParent(Slot slot) => m_quickNodeLookup.GetValueOrDefault(slot)?.parent?.slot;

    public Slot[] GetAncestors(Slot slot) => Slots(slot, static node => node.GetAncestors());

    private Slot[] Slots(Slot slot, Func<Node, IEnumerable<Node>> walk) =>
        m_quickNodeLookup.TryGetValue(slot, out var node) ? [.. walk(node).Select(static found => found.slot)] : [];

    private void CacheNode(Node node)
    {
        m_quickNodeLookup.Add(node.slot, node);
        foreach (var child in node.children)
        {
            child.parent = node;
            CacheNode(child);
        }
    }
}
