using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Layers that sound together: a whole sound, or one note of an instrument.</summary>
internal sealed class Instrument
{
    private readonly List<Layer> m_layers = [];

    /// <param name="needLengths">In a sound of its own no melody says how long a layer is held.</param>
    public Instrument(XElement element, bool needLengths, SoundFault fault)
    {
        foreach (var child in element.Elements())
        {
            var xml = new SoundXml(child, fault);
            Layer layer;
            if (child.Name == "tone")
                layer = new Tone(xml);
            else if (child.Name == "noise")
                layer = new Noise(xml);
            else if (child.Name == "pluck")
                layer = new Pluck(xml);
            else
            {
                xml.Fault($"<{child.Name}> is no layer: tone, pluck or noise is expected");
                continue;
            }
            if (needLengths && layer.Length == 0)
                xml.Fault("length", $"A <{child.Name}> of a sound needs a length in seconds");
            if (needLengths && layer.Notes.Count == 0)
                xml.Fault("pitch", $"A <{child.Name}> of a sound needs a pitch");
            m_layers.Add(layer);
        }
        if (m_layers.Count == 0)
            new SoundXml(element, fault).Fault($"<{element.Name}> has no layers: at least one tone or noise is expected");
    }

    /// <summary>Seconds until the last layer has begun its fade.</summary>
    public double Length => m_layers.Max(layer => layer.At + (layer.Notes.Count - 1) * layer.Every + layer.Length);

    /// <summary>Whether it can play a melody; a drum has only notes of its own.</summary>
    public bool IsTuned => m_layers.Exists(layer => layer.Notes.Count == 0);

    public void Play(Mix mix, Stroke stroke, RandomSource random)
    {
        foreach (var layer in m_layers)
            if (layer.Notes.Count == 0)
                layer.Play(mix, stroke with { At = stroke.At + layer.At }, random);
            else
                for (var i = 0; i < layer.Notes.Count; i++)
                    layer.Play(mix, stroke with { At = stroke.At + layer.At + i * layer.Every, Note = layer.Notes[i] }, random);
    }
}
