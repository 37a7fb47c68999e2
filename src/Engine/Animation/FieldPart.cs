using System.Numerics;
using System.Reflection;
using System.Runtime.InteropServices;

namespace Nuvra.Engine;

/// <summary>One number inside a component's template field: "label.color.a", "panel.alpha".</summary>
internal abstract class FieldPart
{
    public abstract void Set(float value);

    /// <summary>Finds it on an object's components; none for a name that fits nothing, or no number.</summary>
    public static FieldPart? Find(SceneObject thing, string name)
    {
        var steps = name.Split('.');
        if (steps.Length is < 2 or > 3)
            return null;
        foreach (var component in thing.Components)
        {
            if (component.Type.Element != steps[0])
                continue;
            if (component.Type.FindField(steps[1]) is not { } field)
            {
                if (steps is [_, "enabled"])
                    return new Switch(component);
                continue;
            }
            var parts = PartsOf(field.Type);
            var part = steps.Length == 3 ? Array.IndexOf(parts, steps[2]) : Array.IndexOf(parts, "");
            return part < 0 ? null : (FieldPart)Activator.CreateInstance(typeof(Of<,>).MakeGenericType(field.Member.DeclaringType!, field.Type), component, field, part)!;
        }
        return null;
    }

    private static string[] PartsOf(Type type) =>
        type == typeof(float) || type == typeof(int) || type == typeof(bool) ? [""]
        : type == typeof(Vector2) ? ["x", "y"]
        : type == typeof(Vector3) ? ["x", "y", "z"]
        : type == typeof(Color) ? ["r", "g", "b", "a"]
        : [];

    /// <summary>Switching a component leaves the hierarchy as it is, and so costs far less than switching its object.</summary>
    private sealed class Switch(Component component) : FieldPart
    {
        public override void Set(float value) => component.Enabled = value > 0.5f;
    }

    private sealed class Of<TOwner, TValue> : FieldPart where TOwner : Component where TValue : unmanaged
    {
        private readonly TOwner m_owner;
        private readonly int m_part;
        private readonly Func<TOwner, TValue> m_get;
        private readonly Action<TOwner, TValue> m_set;

        public Of(TOwner owner, TemplateField field, int part)
        {
            m_owner = owner;
            m_part = part;
            if (field.Member is PropertyInfo property)
            {
                m_get = property.GetMethod!.CreateDelegate<Func<TOwner, TValue>>();
                m_set = property.SetMethod!.CreateDelegate<Action<TOwner, TValue>>();
            }
            else
            {
                // Plain fields offer nothing quicker; unlike properties they allocate a little in each frame.
                m_get = component => (TValue)field.Get(component)!;
                m_set = (component, value) => field.Set(component, value);
            }
        }

        public override void Set(float value)
        {
            var all = m_get(m_owner);
            var bytes = MemoryMarshal.AsBytes(MemoryMarshal.CreateSpan(ref all, 1));
            if (typeof(TValue) == typeof(bool))
                bytes[0] = value > 0.5f ? (byte)1 : (byte)0;
            else if (typeof(TValue) == typeof(int))
                MemoryMarshal.Write(bytes, (int)MathF.Round(value));
            else
                MemoryMarshal.Cast<byte, float>(bytes)[m_part] = value;
            m_set(m_owner, all);
        }
    }
}
