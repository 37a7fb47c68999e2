using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Finder;

/// <summary>Beach after beach: the wave lays things out, and some of them are wanted.</summary>
public class FinderGame : StateComponent<FinderGame.State>
{
    public enum State
    {
        Disabled = 0,

        /// <summary>The wave comes.</summary>
        Loading = 1,

        /// <summary>It goes, and the first words fade.</summary>
        Setup = 2,
        Running = 3,

        /// <summary>A hint is offered, and the clock runs on.</summary>
        ConfirmHint = 4,
        Win = 5,
        Lose = 6,
    }

    /// <summary>What was done in one play.</summary>
    public sealed class FinderEventData
    {
        public int CluesUsed { get; set; }
        public int ObjectsFound { get; set; }
        public Dictionary<string, int> ObjectTypesFound { get; } = [];

        /// <summary>On this beach.</summary>
        public int Penalties { get; set; }
    }

    /// <summary>Share of the way to a hint that the sand moves in a second, at first.</summary>
    private const float GLIDE = 14;

    [Bind("ItemPrefab")] private FinderItem m_itemPrefab = null!;
    [Bind("Objectives")] private FinderObjectivesTable m_table = null!;
    [Bind("ObjectivesLabel")] private Label m_objectivesLabel = null!;
    [Bind("Timer")] private FinderTimer m_finderTimer = null!;
    [Bind("Score")] private FinderScore m_finderScore = null!;
    [Bind("DraggableWidget")] private SceneObject m_draggable = null!;
    [Bind("DraggableWidget")] private DragSheet m_sheet = null!;
    [Bind("DraggableWidget")] private Grid m_grid = null!;
    [Bind("DraggableWidget")] private Widget m_sand = null!;
    [Bind("NonInteractive")] private SceneObject m_nonInteractive = null!;
    [Bind("HintOverlay")] private FinderHint m_hintOverlay = null!;
    [Bind("FinderSceneCover")] private FinderSceneCover m_sceneCover = null!;
    [Bind("FinderFail")] private FinderFailIndicator m_finderFail = null!;
    [Bind("FinderEffects")] private Moments m_effects = null!;
    [Bind("StartOSF")] private Panel m_startWidget = null!;
    [Bind("HintOSF")] private SceneObject m_hintOSF = null!;
    [Bind("HintOSF-Title")] private SceneObject m_hintTitle = null!;
    [Bind("HintOSF-Label")] private Label m_hintLabel = null!;
    [Bind("HintOSF-ConfirmButton")] private Button m_hintConfirm = null!;
    [Bind("Place/Turtle")] private Onlooker m_turtle = null!;
    [Bind("Place/Queue")] private FinderQueue m_queue = null!;

    private readonly List<FinderItem> m_items = [];
    private readonly Dictionary<string, FinderObjectiveItem> m_objectiveItems = [];
    private readonly FinderLayout m_layout = new();
    private FinderActivity m_activity = null!;
    private FinderConfig m_config = null!;
    private FinderTuning m_tuning = null!;
    private Pool<FinderItem> m_pool = null!;
    private FinderEventData m_eventsData = new();

    /// <summary>All pictures that have a name.</summary>
    private string[] m_spriteNames = [];
    private int m_level;

    /// <summary>Wrong taps since the last penalty, in whatever play.</summary>
    private int m_mistakes;

    /// <summary>The last tap that counted was a right one.</summary>
    private bool m_hasFound;

    /// <summary>Never below 0.</summary>
    public int Score { get; private set; }

    /// <summary>Of all the seconds that there were.</summary>
    public float PlayedShare => m_finderTimer.PlayedTime / (float)Math.Max(1, m_finderTimer.PlayedTime + m_finderTimer.CurrentTime);

    public void Init(FinderActivity activity)
    {
        m_activity = activity;
        m_config = activity.Config;
        var settings = m_config.Settings;
        m_hintConfirm.Object.Child("Label")!.Require<Label>().Text = HebrewInput.HebrewFix(settings.HintOSF_ConfirmButton);
        m_hintTitle.Require<Label>().Text = HebrewInput.HebrewFix(settings.HintOSF_Title);
        HebrewInput.SetLabel(m_objectivesLabel, settings.ObjectivesLabel);
        m_spriteNames = [.. m_itemPrefab.Object.Require<SpriteWidget>().Atlas!.Sprites.Select(static sprite => sprite.Name).Where(m_config.ItemNames.ContainsKey)];
        Utils.ShuffleList(m_spriteNames);
        m_pool = new Pool<FinderItem>(m_itemPrefab, m_draggable);
        m_hintOverlay.Init(m_config);
        m_sceneCover.Init(m_config);
        m_sceneCover.OnSceneCoverWaitingEvent += OnSceneCoverWaitingEvent;
        m_finderTimer.CountdownEndedEvent += OnCountdownEnded;
        m_table.Init();
        m_finderScore.Init(m_config);
        Setup();
    }

    /// <summary>A new play. Nothing of the last one goes on.</summary>
    public void Setup()
    {
        m_tuning = new FinderTuning(m_config.Settings);
        m_eventsData = new FinderEventData();
        m_level = Score = 0;
        m_finderTimer.Init(m_config);
        m_finderScore.ResetScore();
        m_finderFail.SetState(FinderFailIndicator.State.Idle);
        m_sceneCover.Clear();
        m_queue.SetHurried(false);
        ClearBoard();
        SetState(State.Loading);
    }

    /// <summary>The way out, at any time. What was reached counts.</summary>
    public void Exit()
    {
        StopMusic();
        ClearBoard();
        m_finderTimer.StopTimer();
        SetState(State.Disabled);
        m_activity.Abort();
    }

    protected override void OnEnter(State state)
    {
        // The offer goes with its state.
        m_hintOSF.Active = state == State.ConfirmHint;
        m_startWidget.Object.Active = state == State.Setup;
        m_nonInteractive.Active = state is not (State.Running or State.ConfirmHint);
        var sounds = m_config.Sounds;
        switch (state)
        {
            case State.Loading:
                ActivityBase.PlayMusic(sounds.Music);
                m_sceneCover.SetState(FinderSceneCover.State.MovingDown);
                m_table.HideObjectives();
                m_draggable.LocalPosition = Vector3.Zero;
                break;
            case State.Setup:
                m_startWidget.Alpha = 1;
                ActivityBase.PlaySound(sounds.SearchOSF);
                break;
            case State.Running:
                m_finderTimer.StartTimer();
                break;
            case State.ConfirmHint:
                ActivityBase.PlaySound(sounds.HintButton);
                m_hintLabel.Text = DescribePrice();
                break;
            case State.Win:
                ActivityBase.PlaySound(sounds.ScoreCount);
                m_turtle.React("Cheering", strong: true);
                m_queue.Cheer();
                m_finderTimer.AddTimeBonus(m_tuning.timeBonus);
                ChangeLevel(m_level + 1);
                SetState(State.Loading);
                break;
            case State.Lose:
                StopMusic();
                ActivityBase.PlaySound(sounds.TimerEnd);
                ClearBoard();
                m_activity.Abort();
                break;
        }
    }

    protected override void OnStep()
    {
        m_queue.SetHurried(m_finderTimer.Critical && m_finderTimer.state == FinderTimer.State.Enabled);
        // Who looks at another corner is taken to what the turtle shows.
        if (m_hintOverlay.state == FinderHint.State.FadeIn)
        {
            var place = m_draggable.LocalPosition - m_hintOverlay.Object.LocalPosition * Math.Min(1, GLIDE * App.Clock.Delta);
            m_sheet.MoveTo(new Vector2(place.X, place.Y));
        }
        if (m_state != State.Setup)
            return;
        var time = m_config.Settings.startTimer;
        m_startWidget.Alpha = time > 0 ? Math.Clamp(1 - m_timer / time, 0, 1) : 0;
        if (m_timer > time)
            SetState(State.Running);
    }

    private void OnSceneCoverWaitingEvent()
    {
        // Who has left meanwhile gets no other beach.
        if (m_state == State.Loading && StartGame())
            SetState(State.Setup);
    }

    private void OnCountdownEnded()
    {
        App.Log.Info("[Finder activity] Time ended == Lose!");
        SetState(State.Lose);
    }

    // ---- A beach

    /// <summary>Lays things out and chooses what is wanted; false if there is nothing to lay out.</summary>
    private bool StartGame()
    {
        App.Log.Info($"[Finder activity] Start new game at level {m_level}");
        m_eventsData.Penalties = 0;
        ClearBoard();
        var scale = m_config.Settings.zoomMin;
        m_draggable.LocalScale = new Vector3(scale, scale, 1);
        if (m_spriteNames.Length == 0 || m_tuning.numItems <= 0 || m_tuning.numObjectives <= 0)
        {
            m_activity.Fail("There is nothing to search for");
            return false;
        }
        CreateItems();
        CreateObjectivesList();
        SetHintButtonState();
        return true;
    }

    private void ChangeLevel(int level)
    {
        m_level = level;
        m_tuning.Advance();
    }

    private void ClearBoard()
    {
        m_pool.Clear();
        m_items.Clear();
        m_objectiveItems.Clear();
        m_hintOverlay.SetState(FinderHint.State.Disabled);
    }

    private void CreateItems()
    {
        for (var i = 0; i < m_tuning.numItems; i++)
        {
            var item = m_pool.Take();
            item.Object.Name = "Item" + i.ToString(CultureInfo.InvariantCulture);
            item.Object.LocalRotation = Poses.Euler(new Vector3(0, 0, Stage.Random.Range(0, 360)));
            var sprite = i > 0 && Stage.Random.Range(0f, 1f) < m_tuning.chanceOfDouble ? m_items[Stage.Random.Range(0, i)].SpriteName : m_spriteNames[Stage.Random.Range(0, m_spriteNames.Length)];
            item.Init(sprite, m_config.ItemNames[sprite], OnItemClicked);
            m_items.Add(item);
        }
        PositionItems();
    }

    private void PositionItems()
    {
        m_grid.PerLine = m_tuning.itemsPerLine;
        m_grid.Cell = new Vector2(-m_config.Settings.cellSize, m_config.Settings.cellSize);
        m_grid.Arrange();
        m_layout.Clear();
        // A grid that is larger than the beach is pushed together. What lies slantwise needs more room.
        var reach = (m_sand.Size - m_itemPrefab.Object.Require<SpriteWidget>().Size * 1.2f) / 2;
        var most = m_items.Aggregate(Vector2.One, static (most, item) => Vector2.Max(most, Vector2.Abs(PlaceOnSand(item))));
        var fit = Vector2.Min(Vector2.One, reach / most);
        foreach (var item in m_items)
            FixOverlapPositions(item, PlaceOnSand(item) * fit, reach);
    }

    /// <summary>Somewhere near its place in the grid, on the sand, and not on top of others.</summary>
    private void FixOverlapPositions(FinderItem item, Vector2 home, Vector2 reach)
    {
        var border = m_config.Settings.itemBorderSize;
        m_layout.Place(
            () =>
            {
                var place = Vector2.Clamp(home + new Vector2(Stage.Random.Range(-border, border), Stage.Random.Range(-border, border)), -reach, reach);
                item.Object.LocalPosition = new Vector3(place, 0);
                return (place, item.Rect);
            },
            place => item.Object.LocalPosition = new Vector3(place, 0));
    }

    private static Vector2 PlaceOnSand(FinderItem item) => new(item.Object.LocalPosition.X, item.Object.LocalPosition.Y);

    /// <summary>Any of the things, but no more kinds than the list has rows.</summary>
    private void CreateObjectivesList()
    {
        Utils.ShuffleList(m_items);
        foreach (var item in m_items.Take(m_tuning.numObjectives))
        {
            if (!m_objectiveItems.TryGetValue(item.SpriteName, out var objective))
            {
                if (m_objectiveItems.Count == m_table.LabelCount)
                    break;
                m_objectiveItems[item.SpriteName] = objective = new FinderObjectiveItem(item.SpriteName, item.ItemName);
            }
            objective.totalObjectives++;
            objective.list.Add(item);
        }
        m_table.CreateObjectivesTable(m_objectiveItems.Values);
    }

    // ---- Taps

    private void OnItemClicked(FinderItem item)
    {
        if (m_hintOverlay.state is FinderHint.State.FadeIn or FinderHint.State.Showing)
            m_hintOverlay.Disable();
        if (m_objectiveItems.TryGetValue(item.SpriteName, out var objective))
            ObjectiveItemClicked(item, objective);
        // The second half of a double click hits what lay under the thing that was found.
        else if (!m_hasFound || !Stage.Interface.IsSecondClick)
            WrongItemClicked(item);
    }

    private void ObjectiveItemClicked(FinderItem item, FinderObjectiveItem objective)
    {
        m_hasFound = true;
        objective.list.Remove(item);
        if (--objective.totalObjectives == 0)
            m_objectiveItems.Remove(item.SpriteName);
        m_table.RemoveObjectiveFromTable(objective);
        ActivityBase.PlaySound(m_config.Sounds.Correct);
        var shown = m_effects.Play("FinderSuccess", PlaceOf(item), string.Create(CultureInfo.InvariantCulture, $"+{m_tuning.scorePerItem}"));
        shown.Find("Thing")!.Require<SpriteWidget>().Name = item.SpriteName;
        m_items.Remove(item);
        item.Object.Active = false;
        m_turtle.React("Nodding");
        m_queue.Thank();
        ChangeScore(m_tuning.scorePerItem);
        m_finderScore.CountTo(Score);
        ReportItemFound(item);
        if (m_objectiveItems.Count > 0)
            return;
        App.Log.Info("[Finder activity] Objective list is empty == Win!");
        SetState(State.Win);
    }

    private void WrongItemClicked(FinderItem item)
    {
        m_hasFound = false;
        ActivityBase.PlaySound(m_config.Sounds.Wrong);
        m_turtle.React("Sorry");
        m_finderFail.Show(item.Object.Position);
        if (++m_mistakes < m_tuning.mistakeAmount)
            return;
        m_mistakes = 0;
        ActivityBase.PlaySound(m_config.Sounds.PointPenalty);
        var loss = Math.Min(Score, m_tuning.mistakeScore);
        m_effects.Play("FinderPenalty", PlaceOf(item), loss > 0 ? string.Create(CultureInfo.InvariantCulture, $"-{loss}") : "");
        m_queue.Complain();
        ChangeScore(-m_tuning.mistakeScore);
        m_finderScore.SetLabel(Score);
        Report("finder-penalty-count", ++m_eventsData.Penalties);
    }

    private Vector3 PlaceOf(FinderItem item) => m_effects.Object.FromWorld(item.Object.Position);

    private void ReportItemFound(FinderItem item)
    {
        var types = m_eventsData.ObjectTypesFound;
        types[item.SpriteName] = types.GetValueOrDefault(item.SpriteName) + 1;
        Report("finder-item-found-single", ++m_eventsData.ObjectsFound);
        Report("finder-item-found-cumulative", 1, isCumulative: true);
        Report("finder-item-type-single-" + item.SpriteName, types[item.SpriteName]);
        Report("finder-item-type-cumulative-" + item.SpriteName, 1, isCumulative: true);
    }

    private static void Report(string id, int value, bool isCumulative = false) => ActivityManager.instance?.m_eventsManager.ReportEvent(id, value, isCumulative, false);

    private void ChangeScore(int amount)
    {
        Score = Math.Max(0, Score + amount);
        SetHintButtonState();
    }

    // ---- The hint

    private void SetHintButtonState() => m_hintConfirm.Enabled = Score >= m_tuning.hintPrice;

    public void HintClicked()
    {
        if (m_state == State.Running && m_hintOverlay.state == FinderHint.State.Disabled)
            SetState(State.ConfirmHint);
    }

    public void CancelHintOSF()
    {
        if (m_state == State.ConfirmHint)
            SetState(State.Running);
    }

    public void ShowHint()
    {
        if (m_state != State.ConfirmHint || Score < m_tuning.hintPrice)
            return;
        ActivityBase.PlayMusic(m_config.Sounds.HintMusic);
        CancelHintOSF();
        var objective = m_objectiveItems.Values.ElementAt(Stage.Random.Range(0, m_objectiveItems.Count));
        m_hintOverlay.Show(objective.list[Stage.Random.Range(0, objective.list.Count)].Object, m_tuning.hintSize, m_tuning.hintDuration);
        m_turtle.React("Pointing", strong: true);
        ChangeScore(-m_tuning.hintPrice);
        m_finderScore.SetLabel(Score);
        Report("finder-hint-used", ++m_eventsData.CluesUsed);
    }

    /// <summary>In Hebrew the number stands to the right of its word.</summary>
    private string DescribePrice()
    {
        var points = HebrewInput.HebrewFix(m_config.Settings.HintOSF_Label);
        var price = m_tuning.hintPrice.ToString(CultureInfo.InvariantCulture);
        return Config.Instance?.GetValue<string>("locale", null) == "he_IL" ? points + " " + price : price + " " + points;
    }

    private static void StopMusic() => MusicManager.instance?.Stop();
}
