using System.Numerics;
using System.Runtime.CompilerServices;

namespace Nuvra.Engine;

/// <summary>
/// Wakes, runs, switches off and destroys components in the order that <see cref="Component"/> promises.
/// </summary>
internal sealed class Lifecycle(Stage stage)
{
    private readonly List<Component> m_physics = [];
    private readonly List<Component> m_frame = [];
    private readonly List<Component> m_late = [];
    private readonly List<Component> m_unstarted = [];
    private readonly List<SceneObject> m_doomed = [];
    private readonly List<Component> m_doomedComponents = [];

    // Hooks wake further objects, which need lists of their own meanwhile.
    private readonly Stack<List<Component>> m_spareLists = new();
    private readonly FieldCopier m_copier = new();

    /// <summary>How often each error of a component came.</summary>
    private readonly ConditionalWeakTable<Component, Dictionary<string, int>> m_errors = [];

    private long[] m_sortKeys = [];
    private bool m_copying;
    private bool m_listsKnown;

    // ---- Switching on and off

    /// <summary>Works out anew whether an object and all below it are live, and runs the hooks that follow from it.</summary>
    public void Refresh(SceneObject changed)
    {
        var live = changed.Active && !changed.Doomed && (changed.Parent?.Live ?? changed.OwnScene != null);
        if (live == changed.Live)
            return;
        m_listsKnown = false;
        stage.Lookup.Change();
        var affected = BorrowList();
        Spread(changed, live, affected);
        Sort(affected);
        if (live)
            Wake(affected);
        else
            foreach (var component in affected)
                // What a hook has just moved away from here goes on.
                if (!component.Object.Live)
                    SwitchOff(component);
        ReturnList(affected);
    }

    /// <summary>The same for one component whose own switch changed or that was just added.</summary>
    public void Refresh(Component changed)
    {
        m_listsKnown &= !(changed.Type.StepsPhysics || changed.Type.StepsFrame || changed.Type.StepsLate);
        if (!changed.Object.Live)
            return;
        if (!changed.HasCreated)
        {
            changed.HasCreated = true;
            Guard(changed, static component => component.OnCreated());
        }
        if (changed.Enabled)
            SwitchOn(changed);
        else
            SwitchOff(changed);
    }

    private static void Spread(SceneObject place, bool live, List<Component> affected)
    {
        place.Live = live;
        affected.AddRange(place.ComponentList);
        foreach (var child in place.ChildList)
            if (child.Active && child.Live != live)
                Spread(child, live, affected);
    }

    private void Wake(List<Component> components)
    {
        foreach (var component in components)
            if (!component.HasCreated && component.Object.Live)
            {
                component.HasCreated = true;
                Guard(component, static woken => woken.OnCreated());
            }
        foreach (var component in components)
            if (component.Enabled)
                SwitchOn(component);
    }

    private void SwitchOn(Component component)
    {
        if (component.Running || !component.Object.Live || component.Destroyed)
            return;
        component.Running = true;
        if (!component.HasStarted)
            m_unstarted.Add(component);
        Guard(component, static woken => woken.OnEnabled());
    }

    private void SwitchOff(Component component)
    {
        if (!component.Running)
            return;
        component.Running = false;
        if (!component.Object.Live)
            stage.Coroutines.StopAll(component);
        Guard(component, static tired => tired.OnDisabled());
    }

    // ---- The phases of a frame

    public void StepPhysics() => Run(m_physics, static component => component.OnPhysicsStep());

    public void StepFrame() => Run(m_frame, static component => component.OnFrameStep());

    public void StepLate() => Run(m_late, static component => component.OnLateStep());

    public void Pause(bool paused)
    {
        var all = BorrowList();
        foreach (var root in stage.Scenes.Roots())
            root.CollectAll(all);
        foreach (var component in all)
            if (component.Running)
                Guard(component, paused ? static tired => tired.OnPaused(true) : static woken => woken.OnPaused(false));
        ReturnList(all);
    }

    private void Run(List<Component> components, Action<Component> hook)
    {
        Start();
        if (!m_listsKnown)
            BuildLists();
        for (var i = 0; i < components.Count; i++)
            if (components[i].Running)
                Guard(components[i], hook);
    }

    private void Start()
    {
        if (m_unstarted.Count == 0)
            return;
        var starting = BorrowList();
        starting.AddRange(m_unstarted);
        m_unstarted.Clear();
        Sort(starting);
        foreach (var component in starting)
            if (component.Running && !component.HasStarted)
            {
                component.HasStarted = true;
                Guard(component, static woken => woken.OnStarted());
            }
        ReturnList(starting);
    }

    private void BuildLists()
    {
        m_physics.Clear();
        m_frame.Clear();
        m_late.Clear();
        foreach (var root in stage.Scenes.Roots())
            Collect(root);
        Sort(m_physics);
        Sort(m_frame);
        Sort(m_late);
        m_listsKnown = true;
    }

    private void Collect(SceneObject place)
    {
        if (!place.Live)
            return;
        foreach (var component in place.ComponentList)
        {
            if (!component.Running)
                continue;
            if (component.Type.StepsPhysics)
                m_physics.Add(component);
            if (component.Type.StepsFrame)
                m_frame.Add(component);
            if (component.Type.StepsLate)
                m_late.Add(component);
        }
        foreach (var child in place.ChildList)
            Collect(child);
    }

    /// <summary>Puts components with an order of their own in their places; the others keep the hierarchy's.</summary>
    private void Sort(List<Component> components)
    {
        var any = false;
        foreach (var component in components)
            any |= component.Type.Order != 0;
        if (!any)
            return;
        if (m_sortKeys.Length < components.Count)
            m_sortKeys = new long[components.Count * 2];
        for (var i = 0; i < components.Count; i++)
            m_sortKeys[i] = ((long)components[i].Type.Order << 32) + i;
        System.Runtime.InteropServices.CollectionsMarshal.AsSpan(components).SortBy(m_sortKeys);
    }

    private void Guard(Component component, Action<Component> hook)
    {
        try
        {
            hook(component);
        }
        catch (Exception fault)
        {
            Report(component, fault.ToString());
        }
    }

    /// <summary>What fails in each frame would fill the disk: after the first time only the 10th, 100th and so on are told.</summary>
    private void Report(Component component, string fault)
    {
        var errors = m_errors.GetOrCreateValue(component);
        var count = errors[fault] = errors.GetValueOrDefault(fault) + 1;
        var place = $"[{component.GetType().Name}] {component.Object.Path}";
        if (count == 1)
            stage.Log.Error($"{place}: {fault}");
        else if (Math.Log10(count) % 1 == 0)
            stage.Log.Error($"{place}: {count} times by now: {fault.Split('\n')[0]}");
    }

    // ---- Destruction

    public void Destroy(SceneObject thing)
    {
        if (thing.Doomed || thing.Destroyed)
            return;
        thing.Doomed = true;
        m_doomed.Add(thing);
        Refresh(thing);
        thing.LeaveSiblings();
        stage.Lookup.Change();
    }

    public void Destroy(Component component)
    {
        if (component.Destroyed || m_doomedComponents.Contains(component))
            return;
        m_doomedComponents.Add(component);
        component.Enabled = false;
        component.Object.ComponentList.Remove(component);
        m_listsKnown = false;
        stage.Lookup.Change();
    }

    /// <summary>Does away with all that was destroyed in this frame, also by the hooks that run meanwhile.</summary>
    public void DestroyDoomed()
    {
        for (var i = 0; i < m_doomedComponents.Count; i++)
            End(m_doomedComponents[i]);
        m_doomedComponents.Clear();
        for (var i = 0; i < m_doomed.Count; i++)
            if (m_doomed[i].Doomed)
                DestroyDoomed(m_doomed[i]);
        m_doomed.Clear();
    }

    private void DestroyDoomed(SceneObject thing)
    {
        foreach (var component in thing.ComponentList.ToArray())
            End(component);
        foreach (var child in thing.ChildList.ToArray())
            if (child.Parent == thing)
                DestroyDoomed(child);
        thing.Destroyed = true;
    }

    private void End(Component component)
    {
        if (component.Destroyed)
            return;
        if (component.HasCreated)
            Guard(component, static dying => dying.OnDestroyed());
        component.Destroyed = true;
    }

    // ---- Copies

    public SceneObject Copy(SceneObject original, SceneObject? parent, Vector3? position, Quaternion? rotation)
    {
        var copy = CopyAsleep(original);
        copy.Attach(parent, stage.Scenes.Active);
        // What has no layer of its own is seen by whoever sees its new parent.
        if (parent != null)
            copy.InheritLayer(parent.Layer);
        if (position != null)
            copy.Position = position.Value;
        if (rotation != null)
            copy.Rotation = rotation.Value;
        Refresh(copy);
        stage.Lookup.Change();
        return copy;
    }

    /// <summary>Makes a copy that stands nowhere yet.</summary>
    public SceneObject CopyAsleep(SceneObject original)
    {
        if (m_copying)
            throw new InvalidOperationException($"{original.Path} is copied by a field of another object that is being copied");
        m_copying = true;
        try
        {
            var copy = CopyTree(original);
            CopyFields(original, copy);
            return copy;
        }
        finally
        {
            m_copying = false;
            m_copier.Clear();
        }
    }

    private SceneObject CopyTree(SceneObject original)
    {
        var copy = new SceneObject(stage, original.Name) { Active = original.Active, Layer = original.Layer, Tag = original.Tag };
        copy.SetLocal(original.LocalPosition, original.LocalRotation, original.LocalScale);
        m_copier.Map(original, copy);
        foreach (var component in original.ComponentList)
            m_copier.Map(component, copy.AddAsleep(component.Type));
        foreach (var child in original.ChildList)
            CopyTree(child).Attach(copy, null);
        return copy;
    }

    private void CopyFields(SceneObject original, SceneObject copy)
    {
        for (var i = 0; i < original.ComponentList.Count; i++)
        {
            var component = original.ComponentList[i];
            copy.ComponentList[i].Enabled = component.Enabled;
            m_copier.CopyFields(component.Type.Fields, component, copy.ComponentList[i]);
            m_copier.CopyFields(component.Type.Bound, component, copy.ComponentList[i]);
        }
        for (var i = 0; i < original.ChildList.Count; i++)
            CopyFields(original.ChildList[i], copy.ChildList[i]);
    }

    private List<Component> BorrowList() => m_spareLists.Count > 0 ? m_spareLists.Pop() : [];

    private void ReturnList(List<Component> list)
    {
        list.Clear();
        m_spareLists.Push(list);
    }
}

internal static class SpanSorting
{
    /// <summary>Sorts by the keys that stand at the same places.</summary>
    public static void SortBy(this Span<Component> components, long[] keys) => keys.AsSpan(0, components.Length).Sort(components);
}
