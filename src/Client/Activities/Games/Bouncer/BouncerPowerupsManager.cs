using System.Numerics;

namespace Nuvra.Activities.Bouncer;

/// <summary>Offers power-ups, one at a time, and brings what belongs to them: a second ball, flippers.</summary>
public class BouncerPowerupsManager : Component
{
    [Bind("/Interface/Powerups/Powerup")] private BouncerPowerup m_powerupIconPrefab = null!;
    [Bind("Instatiables/PowerupBallContainer")] private SceneObject m_powerupBallContainerPrefab = null!;
    [Bind("Flippers")] private BouncerFlippers m_flippers = null!;
    [Bind("Camera")] private Camera m_gameCamera = null!;
    private BouncerSettings m_settings = null!;
    private SceneObject? m_powerupBallContainerInstance;

    public event Action<BouncerPowerup>? OnPowerupClicked;
    public event Action<BouncerPowerup>? OnPowerupFinished;

    /// <summary>The one that is offered or lasts.</summary>
    public BouncerPowerup? CurrentPowerup { get; private set; }
    public bool isPowerupIconVisible => CurrentPowerup != null;
    public bool isPowerupActive { get; private set; }
    public BouncerBall? powerupBall { get; private set; }
    public SceneObject? powerupBallShadow { get; private set; }

    public void Init(BouncerSettings settings)
    {
        m_settings = settings;
        m_flippers.Init(settings.Numbers.FlippersHeight, settings.Numbers.FlippersUpSpeed, settings.Numbers.FlippersDownSpeed);
    }

    public void CreateRandomPowerup()
    {
        if (CurrentPowerup != null)
            DestroyPowerup();
        var layer = m_powerupIconPrefab.Object.Parent!;
        var icon = m_powerupIconPrefab.Object.Copy(layer).Require<BouncerPowerup>();
        icon.Object.Active = true;
        var place = Object.ToWorld(new Vector3(Stage.Random.Range(-1f, 1f), 0.5f + Stage.Random.Range(-0.2f, 0.2f), 0));
        var shown = Utils.ToInterface(place, m_gameCamera, layer);
        var unit = Utils.ToInterface(place + Vector3.UnitY, m_gameCamera, layer).Y - shown.Y;
        icon.Init(m_settings.PowerupTimes[(BouncerPowerup.PowerupType)Stage.Random.Range(0, m_settings.PowerupTimes.Count)], shown, m_settings.Numbers.PowerupInGameIconScale * unit);
        icon.OnPowerupClicked += Take;
        CurrentPowerup = icon;
    }

    /// <summary>Ends what is offered or lasts.</summary>
    public void DestroyPowerup()
    {
        if (CurrentPowerup == null)
            return;
        isPowerupActive = false;
        m_flippers.Disable();
        m_powerupBallContainerInstance?.Destroy();
        (m_powerupBallContainerInstance, powerupBall, powerupBallShadow) = (null, null, null);
        CurrentPowerup.Object.Destroy();
        CurrentPowerup = null;
    }

    public void AdjustFlippersPositions(float leftWall, float rightWall) =>
        m_flippers.AdjustToLevel(leftWall - m_settings.Numbers.FlippersHorizontalOffset, rightWall + m_settings.Numbers.FlippersHorizontalOffset);

    protected override void OnFrameStep()
    {
        if (CurrentPowerup is not { state: BouncerPowerup.State.Disappearing or BouncerPowerup.State.Finished } ended)
            return;
        OnPowerupFinished?.Invoke(ended);
        DestroyPowerup();
    }

    private void Take(BouncerPowerup icon)
    {
        isPowerupActive = true;
        if (icon.m_powerupType == BouncerPowerup.PowerupType.Flippers)
            m_flippers.Enable();
        else if (icon.m_powerupType == BouncerPowerup.PowerupType.MultiBall)
            SpawnBall();
        OnPowerupClicked?.Invoke(icon);
    }

    private void SpawnBall()
    {
        m_powerupBallContainerInstance = m_powerupBallContainerPrefab.Copy(Object);
        m_powerupBallContainerInstance.Active = true;
        powerupBallShadow = m_powerupBallContainerInstance.Child("PowerupBallShadow");
        powerupBall = m_powerupBallContainerInstance.Child("PowerupBall")!.Require<BouncerBall>();
        powerupBall.ballRigidBody.Position = Object.ToWorld(new Vector3(Stage.Random.Range(-1f, 1f), 2, 5));
    }
}
