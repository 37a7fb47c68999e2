using System.Numerics;
using QVZ.Types;

namespace QVZ;

/// <summary>Floats until somebody flies over it; then it gives points and sends its messages.</summary>
public class QVZItem : Component
{
    private Collider m_collider = null!;
    private ClipPlayer? m_clips;
    private float m_left;
    private bool m_isGoing;

    [Field] public string targetTag { get; set; } = Tags.Player;
    [Field] public List<ItemFunction> itemFunction { get; set; } = [];

    /// <summary>Appears where it was taken.</summary>
    [Field] public SceneObject? spawnObject { get; set; }
    [Field] public float removeAfter { get; set; } = 8;
    [Field] public string removeAnimation { get; set; } = "";
    [Field] public int score { get; set; } = 1000;
    [Field] public float pickupRange { get; set; } = 0.5f;
    [Field] public string audioPickup { get; set; } = "";

    public bool pickedUp { get; private set; }

    protected override void OnCreated()
    {
        m_collider = Object.Require<Collider>();
        m_clips = Object.Get<ClipPlayer>();
    }

    protected override void OnEnabled()
    {
        m_left = removeAfter;
        m_collider.Enabled = true;
        pickedUp = m_isGoing = false;
    }

    protected override void OnFrameStep()
    {
        if (!pickedUp && Stage.Lookup.ByTag(targetTag) is { } collector && Vector3.Distance(collector.LocalPosition, Object.LocalPosition) < pickupRange)
        {
            pickedUp = true;
            PickupItem(collector);
        }
        if ((m_left -= Stage.Clock.Delta) > 0 || m_isGoing)
            return;
        if (m_collider.Enabled)
            DisableItem();
        m_isGoing = true;
        Run(RemoveItem());
    }

    public void PickupItem(SceneObject collector)
    {
        if (collector.Tag != targetTag)
            return;
        foreach (var function in itemFunction)
        {
            // It outlives what it still has to send.
            if (function.functionDelay > m_left)
                m_left = function.functionDelay + 0.5f;
            Run(ExecuteFunction(function));
        }
        if (spawnObject != null)
            Object.GetAbove<QVZCopies>()!.Make(spawnObject, collector.LocalPosition);
        if (score != 0)
            Stage.Lookup.ByTag(Tags.GameController)?.Send("AddScore", score);
        collector.Send("Cheer");
        ActivityBase.PlaySound(audioPickup);
        DisableItem();
    }

    private void DisableItem()
    {
        if (m_clips != null && removeAnimation.Length > 0)
        {
            m_clips.Stop();
            m_clips.Play(removeAnimation);
        }
        m_collider.Enabled = false;
    }

    private IEnumerator<Wait> RemoveItem()
    {
        if (m_clips != null && removeAnimation.Length > 0)
            yield return Wait.Seconds(m_clips.LengthOf(removeAnimation));
        // Whoever caught it while it went has an effect that it must still end.
        m_isGoing = false;
        Object.Active = m_left > 0;
    }

    private IEnumerator<Wait> ExecuteFunction(ItemFunction function)
    {
        if (function.functionDelay > 0)
            yield return Wait.Seconds(function.functionDelay);
        if (function.functionName.Length > 0 && function.functionTargetTag.Length > 0)
            Stage.Lookup.ByTag(function.functionTargetTag)?.Send(function.functionName, function.functionParameter);
    }
}
