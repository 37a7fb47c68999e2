/*
 * Routes clicks on the HUD by the name of the button. OnButtonClicked sorts out emoticons,
 * movements and multiplayer entries, and hands the remaining names to Press, which mostly goes to
 * another screen through Leave. The movement bar, the emoji bar and the multiplayer list share the
 * space, so the button of one puts the other two away. Using a bar sets m_timer back to zero, and
 * PlayEmoticon measures its cooldown by that same timer. SetUpRoomButtons has to run before the
 * clothes catalogue is opened, because it notes the store of the zone.
 */
namespace Nuvra.Client.Ui;

// What its buttons do.
public partial class HUD
{
    private const string EDIT_ROOM_NORMAL = "furniter_icon";
    private const string EDIT_ROOM_PRESSED = "furniter_icon_push";
    private const string REGULAR_CATALOG_NORMAL = "catalog_icon";
    private const string REGULAR_CATALOG_PRESSED = "catalog_icon_push";
    private const string MULTIPLAYER_GAME = "MULTIPLAYER_GAME:";
    private const string GAME_INFO = "GAME_INFO:";

    /// <summary>What a figure does at which button.</summary>
    internal static readonly Dictionary<string, string> EMOTES = new()
    {
        ["Animation1"] = "Hello", ["Animation2"] = "Joy", ["Animation3"] = "Dance1", ["Animation4"] = "Love", ["Animation5"] = "Laugh", ["Animation6"] = "Victory",
        ["Animation7"] = "Happy", ["Animation8"] = "Dance2", ["Animation9"] = "Robot", ["Animation10"] = "Floss", ["Animation11"] = "Breakin", ["Animation12"] = "Dab",
        ["Animation13"] = "Click", ["Animation14"] = "ArmWave", ["Animation15"] = "MoonWalk", ["Animation16"] = "Hype", ["Animation17"] = "StarPower",
    };

    /// <summary>
    /// The store of the zone as SetUpRoomButtons last saw it; the clothes catalogue gets it as its
    /// parameter.
    /// </summary>
    private string? m_currentStore;
    private float m_emoticonCooldown;

    private void SetUpRoomButtons()
    {
        var zone = ZoneManager.instance?.data;
        var room = PlayerRoomManager.instance;
        m_currentStore = zone?.store;
        var isEditable = room is { isEditable: true };
        var isInRoom = room is { isInRoom: true };
        // One button wears two looks, so the normal and the pressed picture have to change
        // together.
        m_clothesCatalogButton!.Object.Require<SpriteWidget>().Name = isEditable ? EDIT_ROOM_NORMAL : REGULAR_CATALOG_NORMAL;
        m_clothesCatalogButton.PressedPicture = isEditable ? EDIT_ROOM_PRESSED : REGULAR_CATALOG_PRESSED;
        // The whole "or" is the test of this conditional. An editable room shows the button in any
        // case. Elsewhere it needs a store, and even then it stays hidden inside a room that
        // cannot be edited.
        m_clothesCatalogButton.Object.Active = string.IsNullOrEmpty(m_currentStore) || isEditable ? isEditable : !isInRoom;
        m_editRoomButton!.Object.Active = isEditable;
        m_likes!.Object.Active = isInRoom;
        // isInRoom can be true only if there is a room manager, so room is not null here.
        if (isInRoom)
            m_likes.Init(room!.owner ?? "", zone?.zoneGroup ?? "");
    }

    public void SetMultiplayerListActive(bool active) => m_multiplayerGames!.Active = active;

    /// <summary>Lets the player's avatar move, while the bar of movements is out.</summary>
    public void PlayAnimation(string clip)
    {
        if (!m_animationSelection!.Visible)
            return;
        Avatar?.Emote(clip);
        // PlayEmoticon reads this timer too, so a movement also holds back the next emoticon.
        m_timer = 0;
    }

    protected override void OnButtonClicked(string name)
    {
        // Names are matched by their parts and the first hit wins, so the order counts.
        // "AnimationsButton" and the arrows of the movement bar contain "Animation" as well; they
        // are excluded below so that they reach Press.
        if (name.Contains("emoticon_"))
            PlayEmoticon(name);
        else if (name.Contains("Animation") && !name.Contains("AnimationsButton") && !name.Contains("AnimationSelection"))
        {
            PlaySound("HUD-click");
            // This one plays the animated item and therefore has no entry in EMOTES. Other numbers
            // without an entry only make the click sound.
            if (name == "Animation18")
                Avatar?.PlayAnimatedItem();
            else if (EMOTES.TryGetValue(name, out var clip))
                PlayAnimation(clip);
        }
        else if (name.Contains("MULTIPLAYER_GAME") || name.Contains("GAME_INFO"))
        {
            // Either prefix is cut off, so "GAME_INFO:abc" and "MULTIPLAYER_GAME:abc" both give
            // the id "abc".
            var id = name.Replace(MULTIPLAYER_GAME, "").Replace(GAME_INFO, "");
            if (name.Contains("GAME_INFO"))
                PopupManager.Instance?.Show("MultiplayerRulesPopup", null, id, false);
            else
            {
                // The figure behind the list is what others look for.
                SetMultiplayerListActive(false);
                MultiplayerActivityManager.instance!.StartActivity(id);
            }
        }
        else
        {
            PlaySound("HUD-click");
            // Comes before Press, because Press may switch to another screen.
            m_currency!.Land();
            Press(name);
        }
    }

    private void PlayEmoticon(string name)
    {
        // A click is dropped without a sound while the bar is away or the cooldown still runs. One
        // that is accepted starts the cooldown anew.
        if (!m_emojiSelection!.Visible || m_timer < m_emoticonCooldown)
            return;
        PlaySound("HUD-click");
        Avatar?.PlayEmoticon(name);
        m_timer = 0;
    }

    private void Press(string name)
    {
        // The first case that fits wins, so a case with a condition has to stand above the plain
        // one of the same name. A name that fits none has no effect here.
        switch (name)
        {
            // The second click would send away the bar that the first one called.
            case "AnimationsButton" or "EmojiToggleButton" or "MultiplayerButton" when Stage.Interface.IsSecondClick:
                break;
            case "VurnaButton":
                OpenBlog();
                break;
            // Where the room is not editable, no case fits and the player stays on the HUD.
            case "EditRoomButton" when PlayerRoomManager.instance is { isEditable: true } room:
                room.StartEditing();
                Leave("RoomCustomization", "", "HUD Switch");
                break;
            // This also fits when there is no room manager at all; only an editable room ignores
            // the click.
            case "RoomButton" when PlayerRoomManager.instance is not { isEditable: true }:
                // What comes on arrival may sweep away the question, and the store would wait for its answer.
                Avatar?.Stop();
                PlayerRoomStore.instance?.EnterRoomOrUnlockFirst(ZoneManager.instance?.data?.zoneGroup ?? "", null);
                break;
            case "LuggageButton":
                Leave("LuggageScreen", "Passport", "Passport Menu open");
                break;
            case "FriendsButton":
                Leave("LuggageScreen", "Friends");
                break;
            case "AnimationsButton":
                PlaySound("HUD Switch");
                m_timer = 0;
                m_animationSelection!.Toggle();
                m_emojiSelection!.Hide(false);
                SetMultiplayerListActive(false);
                break;
            case "CameraButton":
                Leave("SelfieCamScreen", "", "HUD Switch");
                break;
            // The movement bar scrolls through listeners that it adds in its own Init. Here the
            // click only counts as use of the bar and restarts the timer.
            case "EmojiScrollLeft" or "EmojiScrollRight" or "AnimationSelectionLeftButton" or "AnimationSelectionRightButton":
                m_timer = 0;
                break;
            case "EmojiToggleButton":
                PlaySound("HUD Switch");
                m_emojiSelection!.Toggle();
                // False lets the bar slide out; true would put it away at once.
                m_animationSelection!.Hide(false);
                SetMultiplayerListActive(false);
                m_timer = 0;
                break;
            case "SettingsButton":
                Leave("SettingsScreen");
                break;
            case "MissionButton":
                UpdateMissionNotifications();
                Leave("MissionsAndAchievementsScreen");
                break;
            case "MapButton":
                Leave("MapScreen");
                break;
            case "MailMessageButton":
                Leave("MailScreen");
                break;
            case "ClothesCatalogButton":
                Leave("ClothesCatalogScreen", m_currentStore, "HUD Switch");
                break;
            // Without a current event the player gets a notice and stays here, so the plain case
            // below is reached only when there is one.
            case "SpecialEventsButton" when EventManager.instance?.CurrentEvent == null:
                PopupManager.Instance?.Show("OkNotificationPopup", null, "HUD__NO_EVENT", false);
                break;
            case "SpecialEventsButton":
                Leave("EventScreen", "", "HUD Switch");
                break;
            case "MultiplayerButton":
                PlaySound("HUD Switch");
                // The list flips its own state, so pressing again closes it, while both bars go
                // away either way.
                SetMultiplayerListActive(!m_multiplayerGames!.Active);
                m_emojiSelection!.Hide(false);
                m_animationSelection!.Hide(false);
                break;
            case "AvatarManagerButton":
                Leave("AvatarManagementScreen", "", "HUD Switch");
                break;
            case "Right":
                // The two arrows step in opposite directions, and the reading direction decides
                // which of them goes forward.
                m_multiplayerGamesList!.Step(ReadingDirection.Sign);
                break;
            case "Left":
                m_multiplayerGamesList!.Step(-ReadingDirection.Sign);
                break;
        }
    }

    /// <summary>Stops the avatar and shows another screen, from which the player comes back here.</summary>
    private void Leave(string screen, string? param = "", string? sound = null)
    {
        // Without a sound of its own, the change of screen has just the click that OnButtonClicked
        // played.
        PlaySound(sound);
        Avatar?.Stop();
        MenuManager.Instance?.SetScreen(screen, param, false, null);
    }

    private static void PlaySound(string? id)
    {
        if (id != null)
            SoundEffectManager.Instance?.Play(id);
    }
}
