using System.Globalization;
using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>Keeps the bubbles of all avatars; whoever needs one gets a free one.</summary>
public class ChatBubbleManager : ManagerBase
{
    private const int INITIAL_BUBBLE_POOL_SIZE = 20;
    private const string TEMPLATE = "Prefabs/Chat/ChatBubble";

    private readonly List<ChatBubble> m_chatBubblePool = [];
    private SceneObject? m_bubblesContainer;

    public static ChatBubbleManager? instance { get; private set; }

    protected override void OnInit()
    {
        Binding.BindGameObject(this, ref m_bubblesContainer, "BubblesContainer");
        while (m_chatBubblePool.Count < INITIAL_BUBBLE_POOL_SIZE)
            CreateNewBubble();
        SetReady();
    }

    protected override void CreateGlobalInstance() => instance = this;

    protected override void OnDestroyed()
    {
        if (instance == this)
            instance = null;
    }

    public ChatBubble GetBubble()
    {
        var bubble = m_chatBubblePool.Find(static bubble => bubble.Available) ?? CreateNewBubble();
        bubble.SetUsed();
        return bubble;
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
    private const float EXPANDING = 0.5f;
    private const float SHRINKING = 0.3f;
    private const float FLAT = 0.1f;

    /// <summary>Room around the words.</summary>
    private const float PADDING = 44;

    private SceneObject? m_visualsContainer;
    private SceneObject? m_chatAreaObject;
    private Label? m_avatarNameLabel;
    private Label? m_chatTextLabel;
    private SpriteWidget? m_chatBackground;
    private Panel? m_panel;
    private PlayerAvatar? m_playerAvatar;

    /// <summary>Stays while the bubble closes, so that the next line keeps it open.</summary>
    private string? m_currentChatText;

    private State m_state;
    private float m_timer;
    private bool m_hidden;

    public bool Available => m_state == State.Unused;

    public void SetUsed() => m_state = State.Used;

    public void Init()
    {
        Binding.BindGameObject(this, ref m_visualsContainer, "Visuals");
        Binding.BindGameObject(this, ref m_chatAreaObject, "ChatArea");
        Binding.BindComponent(this, ref m_avatarNameLabel, "NameText");
        Binding.BindComponent(this, ref m_chatTextLabel, "ChatText");
        Binding.BindComponent(this, ref m_chatBackground, "ChatBackground");
        m_panel = Object.Get<Panel>();
        Release();
    }

    /// <summary>Shows an avatar's name, and what it says if it says something.</summary>
    public void Show(PlayerAvatar avatar, string? optionalChatText)
    {
        var isSpeaking = m_currentChatText != null;
        m_playerAvatar = avatar;
        Object.Active = true;
        m_avatarNameLabel!.Text = HebrewInput.HebrewFix(avatar.avatarName);
        m_avatarNameLabel.Color = avatar.entityType == PlayerAvatar.EntityType.Local ? Color.Parse("#FFE26E") : Color.White;
        m_currentChatText = optionalChatText;
        if (optionalChatText == null)
        {
            SetState(isSpeaking ? State.ShrinkingToNameOnly : State.NamePlateOnly);
            return;
        }
        // Lines travel as their writer saw them: Hebrew is in the order of drawing already.
        m_chatTextLabel!.Text = optionalChatText;
        m_chatTextLabel.LayOut();
        m_chatBackground!.Size = m_chatTextLabel.PrintedSize + new Vector2(2 * PADDING);
        SetState(isSpeaking ? State.NameAndChat : State.ExpandingToChat);
    }

    public void Show() => m_hidden = false;

    public void Hide() => m_hidden = true;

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
        m_chatAreaObject!.Active = state is State.ExpandingToChat or State.NameAndChat or State.ShrinkingToNameOnly;
        Open(state == State.ExpandingToChat ? 0 : 1);
    }

    /// <summary>From a line as wide as the name, 0, to the whole bubble.</summary>
    private void Open(float part)
    {
        var narrow = Math.Min(1, m_avatarNameLabel!.PrintedSize.X / m_chatBackground!.Size.X);
        m_chatAreaObject!.LocalScale = new Vector3(narrow + (1 - narrow) * part, FLAT + (1 - FLAT) * part, 1);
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
        // Whoever stands further in front covers the others.
        m_panel!.Depth = (int)(Object.Position.Z * CHAT_BUBBLE_BASE_DEPTH);
        m_visualsContainer!.Active = !m_hidden && !m_playerAvatar.visual.hidden && m_playerAvatar.Object.Live
            && m_playerAvatar.anim.mode != AvatarAnimation.AnimationMode.UI;
    }
}
