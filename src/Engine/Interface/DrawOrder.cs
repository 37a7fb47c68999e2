using System.Numerics;
using System.Runtime.InteropServices;

namespace Nuvra.Engine;

/// <summary>
/// All live widgets in the order in which they lie on each other. It is made anew only when the hierarchy or a depth
/// changed, so that a frame in which nothing happens costs one pass over two plain lists.
/// </summary>
internal sealed class DrawOrder(Stage stage)
{
    /// <summary>A live object with parts of the interface, and what the objects above do to it in the present picture.</summary>
    public struct Node
    {
        public SceneObject Object;

        /// <summary>Number of the nearest such object above; -1 for none.</summary>
        public int Parent;

        public Panel? Panel;
        public Widget? Widget;
        public Button? Button;

        /// <summary>What is left of the own widget's strength, before its own colour.</summary>
        public float Alpha;

        /// <summary>Buttons grow and sink only in the picture: a corner goes to itself × Scale + Shift.</summary>
        public float Scale;
        public Vector3 Shift;

        /// <summary>How much further whatever hangs below is shifted.</summary>
        public Vector3 Sinking;

        /// <summary>It lies on a button that is switched off. What has a panel of its own keeps its colours: a lock, for one.</summary>
        public bool Faded;

        /// <summary>Pixels outside which nothing shows.</summary>
        public Rect? Clip;
    }

    public readonly record struct Place<T>(T Thing, int Node);

    private readonly record struct Entry(Component Thing, int Node, Group? Inner);

    /// <summary>A panel's own widgets and inner panels.</summary>
    private sealed class Group
    {
        public List<Entry> Entries { get; } = [];
    }

    private readonly List<Node> m_nodes = [];
    private readonly List<Group> m_groups = [];
    private readonly List<Place<Widget>> m_widgets = [];
    private readonly List<Place<TouchArea>> m_areas = [];
    private long[] m_keys = [];
    private int m_groupsUsed;
    private int m_version = -1;
    private bool m_depthsChanged;

    public Span<Node> Nodes => CollectionsMarshal.AsSpan(m_nodes);

    /// <summary>From the lowest to the topmost.</summary>
    public List<Place<Widget>> Widgets => m_widgets;

    /// <summary>What can be touched, from the lowest to the topmost.</summary>
    public List<Place<TouchArea>> Areas => m_areas;

    /// <summary>Says that a depth changed.</summary>
    public void Change() => m_depthsChanged = true;

    public void Refresh()
    {
        if (m_version != stage.Lookup.Version)
            Collect();
        else if (!m_depthsChanged)
            return;
        m_version = stage.Lookup.Version;
        m_depthsChanged = false;
        m_widgets.Clear();
        m_areas.Clear();
        Flatten(m_groups[0]);
    }

    private void Collect()
    {
        m_nodes.Clear();
        m_groupsUsed = 0;
        var top = TakeGroup();
        foreach (var root in stage.Scenes.Roots())
            Collect(root, -1, top);
    }

    private void Collect(SceneObject thing, int parent, Group group)
    {
        if (!thing.Live)
            return;
        Panel? panel = null;
        Widget? widget = null;
        Button? button = null;
        var any = false;
        foreach (var component in thing.ComponentList)
        {
            panel ??= component as Panel;
            widget ??= component as Widget;
            button ??= component as Button;
            any |= component is TouchArea or Widget or Panel;
        }
        if (any)
        {
            var node = m_nodes.Count;
            m_nodes.Add(new Node { Object = thing, Parent = parent, Panel = panel, Widget = widget, Button = button });
            parent = node;
            if (panel != null)
            {
                var inner = TakeGroup();
                group.Entries.Add(new Entry(panel, node, inner));
                group = inner;
            }
            foreach (var component in thing.ComponentList)
                if (component is Widget or TouchArea)
                    group.Entries.Add(new Entry(component, node, null));
        }
        foreach (var child in thing.ChildList)
            Collect(child, parent, group);
    }

    private Group TakeGroup()
    {
        if (m_groupsUsed == m_groups.Count)
            m_groups.Add(new Group());
        var group = m_groups[m_groupsUsed++];
        group.Entries.Clear();
        return group;
    }

    private void Flatten(Group group)
    {
        var entries = CollectionsMarshal.AsSpan(group.Entries);
        if (m_keys.Length < entries.Length)
            m_keys = new long[entries.Length * 2];
        for (var i = 0; i < entries.Length; i++)
            m_keys[i] = ((long)DepthOf(entries[i].Thing) << 32) + entries[i].Node;
        // The node's number keeps equal depths in hierarchy order, also after the list was sorted before.
        m_keys.AsSpan(0, entries.Length).Sort(entries);
        foreach (var entry in entries)
            switch (entry.Thing)
            {
                case Panel:
                    Flatten(entry.Inner!);
                    break;
                case Widget widget:
                    m_widgets.Add(new Place<Widget>(widget, entry.Node));
                    break;
                case TouchArea area:
                    m_areas.Add(new Place<TouchArea>(area, entry.Node));
                    break;
            }
    }

    private static int DepthOf(Component thing) => thing switch
    {
        Panel panel => panel.Depth,
        Widget widget => widget.Depth,
        TouchArea area => area.Object.Get<Widget>()?.Depth ?? area.Depth,
        _ => 0,
    };
}
