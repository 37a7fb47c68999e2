using System.Numerics;
namespace Nuvra.Engine;
[Element("scrollView")]
public sealed class ScrollView : Component
{
    public TouchArea Area { get; private set; } = null!;
    public bool Moves(Vector2 way) => false;
}
