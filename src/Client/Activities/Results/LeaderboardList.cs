namespace Nuvra.Client.Activities;

/// <summary>The players around one's own place; the list comes to rest with one of them in its middle.</summary>
public class LeaderboardList : Component
{
    private const int NUM_OF_SCORES_OTHER_THAN_PLAYER = 8;

    [Bind("LeaderboardList")] private ScrollView m_scrollView = null!;
    [Bind("ListGrid")] private Grid m_grid = null!;
    [Bind("ListGrid")] private CenterOnChild m_center = null!;
    [Bind] private Button m_scrollUpButton = null!;
    [Bind] private Button m_scrollDownButton = null!;
    [Bind("FreePlaces")] private SceneObject m_freePlaces = null!;
    private GameScore[] m_scores = [];
    private AvatarPartialName[] m_avatarNames = [];
    private int m_centeredItemIndex;
    private Template? m_itemPrefab;

    private IReadOnlyList<SceneObject> Rows => m_grid.Object.Children;

    public void Init(GameScore[] scores, Template template)
    {
        Clear();
        m_scores = scores;
        m_itemPrefab = template;
        AvatarAPI.GetAvatarNames([.. scores.Select(static row => row.owner)], OnAvatarNamesReceived);
    }

    /// <summary>Nothing is known yet.</summary>
    public void Clear()
    {
        m_grid.Object.DestroyChildren();
        m_freePlaces.Active = false;
    }

    public void OnAvatarNamesReceived(bool success, AvatarPartialName[]? names)
    {
        if (Destroyed)
            return;
        if (!success || names == null)
        {
            App.Log.Error("[LeaderboardList] Could not get avatar names.");
            return;
        }
        m_avatarNames = [.. m_scores.Select(row => Array.Find(names, name => name.guid == row.owner) ?? new AvatarPartialName { guid = row.owner })];
        InitList();
    }

    public void InitList()
    {
        // The answer to an earlier visit may have filled it already.
        m_grid.Object.DestroyChildren();
        m_scrollView.ToStart();
        CreateList(0, Math.Min(NUM_OF_SCORES_OTHER_THAN_PLAYER, m_scores.Length));
    }

    /// <param name="startIndex">The first row.</param>
    /// <param name="endIndex">The one after the last.</param>
    public void CreateList(int startIndex, int endIndex)
    {
        var own = -1;
        for (var i = startIndex; i < endIndex; i++)
        {
            var row = m_itemPrefab!.Make(Stage, m_grid.Object).Require<LeaderboardListItem>();
            row.Init(m_scores[i], m_scores[i].rank, m_avatarNames[i]);
            if (row.isOwn)
                own = i - startIndex;
        }
        m_grid.Arrange();
        m_scrollUpButton.Object.Active = m_scrollDownButton.Object.Active = Rows.Count > 1;
        m_freePlaces.Active = Rows.Count < 2;
        CenterOn(Rows.Count < 2 ? 0 : own >= 0 ? own : 1, atOnce: true);
    }

    /// <summary>Brings a row into the middle; one beyond the ends means the last one there.</summary>
    public void CenterOn(int index, bool atOnce = false)
    {
        if (Rows.Count > 0)
            m_center.Center(Rows[Math.Clamp(index, 0, Rows.Count - 1)], atOnce);
    }

    protected override void OnCreated()
    {
        m_center.Changed += OnCenter;
        m_scrollUpButton.Clicked.Add(OnButtonClick);
        m_scrollDownButton.Clicked.Add(OnButtonClick);
    }

    protected override void OnDestroyed() => m_center.Changed -= OnCenter;

    private void OnCenter(SceneObject row) => m_centeredItemIndex = Rows.ToList().IndexOf(row);

    private void OnButtonClick() => CenterOn(m_centeredItemIndex + (Stage.Interface.Sender == m_scrollUpButton ? -1 : 1));
}

/// <summary>A row of that list.</summary>
public class LeaderboardListItem : Component
{
    private static readonly Color s_others = new(1, 0.9216f, 0.0157f);

    [Bind] private Label m_rankLabel = null!;
    [Bind] private Label m_nameLabel = null!;
    [Bind] private Label m_scoreLabel = null!;

    [Bind] private SceneObject m_ownMark = null!;

    public bool isOwn { get; private set; }

    public void Init(GameScore score, int rank, AvatarPartialName name)
    {
        Object.Name = score.owner;
        m_ownMark.Active = isOwn = score.owner == Player.instance?.avatar?.guid;
        m_rankLabel.Text = StringManager.Format("SCREEN_LEADERBOARDS__PLACE_LABEL", rank);
        m_scoreLabel.Text = StringManager.Format("SCREEN_LEADERBOARDS__PLAYER_SCORE_LABEL", score.score);
        m_nameLabel.Text = HebrewInput.HebrewFix(name.name ?? "");
        m_rankLabel.Color = m_nameLabel.Color = m_scoreLabel.Color = isOwn ? Color.White : s_others;
    }
}
