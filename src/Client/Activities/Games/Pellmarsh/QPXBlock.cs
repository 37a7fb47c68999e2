using Pellmarsh.Types;

namespace Pellmarsh;

/// <summary>Does something to whoever touches it: stops, carries, runs over or feeds.</summary>
public class QPXBlock : Component
{
    private bool m_isRemovable;

    [Field] public string touchTargetTag { get; set; } = Tags.Player;
    [Field] public List<TouchFunction> touchFunctions { get; set; } = [];

    /// <summary>It goes with so many touches; 0 stays.</summary>
    [Field] public int removeAfterTouches { get; set; }
    [Field] public string hitAnimation { get; set; } = "";
    [Field] public string soundHit { get; set; } = "";

    /// <summary>Appears where it was.</summary>
    [Field] public SceneObject? deathEffect { get; set; }

    protected override void OnCreated()
    {
        m_isRemovable = removeAfterTouches > 0;
        Object.Require<Collider>().Entered += Touch;
    }

    private void Touch(Collider other)
    {
        if (other.Object.Tag != touchTargetTag)
            return;
        foreach (var function in touchFunctions)
            function.Run(Object, other.Object);
        if (hitAnimation.Length > 0 && Object.Get<ClipPlayer>() is { } clips)
        {
            clips.Stop();
            clips.Play(hitAnimation);
        }
        ActivityBase.PlaySound(soundHit);
        if (!m_isRemovable || --removeAfterTouches >= 1)
            return;
        if (deathEffect != null)
            deathEffect.Copy(Object.Parent, Object.Position).Active = true;
        Object.Destroy();
    }
}
