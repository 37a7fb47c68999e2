using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>Lets players furnish their own room: a strip with what they have, and controls around the piece that they move.</summary>
public class RoomCustomizationScreen : MenuScreen
{
    public enum State
    {
        RequestingAsset = 0,
        Disabled = 1,
        Idle = 2,
        EditingItem = 3,
    }

    private const string DEFAULT_PACKAGE = "ui_roomcustomization";

    [Field] private string m_packageName = "";

    private readonly List<RoomItemButton> m_itemButtons = [];
    private Grid? m_grid;
    private ScrollView? m_scrollList;
    private RoomItemWidget? m_widget;
    private Label? m_hint;
    private SceneObject? m_doneButton;
    private AssetRequest? m_request;
    private Template? m_itemButtonPrefab;
    private State m_state;

    private static RoomItem? currentItem => PlayerRoomManager.instance?.currentItem;

    protected override void OnInit()
    {
        if (m_packageName.Length == 0)
            m_packageName = DEFAULT_PACKAGE;
        Binding.BindComponent(this, ref m_widget, "ControlsWidget");
        Binding.BindComponent(this, ref m_scrollList, "ScrollList");
        Binding.BindComponent(this, ref m_grid, "Grid");
        Binding.BindComponent(this, ref m_hint, "HintLabel");
        Binding.BindGameObject(this, ref m_doneButton, "EditRoomButton");
    }

    protected override void OnShow(string? param, string? guid) => SetState(State.RequestingAsset);

    protected override void OnHide()
    {
        Unsubscribe();
        foreach (var button in m_itemButtons)
            button.Object.Destroy();
        m_itemButtons.Clear();
    }

    protected override void OnDestroyed() => Unsubscribe();

    private void Unsubscribe()
    {
        PlayerRoomManager.OnRoomItemAdded -= OnRoomItemAdded;
        PlayerRoomManager.OnRoomItemRemoved -= OnRoomItemRemoved;
    }

    private void SetState(State state)
    {
        m_state = state;
        switch (state)
        {
            case State.RequestingAsset:
                PlayerRoomManager.OnRoomItemAdded += OnRoomItemAdded;
                PlayerRoomManager.OnRoomItemRemoved += OnRoomItemRemoved;
                m_request = PackageManager.instance!.GetAsset($"{m_packageName}:prefabs/ItemButton");
                m_widget!.Object.Active = false;
                break;
            case State.Idle:
                m_widget!.Object.Active = false;
                m_doneButton!.Active = true;
                ShowHint();
                break;
            case State.EditingItem:
                FollowItem(currentItem!);
                m_widget!.Object.Active = true;
                // It would put a new piece away: while one is moved, there is only that one's tick.
                m_doneButton!.Active = false;
                break;
        }
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.RequestingAsset when m_request is { isComplete: true }:
                TakeTemplate(m_request.result as Template);
                break;
            case State.Idle when currentItem != null:
                SetState(State.EditingItem);
                break;
            case State.EditingItem when currentItem is { } item:
                FollowItem(item);
                break;
            case State.EditingItem:
                SetState(State.Idle);
                break;
        }
    }

    private void TakeTemplate(Template? template)
    {
        m_request = null;
        if (template == null)
        {
            // The pieces that stand can be moved all the same.
            App.Log.Warning("[RoomCustomizationScreen] Error fetching prefab");
            SetState(State.Idle);
            return;
        }
        m_itemButtonPrefab = template;
        foreach (var entry in Player.instance!.avatar!.data!.GetFurnitureInInventory())
            if (GetItemIndex(entry) < 0)
                CreateItemButton(entry);
        ResetItemGrid();
        SetState(State.Idle);
    }

    private void ShowHint() => StringManager.SetText(m_hint, currentItem switch
    {
        { validPosition: true } => "ROOM_CUSTOMIZATION__HINT_MOVE",
        { } => "ROOM_CUSTOMIZATION__HINT_TOUCHES",
        null when m_itemButtons.Count > 0 => "ROOM_CUSTOMIZATION__HINT_CHOOSE",
        null => "ROOM_CUSTOMIZATION__HINT_EMPTY",
    });

    // ---- The strip

    private void CreateItemButton(InventoryRoomItemModel entry)
    {
        var button = RoomItemButton.Create(entry, m_itemButtonPrefab!, m_grid!.Object);
        button.uiButton.Clicked.Replace(OnItemClicked);
        m_itemButtons.Add(button);
    }

    private void OnItemClicked()
    {
        // By the second click, the next piece has moved up to where the taken one was.
        if (Stage.Interface.IsSecondClick || (Stage.Interface.Sender as Button)?.Object.GetAbove<RoomItemButton>() is not { } button)
            return;
        PlayerRoomManager.instance?.AddItemToRoom(button.item);
    }

    private int GetItemIndex(InventoryRoomItemModel entry) => m_itemButtons.FindIndex(button => button.item == entry);

    private void OnRoomItemAdded(InventoryRoomItemModel entry)
    {
        if (GetItemIndex(entry) is >= 0 and var index)
        {
            m_itemButtons[index].Object.Destroy();
            m_itemButtons.RemoveAt(index);
        }
        ResetItemGrid();
    }

    private void OnRoomItemRemoved(InventoryRoomItemModel entry)
    {
        if (GetItemIndex(entry) < 0 && m_itemButtonPrefab != null)
            CreateItemButton(entry);
        ResetItemGrid();
    }

    private void ResetItemGrid()
    {
        m_grid!.ArrangeLater();
        m_scrollList!.ToStart();
        ShowHint();
    }

    // ---- The controls

    private void FollowItem(RoomItem item)
    {
        var camera = Stage.Cameras.Main;
        var parent = m_widget!.Object;
        Vector3 Convert(Vector3 point) => Utils.ToInterface(point, camera, parent);
        // Which side of the box is on the left depends on the camera.
        var (left, right) = (Convert(item.left), Convert(item.right));
        if (left.X > right.X)
            (left, right) = (right, left);
        m_widget.SetPosition(Convert(item.Object.Position), Convert(item.top), Convert(item.bottom), left, right);
        m_widget.SetValidPosition(item.validPosition);
        ShowHint();
    }

    protected override void OnButtonClicked(string name)
    {
        var room = PlayerRoomManager.instance!;
        switch (name)
        {
            case "EditRoomButton":
                room.StopEditing();
                m_menuManager!.SetScreen("HUD", true);
                break;
            case "Confirm":
                room.ConfirmAction();
                break;
            case "Cancel":
                room.CancelAction();
                break;
            case "Remove":
                room.RemoveSelectedItem();
                break;
            case "RotateCW":
                room.RotateSelectionCW();
                break;
            case "RotateCCW":
                room.RotateSelectionCCW();
                break;
            case "ScrollListLeft":
                m_scrollList!.Step(-1);
                break;
            case "ScrollListRight":
                m_scrollList!.Step(1);
                break;
        }
    }

    /// <summary>First the piece that is being moved, then the room.</summary>
    public override bool OnEscape()
    {
        OnButtonClicked(currentItem != null ? "Cancel" : "EditRoomButton");
        return true;
    }
}

/// <summary>The controls around the piece that is being moved.</summary>
public class RoomItemWidget : Component
{
    private const float OFFSET_SIDE = 40;
    private const float OFFSET_TOP = 60;
    private const float OFFSET_BOT = 80;
    private const float MIN_HEIGHT_TOP = 60;
    private const float MIN_HEIGHT_BOTTOM = 60;

    // Room for the buttons themselves, for the hint above and the strip below.
    private const float MARGIN_SIDE = 200;
    private const float MARGIN_TOP = 260;
    private const float MARGIN_BOTTOM = 320;

    private SceneObject? m_rotateCW;
    private SceneObject? m_rotateCCW;
    private TouchArea? m_moveIndicator;
    private SceneObject? m_topButtons;
    private Button? m_confirmButton;

    protected override void OnCreated()
    {
        Binding.BindComponent(this, ref m_confirmButton, "Confirm");
        Binding.BindGameObject(this, ref m_rotateCW, "RotateCW");
        Binding.BindGameObject(this, ref m_rotateCCW, "RotateCCW");
        Binding.BindComponent(this, ref m_moveIndicator, "MoveIndicator");
        Binding.BindGameObject(this, ref m_topButtons, "TopButtons");
        // The piece itself may be too small to hit, or behind the strip.
        m_moveIndicator!.Pressed += static () => PlayerRoomManager.instance?.currentItem?.TakeAlong();
    }

    /// <summary>Takes the piece's place and the edges of its box, as they show on the screen.</summary>
    public void SetPosition(Vector3 center, Vector3 top, Vector3 bottom, Vector3 left, Vector3 right)
    {
        m_rotateCW!.LocalPosition = Reachable(right - new Vector3(OFFSET_SIDE, 0, 0));
        m_rotateCCW!.LocalPosition = Reachable(left + new Vector3(OFFSET_SIDE, 0, 0));
        var above = Math.Max(Math.Abs(center.Y - top.Y) + OFFSET_TOP, MIN_HEIGHT_TOP);
        var below = Math.Max(Math.Abs(center.Y - bottom.Y) + OFFSET_BOT, MIN_HEIGHT_BOTTOM);
        m_topButtons!.LocalPosition = Reachable(center + new Vector3(0, above, 0));
        m_moveIndicator!.Object.LocalPosition = Reachable(center - new Vector3(0, below, 0));
    }

    /// <summary>A piece may stand at the edge of what is seen, its controls may not.</summary>
    private Vector3 Reachable(Vector3 place)
    {
        var edge = Object.GetAbove<InterfaceRoot>()!.Size / 2 - new Vector2(MARGIN_SIDE, 0);
        return new Vector3(Math.Clamp(place.X, -edge.X, edge.X), Math.Clamp(place.Y, MARGIN_BOTTOM - edge.Y, edge.Y - MARGIN_TOP), place.Z);
    }

    public void SetValidPosition(bool valid) => m_confirmButton!.Enabled = valid;
}

/// <summary>A piece of furniture in the strip.</summary>
public class RoomItemButton : Component
{
    public enum State
    {
        LoadingData = 0,
        LoadingAsset = 1,
        Ready = 2,
        Error = 3,
    }

    private static readonly Color FORBIDDEN = new(1, 0, 0, 0.3f);

    private PictureWidget? m_iconTexture;
    private ItemRequest? m_itemRequest;
    private AssetRequest? m_iconRequest;
    private bool m_isItemValid;
    private State m_state;

    public InventoryRoomItemModel item { get; private set; } = null!;
    public ItemModel? data { get; private set; }
    public Button uiButton { get; private set; } = null!;
    public bool complete => m_state is State.Ready or State.Error;
    public bool error => m_state == State.Error;

    public static RoomItemButton Create(InventoryRoomItemModel entry, Template template, SceneObject parent)
    {
        var made = template.Make(App.stage, parent);
        made.Name = entry.guid ?? "";
        var button = made.GetAll<RoomItemButton>(withInactive: true)[0];
        button.Init(entry);
        return button;
    }

    public void Init(InventoryRoomItemModel entry)
    {
        item = entry;
        m_state = State.LoadingData;
        m_itemRequest = ItemManager.instance?.RequestItem(entry.guid);
    }

    protected override void OnCreated()
    {
        Binding.BindComponent(this, ref m_iconTexture, "Icon");
        uiButton = Object.GetAll<Button>(withInactive: true)[0];
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.LoadingData when m_itemRequest is not { isComplete: false }:
                data = m_itemRequest?.result;
                m_itemRequest = null;
                m_state = data == null ? State.Error : State.LoadingAsset;
                if (data == null)
                    break;
                m_iconRequest = PackageManager.instance!.GetAsset(data.icon);
                m_isItemValid = PrerequisitesValidator.Validate(data.prerequisites).valid;
                break;
            case State.LoadingAsset when m_iconRequest!.isComplete:
                ShowIcon(m_iconRequest.result as Texture);
                m_iconRequest = null;
                break;
        }
    }

    private void ShowIcon(Texture? icon)
    {
        if (icon == null)
        {
            m_state = State.Error;
            return;
        }
        m_iconTexture!.Texture = icon;
        m_iconTexture.Color = m_isItemValid ? Color.White : FORBIDDEN;
        uiButton.Area.Enabled = m_isItemValid;
        m_state = State.Ready;
    }
}
