/*
 * Shows a round's garments on four shelves, takes the taps on them, and afterwards lights a lamp
 * per garment for right or wrong. Init has to run first; LoadItems then fills the shelves, and
 * SetState drives the rest: OnEnter does what a state needs at its start, OnStep slides the panel
 * or goes on to the next lamp. Lamps, results, shelves and last choices share one order by index.
 * Reset has to come between two showings of results, since it alone sets the result index back.
 */
using System.Numerics;
using Slots = Nuvra.Activities.PopStyleMemory.MemoryGameUIItem.MemoryGameSlots;
using Sounds = Nuvra.Activities.PopStyleMemory.MemoryGameConfig.Sounds;

namespace Nuvra.Activities.PopStyleMemory;

/// <summary>A wardrobe with a shelf for each kind of garment. The lights between the two avatars tell afterwards what was right.</summary>
public class MemoryGameInventoryPanel : StateComponent<MemoryGameInventoryPanel.State>
{
    public delegate void ItemClicked(MemoryGameUIItem itemClicked);

    public enum State
    {
        Disabled = 0,
        Loaded = 2,
        Visible = 3,
        Active = 4,
        Show = 5,
        Hide = 6,
        Hidden = 7,
        ShowResults = 8,
    }

    private const float HIDDEN_X = 0;
    private const float VISIBLE_X = -770;
    private const string CORRECT_LIGHT_SPRITE_NAME = "cloth_window_good_indecation";
    private const string WRONG_LIGHT_SPRITE_NAME = "cloth_window_Incorrect_indecation";

    /// <summary>As many garments fill a shelf in their full size.</summary>
    private const float LARGE_ITEMS = 3.2f;

    [Bind("/")] private MemoryGameActivity m_activity = null!;
    [Bind("Container")] private SceneObject m_moveableContainer = null!;
    [Bind("../Theatre/ResultLights")] private SceneObject m_resultLightsContainer = null!;
    [Bind("Head")] private Grid m_headItems = null!;
    [Bind("Shirt")] private Grid m_shirtItems = null!;
    [Bind("Pants")] private Grid m_pantItems = null!;
    [Bind("Shoes")] private Grid m_shoeItems = null!;
    [Bind("FinishedButtonLabel")] private Label m_readyButtonLabel = null!;
    [Bind("MemoryGameUIItem")] private MemoryGameUIItem m_gameItemPrefab = null!;
    private readonly MemoryGameUIItem?[] m_lastSelected = new MemoryGameUIItem?[4];
    private SpriteWidget[] m_lights = [];
    private Grid[] m_rows = [];
    private Pool<MemoryGameUIItem>[] m_pools = [];
    private bool[] m_results = [];
    private int m_currentResultIndex;

    public event ItemClicked? OnItemClickedEvent;

    /// <summary>A light has gone on; true if that garment is right.</summary>
    public event Action<bool>? OnResultShown;

    public bool active => m_state == State.Active;
    /// <summary>
    /// Show, Hide and ShowResults don't count as idle, so a caller can start one of them and poll
    /// this until it is through.
    /// </summary>
    public bool idle => m_state is State.Visible or State.Active or State.Hidden;
    public bool isPerfectResult { get; private set; }

    /// <summary>Head, top, trousers, shoes.</summary>
    public bool[] results
    {
        get => m_results;
        set
        {
            m_results = value;
            // Worked out once here, so a later change inside the array isn't noticed; an empty
            // array counts as perfect.
            isPerfectResult = Array.TrueForAll(value, static result => result);
        }
    }

    public void Init()
    {
        // Lamps that are switched off must be found too; sorting by name fixes which lamp belongs
        // to which result.
        m_lights = [.. m_resultLightsContainer.GetAll<SpriteWidget>(withInactive: true).OrderBy(static light => light.Object.Name, StringComparer.Ordinal)];
        // The numbers of Slots index this array and m_pools, so its order must match theirs.
        m_rows = [m_headItems, m_shirtItems, m_pantItems, m_shoeItems];
        m_pools = Array.ConvertAll(m_rows, row => new Pool<MemoryGameUIItem>(m_gameItemPrefab, row.Object));
        StringManager.SetText(m_readyButtonLabel, "ACTIVITY_MEMORY_GAME_READY_LABEL");
        Reset();
    }

    public void Reset()
    {
        foreach (var light in m_lights)
            light.Object.Active = false;
        m_currentResultIndex = 0;
        SetState(State.Hidden);
    }

    /// <summary>Lays out what there is in this round.</summary>
    public void LoadItems()
    {
        // Otherwise a tap on an item chosen in the last round could pass for a repeat and be
        // ignored.
        Array.Clear(m_lastSelected);
        Populate(Slots.Head, m_activity.headItems);
        Populate(Slots.Shirt, m_activity.bodyItems);
        Populate(Slots.Pants, m_activity.legsItems);
        Populate(Slots.Shoes, m_activity.shoesItems);
        SetState(State.Loaded);
    }

    private void Populate(Slots slot, List<MemoryGameItem> items)
    {
        m_pools[(int)slot].Clear();
        foreach (var item in items)
            m_pools[(int)slot].Take().Init(item, slot, OnItemClicked);
        var row = m_rows[(int)slot];
        // Up to 3 garments keep their full size, as 3.2 / 3 is over 1; 4 get 0.8 and 6 about 0.53.
        // An empty shelf is reckoned as one garment.
        row.Object.LocalScale = new Vector3(Math.Min(1, LARGE_ITEMS / Math.Max(items.Count, 1)));
        row.Arrange();
    }

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            // Each lamp is a fresh entry into ShowResults. Past the end of the results nothing
            // lights up, but OnStep still waits and goes on.
            case State.ShowResults when m_currentResultIndex < m_results.Length:
                var isRight = m_results[m_currentResultIndex];
                var light = m_lights[m_currentResultIndex];
                light.Name = isRight ? CORRECT_LIGHT_SPRITE_NAME : WRONG_LIGHT_SPRITE_NAME;
                light.Object.Active = true;
                light.Object.Get<Tween>()?.Replay();
                m_activity.Play(isRight ? Sounds.GreenLight : Sounds.RedLight);
                OnResultShown?.Invoke(isRight);
                break;
            case State.Hidden:
                SetPlace(HIDDEN_X);
                break;
            case State.Visible or State.Active:
                SetPlace(VISIBLE_X);
                break;
        }
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.Show:
                Slide(HIDDEN_X, VISIBLE_X, m_activity.config.InventorySlideInSeconds, State.Visible);
                break;
            case State.Hide:
                Slide(VISIBLE_X, HIDDEN_X, m_activity.config.InventorySlideOutSeconds, State.Hidden);
                break;
            // The last lamp gets its wait too. With 4 lamps the index runs from 0 to 3, then 4
            // leads to Hidden, which makes the panel idle.
            case State.ShowResults when m_timer > m_activity.config.InventorySecondsBetweenResultLights:
                SetState(++m_currentResultIndex < m_lights.Length ? State.ShowResults : State.Hidden);
                break;
        }
    }

    private void Slide(float from, float to, float seconds, State next)
    {
        // The last step may miss the end by a little; entering the next state sets the exact
        // place.
        SetPlace(Easing.Apply(from, to, m_timer, seconds, EasingType.IN_BACK, 0.5f));
        if (m_timer > seconds)
            SetState(next);
    }

    private void SetPlace(float x) => m_moveableContainer.LocalPosition = m_moveableContainer.LocalPosition with { X = x };

    private void OnItemClicked()
    {
        if (!active)
            return;
        m_activity.Play(Sounds.ItemTap);
        // The callback brings no argument, so the garment is found through the button that the
        // interface names as sender.
        if ((Stage.Interface.Sender as Button)?.Object.Get<MemoryGameUIItem>() is not { } clicked)
        {
            App.Log.Warning("[MemoryGameInventoryPanel] Could not find currently selected item.");
            return;
        }
        // By reference, so that the assignment below lands in the array.
        ref var last = ref m_lastSelected[(int)clicked.slot];
        // A second tap on the chosen garment makes a sound, but raises no event.
        if (last == clicked)
            return;
        last?.SetHighlight(false);
        last = clicked;
        clicked.SetHighlight(true);
        OnItemClickedEvent?.Invoke(clicked);
    }
}
