using System.Globalization;
using System.Numerics;
using PrerequisiteCheck = Nuvra.Client.Goals.PrerequisitesValidator.PrerequisiteCheck;
using PrerequisiteErrors = Nuvra.Client.Goals.PrerequisitesValidator.PrerequisiteErrors;

namespace Nuvra.Client.Goals;

/// <summary>
/// Locks the button or text field beside it until the player has what it takes. A lock shows the level that is needed, and
/// whoever clicks it is told.
/// </summary>
public class ButtonPrerequisite : Component
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        Requesting = 2,
        Idle = 3,
    }

    /// <summary>Seconds after which anything is due.</summary>
    private const float AT_ONCE = 1000;

    /// <summary>Its name in the configuration.</summary>
    [Field] private string m_buttonId = "";

    /// <summary>Where the lock hangs, from the middle of the button.</summary>
    [Field] private Vector2 m_positionOffset;

    private Button? m_button;
    private TextInput? m_input;
    private TouchArea m_area = null!;
    private AssetRequest? m_assetRequest;
    private Template? m_lockTemplate;
    private SceneObject? m_existingLock;
    private State m_state;
    private float m_timer;

    public string ButtonId => m_buttonId;

    /// <summary>What was missing when the button was last looked at.</summary>
    public PrerequisiteErrors? PrequisiteErrors { get; private set; }

    protected override void OnCreated()
    {
        m_area = Object.GetOrAdd<TouchArea>();
        m_area.Pressed += OnPressed;
        m_area.Clicked += OnClicked;
    }

    protected override void OnDestroyed()
    {
        m_area.Pressed -= OnPressed;
        m_area.Clicked -= OnClicked;
    }

    /// <summary>The player may have risen while another screen was open.</summary>
    protected override void OnEnabled() => m_timer = AT_ONCE;

    public void Init()
    {
        m_timer = AT_ONCE;
        SetState(State.Init);
    }

    private void SetState(State next)
    {
        switch (next)
        {
            case State.Init:
                (m_button, m_input) = (Object.Get<Button>(), Object.Get<TextInput>());
                if (m_button == null && m_input == null)
                    return;
                break;
            case State.Requesting:
                m_assetRequest ??= PackageManager.instance!.GetAsset("ui_sharedart:Templates/LockTemplate");
                break;
        }
        m_state = next;
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.RealDelta;
        switch (m_state)
        {
            case State.Disabled:
                SetState(State.Init);
                break;
            case State.Init:
                SetState(State.Requesting);
                break;
            case State.Requesting when m_assetRequest is { isComplete: true } request:
                m_assetRequest = null;
                TakeTemplate(request);
                break;
            case State.Requesting when m_assetRequest == null && m_timer > UIPrerequisitesManager.STATUS_TEST_INTERVAL:
                SetState(State.Requesting);
                break;
            case State.Idle when UIPrerequisitesManager.instance is { } manager && (m_timer > UIPrerequisitesManager.STATUS_TEST_INTERVAL || PrequisiteErrors == null):
                UpdateLockStatus(manager);
                break;
        }
    }

    private void TakeTemplate(AssetRequest request)
    {
        if (request.result is Template template)
        {
            m_lockTemplate = template;
            SetState(State.Idle);
            return;
        }
        App.Log.Warning($"[ButtonPrerequisite] Template load error: {request.errorMessage}");
        m_timer = 0;
    }

    private void UpdateLockStatus(UIPrerequisitesManager manager)
    {
        m_timer = 0;
        PrequisiteErrors = manager.IsButtonValid(m_buttonId);
        if (m_button != null)
            m_button.Enabled = PrequisiteErrors.valid;
        if (m_input != null)
            m_input.Enabled = PrequisiteErrors.valid;
        if (PrequisiteErrors.errors is [var first, ..])
            ShowLock(first);
        else if (m_existingLock != null)
            m_existingLock.Active = false;
    }

    private void ShowLock(PrerequisitesValidator.PrerequisiteError missing)
    {
        m_existingLock ??= CreateLock();
        m_existingLock.Active = true;
        var isMail = missing.check == PrerequisiteCheck.Validation;
        m_existingLock.Find("lock-mail")!.Active = isMail;
        var icon = m_existingLock.Find("lock-icon")!;
        icon.Active = !isMail;
        icon.GetAll<Label>(withInactive: true)[0].Text = isMail ? "" : MathF.Round(missing.expected).ToString(CultureInfo.InvariantCulture);
    }

    private SceneObject CreateLock()
    {
        var highest = Object.GetAll<Widget>(withInactive: true).Max(static widget => widget.Depth);
        var made = m_lockTemplate!.Make(Stage, Object);
        made.SetLocal(new Vector3(m_positionOffset, Object.Position.Z), Quaternion.Identity, Vector3.One);
        made.Require<Panel>().Depth = highest + 1;
        return made;
    }

    /// <summary>What was missing may have been earned since the last look: then the button opens under the finger.</summary>
    private void OnPressed()
    {
        if (PrequisiteErrors is { valid: false } && UIPrerequisitesManager.instance is { } manager)
            UpdateLockStatus(manager);
    }

    /// <summary>A button that is switched off hears no clicks; the area below it does.</summary>
    private void OnClicked()
    {
        if (PrequisiteErrors is { valid: false })
            PrerequisitesValidator.DisplayError(this, PrequisiteErrors);
    }
}
