using System.Reflection;
using System.Runtime.InteropServices;

namespace Nuvra.Engine;

/// <summary>One number inside a component's property, written without allocating: "label.color.a", "panel.alpha".</summary>
internal abstract class FieldPart
{
    private static readonly string[] s_parts = ["x", "y", "z", "w", "r", "g", "b", "a"];

    public abstract void Set(float value);

    /// <summary>Finds it on an object's components; none for a name that fits nothing.</summary>
    public static FieldPart? Find(SceneObject thing, string name)
    {
        var steps = name.Split('.');
        foreach (var component in thing.Components)
        {
            if (component.Type.Element != steps[0] || steps.Length is < 2 or > 3)
                continue;
            if (component.Type.FindField(steps[1])?.Member is not PropertyInfo { PropertyType.IsValueType: true } property)
                return null;
            var part = steps.Length == 3 ? Array.IndexOf(s_parts, steps[2]) % 4 : 0;
            return part < 0 ? null : (FieldPart)Activator.CreateInstance(typeof(Of<,>).MakeGenericType(property.DeclaringType!, property.PropertyType), component, property, part)!;
        }
        return null;
    }

    /// <summary>A value of one or more floats, such as a colour, of which one is replaced.</summary>
    private sealed class Of<TOwner, TValue>(TOwner owner, PropertyInfo property, int part) : FieldPart where TOwner : Component where TValue : unmanaged
    {
        private readonly Func<TOwner, TValue> m_get = property.GetMethod!.CreateDelegate<Func<TOwner, TValue>>();
        private readonly Action<TOwner, TValue> m_set = property.SetMethod!.CreateDelegate<Action<TOwner, TValue>>();

        public override void Set(float value)
        {
            var all = m_get(owner);
            MemoryMarshal.Cast<TValue, float>(MemoryMarshal.CreateSpan(ref all, 1))[part] = value;
            m_set(owner, all);
        }
    }
}
