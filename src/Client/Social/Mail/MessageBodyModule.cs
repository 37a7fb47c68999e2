namespace Nuvra.Client.Social;

/// <summary>The part of the mail screen in which letters are read and written, and what is needed for that is chosen.</summary>
public class MessageBodyModule : Component
{
    public enum State
    {
        Disabled,
        Idle,
        Read,
        Write,
        ChoosePostcard,
        ChooseRecipient,
    }

    public const string READ_BG_SPRITE_NAME = "green_back_001";
    public const string WRITE_BG_SPRITE_NAME = "blue_back_001";

    /// <summary>Postcard 1 first; the thumbnails have the same order.</summary>
    [Field] private List<Texture> m_presetImages = [];
    [Field] private Texture m_defaultPostcard = null!;

    [Bind] private SceneObject m_readWriteStatesSharedContainer = null!;
    [Bind] private SceneObject m_startingStateContainer = null!;
    [Bind] private SceneObject m_readStateContainer = null!;
    [Bind] private SceneObject m_writeStateContainer = null!;
    [Bind("ReadStateContainer")] private MessageBodyRead m_reading = null!;
    [Bind("WriteStateContainer")] private MessageBodyWrite m_writing = null!;
    [Bind] private ChoosePostcardPopup m_choosePostcardPopup = null!;
    [Bind] private ChooseRecipientPopup m_chooseRecipientPopup = null!;
    [Bind("../NewMailMessageButton")] private SceneObject m_newMailMessageButton = null!;
    [Bind] private SpriteWidget m_bodyBackground = null!;
    [Bind] private SceneObject m_introMessage = null!;
    [Bind] private SceneObject m_loadingRotator = null!;
    [Bind] private SceneObject m_pictureLoadingRotator = null!;
    [Bind] private PictureWidget m_mailMessagePostcard = null!;
    [Bind] private PictureWidget m_profilePhoto = null!;
    [Bind] private Label m_startLabel = null!;
    [Bind] private Label m_introMessageHeaderLabel = null!;
    [Bind("IntroMessageTextLabel (1)")] private Label m_introMessageText1 = null!;
    [Bind("IntroMessageTextLabel (2)")] private Label m_introMessageText2 = null!;
    [Bind] private Label m_replyButtonLabel = null!;

    private State m_state;
    private bool m_isReading;
    private Texture? m_defaultProfile;
    private SenderListItem? m_lastSenderListItem;
    private AsyncRequest<Photo>? m_serverRequest;
    private Photo? m_selectedPostCardPhoto;
    private PortraitLoader? m_messageBodyProfilePicture;

    public MessageBodyRead Reading => m_reading;
    public MessageBodyWrite Writing => m_writing;
    public ChoosePostcardPopup ChoosePostcardPopup => m_choosePostcardPopup;
    public ChooseRecipientPopup ChooseRecipientPopup => m_chooseRecipientPopup;

    /// <summary>Turns while a postcard loads.</summary>
    public SceneObject Rotator => m_loadingRotator;

    /// <summary>The player writes, or chooses something for a letter.</summary>
    public bool isWriting => m_state is State.Write or State.ChoosePostcard or State.ChooseRecipient;

    /// <summary>Binds the panels and shows the first view, once.</summary>
    public void Init()
    {
        m_defaultProfile = m_profilePhoto.Texture;
        m_reading.Init(this);
        m_writing.Init();
        m_choosePostcardPopup.OnInit();
        m_chooseRecipientPopup.OnInit();
        m_reading.OnDisplayPostcardEvent += OnDisplayPostcardEvent;
        m_choosePostcardPopup.OnPostcardChosenEvent += OnDisplayPostcardEvent;
        m_chooseRecipientPopup.OnRecipientChosenEvent += OnRecipientChosenEvent;
        m_writing.OnMessageSentEvent += Reset;
        m_writing.Returned += OnReturned;
        HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_MAIL_START_LABEL"), ref m_startLabel);
        StringManager.SetText(m_introMessageHeaderLabel, "INTRO_MESSAGE_HEADER");
        HebrewInput.SetLabelReversed(StringManager.Format("INTRO_MESSAGE_TEXT1"), ref m_introMessageText1);
        HebrewInput.SetLabelReversed(StringManager.Format("INTRO_MESSAGE_TEXT2"), ref m_introMessageText2);
        StringManager.SetText(m_replyButtonLabel, "SCREEN_MAIL_READ_STATE_REPLY_BUTTON");
        Reset();
    }

    public void SetState(State state)
    {
        m_state = state;
        var isOpen = state is State.Read or State.Write;
        m_startingStateContainer.Active = state == State.Idle;
        m_readWriteStatesSharedContainer.Active = isOpen;
        m_readStateContainer.Active = state == State.Read;
        m_writeStateContainer.Active = state == State.Write;
        m_bodyBackground.Name = state == State.Write ? WRITE_BG_SPRITE_NAME : READ_BG_SPRITE_NAME;
        ShowChooser(m_choosePostcardPopup, state == State.ChoosePostcard);
        ShowChooser(m_chooseRecipientPopup, state == State.ChooseRecipient);
        m_newMailMessageButton.Active = state is not (State.ChoosePostcard or State.ChooseRecipient);
    }

    private static void ShowChooser(MailChooser chooser, bool isShown)
    {
        if (chooser.Object.Active == isShown)
            return;
        chooser.Object.Active = isShown;
        if (isShown)
            chooser.OnShow();
        else
            chooser.OnHide();
    }

    public void Reset()
    {
        ForgetPictures();
        SetIntroMessage(false);
        SetState(State.Idle);
    }

    public void CleanUp()
    {
        m_reading.CleanUp();
        m_writing.SetIdleState();
        m_lastSenderListItem = null;
        Reset();
    }

    /// <summary>Shows the host's own letter in the place of postcard and sender.</summary>
    public void SetIntroMessage(bool isActive)
    {
        m_introMessage.Active = isActive;
        m_mailMessagePostcard.Object.Parent!.Active = m_profilePhoto.Object.Parent!.Active = !isActive;
    }

    // ---- Reading

    public void SetSender(SenderListItem item)
    {
        m_isReading = true;
        SetState(State.Read);
        ForgetPictures();
        m_lastSenderListItem = item;
        m_reading.SetupMessages(item);
    }

    /// <summary>Goes on with the same sender in a new list.</summary>
    public void Follow(SenderListItem item)
    {
        m_lastSenderListItem = item;
        if (m_state == State.Read)
            m_reading.Follow(item);
    }

    // ---- Writing

    public void ReplyButtonClicked()
    {
        if (m_lastSenderListItem is { } sender)
            InitReply(sender.SenderGUID, sender.SenderName);
    }

    /// <summary>Begins a letter to somebody, or goes on with it after a look at something else; the face that shows stays.</summary>
    public void InitReply(string guid, string name)
    {
        BeginWriting();
        m_writing.InitReply(guid, name);
        if (m_writing.TakeUpUnsent(guid))
            ShowPostcard(m_writing.postcard.Type, m_writing.postcard.Name);
    }

    /// <summary>Begins a letter to nobody yet.</summary>
    public void InitNewMessage()
    {
        BeginWriting();
        ForgetFace();
        m_lastSenderListItem = null;
        m_writing.InitNewMessage();
    }

    /// <summary>Goes on with a letter that was left unfinished or came back, or begins a new one.</summary>
    public void NewMessageButtonClicked()
    {
        InitNewMessage();
        if (!m_writing.TakeUpUnsent())
            return;
        ShowPostcard(m_writing.postcard.Type, m_writing.postcard.Name);
        if (m_writing.recipient != "")
            SetupProfilePictureForLuggage(m_writing.recipient);
    }

    /// <summary>Goes back to the letter from a chooser.</summary>
    public void SetWritingState() => SetState(State.Write);

    public void DisplayChoosePostcardPopup() => SetState(State.ChoosePostcard);

    public void DisplayChooseRecipientPopup() => SetState(State.ChooseRecipient);

    /// <summary>Fetches the face of who will get the letter.</summary>
    public void SetupProfilePictureForLuggage(string avatar)
    {
        ForgetFace();
        m_messageBodyProfilePicture = new PortraitLoader(avatar);
        m_pictureLoadingRotator.Active = true;
    }

    public void SetupPostcardForLuggage(string postcardGUID) => OnDisplayPostcardEvent(MailMessageManager.CUSTOMIZED_IMAGE, postcardGUID);

    private void BeginWriting()
    {
        SetState(State.Write);
        m_isReading = false;
        SetIntroMessage(false);
        ForgetPostcard();
    }

    private void OnRecipientChosenEvent(string guid, string name, Photo? photo)
    {
        m_writing.SetRecipient(guid, name);
        ForgetFace();
        m_profilePhoto.Texture = photo?.picture ?? m_defaultProfile;
        SetState(State.Write);
    }

    /// <summary>Puts a letter that did not arrive back before its writer, unless there is something else to read or write.</summary>
    private void OnReturned()
    {
        if (m_state == State.Idle)
            NewMessageButtonClicked();
    }

    // ---- Pictures

    /// <summary>Shows the postcard of a letter that is read, or puts one onto the letter that is written.</summary>
    public void OnDisplayPostcardEvent(string imageType, string imageGUID)
    {
        if (!m_isReading)
        {
            m_writing.SetPostcard(imageType, imageGUID);
            SetState(State.Write);
        }
        ShowPostcard(imageType, imageGUID);
    }

    private void ShowPostcard(string imageType, string imageGUID)
    {
        ForgetPostcard();
        if (imageType == MailMessageManager.DEFAULT_IMAGE_TYPE && int.TryParse(imageGUID, out var number) && number >= 1 && number <= m_presetImages.Count)
            m_mailMessagePostcard.Texture = m_presetImages[number - 1];
        else if (imageType == MailMessageManager.CUSTOMIZED_IMAGE && imageGUID != "")
        {
            App.Log.Info("[MailScreen] Requesting postcard from server");
            m_serverRequest = PhotosManager.instance?.GetPhoto(imageGUID);
            m_loadingRotator.Active = m_serverRequest != null;
        }
    }

    private void ForgetPostcard()
    {
        m_serverRequest = null;
        m_selectedPostCardPhoto?.UnloadPicture();
        m_selectedPostCardPhoto = null;
        m_mailMessagePostcard.Texture = m_defaultPostcard;
        m_loadingRotator.Active = false;
    }

    private void ForgetPictures()
    {
        ForgetPostcard();
        ForgetFace();
    }

    private void ForgetFace()
    {
        m_messageBodyProfilePicture?.Unload();
        m_messageBodyProfilePicture = null;
        m_pictureLoadingRotator.Active = false;
        m_profilePhoto.Texture = m_defaultProfile;
    }

    protected override void OnDestroyed() => m_selectedPostCardPhoto?.UnloadPicture();

    /// <summary>Pictures come in whatever the player does meanwhile.</summary>
    protected override void OnFrameStep()
    {
        if (m_serverRequest is { isComplete: true } request)
        {
            m_serverRequest = null;
            m_selectedPostCardPhoto = request.result;
            if (m_selectedPostCardPhoto != null)
            {
                App.Log.Info("[MailScreen] Loading postcard from server");
                m_selectedPostCardPhoto.LoadPicture();
            }
        }
        if (m_loadingRotator.Active && m_serverRequest == null && m_selectedPostCardPhoto?.pictureState != Photo.LoadState.Loading)
        {
            m_mailMessagePostcard.Texture = m_selectedPostCardPhoto?.picture ?? m_defaultPostcard;
            m_loadingRotator.Active = false;
        }
        if (m_messageBodyProfilePicture?.Step(App.Clock.Delta) == true)
        {
            m_profilePhoto.Texture = m_messageBodyProfilePicture.picture ?? m_defaultProfile;
            m_pictureLoadingRotator.Active = false;
        }
        // The face in the list may come after the letter was opened, and go again when the list is moved.
        if (m_lastSenderListItem is { Destroyed: false, ProfileTexture: { } face })
            m_profilePhoto.Texture = face;
    }
}
