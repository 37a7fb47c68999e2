using System.Numerics;

namespace Nuvra.Activities.Lanes;

/// <summary>A strip that runs on for ever: it jumps back by as much as its picture repeats.</summary>
public class LanesMovement : Component
{
    private Vector3 m_startPosition;

    /// <summary>Units a second.</summary>
    [Field] public float scrollSpeed { get; set; }
    [Field] public float tileSizeZ { get; set; } = 1;

    protected override void OnCreated() => m_startPosition = Object.LocalPosition;

    protected override void OnFrameStep() => Object.LocalPosition = m_startPosition + new Vector3(0, 0, App.Clock.Time * scrollSpeed % tileSizeZ);
}
