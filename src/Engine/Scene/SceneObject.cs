using System.Numerics;

namespace Nuvra.Engine;

/// <summary>What becomes of an object's pose when it gets another parent.</summary>
public enum Keep
{
    /// <summary>It stays where it is in the world.</summary>
    WorldPose,

    /// <summary>It goes to the parent's pivot: position 0, no rotation, scale 1.</summary>
    Nothing,
}

/// <summary>
/// A named thing in the scene: a pose, components, and children that move with it. Made with
/// <see cref="Stage.Create(string, SceneObject?)"/> or by copying a template.
/// </summary>
public sealed class SceneObject
{
    private readonly List<SceneObject> m_children = [];
    private readonly List<Component> m_components = [];
    private string m_name;
    private string m_tag = "";
    private bool m_active = true;
    private Vector3 m_localPosition;
    private Quaternion m_localRotation = Quaternion.Identity;
    private Vector3 m_localScale = Vector3.One;
    private Matrix4x4 m_world;
    private bool m_worldKnown;

    internal SceneObject(Stage stage, string name)
    {
        Stage = stage;
        m_name = name;
    }

    public Stage Stage { get; }

    public string Name
    {
        get => m_name;
        set
        {
            m_name = value;
            Stage.Lookup.Change();
        }
    }

    /// <summary>One of <see cref="Tags"/>, or empty.</summary>
    public string Tag
    {
        get => m_tag;
        set
        {
            m_tag = value;
            Stage.Lookup.Change();
        }
    }

    /// <summary>One of <see cref="Layers"/>: which cameras draw it and which rays hit it.</summary>
    public int Layer { get; set; }

    /// <summary>Names from the top down to this object, for messages.</summary>
    public string Path => Parent == null ? Name : $"{Parent.Path}/{Name}";

    // ---- Switched on or off

    /// <summary>The object's own switch.</summary>
    public bool Active
    {
        get => m_active;
        set
        {
            if (m_active == value)
                return;
            m_active = value;
            Stage.Lifecycle.Refresh(this);
        }
    }

    /// <summary>True while the object and all above it are switched on and it stands in a scene.</summary>
    public bool Live { get; internal set; }

    /// <summary>True only once the frame in which it was destroyed is over.</summary>
    public bool Destroyed { get; internal set; }

    /// <summary>Destroyed in this frame: passed over by everything, but still usable.</summary>
    internal bool Doomed { get; set; }

    /// <summary>The scene that a topmost object belongs to.</summary>
    internal Scene? OwnScene { get; set; }

    /// <summary>The scene that the object stands in; none for templates.</summary>
    public Scene? Scene => Parent == null ? OwnScene : Parent.Scene;

    /// <summary>
    /// Destroys the object with all below it. It is switched off and passed over at once; references to it stay usable
    /// until the end of the frame. Doing it twice is harmless.
    /// </summary>
    public void Destroy() => Stage.Lifecycle.Destroy(this);

    public void DestroyChildren()
    {
        foreach (var child in m_children.ToArray())
            child.Destroy();
    }

    // ---- Hierarchy

    public SceneObject? Parent { get; private set; }

    public IReadOnlyList<SceneObject> Children => m_children;

    internal List<SceneObject> ChildList => m_children;

    /// <summary>Place among its brothers and sisters.</summary>
    public int SiblingIndex
    {
        get => Siblings?.IndexOf(this) ?? 0;
        set
        {
            var siblings = Siblings;
            if (siblings == null || !siblings.Remove(this))
                return;
            siblings.Insert(Math.Clamp(value, 0, siblings.Count), this);
            Stage.Lookup.Change();
        }
    }

    private List<SceneObject>? Siblings => Parent?.m_children ?? OwnScene?.RootList;

    /// <summary>Hangs the object below another; without one it becomes a topmost object of the main scene.</summary>
    public void SetParent(SceneObject? parent, Keep keep = Keep.WorldPose)
    {
        if (Destroyed || parent is { Destroyed: true })
            throw new InvalidOperationException($"{Path} cannot hang below {parent?.Path ?? "nothing"}: {(Destroyed ? "it" : "that")} was destroyed");
        for (var above = parent; above != null; above = above.Parent)
            if (above == this)
                throw new InvalidOperationException($"{Path} cannot hang below {parent!.Path}, which is part of it");
        var world = World;
        var rotation = Rotation;
        Siblings?.Remove(this);
        Parent = parent;
        OwnScene = parent == null ? Stage.Scenes.Active : null;
        Siblings!.Add(this);
        Doomed = false;
        Forget();
        if (keep == Keep.Nothing)
            SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
        else
        {
            Position = world.Translation;
            Rotation = rotation;
            var scale = parent?.Scale ?? Vector3.One;
            LocalScale = Poses.Divide(Poses.ScaleOf(world), scale);
        }
        Stage.Lifecycle.Refresh(this);
        Stage.Lookup.Change();
    }

    /// <summary>Puts a tree that stands nowhere yet below a parent or into a scene, without waking it.</summary>
    internal void Attach(SceneObject? parent, Scene? scene)
    {
        Parent = parent;
        OwnScene = parent == null ? scene : null;
        Siblings?.Add(this);
        Forget();
    }

    /// <summary>Takes it out of its parent's list of children; the object itself still knows its parent.</summary>
    internal void LeaveSiblings() => Siblings?.Remove(this);

    public void SetLayer(int layer, bool withChildren = true)
    {
        Layer = layer;
        if (withChildren)
            foreach (var child in m_children)
                child.SetLayer(layer);
    }

    /// <summary>What has no layer of its own is seen by whoever sees what it hangs on.</summary>
    internal void InheritLayer(int layer)
    {
        if (Layer != 0)
            return;
        Layer = layer;
        foreach (var child in m_children)
            child.InheritLayer(layer);
    }

    // ---- Components

    public IReadOnlyList<Component> Components => m_components;

    internal List<Component> ComponentList => m_components;

    public T Add<T>() where T : Component => (T)Add(typeof(T));

    public Component Add(Type type) => Add(Stage.Catalog.Describe(type));

    public Component Add(ComponentType type)
    {
        var component = AddAsleep(type);
        Stage.Lifecycle.Refresh(component);
        Stage.Lookup.Change();
        return component;
    }

    internal Component AddAsleep(ComponentType type)
    {
        var component = type.Make();
        component.Object = this;
        m_components.Add(component);
        return component;
    }

    /// <summary>The first component of a class or of one derived from it.</summary>
    public T? Get<T>() where T : class
    {
        foreach (var component in m_components)
            if (component is T found)
                return found;
        return null;
    }

    /// <summary>The component of a class that must be there.</summary>
    public T Require<T>() where T : class =>
        Get<T>() ?? throw new InvalidOperationException($"{Path} has no {typeof(T).Name}");

    public T GetOrAdd<T>() where T : Component => Get<T>() ?? Add<T>();

    /// <summary>Takes one component off the object.</summary>
    public void Remove(Component component) => Stage.Lifecycle.Destroy(component);

    /// <summary>
    /// Calls a public operation by its name on each component of this object that has it. It takes one argument or none; a
    /// text becomes whatever the operation takes. One that fails is logged, and the others go on.
    /// </summary>
    /// <returns>Whether any component has such an operation.</returns>
    public bool Send(string operation, object? argument = null)
    {
        var any = false;
        for (var i = 0; i < m_components.Count; i++)
        {
            var component = m_components[i];
            if (component.Type.FindOperation(operation, argument is not (null or "")) is not { } found)
                continue;
            any = true;
            try
            {
                found.Call(component, argument);
            }
            catch (Exception fault)
            {
                Stage.Log.Error($"[{component.GetType().Name}] {Path}: '{operation}' failed: {fault}");
            }
        }
        return any;
    }

    /// <summary>Every component of a class on this object and below, from the top down.</summary>
    public List<T> GetAll<T>(bool withInactive = false) where T : class
    {
        var found = new List<T>();
        CollectAll(found, withInactive);
        return found;
    }

    /// <summary>The same into a list of the caller's, for what runs every frame.</summary>
    public void CollectAll<T>(List<T> found, bool withInactive = false) where T : class
    {
        if (!withInactive && !Live)
            return;
        foreach (var component in m_components)
            if (component is T match)
                found.Add(match);
        foreach (var child in m_children)
            child.CollectAll(found, withInactive);
    }

    /// <summary>The nearest component of a class on this object or above it.</summary>
    public T? GetAbove<T>() where T : class
    {
        for (var place = this; place != null; place = place.Parent)
            if (place.Get<T>() is { } found)
                return found;
        return null;
    }

    // ---- Finding by name

    /// <summary>The direct child of a name, or the end of a path such as "Frame/Buttons/OkButton"; hidden ones too.</summary>
    public SceneObject? Child(string path)
    {
        var place = this;
        foreach (var part in path.AsSpan().Split('/'))
        {
            SceneObject? next = null;
            foreach (var child in place.m_children)
                if (path.AsSpan(part).SequenceEqual(child.m_name))
                {
                    next = child;
                    break;
                }
            if (next == null)
                return null;
            place = next;
        }
        return place;
    }

    /// <summary>
    /// Looks for a name or path below this object: first among its direct children, then in the same way below each
    /// child in turn. A direct child wins over all others, but the first child's depths win over the second's surface.
    /// </summary>
    public SceneObject? Find(string path)
    {
        if (Child(path) is { } direct)
            return direct;
        foreach (var child in m_children)
            if (child.Find(path) is { } found)
                return found;
        return null;
    }

    /// <summary>Looks for a name from this object (included) downwards, finishing each child before the next.</summary>
    public SceneObject? FindFromHere(string name, bool ignoreCase = false)
    {
        if (string.Equals(m_name, name, ignoreCase ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal))
            return this;
        foreach (var child in m_children)
            if (child.FindFromHere(name, ignoreCase) is { } found)
                return found;
        return null;
    }

    // ---- Copies

    /// <summary>
    /// Makes a deep copy with the same name and field values. What pointed into this tree points into the copy; what
    /// pointed outside still does. A copy of an object that is switched off sleeps until it is switched on.
    /// </summary>
    public SceneObject Copy(SceneObject? parent = null, Vector3? position = null, Quaternion? rotation = null) =>
        Stage.Lifecycle.Copy(this, parent, position, rotation);

    // ---- Pose

    public Vector3 LocalPosition
    {
        get => m_localPosition;
        set
        {
            m_localPosition = value;
            Forget();
        }
    }

    public Quaternion LocalRotation
    {
        get => m_localRotation;
        set
        {
            m_localRotation = Poses.Normalize(value);
            Forget();
        }
    }

    /// <summary>Degrees about z, then x, then y; reads back with x from -90 to 90 and the others from 0 to 360.</summary>
    public Vector3 LocalEuler
    {
        get => Poses.ToEuler(m_localRotation);
        set => LocalRotation = Poses.Euler(value);
    }

    public Vector3 LocalScale
    {
        get => m_localScale;
        set
        {
            m_localScale = value;
            Forget();
        }
    }

    public void SetLocal(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        m_localPosition = position;
        m_localRotation = Poses.Normalize(rotation);
        m_localScale = scale;
        Forget();
    }

    /// <summary>From the object's own space into the world's.</summary>
    public Matrix4x4 World
    {
        get
        {
            if (!m_worldKnown)
            {
                m_world = Poses.Matrix(m_localPosition, m_localRotation, m_localScale);
                if (Parent != null)
                    m_world *= Parent.World;
                m_worldKnown = true;
            }
            return m_world;
        }
    }

    public Vector3 Position
    {
        get => World.Translation;
        set => LocalPosition = Parent == null ? value : Parent.FromWorld(value);
    }

    public Quaternion Rotation
    {
        get => Parent == null ? m_localRotation : Parent.Rotation * m_localRotation;
        set => LocalRotation = Parent == null ? value : Quaternion.Inverse(Parent.Rotation) * Poses.Normalize(value);
    }

    public Vector3 Euler
    {
        get => Poses.ToEuler(Rotation);
        set => Rotation = Poses.Euler(value);
    }

    /// <summary>The product of its own scale and those above it.</summary>
    public Vector3 Scale
    {
        get => Parent == null ? m_localScale : Parent.Scale * m_localScale;
        set => LocalScale = Parent == null ? value : Poses.Divide(value, Parent.Scale);
    }

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);
    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    public Vector3 ToWorld(Vector3 point) => Vector3.Transform(point, World);

    public Vector3 FromWorld(Vector3 point) =>
        Matrix4x4.Invert(World, out var inverse) ? Vector3.Transform(point, inverse) : point - World.Translation;

    /// <summary>Moves along the object's own axes, or the world's.</summary>
    public void Move(Vector3 way, bool inWorld = false) => Position += inWorld ? way : Vector3.Transform(way, Rotation);

    /// <summary>Turns by Euler degrees about the object's own axes, or the world's.</summary>
    public void Turn(Vector3 degrees, bool inWorld = false) =>
        Rotation = inWorld ? Poses.Euler(degrees) * Rotation : Rotation * Poses.Euler(degrees);

    /// <summary>Turns so that the object's forward axis points to a place.</summary>
    public void LookAt(Vector3 point) => Rotation = Poses.LookAlong(point - Position, Vector3.UnitY);

    /// <summary>Grows with each change of the object's pose in the world, so that what is made from it can be kept.</summary>
    public int PoseVersion { get; private set; }

    private void Forget()
    {
        // Below an unknown pose every pose is unknown already, so this stops early when a parent moves many times.
        PoseVersion++;
        if (!m_worldKnown)
            return;
        m_worldKnown = false;
        foreach (var child in m_children)
            child.Forget();
    }

    public override string ToString() => Path;
}

public static class SceneObjectExtensions
{
    /// <summary>True for an object that is there and was not destroyed.</summary>
    public static bool Exists([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this SceneObject? thing) => thing is { Destroyed: false };

    /// <summary>True for a component that is there and was not destroyed.</summary>
    public static bool Exists([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this Component? component) => component is { Destroyed: false };
}
