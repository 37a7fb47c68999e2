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

    /// <summary>What bubbles leave free for the buttons of the interface, and at its upper edge.</summary>
    private const float BUTTONS = 230;
    private const float UPPER_LEFT_BUTTONS = 670;
    private const float UPPER_RIGHT_BUTTONS = 700;
    private const float SIDE_BUTTONS = 270;
    private const float EDGE = 10;

    /// <summary>A room has its heart to the right of those at the upper left.</summary>
    private const float HEART = 330, HEART_HEIGHT = 130;

    /// <summary>Below them are the player's own boosts, side by side.</summary>
    private const float BOOSTS_BEGIN = 360, BOOST = 150, BOOSTS = 410;

    /// <summary>Where so many talk that some would stand far from their heads, all bubbles get so much smaller.</summary>
    private const float CROWDED = 0.78f;

    private readonly List<ChatBubble> m_chatBubblePool = [];
    private readonly List<ChatBubble> m_shown = [];
    private readonly List<Rect> m_names = [], m_lines = [];
    private SceneObject? m_bubblesContainer;
    private bool m_isCrowded;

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
        var window = camera.PixelRect;
        // Whoever writes sees no buttons, and less of the sky.
        var unit = camera.Viewport.Y > 0 ? 0 : window.Height / (Stage.Lookup.First<InterfaceRoot>()?.Size.Y ?? InterfaceRoot.UsualHeight);
        m_names.Clear();
        m_lines.Clear();
        m_lines.Add(new Rect(window.X, window.Top - BUTTONS * unit, UPPER_LEFT_BUTTONS * unit, BUTTONS * unit));
        m_lines.Add(new Rect(window.Right - UPPER_RIGHT_BUTTONS * unit, window.Top - BUTTONS * unit, UPPER_RIGHT_BUTTONS * unit, BUTTONS * unit));
        if (Stage.Lookup.First<RoomLikeWidget>() is { Object.Live: true })
            m_lines.Add(new Rect(window.X + UPPER_LEFT_BUTTONS * unit, window.Top - HEART_HEIGHT * unit, HEART * unit, HEART_HEIGHT * unit));
        var boosts = BOOSTS_BEGIN;
        if (BuffsManager.instance?.activeBuffsByType is { } active)
            foreach (var boost in active.Values)
                boosts += boost != null ? BOOST : 0;
        var boostsPlace = new Rect(window.X, window.Top - BOOSTS * unit, boosts * unit, BOOSTS * unit);
        // Stickers lie before what is said, and who sends one often says something too.
        if (EmoticonManager.instance is { } stickers)
            foreach (var sticker in stickers.emoticonsPool)
                if (sticker.state >= Emoticon.State.Appearing)
                    ChatBubble.Take(sticker.FindWay(camera), m_lines);
        var middle = new Rect(window.X + SIDE_BUTTONS * unit, window.Y, window.Width - 2 * SIDE_BUTTONS * unit, window.Height - EDGE * unit);
        m_shown.Clear();
        foreach (var bubble in m_chatBubblePool)
            if (bubble.isShown)
                m_shown.Add(bubble);
        m_shown.Sort(static (one, other) => other.priority.CompareTo(one.priority));
        foreach (var bubble in m_shown)
            bubble.FindRoom(camera, middle, m_names, m_lines, boostsPlace, m_isCrowded ? CROWDED : 1);
        // Until all are silent again, or they would grow and shrink.
        m_isCrowded = m_shown.Exists(static bubble => bubble.isPushedAside) || (m_isCrowded && m_shown.Exists(static bubble => bubble.isSpeaking));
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
    private const int OWN_DEPTH = 100_000, SPEAKING_DEPTH = 50_000;
    private const float EXPANDING = 0.5f;
    private const float SHRINKING = 0.3f;
    private const float FLAT = 0.1f;

    /// <summary>Room around the words.</summary>
    private const float PADDING = 44;

    /// <summary>From the highest thing worn up to the middle of the name.</summary>
    private const float ABOVE_HEAD = 34;

    /// <summary>So much of a tail shows above the bubble below.</summary>
    private const float TAIL = 30;

    /// <summary>So far beside its reach, the tail leans towards the head.</summary>
    private const float LEANING = 40;

    /// <summary>From the name up to the middle of the signs of boosts, and how large these are.</summary>
    private const float ABOVE_NAME = 60;
    private const float SIGN = 64;

    /// <summary>How quickly a name gives way, as a share of what is left in a second.</summary>
    private const float GIVING_WAY = 10;

    /// <summary>So many times its width a bubble may stand beside its head, or others could not be read.</summary>
    private const float ASIDE = 1.5f;

    /// <summary>A bubble whose tail can't point at the head is worth so many times the way up.</summary>
    private const float ASTRAY = 4;

    [Bind("Visuals")] private SceneObject m_visualsContainer = null!;
    [Bind("ChatArea")] private SceneObject m_chatAreaObject = null!;
    [Bind] private SceneObject m_bubble = null!;
    [Bind] private SpriteWidget m_tail = null!;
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
    private float m_lift;

    private float m_size = 1;

    /// <summary>Until it closes, the others give way to a bubble that once found no room among them.</summary>
    private bool m_isSqueezed;

    /// <summary>How far the bubble is from its place over the head; it opens where there is room, and moves only later.</summary>
    private Vector2? m_way;

    internal bool isSpeaking => m_chatAreaObject.Active;

    /// <summary>The others left no room near the head.</summary>
    internal bool isPushedAside { get; private set; }

    public bool isShown => m_state != State.Unused && Object.Active && m_visualsContainer.Active;

    /// <summary>Whoever has more of it takes a place first: those who cover others, and last those outside of the picture.</summary>
    internal int priority => depth + (m_isSqueezed ? 2 * OWN_DEPTH : 0) - (m_tail.Object.Active ? 0 : OWN_DEPTH);

    /// <summary>Whoever stands further in front covers the others; one's own words are never covered.</summary>
    private int depth => (int)(Object.Position.Z * CHAT_BUBBLE_BASE_DEPTH) + (isOwn ? OWN_DEPTH : 0);

    private bool isOwn => m_playerAvatar is { emitMessages: true };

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

    /// <summary>Lifts the name above those before it, and finds a free place for the bubble.</summary>
    /// <param name="camera">Sees the avatars.</param>
    /// <param name="middle">The part of the picture in which bubbles stay, in pixels.</param>
    /// <param name="names">Where names stand already.</param>
    /// <param name="lines">Where bubbles and buttons stand already.</param>
    /// <param name="boosts">Where bubbles go only if there is no other room.</param>
    /// <param name="size">Of bubbles, 1 as a rule.</param>
    internal void FindRoom(Camera camera, Rect middle, List<Rect> names, List<Rect> lines, Rect boosts, float size)
    {
        // Seen from above, whatever is higher stands further out in the picture.
        var height = m_playerAvatar!.visual.top / Object.LocalScale.Y + ABOVE_HEAD;
        var head = camera.ToScreen(Object.ToWorld(new Vector3(0, height, 0)));
        var pixel = (camera.ToScreen(Object.ToWorld(new Vector3(height, height, 0))).X - head.X) / height;
        if (!(pixel > 0))
            return;
        var name = m_avatarNameLabel.PrintedSize;
        var (first, last) = (float.MaxValue, float.MinValue);
        foreach (var sign in m_playerAvatar.visual.buffIndicators.Values)
            if (sign.Active)
                (first, last) = (Math.Min(first, sign.LocalPosition.X), Math.Max(last, sign.LocalPosition.X));
        var hasSigns = first <= last;
        var width = hasSigns ? Math.Max(name.X, last - first + SIGN) : name.X;
        var top = hasSigns ? ABOVE_NAME + SIGN / 2 : name.Y / 2;
        var lowest = new Rect(head.X - width / 2 * pixel, head.Y - name.Y / 2 * pixel, width * pixel, (name.Y / 2 + top) * pixel);
        var place = Rise(lowest, names);
        Take(place, names);
        // One's own name lies over everything, so what others say has to rise above it.
        if (isOwn)
            Take(place, lines);
        m_lift += ((place.Y - lowest.Y) / pixel - m_lift) * GivingWay;
        m_visualsContainer.LocalPosition = new Vector3(0, height + m_lift, 0);
        if (hasSigns && m_playerAvatar.visual.buffs is { } buffs)
            (buffs.Position, buffs.Rotation) = (Object.ToWorld(new Vector3(-(first + last) / 2, height + m_lift + ABOVE_NAME, 0)), Object.Rotation);
        // Whoever speaks from outside of the picture has none, or it would point at somebody else.
        m_tail.Object.Active = head.X > camera.PixelRect.X && head.X < camera.PixelRect.Right;
        if (isSpeaking)
            MoveBubble(camera, height, head, pixel, middle, names, lines, boosts, size);
        else
            (m_way, m_size, m_isSqueezed, isPushedAside) = (null, size, false, false);
    }

    private void MoveBubble(Camera camera, float height, Vector3 head, float pixel, Rect middle, List<Rect> names, List<Rect> lines, Rect boosts, float size)
    {
        var foot = (m_chatAreaObject.LocalPosition.Y + m_bubblePlace.Y) * pixel + head.Y + m_lift * pixel;
        // Close to the camera, words are no larger than on screens: they would fill the picture.
        m_size += (size - m_size) * GivingWay;
        var scale = m_size * Math.Min(1, Stage.Size.Y / InterfaceRoot.UsualHeight / pixel);
        m_bubble.LocalScale = new Vector3(scale, scale, 1);
        var wanted = new Vector2(head.X, foot);
        // Whoever speaks from outside of the picture covers no faces in it.
        if (!m_tail.Object.Active)
        {
            var half = m_chatBackground.Size.X * pixel * scale / 2;
            var x = KeepIn(middle, head.X, half);
            foreach (var name in names)
                if (name.X < x + half && name.Right > x - half)
                    wanted.Y = Math.Max(wanted.Y, name.Top + TAIL * pixel * scale);
        }
        Take(boosts, lines);
        var isFree = FindPlace(wanted, pixel * scale, middle, lines, out var found);
        lines.Remove(boosts);
        if (!isFree)
            isFree = FindPlace(wanted, pixel * scale, middle, lines, out found);
        m_bubble.Active = isFree || m_tail.Object.Active;
        m_isSqueezed |= !isFree && m_tail.Object.Active;
        // On the way up, the same length is longer in the picture than across.
        var rise = (found.Y - foot) * height / (camera.ToScreen(Object.ToWorld(new Vector3(0, 2 * height, 0))).Y - head.Y);
        var way = new Vector2((found.X - camera.ToScreen(Object.ToWorld(new Vector3(0, height + m_lift + rise, 0))).X) / pixel, rise);
        m_way = m_way is { } now ? Vector2.Lerp(now, way, GivingWay) : way;
        m_bubble.LocalPosition = m_bubblePlace + new Vector3(m_way.Value, 0);
        // The tail goes on pointing at the head as long as that is below the bubble, and leans towards it from then on.
        var toHead = (head.X - found.X) / (pixel * scale);
        m_tail.Object.LocalPosition = m_tail.Object.LocalPosition with { X = Math.Clamp(toHead, -TailReach, TailReach) };
        m_tail.Object.LocalScale = new Vector3(toHead > 0 ? -1 : 1, 1, 1);
        m_tail.Name = Math.Abs(toHead) > TailReach + LEANING ? "bubble-tail-aside" : "bubble-tail";
        m_tail.SizeToPicture();
    }

    private float GivingWay => Math.Min(1, GIVING_WAY * App.Clock.Delta);

    private float TailReach => Math.Max(0, m_chatBackground.Size.X / 2 - 2 * PADDING);

    /// <summary>Where the middle of the bubble's foot finds room, nearest to the head. Without any, it stays there behind the others.</summary>
    private bool FindPlace(Vector2 wanted, float pixel, Rect middle, List<Rect> taken, out Vector2 foot)
    {
        var size = m_chatBackground.Size * pixel;
        var (half, tail) = (size.X / 2, TAIL * pixel);
        wanted = new Vector2(KeepIn(middle, wanted.X, half), Math.Min(wanted.Y, middle.Top - size.Y));
        var (found, least) = (default(Rect), float.MaxValue);
        for (var i = -1; i < 2 * taken.Count; i++)
        {
            // Straight above the head, or close beside somebody else's bubble.
            var x = i < 0 ? wanted.X : i % 2 == 0 ? taken[i / 2].X - half - 1 : taken[i / 2].Right + half + 1;
            x = KeepIn(middle, Math.Clamp(x, wanted.X - ASIDE * size.X, wanted.X + ASIDE * size.X), half);
            var place = Rise(new Rect(x - half, wanted.Y - tail, size.X, size.Y + tail), taken);
            var aside = Math.Abs(x - wanted.X);
            var distance = place.Y - wanted.Y + aside / 2 + ASTRAY * Math.Max(0, aside - TailReach * pixel);
            if (place.Top <= middle.Top && distance < least)
                (found, least) = (place, distance);
        }
        foot = wanted;
        isPushedAside = least == float.MaxValue || Math.Abs(found.X + half - wanted.X) > TailReach * pixel;
        if (least == float.MaxValue)
            return false;
        Take(found, taken);
        foot = new Vector2(found.X + half, found.Y + tail);
        return true;
    }

    private static float KeepIn(Rect middle, float x, float half) => Math.Clamp(x, middle.X + half, Math.Max(middle.X + half, middle.Right - half));

    /// <summary>The first free place from there up.</summary>
    private static Rect Rise(Rect place, List<Rect> taken)
    {
        // From the lowest one up: whoever was passed once is not in the way again.
        foreach (var other in taken)
            if (place.Overlaps(other))
                place = place with { Y = other.Top };
        return place;
    }

    internal static void Take(Rect place, List<Rect> taken)
    {
        var index = taken.Count;
        while (index > 0 && taken[index - 1].Y > place.Y)
            index--;
        taken.Insert(index, place);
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
        // Names and the signs of boosts cover no words.
        m_panel!.Depth = depth + (m_chatAreaObject.Active ? SPEAKING_DEPTH : 0);
        m_visualsContainer.Active = !m_hidden && !m_playerAvatar.visual.hidden && m_playerAvatar.Object.Live
            && m_playerAvatar.anim.mode != AvatarAnimation.AnimationMode.UI;
    }
}
