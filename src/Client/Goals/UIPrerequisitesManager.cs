using System.Xml;

namespace Nuvra.Client.Goals;

/// <summary>Knows which buttons of the interface are locked, and until when. The buttons ask for themselves: see <see cref="ButtonPrerequisite"/>.</summary>
public class UIPrerequisitesManager : ManagerBase<UIPrerequisitesManager>
{
    public enum State
    {
        Instancing = 0,
        LoadingXml = 1,
        Loading = 2,
        Ready = 3,
    }

    /// <summary>Seconds from one look at a button to the next.</summary>
    public const float STATUS_TEST_INTERVAL = 10;

    private Dictionary<string, PrerequisiteModel[]> m_managedButtonIds = [];
    private AssetRequest? m_configRequest;
    private State m_state;

    protected override void OnInit() => SetState(State.Instancing);

    private void SetState(State next)
    {
        m_state = next;
        switch (next)
        {
            case State.LoadingXml:
                m_configRequest = PackageManager.instance!.GetAsset(DataPaths.Find("button_prerequisites"));
                break;
            case State.Loading:
                ResetStatus();
                break;
            case State.Ready:
                SetReady();
                break;
        }
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.Instancing when instance == this:
                SetState(State.LoadingXml);
                break;
            case State.LoadingXml when m_configRequest!.isComplete:
                // Without it all buttons are open.
                m_managedButtonIds = m_configRequest.result is TextAsset text ? Read(text) : [];
                SetState(State.Loading);
                break;
            case State.Loading:
                SetState(State.Ready);
                break;
        }
    }

    private static Dictionary<string, PrerequisiteModel[]> Read(TextAsset text)
    {
        try
        {
            return XMLHelper.LoadFromTextAsset(text)!.Root!.Elements()
                .ToDictionary(static button => XMLHelper.GetAttributeString(button, "id", "")!, DataCollection.GetCollection<PrerequisiteModel>);
        }
        catch (Exception fault) when (fault is XmlException or ArgumentException)
        {
            App.Log.Error($"[UIPrerequisitesManager] Could not read which buttons are locked, so none is ({fault.Message})");
            return [];
        }
    }

    public bool IsButtonManaged(string buttonId) => m_managedButtonIds.ContainsKey(buttonId);

    /// <summary>What the player lacks for a button; nothing for one that the configuration does not name.</summary>
    public PrerequisitesValidator.PrerequisiteErrors IsButtonValid(string buttonId) =>
        initialized && PrerequisitesValidator.instance != null && m_managedButtonIds.TryGetValue(buttonId, out var needed)
            ? PrerequisitesValidator.Validate(needed) : new PrerequisitesValidator.PrerequisiteErrors();

    /// <summary>Lets all locked buttons begin anew. Those that do not show do so by themselves, as soon as they are seen.</summary>
    public void ResetStatus()
    {
        foreach (var button in Stage.Lookup.All<ButtonPrerequisite>())
            if (IsButtonManaged(button.ButtonId))
                button.Init();
    }
}
