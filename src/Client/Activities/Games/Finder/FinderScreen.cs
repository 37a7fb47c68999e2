using System.Numerics;

namespace Nuvra.Activities.Finder;

/// <summary>The buttons, and the wheel that brings the sand nearer.</summary>
public class FinderScreen : MenuScreen
{
    [Bind("/")] private FinderActivity m_activity = null!;
    [Bind("/")] private FinderGame m_game = null!;
    [Bind("DraggableWidget")] private SceneObject m_draggable = null!;

    private FinderSettings Settings => m_activity.Config.Settings;

    protected override void OnShow(string? param, string? guid) => SetScale(Settings.zoomMin);

    protected override void OnButtonClicked(string name)
    {
        if (name == "FinderExitButton")
            m_game.Exit();
        else if (name == "HintButton")
            m_game.HintClicked();
        else if (name == "HintOSF-ExitButton")
            m_game.CancelHintOSF();
        else if (name == "HintOSF-ConfirmButton")
            m_game.ShowHint();
    }

    /// <summary>The offer of a hint goes before the game.</summary>
    public override bool OnEscape()
    {
        if (m_game.state != FinderGame.State.ConfirmHint)
            return base.OnEscape();
        m_game.CancelHintOSF();
        return true;
    }

    protected override void OnFrameStep()
    {
        var signal = Stage.Input.Wheel;
        var scale = m_draggable.LocalScale.X;
        if (signal < 0 && scale > Settings.zoomMin)
            ZoomOut();
        else if (signal > 0 && scale < Settings.zoomMax)
            ZoomIn();
        else
            return;
        ActivityBase.PlaySound(m_activity.Config.Sounds.Zoom);
    }

    private void ZoomIn() => SetScale(m_draggable.LocalScale.X * (1 + Settings.zoomStep));

    /// <summary>The farther away, the nearer to the middle: one ends with the whole beach.</summary>
    private void ZoomOut()
    {
        SetScale(m_draggable.LocalScale.X * (1 - Settings.zoomStep));
        m_draggable.LocalPosition *= Math.Clamp((m_draggable.LocalScale.X - Settings.zoomMin) / (Settings.zoomMax - Settings.zoomMin), 0, 1);
    }

    private void SetScale(float scale) => m_draggable.LocalScale = new Vector3(scale, scale, 1);
}
