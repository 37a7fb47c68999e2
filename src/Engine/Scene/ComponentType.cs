using System.Collections;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Nuvra.Engine;

/// <summary>What the engine needs to know of a component class: its hooks, its order and its template fields.</summary>
public sealed class ComponentType
{
    private readonly Dictionary<(string Name, bool WithArgument), Operation?> m_operations = [];

    internal ComponentType(Type type)
    {
        Type = type;
        Element = type.GetCustomAttribute<ElementAttribute>(false)?.Name ?? type.Name;
        Order = type.GetCustomAttribute<OrderAttribute>()?.Order ?? 0;
        Fields = FieldsOf(type);
        Bound = MembersOf(type, typeof(BindAttribute));
        StepsPhysics = Overrides(nameof(Component.OnPhysicsStep));
        StepsFrame = Overrides(nameof(Component.OnFrameStep));
        StepsLate = Overrides(nameof(Component.OnLateStep));
    }

    public Type Type { get; }

    /// <summary>Its name in templates.</summary>
    public string Element { get; }

    public int Order { get; }
    public IReadOnlyList<TemplateField> Fields { get; }

    /// <summary>See <see cref="BindAttribute"/>.</summary>
    internal TemplateField[] Bound { get; }

    internal bool StepsPhysics { get; }
    internal bool StepsFrame { get; }
    internal bool StepsLate { get; }

    public TemplateField? FindField(string name)
    {
        foreach (var field in Fields)
            if (field.Name == name)
                return field;
        return null;
    }

    /// <summary>A public operation with one parameter or none, rather the one that fits; null if there is none of that name.</summary>
    internal Operation? FindOperation(string name, bool withArgument)
    {
        if (m_operations.TryGetValue((name, withArgument), out var known))
            return known;
        var best = Type.GetMethods()
            .Where(method => method.Name == name && method.GetParameters().Length <= 1)
            .MinBy(method => method.GetParameters().Length == 1 == withArgument ? 0 : 1);
        return m_operations[(name, withArgument)] = best == null ? null : new Operation(best);
    }

    internal Component Make()
    {
        var component = (Component)Activator.CreateInstance(Type, nonPublic: true)!;
        component.Type = this;
        return component;
    }

    internal static TemplateField[] FieldsOf(Type type) => MembersOf(type, typeof(FieldAttribute));

    private static TemplateField[] MembersOf(Type type, Type mark)
    {
        var fields = new List<TemplateField>();
        for (var level = type; level != null && level != typeof(Component) && level != typeof(object); level = level.BaseType)
            foreach (var member in level.GetMembers(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                // A property that is overridden counts once; private fields of one name are two.
                if (member.IsDefined(mark, false) && (member is FieldInfo || !fields.Exists(field => field.Member.Name == member.Name)))
                    fields.Add(new TemplateField(member));
        return [.. fields];
    }

    private bool Overrides(string hook) =>
        Type.GetMethod(hook, BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic, Type.EmptyTypes)!.DeclaringType != typeof(Component);
}

/// <summary>An operation of a component that is called by its name.</summary>
internal sealed class Operation(MethodInfo method)
{
    private readonly MethodInvoker m_method = MethodInvoker.Create(method);
    private readonly Type? m_parameter = method.GetParameters().FirstOrDefault()?.ParameterType;

    public void Call(Component component, object? argument)
    {
        if (m_parameter == null)
            m_method.Invoke(component);
        else
            m_method.Invoke(component, argument is null or string ? ValueText.Read((string?)argument ?? "", m_parameter) : argument);
    }
}

/// <summary>One field of a component (or of a record inside one) that templates set and copies take over.</summary>
public sealed class TemplateField
{
    private readonly FieldInfo? m_field;
    private readonly PropertyInfo? m_property;

    internal TemplateField(MemberInfo member)
    {
        Member = member;
        m_field = member as FieldInfo;
        m_property = member as PropertyInfo;
        Type = m_field?.FieldType ?? m_property!.PropertyType;
        var name = member.Name.StartsWith("m_", StringComparison.Ordinal) ? member.Name[2..] : member.Name;
        Name = char.ToLowerInvariant(name[0]) + name[1..];
        IsPlain = Type.IsValueType || Type == typeof(string) || typeof(Asset).IsAssignableFrom(Type);
    }

    public string Name { get; }
    public Type Type { get; }

    /// <summary>Where a bound field finds its object.</summary>
    internal string BoundPath => Member.GetCustomAttribute<BindAttribute>()?.Name ?? char.ToUpperInvariant(Name[0]) + Name[1..];

    internal MemberInfo Member { get; }

    /// <summary>Values that two copies can share: numbers, texts, assets.</summary>
    internal bool IsPlain { get; }

    public object? Get(object owner) => m_field != null ? m_field.GetValue(owner) : m_property!.GetValue(owner);

    public void Set(object owner, object? value)
    {
        if (m_field != null)
            m_field.SetValue(owner, value);
        else
            m_property!.SetValue(owner, value);
    }
}

/// <summary>
/// The component classes that templates may use, by element name. The engine's own are always there; a game adds the
/// assemblies with its classes.
/// </summary>
public sealed class ComponentCatalog
{
    private readonly Dictionary<Type, ComponentType> m_types = [];
    private readonly Dictionary<string, ComponentType> m_elements = [];

    public ComponentCatalog(params Assembly[] assemblies)
    {
        foreach (var assembly in assemblies.Prepend(typeof(Component).Assembly).Distinct())
            foreach (var type in assembly.GetTypes())
                if (type.IsSubclassOf(typeof(Component)) && !type.IsAbstract && !type.IsGenericTypeDefinition)
                {
                    var described = Describe(type);
                    if (!m_elements.TryAdd(described.Element, described))
                        throw new InvalidOperationException($"{type} and {m_elements[described.Element].Type} are both called '{described.Element}' in templates");
                }
    }

    public IEnumerable<ComponentType> All => m_elements.Values;

    public ComponentType? Find(string element) => m_elements.GetValueOrDefault(element);

    public ComponentType Describe(Type type)
    {
        if (!m_types.TryGetValue(type, out var described))
            m_types[type] = described = new ComponentType(type);
        return described;
    }
}

/// <summary>Copies the values of template fields; references into the copied tree come to point into the copy.</summary>
internal sealed class FieldCopier
{
    private readonly Dictionary<object, object> m_copies = new(ReferenceEqualityComparer.Instance);
    private readonly Dictionary<Type, TemplateField[]> m_records = [];

    public void Clear() => m_copies.Clear();

    /// <summary>Says which new object or component stands for one of the original.</summary>
    public void Map(object original, object copy) => m_copies.Add(original, copy);

    public void CopyFields(IReadOnlyList<TemplateField> fields, object from, object to)
    {
        foreach (var field in fields)
        {
            var value = field.Get(from);
            field.Set(to, field.IsPlain ? value : CopyValue(value));
        }
    }

    private object? CopyValue(object? value)
    {
        switch (value)
        {
            case null or string or Asset or ValueType:
                return value;
            case SceneObject or Component:
                return m_copies.GetValueOrDefault(value, value);
            case Array array:
                var arrayCopy = Array.CreateInstance(array.GetType().GetElementType()!, array.Length);
                for (var i = 0; i < array.Length; i++)
                    arrayCopy.SetValue(CopyValue(array.GetValue(i)), i);
                return arrayCopy;
            case IList list:
                var listCopy = (IList)Activator.CreateInstance(list.GetType())!;
                foreach (var element in list)
                    listCopy.Add(CopyValue(element));
                return listCopy;
            default:
                var type = value.GetType();
                if (!m_records.TryGetValue(type, out var fields))
                    m_records[type] = fields = ComponentType.FieldsOf(type);
                var record = RuntimeHelpers.GetUninitializedObject(type);
                CopyFields(fields, value, record);
                return record;
        }
    }
}
