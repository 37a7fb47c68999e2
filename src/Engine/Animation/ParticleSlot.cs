namespace Nuvra.Engine;

/// <summary>A place among the widgets at which the particles and the trail of its object are drawn, instead of with the scene.</summary>
[Element("particleSlot")]
public sealed class ParticleSlot : Widget
{
    protected internal override void Draw(DrawList list, float alpha, float pixelsPerUnit)
    {
        Object.Get<Particles>()?.Draw(list, Object.Right, Object.Up, alpha * Color.A);
        if (Object.Get<Trail>() is { Running: true } trail)
            trail.Draw(list, Object.Right, Object.Up, alpha * Color.A);
    }
}
