namespace Nuvra.Activities.GachaPop;

/// <summary>Every shot is a bomb: whatever hangs near goes, in all colours.</summary>
public class GachaBoomActivity : GachaPopActivity
{
    protected override string reportName => "gachabomb";
    protected override string ownName => "gacha-boom-activity";
    protected override string eventPrefix => "gachabomb";
    protected override string screenName => "GachaBoomScreen";

    protected override GachaPopOrb SpawnShot() => SpawnBomb();
}

public class GachaBoomBoard : GachaPopBoard
{
    protected override string colorEvent => "gachaboom-cluster-color-";
}

public class GachaBoomScreen : GachaPopScreen;
