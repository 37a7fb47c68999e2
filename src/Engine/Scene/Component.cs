namespace Nuvra.Engine;

/// <summary>
/// A piece of behaviour on a scene object. Everything that happens in the game happens in one of these hooks; the
/// order of the phases of a frame stands in <see cref="Stage.Step(FrameInput, float)"/>.
/// </summary>
/// <remarks>
/// Within a phase, components run by their class's <see cref="OrderAttribute"/>, then from the top of the hierarchy
/// down. A hook that throws is logged, and the others go on.
/// </remarks>
public abstract class Component
{
    private bool m_enabled = true;

    /// <summary>The object that this component belongs to.</summary>
    public SceneObject Object { get; internal set; } = null!;

    public Stage Stage => Object.Stage;

    /// <summary>The component's own switch, apart from the object's <see cref="SceneObject.Active"/>.</summary>
    public bool Enabled
    {
        get => m_enabled;
        set
        {
            if (m_enabled == value)
                return;
            m_enabled = value;
            Object?.Stage.Lifecycle.Refresh(this);
        }
    }

    /// <summary>True while component and object are switched on: between <see cref="OnEnabled"/> and <see cref="OnDisabled"/>.</summary>
    public bool Running { get; internal set; }

    /// <summary>True only once the frame in which it, or its object, was destroyed is over.</summary>
    public bool Destroyed { get; internal set; }

    internal ComponentType Type { get; set; } = null!;
    internal bool HasCreated { get; set; }
    internal bool HasStarted { get; set; }

    /// <summary>Once, as soon as the object is first live. All fields are set and the whole template stands.</summary>
    protected internal virtual void OnCreated() { }

    /// <summary>Each time the component begins to run. Subscribe to events here.</summary>
    protected internal virtual void OnEnabled() { }

    /// <summary>Once, before the first step of any kind, when whoever made the object has finished with it.</summary>
    protected internal virtual void OnStarted() { }

    /// <summary>Every 0.02 s of game time: none, one or several times a frame.</summary>
    protected internal virtual void OnPhysicsStep() { }

    /// <summary>Once a frame.</summary>
    protected internal virtual void OnFrameStep() { }

    /// <summary>Once a frame, after all frame steps, tweens and clips: bones and positions are final.</summary>
    protected internal virtual void OnLateStep() { }

    /// <summary>Each time the component stops running; also at once when its object is destroyed.</summary>
    protected internal virtual void OnDisabled() { }

    /// <summary>At the end of the frame in which the object was destroyed. What hangs below it is still there.</summary>
    protected internal virtual void OnDestroyed() { }

    /// <summary>The game lost or regained the player's attention (window minimised, computer asleep).</summary>
    protected internal virtual void OnPaused(bool paused) { }

    /// <summary>Runs a coroutine; it ends with this component's object, or when that is switched off.</summary>
    public Coroutine Run(IEnumerator<Wait> steps) => Stage.Coroutines.Run(this, steps);

    public void StopCoroutines() => Stage.Coroutines.StopAll(this);

    public override string ToString() => $"{GetType().Name} on {Object?.Path}";
}

/// <summary>Moves a component class before (negative) or behind the others in every phase.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class OrderAttribute(int order) : Attribute
{
    public int Order { get; } = order;
}

/// <summary>
/// A field or property that templates can set and that copies take over. In a template it goes by its own name without
/// "m_", beginning in lower case.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class FieldAttribute : Attribute;

/// <summary>
/// A field that gets an object of the component's template, or a component of that object, as soon as the template is
/// read; copies of the template get their own. A missing one is a fault of the template, so the field is never null.
/// </summary>
/// <param name="name">
/// The name of an object below the component's own, a path that begins with "../" or "/", or "." for a component beside it.
/// Without one it goes by the field's: <c>m_scoreLabel</c> takes "ScoreLabel".
/// </param>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class BindAttribute(string? name = null) : Attribute
{
    public string? Name { get; } = name;
}

/// <summary>The element name of an engine component in templates. Client classes go by their class name.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class ElementAttribute(string name) : Attribute
{
    public string Name { get; } = name;
}
