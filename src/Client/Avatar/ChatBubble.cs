using System.Globalization;
using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>
/// Keeps the bubbles of all avatars; whoever needs one gets a free one. Once the camera stands, names and bubbles move out of
/// each other's way, and bubbles into the picture.
/// </summary>
[Order(110)]
public class ChatBubbleManager : ManagerBase<ChatBubbleManager>
{
    private const int INITIAL_BUBBLE_POOL_SIZE = 20;
    private const string TEMPLATE = "Prefabs/Chat/ChatBubble";

    private readonly List<ChatBubble> m_chatBubblePool = [];
    private readonly List<ChatBubble> m_frontToBack = [];
    private readonly List<Rect> m_names = [], m_lines = [];
    private SceneObject? m_bubblesContainer;

    protected override void OnInit()
    {
        Binding.BindGameObject(this, ref m_bubblesContainer, "BubblesContainer");
        while (m_chatBubblePool.Count < INITIAL_BUBBLE_POOL_SIZE)
            CreateNewBubble();
        SetReady();
    }

    public ChatBubble GetBubble()
    {
        var bubble = m_chatBubblePool.Find(static bubble => bubble.Available) ?? CreateNewBubble();
        bubble.SetUsed();
        return bubble;
    }

    protected override void OnLateStep()
    {
        if (Stage.Cameras.Main is not { } camera)
            return;
        m_names.Clear();
        m_lines.Clear();
        m_frontToBack.Clear();
        foreach (var bubble in m_chatBubblePool)
        {
            if (!bubble.isShown)
                continue;
            m_frontToBack.Add(bubble);
            // One's own name lies over everything, so what others say has to rise above it.
            if (bubble.isOwn)
                m_lines.Add(bubble.namePlace);
        }
        m_frontToBack.Sort(static (one, other) => other.Object.Position.Z.CompareTo(one.Object.Position.Z));
        foreach (var bubble in m_frontToBack)
            bubble.FindRoom(camera, m_names, m_lines);
    }

    private ChatBubble CreateNewBubble()
    {
        var made = Stage.Assets.BuiltIn<Template>(TEMPLATE)!.Make(Stage, m_bubblesContainer);
        made.Name = $"ChatBubble {m_chatBubblePool.Count.ToString(CultureInfo.InvariantCulture)}";
        var bubble = made.Require<ChatBubble>();
        m_chatBubblePool.Add(bubble);
        bubble.Init();
        return bubble;
    }
}

/// <summary>An avatar's name over its head, which opens into a bubble while it speaks.</summary>
[Order(50)]
public class ChatBubble : Component
{
    public enum State
    {
        Unused = 0,
        Loading = 1,
        NamePlateOnly = 2,
        ExpandingToChat = 3,
        NameAndChat = 4,
        ShrinkingToNameOnly = 5,
        Used = 6,
    }

    private const float CHAT_BUBBLE_LIFETIME = 6;
    private const float CHAT_BUBBLE_BASE_DEPTH = 1000;
    private const int OWN_DEPTH = 100_000;
    private const float EXPANDING = 0.5f;
    private const float SHRINKING = 0.3f;
    private const float FLAT = 0.1f;

    /// <summary>Room around the words.</summary>
    private const float PADDING = 44;

    /// <summary>From the highest thing worn up to the middle of the name.</summary>
    private const float ABOVE_HEAD = 34;

    /// <summary>What bubbles leave free at the edges of the interface and for its buttons.</summary>
    private const float EDGE = 40;
    private const float BUTTONS = 230;
    private const float UPPER_RIGHT_BUTTONS = 740;

    /// <summary>How quickly a name gives way, as a share of what is left in a second.</summary>
    private const float GIVING_WAY = 10;

    [Bind("Visuals")] private SceneObject m_visualsContainer = null!;
    [Bind("ChatArea")] private SceneObject m_chatAreaObject = null!;
    [Bind] private SceneObject m_bubble = null!;
    [Bind] private SceneObject m_tail = null!;
    [Bind("NameText")] private Label m_avatarNameLabel = null!;
    [Bind("ChatText")] private Label m_chatTextLabel = null!;
    [Bind] private SpriteWidget m_chatBackground = null!;
    private Vector3 m_bubblePlace;
    private Panel? m_panel;
    private PlayerAvatar? m_playerAvatar;

    /// <summary>Stays while the bubble closes, so that the next line keeps it open.</summary>
    private string? m_currentChatText;

    private State m_state;
    private float m_timer;
    private bool m_hidden;
    private float m_lift, m_lineLift;

    public bool isShown => m_state != State.Unused && Object.Active && m_visualsContainer.Active;

    internal bool isOwn => m_playerAvatar is { emitMessages: true };

    /// <summary>In pixels of the last frame.</summary>
    internal Rect namePlace { get; private set; }

    public bool Available => m_state == State.Unused;

    public void SetUsed() => (m_state, m_hidden) = (State.Used, false);

    public void Init()
    {
        m_bubblePlace = m_bubble.LocalPosition;
        m_panel = Object.Get<Panel>();
        Release();
    }

    /// <summary>Shows an avatar's name, and what it says if it says something.</summary>
    public void Show(PlayerAvatar avatar, string? optionalChatText)
    {
        var isSpeaking = m_currentChatText != null;
        m_playerAvatar = avatar;
        Object.Active = true;
        m_avatarNameLabel.Text = HebrewInput.HebrewFix(avatar.avatarName);
        m_avatarNameLabel.Color = avatar.entityType == PlayerAvatar.EntityType.Local ? Color.Parse("#FFE26E") : Color.White;
        m_currentChatText = optionalChatText;
        if (optionalChatText == null)
        {
            SetState(isSpeaking ? State.ShrinkingToNameOnly : State.NamePlateOnly);
            return;
        }
        // Lines travel as their writer saw them: Hebrew is in the order of drawing already.
        m_chatTextLabel.Text = optionalChatText;
        m_chatTextLabel.LayOut();
        m_chatBackground.Size = m_chatTextLabel.PrintedSize + new Vector2(2 * PADDING);
        SetState(isSpeaking ? State.NameAndChat : State.ExpandingToChat);
    }

    public void Show() => m_hidden = false;

    public void Hide() => m_hidden = true;

    /// <summary>Lifts name and bubble above those before them, and moves the bubble into the picture.</summary>
    /// <param name="names">Where names stand already, in pixels.</param>
    /// <param name="lines">Where bubbles stand already.</param>
    internal void FindRoom(Camera camera, List<Rect> names, List<Rect> lines)
    {
        // Seen from above, whatever is higher stands further out in the picture.
        var height = m_playerAvatar!.visual.top / Object.LocalScale.Y + ABOVE_HEAD;
        var head = camera.ToScreen(Object.ToWorld(new Vector3(0, height, 0)));
        var pixel = (camera.ToScreen(Object.ToWorld(new Vector3(height, height, 0))).X - head.X) / height;
        if (!(pixel > 0))
            return;
        var size = m_avatarNameLabel.PrintedSize * pixel;
        var lowest = new Rect(head.X - size.X / 2, head.Y - size.Y / 2, size.X, size.Y);
        namePlace = GiveWay(ref m_lift, lowest, names, pixel);
        m_visualsContainer.LocalPosition = new Vector3(0, height + m_lift, 0);
        if (m_chatAreaObject.Active)
            KeepInPicture(camera.PixelRect, camera.ToScreen(Object.ToWorld(new Vector3(0, height + m_lift + m_lineLift, 0))).X, head.Y + m_lift * pixel, pixel, lines);
        else
            m_lineLift = 0;
    }

    /// <summary>Takes the first free place from there up.</summary>
    private Rect GiveWay(ref float lift, Rect lowest, List<Rect> taken, float pixel)
    {
        var place = lowest;
        // From the lowest one up: whoever was passed once is not in the way again.
        foreach (var other in taken)
            if (place.Overlaps(other))
                place = place with { Y = other.Top };
        var index = taken.Count;
        while (index > 0 && taken[index - 1].Y > place.Y)
            index--;
        taken.Insert(index, place);
        lift += ((place.Y - lowest.Y) / pixel - lift) * Math.Min(1, GIVING_WAY * App.Clock.Delta);
        return place;
    }

    private void KeepInPicture(Rect window, float x, float y, float pixel, List<Rect> lines)
    {
        var unit = window.Height / InterfaceRoot.UsualHeight;
        var half = m_chatBackground.Size.X / 2 * pixel;
        var shift = Math.Clamp(x, window.X + BUTTONS * unit + half, Math.Max(window.X + BUTTONS * unit + half, window.Right - EDGE * unit - half)) - x;
        var isBelowButtons = x + shift + half > window.Right - UPPER_RIGHT_BUTTONS * unit;
        var ceiling = window.Top - (isBelowButtons ? BUTTONS : EDGE) * unit;
        var foot = y + (m_chatAreaObject.LocalPosition.Y + m_bubblePlace.Y) * pixel;
        GiveWay(ref m_lineLift, new Rect(x + shift - half, foot, 2 * half, m_chatBackground.Size.Y * pixel), lines, pixel);
        var drop = Math.Min(m_lineLift * pixel, ceiling - (foot + m_chatBackground.Size.Y * pixel));
        m_bubble.LocalPosition = m_bubblePlace + new Vector3(shift, drop, 0) / pixel;
        // The tail goes on pointing at the head as long as it is below the bubble.
        var reach = Math.Max(0, m_chatBackground.Size.X / 2 - 2 * PADDING);
        m_tail.LocalPosition = m_tail.LocalPosition with { X = Math.Clamp(-shift / pixel, -reach, reach) };
    }

    private void Release()
    {
        m_playerAvatar = null;
        m_currentChatText = null;
        Object.Active = false;
    }

    private void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
        m_chatAreaObject.Active = state is State.ExpandingToChat or State.NameAndChat or State.ShrinkingToNameOnly;
        Open(state == State.ExpandingToChat ? 0 : 1);
    }

    /// <summary>From a line as wide as the name, 0, to the whole bubble.</summary>
    private void Open(float part)
    {
        var narrow = Math.Min(1, m_avatarNameLabel.PrintedSize.X / m_chatBackground.Size.X);
        m_chatAreaObject.LocalScale = new Vector3(narrow + (1 - narrow) * part, FLAT + (1 - FLAT) * part, 1);
    }

    protected override void OnLateStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.Unused:
                Release();
                return;
            case State.ExpandingToChat:
                Open(Easing.Apply(0, 1, m_timer, EXPANDING, EasingType.OUT_BOUNCE));
                if (m_timer >= EXPANDING)
                    SetState(State.NameAndChat);
                break;
            case State.NameAndChat when m_timer >= CHAT_BUBBLE_LIFETIME:
                SetState(State.ShrinkingToNameOnly);
                break;
            case State.ShrinkingToNameOnly:
                Open(Easing.Apply(1, 0, m_timer, SHRINKING, EasingType.IN_BACK));
                if (m_timer < SHRINKING)
                    break;
                m_currentChatText = null;
                SetState(State.NamePlateOnly);
                break;
        }
        if (!m_playerAvatar.Exists())
        {
            m_state = State.Unused;
            return;
        }
        Object.Position = m_playerAvatar.Object.Position;
        // Whoever stands further in front covers the others; one's own words are never covered.
        m_panel!.Depth = (int)(Object.Position.Z * CHAT_BUBBLE_BASE_DEPTH) + (isOwn ? OWN_DEPTH : 0);
        m_visualsContainer.Active = !m_hidden && !m_playerAvatar.visual.hidden && m_playerAvatar.Object.Live
            && m_playerAvatar.anim.mode != AvatarAnimation.AnimationMode.UI;
    }
}
