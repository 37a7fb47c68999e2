namespace QVZ;

/// <summary>Pulls what has a certain tag.</summary>
public class QVZMagnet : Component
{
    [Field] public float magnetRange { get; set; } = 2;
    [Field] public float magnetSpeed { get; set; } = 1;
    [Field] public string magnetTag { get; set; } = Tags.Magnet;

    protected override void OnFrameStep() => Pull(Object, magnetTag, magnetRange, magnetSpeed * Stage.Clock.Delta);

    public static void Pull(SceneObject magnet, string tag, float range, float step)
    {
        if (range <= 0)
            return;
        var all = magnet.Stage.Lookup.AllByTag(tag);
        for (var i = 0; i < all.Count; i++)
        {
            var way = magnet.LocalPosition - all[i].LocalPosition;
            if (way.Length() is var distance && distance <= range && distance > 0)
                all[i].LocalPosition += way * Math.Min(1, step / distance);
        }
    }
}
