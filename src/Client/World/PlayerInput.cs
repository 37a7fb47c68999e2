using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>Turns taps on the scene into what the player's avatar does: walk, use something, get to know somebody.</summary>
public class PlayerInput : ManagerBase<PlayerInput>
{
    private const string INTERACTIVE_OBJECT_SOUND = "Press interactive";
    private const float RAY_LENGTH = 1000;

    /// <summary>Metres beside somebody from which on a click says on which side one wants to stand.</summary>
    private const float ASIDE = 0.3f;

    /// <summary>Metres from corner to corner of what hides nobody.</summary>
    private const float SMALL = 1.5f;

    /// <summary>So far apart the two clicks of a double click may be, as a part of the window's height.</summary>
    private const float SAME_PLACE = 0.02f;

    private bool m_isInputDisabled;
    private bool m_pressed;
    private Vector2 m_lastClickPosition;
    private float m_doubleTapTimer;
    private float m_doubleTapInterval;

    /// <summary>The avatar that was tapped once so far.</summary>
    private PlayerAvatar? m_doubleClickedAvatar;
    private Vector2 m_firstClickPosition;

    private static PlayerAvatar? avatar => Player.instance?.avatar;

    protected override void OnInit()
    {
        m_doubleTapInterval = Config.Instance?.GetValue("avatar_double_click_interval", 0f) ?? 0;
        SetReady();
    }

    protected override void OnDisabled() => ForgetTaps();

    public void Enable() => Object.Active = true;

    public void Disable() => Object.Active = false;

    /// <summary>Ignores taps for a while.</summary>
    public void DisableInput()
    {
        m_isInputDisabled = true;
        ForgetTaps();
    }

    public void EnableInput() => m_isInputDisabled = false;

    /// <summary>What began before a break must not go on after it.</summary>
    private void ForgetTaps() => (m_pressed, m_doubleClickedAvatar) = (false, null);

    protected override void OnFrameStep()
    {
        if (!initialized || m_isInputDisabled)
            return;
        m_doubleTapTimer += App.Clock.Delta;
        if (m_doubleClickedAvatar != null && m_doubleTapTimer > m_doubleTapInterval)
        {
            // The ground behind a clicked figure is where the figure would hide whoever goes there.
            if (m_doubleClickedAvatar.Exists())
                avatar?.MoveTo(StayOutOfOthers(m_doubleClickedAvatar.destination));
            m_doubleClickedAvatar = null;
        }
        if (Stage.Interface.WorldWentDown)
        {
            m_pressed = true;
            m_lastClickPosition = Stage.Input.Pointer;
        }
        if (!m_pressed || Stage.Input.PointerIsDown)
            return;
        m_pressed = false;
        Judge(m_lastClickPosition);
    }

    private void Judge(Vector2 place)
    {
        // Only parts of a thing may have a shape; on an avatar that waits, the thing is a part.
        var thing = Hit(place, Layers.Interactive) is { Collider.Object: var part } ? part.GetAbove<InteractiveObject>() ?? part.GetAll<InteractiveObject>().FirstOrDefault() : null;
        // The shape of a figure goes on below the ground, where nobody sees it.
        if (Hit(place, Layers.Avatar) is { Collider.Object: { Tag: PlayerAvatar.REMOTE_PLAYER_TAG } somebody } hit && !(thing != null && (hit.Point.Y < 0 || LiesBefore(thing.Object, somebody)))
            && somebody.GetAll<PlayerAvatar>().FirstOrDefault() is { } other)
        {
            OnAvatarClick(other);
            return;
        }
        // Who walks has left the place by the second click.
        if (m_doubleClickedAvatar.Exists() && Vector2.Distance(place, m_firstClickPosition) < SAME_PLACE * Stage.Size.Y)
        {
            OnAvatarClick(m_doubleClickedAvatar);
            return;
        }
        // The player wants something else by now.
        m_doubleClickedAvatar = null;
        if (thing != null)
            OnInteractiveObjectClick(thing);
        else
            OnGroundClick(place);
    }

    private RayHit? Hit(Vector2 place, int layer) =>
        Stage.Cameras.Main is { } camera && Stage.Physics.Raycast(camera.RayThrough(place), out var hit, RAY_LENGTH, Layers.Mask(layer)) ? hit : null;

    /// <summary>Whether it is something to pick up, which one sees before the legs.</summary>
    private static bool LiesBefore(SceneObject thing, SceneObject somebody) =>
        thing.Position.Z > somebody.Position.Z && MeshRenderer.BoundsOf(thing) is { } seen && seen.Size.Length() < SMALL;

    private void OnAvatarClick(PlayerAvatar other)
    {
        if (m_doubleClickedAvatar == null)
        {
            (m_doubleClickedAvatar, m_firstClickPosition) = (other, m_lastClickPosition);
            m_doubleTapTimer = 0;
            return;
        }
        m_doubleClickedAvatar = null;
        avatar?.Stop();
        MenuManager.Instance?.SetScreen("LuggageScreen", "RemotePassport", false, other.guid);
        AnalyticsManager.Instance?.ReportEvent("friend_passport_opened", []);
    }

    private static void OnInteractiveObjectClick(InteractiveObject thing)
    {
        SoundEffectManager.Instance?.Play(INTERACTIVE_OBJECT_SOUND);
        thing.Highlight();
        avatar?.Interact(thing);
    }

    private void OnGroundClick(Vector2 place)
    {
        if (avatar == null || Stage.Cameras.Main?.RayThrough(place) is not { } ray || !ray.Meets(Vector3.Zero, Vector3.UnitY, out var point))
            return;
        // Whoever clicks at their own figure must not end behind the friend it covers.
        if (Stage.Physics.Raycast(new Ray(point, -ray.Direction), out var hit, RAY_LENGTH, Layers.Mask(Layers.Avatar)) && hit.Collider.Object is { Tag: PlayerAvatar.REMOTE_PLAYER_TAG } friend)
            point = friend.Position;
        avatar.MoveTo(StayOutOfOthers(point));
    }

    /// <summary>Whoever goes to a friend clicks at the friend's feet, and wants to stand beside them: on the clicked side, or else on the nearer one, if there is room.</summary>
    private Vector3 StayOutOfOthers(Vector3 point)
    {
        Vector3[] others = [.. AvatarManager.instance!.FindPlaces(beforeMe: false)];
        if (others.All(other => Vector3.Distance(other, point) >= FreePlace.CLOSE))
            return point;
        var friend = others.MinBy(other => Vector3.Distance(other, point));
        var side = MathF.Abs(point.X - friend.X) > ASIDE ? point : avatar!.Object.Position;
        return FreePlace.Find(friend, FreePlace.CLOSE, friend + Vector3.UnitX * (side.X < friend.X ? -FreePlace.CLEAR : FreePlace.CLEAR));
    }
}
