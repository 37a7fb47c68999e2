namespace Nuvra.Engine;

/// <summary>
/// A place among the widgets at which the meshes below its object are drawn, with a depth buffer of their own. They
/// are drawn here only, not with the rest of the scene.
/// </summary>
[Element("modelSlot")]
public sealed class ModelSlot : Widget
{
    protected internal override void Draw(DrawList list, float alpha, float pixelsPerUnit) => list.AddModel(Object);
}
