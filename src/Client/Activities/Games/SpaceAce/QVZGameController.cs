using System.Globalization;
using System.Numerics;
using Nuvra.Activities.SpaceAce;
using QVZ.Types;

namespace QVZ;

/// <summary>Sends the waves and counts the points. All that flies is a copy below it.</summary>
public class QVZGameController : Component
{
    /// <summary>Enemies appear so far outside the picture.</summary>
    private const float SPAWN_MARGIN = 2;
    private const float WAVE_PAUSE = 0.5f;
    private const float PLAYER_SPEED = 7;

    [Bind(".")] private QVZCopies m_copies = null!;
    private SpaceAceActivity? m_activity;
    private List<Wave> m_originalWaves = [];
    private QVZPlayer? m_player;
    private Rect m_moveArea;
    private string m_leadingZeroes = "0";
    private int m_repeatCount = 1;
    private bool m_waveIsCleared;

    [Field] public string playerTag { get; set; } = Tags.Player;
    [Field] public List<SceneObject> parallaxObjects { get; set; } = [];
    [Field] public float parallaxStrength { get; set; } = 0.2f;

    /// <summary>Its child "Text" shows the points, with as many digits as it has at the beginning.</summary>
    [Field] public SceneObject? scoreObject { get; set; }
    [Field] public float scoreMultiplier { get; set; } = 1;

    /// <summary>Left, bottom, right and top, as in all areas but those of waypoints.</summary>
    [Field] public Rect spawnArea { get; set; } = new(-8, -4, 8, 4);
    [Field] public List<Wave> waves { get; set; } = [];
    [Field] public EndlessMode endlessMode { get; set; } = new();

    /// <summary>Shows the wave's label on its child "Text"; its tweens take it away.</summary>
    [Field] public SceneObject? waveMessageObject { get; set; }
    [Field] public string audioWave { get; set; } = "";

    public int score { get; private set; }
    public int currentWave { get; private set; }
    public bool isPaused { get; private set; } = true;
    public float gameSpeed { get; private set; } = 1;
    public SpaceAceActivity? Activity => m_activity;

    public void Init(SpaceAceActivity activity)
    {
        m_activity = activity;
        isPaused = false;
        m_player = Stage.Lookup.ByTag(playerTag)?.Get<QVZPlayer>();
        if (m_player != null)
        {
            m_player.Object.Send("SetSpawnArea", spawnArea);
            m_moveArea = m_player.moveArea;
        }
        if (m_originalWaves.Count == 0)
        {
            m_leadingZeroes = scoreObject?.Child("Text")?.Get<Label>()?.Text ?? m_leadingZeroes;
            m_originalWaves = CopyWave(waves);
        }
        WaveCleared();
    }

    public void WaveCleared()
    {
        m_waveIsCleared = true;
        if (currentWave < waves.Count)
            Run(StartWave());
        else if (endlessMode.repeatAfterEnd && endlessMode.repeatCount < endlessMode.repeatLimit)
            RepeatWave();
    }

    private void RepeatWave()
    {
        currentWave = endlessMode.repeatFromWave;
        endlessMode.repeatCount++;
        Run(StartWave());
    }

    private IEnumerator<Wait> StartWave()
    {
        var wave = waves[currentWave];
        if (waveMessageObject != null)
        {
            waveMessageObject.Active = true;
            Write(waveMessageObject, endlessMode is { repeatAfterEnd: true, repeatCount: > 0 }
                ? endlessMode.waveMessagePrefix + (waves.Count + m_repeatCount++).ToString(CultureInfo.InvariantCulture)
                : wave.waveMessage);
            foreach (var tween in waveMessageObject.GetAll<Tween>(withInactive: true))
                tween.Replay();
        }
        wave.Begin(endlessMode);
        ActivityBase.PlaySound(audioWave);
        yield return Wait.Seconds(WAVE_PAUSE);
        m_waveIsCleared = false;
    }

    protected override void OnFrameStep()
    {
        if (isPaused)
            return;
        MoveParallax();
        if (m_waveIsCleared || currentWave >= waves.Count)
            return;
        var wave = waves[currentWave];
        foreach (var spawn in wave.spawns)
            if (spawn.Step(Stage.Clock.Delta))
                m_copies.Make(spawn.spawnObject, FindPlace(spawn.spawnInside));
        wave.spawnTimeTemp -= Stage.Clock.Delta;
        if (wave.spawnTimeTemp > 0 || Stage.Lookup.ByTag(Tags.Enemy) != null)
            return;
        currentWave++;
        WaveCleared();
    }

    private Vector3 FindPlace(bool inside)
    {
        if (inside)
            return new Vector3(Stage.Random.Range(m_moveArea.X, m_moveArea.Width), Stage.Random.Range(m_moveArea.Y, m_moveArea.Height), 0);
        var fromSide = Stage.Random.Range(0f, 1f) > 0.5f;
        var sign = Stage.Random.Range(0f, 1f) > 0.5f ? -1 : 1;
        return fromSide
            ? new Vector3(sign * (spawnArea.X - SPAWN_MARGIN), Stage.Random.Range(spawnArea.Y, -spawnArea.Y), 0)
            : new Vector3(Stage.Random.Range(spawnArea.X, -spawnArea.X), sign * (spawnArea.Y - SPAWN_MARGIN), 0);
    }

    /// <summary>What is further back moves less.</summary>
    private void MoveParallax()
    {
        if (m_player == null)
            return;
        for (var i = 0; i < parallaxObjects.Count; i++)
        {
            var place = m_player.Object.LocalPosition * (-parallaxStrength / (i + 1));
            parallaxObjects[i].LocalPosition = place with { Z = parallaxObjects[i].LocalPosition.Z };
        }
    }

    // ---- Messages

    public void AddScore(int points)
    {
        score += (int)(points * scoreMultiplier);
        ShowScore();
    }

    public void SetScoreMultiplier(float factor) => scoreMultiplier = factor;

    public void GameSpeed(float speed) => gameSpeed = Stage.Clock.Scale = speed;

    /// <summary>All is as it was before the first wave.</summary>
    public void ClearProgress()
    {
        StopCoroutines();
        isPaused = true;
        m_repeatCount = 1;
        currentWave = endlessMode.repeatCount = score = 0;
        // A bonus whose pick-up has gone would otherwise never end.
        scoreMultiplier = 1;
        GameSpeed(1);
        ShowScore();
        m_player?.Refill(PLAYER_SPEED);
        if (Object.GetAll<QVZAnimateColors>(withInactive: true).Find(static colors => colors.Object.Name == "Background") is { } background)
            background.colorIndex = 0;
        m_copies.Clear();
        Object.Get<QVZSpawnItems>()?.Restart();
        waves = CopyWave(m_originalWaves);
    }

    public static List<Wave> CopyWave(List<Wave> from) => from.ConvertAll(static wave => wave.Copy());

    private void ShowScore()
    {
        if (scoreObject != null)
            Write(scoreObject, score.ToString(m_leadingZeroes, CultureInfo.InvariantCulture));
    }

    private static void Write(SceneObject thing, string text)
    {
        thing.Child("Text")!.Require<Label>().Text = text;
        if (thing.Child("Text/Shadow")?.Get<Label>() is { } shadow)
            shadow.Text = text;
    }
}
