using System.Globalization;
using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Activities.LaneRunner;

/// <summary>The player's own figure runs before something, along three lanes, for as long as it can.</summary>
public class RunnerActivity : ActivityBase
{
    private const string SCREEN = "RunnerHudScreen";

    [Bind("RunnerGame")] private RunnerGame m_game = null!;
    [Bind("RunnerGame")] private ZoneLight m_light = null!;

    protected override string reportName => "runner";

    protected override void Init(XDocument config)
    {
        var parameters = RunnerParameters.Read(config);
        activityName = "runner-activity";
        var fog = XMLHelper.GetAttributeColor(config.Root, nameof(RunnerParameters.FogColor), 0.5f, 0.5f, 0.5f, 1);
        m_light.FogColor = new Vector3(fog.R, fog.G, fog.B);
        m_light.FogDensity = parameters.FogDensity;
        m_game.Init(this, parameters);
        DispatchLoadingComplete();
        m_menuManager?.SetScreen(SCREEN);
    }

    protected override void Reset()
    {
        m_game.Restart();
        m_menuManager?.SetScreen(SCREEN);
    }

    /// <summary>The way out leads straight back to the world.</summary>
    public void Abort()
    {
        m_game.EndGame();
        DispatchActivityComplete(true);
    }

    /// <summary>The figure has fallen, and everybody has seen it.</summary>
    public void Death() => DispatchActivityComplete(false);

    protected override void ReportAnalyticsActivityComplete(bool aborted)
    {
        var end = DescribeEnd(aborted);
        end["activityDistance"] = m_game.Progression.Distance.ToString(CultureInfo.InvariantCulture);
        Report($"{reportName}_activity_end", end);
    }
}
