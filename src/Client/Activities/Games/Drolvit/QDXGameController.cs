using System.Globalization;
using System.Numerics;
using DrolvitGame.Types;
using Nuvra.Activities.Drolvit;

namespace DrolvitGame;

/// <summary>
/// Sends the player's figure where the pointer is held, strews coins and enemies, and counts points and levels. All of it
/// hangs beside the controller; places are counted from there.
/// </summary>
public class QDXGameController : ArcadeController
{
    private const float CATCH_UP = 10;

    /// <summary>An enemy that comes so near to where the player begins is put elsewhere, once.</summary>
    private const float START_DISTANCE = 1;

    private readonly List<SceneObject> m_spawnedObjects = [];
    private DrolvitActivity? m_activity;
    private List<Spawn> m_enemyList = [];
    private List<Spawn> m_itemsList = [];
    private Camera? m_camera;
    private QDXPlayer? m_player;
    private Vector3 m_targetPosition;
    private float m_enemyDelayCount;
    private float m_itemDelayCount;
    private float m_scoreCount;
    private int m_shownScore = -1;

    // What the sand's edge keeps free.
    [Field] public float topLimit { get; set; } = 6;
    [Field] public float bottomLimit { get; set; } = -3;
    [Field] public float sideMargin { get; set; } = 0.5f;
    [Field] public SceneObject? playerPrefab { get; set; }
    [Field] public SceneObject startPosition { get; set; } = null!;
    [Field] public List<Level> levels { get; set; } = [];
    [Field] public int enemyLimit { get; set; } = 3;
    [Field] public List<Spawn> enemies { get; set; } = [];
    [Field] public float enemyDelay { get; set; } = 1;
    [Field] public List<Spawn> items { get; set; } = [];
    [Field] public float itemDelay { get; set; } = 1;
    [Field] public List<Powerup> powerups { get; set; } = [];
    [Field] public Label? scoreText { get; set; }
    [Field] public float scoreMultiplier { get; set; } = 1;

    /// <summary>A copy of it shows with each play. Its first two children bear words.</summary>
    [Field] public SceneObject? readyGoEffect { get; set; }
    [Field] public float startDelay { get; set; } = 1;
    [Field] public string levelNamePrefix { get; set; } = "LEVEL ";
    [Field] public SceneObject? gameCanvas { get; set; }

    /// <summary>Fills up in the course of a level, whose number its child "Text" bears.</summary>
    [Field] public SceneObject? progressCanvas { get; set; }
    [Field] public SceneObject? pauseCanvas { get; set; }
    [Field] public SceneObject? gameOverCanvas { get; set; }
    [Field] public SceneObject? levelUpCanvas { get; set; }
    [Field] public string soundLevelUp { get; set; } = "";
    [Field] public string soundGameOver { get; set; } = "";

    public float score { get; private set; }
    public int currentLevel { get; private set; }

    /// <summary>All that have come since the beginning.</summary>
    public int enemyCount { get; private set; }
    public bool isGameOver { get; private set; }

    /// <summary>Least x and z, then largest x and z.</summary>
    public Rect gameAreaLimits { get; private set; }
    public SceneObject? PlayerTransform => m_player.Exists() ? m_player.Object : null;

    protected override IEnumerable<ArcadePowerup> AllPowerups => powerups;

    private SceneObject Arena => Object.Parent!;

    // ---- A play

    public void Init(DrolvitActivity activity)
    {
        m_activity = activity;
        m_camera ??= Arena.Find("Camera")!.Require<Camera>();
        Show(gameCanvas, true);
        m_targetPosition = startPosition.LocalPosition;
        if (playerPrefab != null)
        {
            var player = playerPrefab.Copy(Arena, startPosition.Position, startPosition.Rotation);
            player.Active = true;
            m_player = player.Require<QDXPlayer>();
            m_player.SetTargetPosition(m_targetPosition);
        }
        var sand = Arena.Find("Sand")!;
        var bounds = sand.Require<MeshRenderer>().LocalBounds;
        var (least, most) = (bounds.Min + sand.LocalPosition, (bounds.Max - bounds.Min) / 2);
        gameAreaLimits = new Rect(least.X + sideMargin, least.Z + bottomLimit, most.X - sideMargin, most.Z - topLimit);
        score = m_scoreCount = 0;
        UpdateScore();
        Show(gameOverCanvas, false);
        Show(pauseCanvas, false);
        m_itemsList = Weigh(items, static spawn => spawn.spawnChance);
        m_enemyList = Weigh(enemies, static spawn => spawn.spawnChance);
        ResetPowerups();
        UpdateLevel();
        if (readyGoEffect != null)
        {
            var (ready, go) = IsHebrew ? ("?םינכומ", "!ואצ") : ("Ready?", "Go!");
            readyGoEffect.Children[0].GetAll<Label>(withInactive: true)[0].Text = ready;
            readyGoEffect.Children[1].GetAll<Label>(withInactive: true)[0].Text = go;
            readyGoEffect.Copy(readyGoEffect.Parent!.Parent).Active = true;
        }
        isGameOver = false;
    }

    private static bool IsHebrew => Game.instance?.GetLocale() == "he_IL";

    public void RunGameOver() => GameOver(0);

    public void GameOver(float delay) => Run(EndPlay(delay));

    private IEnumerator<Wait> EndPlay(float delay)
    {
        isGameOver = true;
        EndPowerups();
        if (delay > 0)
            yield return Wait.Seconds(delay);
        ActivityBase.PlaySound(soundGameOver);
        Clear();
        m_activity!.SetScore(score);
        m_activity.Abort();
    }

    /// <summary>Nothing of the last play is left, and nothing of it runs on.</summary>
    public void Restart()
    {
        EndPowerups();
        StopCoroutines();
        Clear();
        Init(m_activity!);
    }

    private void Clear()
    {
        foreach (var thing in m_spawnedObjects)
            if (thing.Exists())
                thing.Destroy();
        m_spawnedObjects.Clear();
        foreach (var effect in Stage.Lookup.All<QDXRemoveAfterTime>().ToArray())
            effect.Object.Destroy();
        (currentLevel, enemyCount, m_enemyDelayCount) = (0, 0, 0);
        Show(levelUpCanvas, false);
        Show(gameCanvas, false);
        PlayerTransform?.Destroy();
        m_player = null;
    }

    protected override void OnFrameStep()
    {
        if (isGameOver)
            return;
        var delta = Stage.Clock.Delta;
        if (score > m_scoreCount)
        {
            m_scoreCount = float.Lerp(m_scoreCount, score, Math.Min(1, CATCH_UP * delta));
            UpdateScore();
        }
        if (startDelay > 0)
        {
            startDelay -= delta;
            return;
        }
        Steer();
        if (m_itemDelayCount > 0)
            m_itemDelayCount -= delta;
        else
        {
            m_itemDelayCount = itemDelay;
            SpawnObject(m_itemsList);
        }
        if (enemyCount >= enemyLimit)
            return;
        if (m_enemyDelayCount > 0)
            m_enemyDelayCount -= delta;
        else
        {
            m_enemyDelayCount = enemyDelay;
            if (SpawnObject(m_enemyList) is not { } enemy)
                return;
            enemy.Send("SetGameAreaLimits", gameAreaLimits);
            enemyCount++;
        }
    }

    private void Steer()
    {
        var input = Stage.Input;
        if ((input.PointerIsDown || input.PointerWentDown) && Stage.Interface.AreaAt(input.Pointer) == null)
        {
            var ray = m_camera!.RayThrough(input.Pointer);
            var distance = (Arena.Position.Y - ray.Origin.Y) / ray.Direction.Y;
            if (float.IsFinite(distance) && distance > 0)
                m_targetPosition = Arena.FromWorld(ray.At(distance));
        }
        var area = gameAreaLimits;
        m_targetPosition = new Vector3(Math.Min(Math.Max(m_targetPosition.X, area.X), area.Width), 0, Math.Min(Math.Max(m_targetPosition.Z, area.Y), area.Height));
        if (m_player.Exists())
            m_player.SetTargetPosition(m_targetPosition);
    }

    // ---- What appears

    public SceneObject? SpawnObject(List<Spawn> currentSpawnList)
    {
        if (currentSpawnList.Count == 0)
            return null;
        var thing = currentSpawnList[Stage.Random.Range(0, currentSpawnList.Count)].spawnObject.Copy(Arena, Arena.ToWorld(DrawPlace()));
        thing.Active = true;
        if (thing.Get<QDXEnemy>() is { } enemy)
        {
            enemy.Init();
            if (Vector3.Distance(thing.LocalPosition, startPosition.LocalPosition) < START_DISTANCE)
                thing.LocalPosition = DrawPlace();
        }
        thing.Get<QDXItem>()?.Init();
        m_spawnedObjects.Add(thing);
        return thing;
    }

    private Vector3 DrawPlace() => new(Stage.Random.Range(gameAreaLimits.X, gameAreaLimits.Width), 0, Stage.Random.Range(gameAreaLimits.Y, gameAreaLimits.Height));

    // ---- Points and levels

    public void ChangeScore(int changeValue)
    {
        score += changeValue * scoreMultiplier;
        UpdateScore();
    }

    public void UpdateScore()
    {
        var shown = (int)MathF.Ceiling(m_scoreCount);
        if (scoreText != null && shown != m_shownScore)
            scoreText.Text = (m_shownScore = shown).ToString(CultureInfo.InvariantCulture);
        if (score >= levels[currentLevel].scoreToNextLevel)
            LevelUp();
        if (progressCanvas?.Get<SpriteWidget>() is not { } progress)
            return;
        var before = currentLevel > 0 ? levels[currentLevel - 1].scoreToNextLevel : 0;
        progress.Fill = Math.Clamp((m_scoreCount - before) / (levels[currentLevel].scoreToNextLevel - before), 0, 1);
    }

    public void LevelUp()
    {
        if (currentLevel >= levels.Count - 1)
            return;
        currentLevel++;
        m_enemyDelayCount = enemyDelay;
        UpdateLevel();
        LevelUpEffect();
    }

    public void UpdateLevel()
    {
        if (progressCanvas?.Child("Text")?.Get<Label>() is { } number)
            number.Text = (currentLevel + 1).ToString(CultureInfo.InvariantCulture);
        enemyLimit = levels[currentLevel].enemyLimit;
    }

    public void LevelUpEffect()
    {
        if (levelUpCanvas != null)
        {
            levelNamePrefix = IsHebrew ? "בלש " : "LEVEL ";
            if (levelUpCanvas.Child("Text")?.Get<Label>() is { } label)
                label.Text = IsHebrew ? $"{currentLevel + 1} {levelNamePrefix}" : $"{levelNamePrefix} {currentLevel + 1}";
            levelUpCanvas.Active = true;
            foreach (var tween in levelUpCanvas.GetAll<Tween>(withInactive: true))
                tween.Replay();
        }
        ActivityBase.PlaySound(soundLevelUp);
    }

    // ---- What tokens do

    public void SetScoreMultiplier(int setValue) => scoreMultiplier = setValue;

    public void SetSpeedMultiplier(float setValue) => PlayerTransform?.Send("SetSpeedMultiplier", setValue);

    public void RescalePlayer(float targetScale) => PlayerTransform?.Send("Rescale", targetScale);

    public void ToggleImmortal() => PlayerTransform?.Send("ToggleImmortal");

    public void ToggleKiller() => PlayerTransform?.Send("ToggleKiller");

    public void SetGiant(float targetScale)
    {
        RescalePlayer(targetScale);
        ToggleImmortal();
        ToggleKiller();
    }

    private static void Show(SceneObject? canvas, bool show)
    {
        if (canvas != null)
            canvas.Active = show;
    }
}
