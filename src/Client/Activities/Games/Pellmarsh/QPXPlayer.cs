using System.Numerics;

namespace Pellmarsh;

/// <summary>
/// Hops from cell to cell, a metre each, and rides on what carries it. The one that moves while the other has lost a life
/// shares its goal, so that one goes on where the other stopped.
/// </summary>
public class QPXPlayer : Component
{
    private const float NEAR = 0.1f;

    /// <summary>So far from its end a hop touches what floats there, and not yet the water below.</summary>
    private const float BRINK = 0.42f;
    private const float GLIDE_SPEED = 10;
    private const float SLIP_SPEED = 14;
    private const string STOP = "stop";

    private static float s_speedMultiplier = 1;

    /// <summary>Where the present hop ends, counted as the controller counts.</summary>
    private static Vector3 s_targetPosition;

    private QPXGameController? m_gameController;
    private ClipPlayer? m_clips;
    private SceneObject? m_attachedToObject;

    /// <summary>What it sat on before the present hop.</summary>
    private SceneObject? m_previousSeat;
    private Vector3 m_previousPosition;
    private float m_moveDelay;
    private string m_nextMove = STOP;
    private string m_currentMove = STOP;

    /// <summary>Rows so far.</summary>
    public int moveProgress { get; private set; }
    public bool isMoving { get; private set; }
    public bool isVictorious { get; private set; }

    /// <summary>For each new row.</summary>
    [Field] public int moveScore { get; set; } = 1;

    /// <summary>Metres a second; a hop takes as long as its clip at this speed.</summary>
    [Field] public float speed { get; set; } = 2.8f;

    /// <summary>Goes along with the figure, to keep it on the lane: walls.</summary>
    [Field] public SceneObject? moveLimits { get; set; }

    /// <summary>Cells on each side of the middle. Whoever was carried beyond them hops back in.</summary>
    [Field] public int reach { get; set; } = int.MaxValue;

    /// <summary>Height at which hops end.</summary>
    [Field] public float moveHeight { get; set; }
    [Field] public string animationMove { get; set; } = "";

    /// <summary>Plays on <see cref="coinClips"/>, over the hop.</summary>
    [Field] public string animationCoin { get; set; } = "";
    [Field] public ClipPlayer? coinClips { get; set; }
    [Field] public string animationSpawn { get; set; } = "";
    [Field] public string animationVictory { get; set; } = "";

    /// <summary>What one sees of it. When it is pulled onto something at once, this follows in a moment.</summary>
    [Field] public SceneObject? look { get; set; }

    /// <summary>One for each way to lose a life.</summary>
    [Field] public List<SceneObject> deathEffect { get; set; } = [];
    [Field] public bool isInvulnerable { get; set; }
    [Field] public List<string> soundMove { get; set; } = [];
    [Field] public List<string> soundCoin { get; set; } = [];

    private SceneObject Road => m_gameController!.Object.Parent!;

    /// <summary>Whatever it rides on.</summary>
    public Vector3 Place => Road.FromWorld(Object.Position);

    protected override void OnCreated()
    {
        s_speedMultiplier = 1;
        m_gameController = Stage.Lookup.First<QPXGameController>();
        m_clips = Object.Get<ClipPlayer>();
        s_targetPosition = Place;
    }

    protected override void OnFrameStep()
    {
        if (isVictorious)
            return;
        if (look != null && look.LocalPosition != Vector3.Zero)
            look.LocalPosition = look.LocalPosition.LengthSquared() < 1e-4f ? Vector3.Zero : look.LocalPosition * Math.Max(0, 1 - Stage.Clock.Delta * SLIP_SPEED);
        if (moveLimits != null)
            moveLimits.LocalPosition = new Vector3(Place.X, 0, 0);
        if (m_moveDelay > 0)
            m_moveDelay -= Stage.Clock.Delta * s_speedMultiplier;
        if (Stage.Clock.Scale > 0)
            ReadKeys();
        if (isMoving && m_attachedToObject == null)
        {
            var way = s_targetPosition - Object.LocalPosition;
            var distance = way.Length();
            if (distance > NEAR)
            {
                // However few pictures a second there are, none of them skips the brink.
                var most = distance > BRINK + NEAR ? distance - BRINK : distance;
                Object.LocalPosition += way * (Math.Min(most, Stage.Clock.Delta * speed * s_speedMultiplier) / distance);
                return;
            }
            Object.LocalPosition = s_targetPosition;
            if (Object.LocalPosition.X > moveProgress)
            {
                m_gameController!.ChangeScore(moveScore);
                moveProgress++;
            }
            isMoving = false;
        }
        if (!isMoving && m_nextMove != STOP && m_nextMove != m_currentMove)
        {
            Move(m_nextMove);
            m_nextMove = STOP;
        }
    }

    /// <summary>Arrows, or the letters that lie like them. Two ways at once are none.</summary>
    private void ReadKeys()
    {
        var across = Pressed(Key.Right, Key.D) - Pressed(Key.Left, Key.A);
        var along = Pressed(Key.Up, Key.W) - Pressed(Key.Down, Key.S);
        if (along == 0 && across != 0)
            Move(across > 0 ? "right" : "left");
        else if (across == 0 && along != 0)
            Move(along > 0 ? "forward" : "backward");

        int Pressed(Key arrow, Key letter) => IsDown(arrow) || IsDown(letter) ? 1 : 0;

        bool IsDown(Key key) => Stage.Input.IsDown(key) || Stage.Input.WentDown(key);
    }

    public void Move(string direction)
    {
        if (isVictorious)
            return;
        if (isMoving || m_moveDelay > 0)
        {
            m_nextMove = direction;
            return;
        }
        m_currentMove = direction;
        // A word that waited through an earlier hop would lead somewhere else later.
        m_nextMove = STOP;
        var (yaw, way) = direction.ToLowerInvariant() switch
        {
            "forward" => (0f, Vector3.UnitX),
            "backward" => (180, -Vector3.UnitX),
            "right" => (90, -Vector3.UnitZ),
            "left" => (-90, Vector3.UnitZ),
            _ => (Object.LocalEuler.Y, Vector3.Zero),
        };
        if (m_attachedToObject != null && way.Z != 0)
        {
            // Beside a back there is only water.
            if (FindSeat(m_attachedToObject, way.Z) is { } seat)
                AttachToThis(seat);
        }
        else
        {
            m_previousSeat = m_attachedToObject;
            if (m_attachedToObject != null)
                Detach();
            isMoving = true;
            Object.LocalEuler = new Vector3(0, yaw, 0);
            var cell = ToCell(Object.LocalPosition + way);
            s_targetPosition = new Vector3(cell.X, moveHeight, Math.Clamp(cell.Z, -reach, reach));
            m_previousPosition = ToCell(Object.LocalPosition);
        }
        if (m_clips != null && animationMove.Length > 0)
        {
            m_clips.SetSpeed(animationMove, speed * s_speedMultiplier);
            m_clips.Stop();
            m_clips.Play(animationMove);
        }
        Sound(soundMove);
    }

    /// <summary>The next place on the same thing, towards one side of the way.</summary>
    private SceneObject? FindSeat(SceneObject seat, float side)
    {
        SceneObject? next = null;
        foreach (var other in seat.Parent!.Children)
            if (other.Get<QPXBlock>() != null && Ahead(other) > 0 && (next == null || Ahead(other) < Ahead(next)))
                next = other;
        return next;

        float Ahead(SceneObject other) => (other.Position.Z - seat.Position.Z) * side;
    }

    /// <summary>Halves go to the even number.</summary>
    public static Vector3 ToCell(Vector3 place) => new(MathF.Round(place.X), place.Y, MathF.Round(place.Z));

    /// <summary>Back to where the hop began, and back in its clip.</summary>
    public void CancelMove(float moveDelayTime)
    {
        if (animationMove.Length > 0)
            m_clips?.SetSpeed(animationMove, -speed * s_speedMultiplier);
        s_targetPosition = m_previousPosition;
        m_moveDelay = moveDelayTime;
        // It has gone on, and beside it there is only water.
        if (m_previousSeat.Exists())
            AttachToThis(m_previousSeat);
    }

    public void ChangeHeight(SceneObject target)
    {
        moveHeight = Road.FromWorld(target.Position).Y;
        s_targetPosition.Y = moveHeight;
    }

    public void AddCoin(int value)
    {
        m_gameController!.ChangeScore(value);
        if (coinClips != null && animationCoin.Length > 0)
        {
            coinClips.Stop();
            coinClips.Play(animationCoin);
        }
        Sound(soundCoin);
    }

    public void Die(int deathType)
    {
        if (isInvulnerable || !Object.Active)
            return;
        if (m_attachedToObject != null)
            Detach();
        if (deathEffect.Count > 0)
            deathEffect[deathType].Copy(Object.Parent, Object.Position, Object.Rotation).Active = true;
        Object.Active = false;
        m_gameController!.ChangeLives(-1);
    }

    public void Spawn()
    {
        Object.Active = true;
        // Where it was on its way to before may be the next road.
        isMoving = false;
        m_nextMove = STOP;
        if (animationSpawn.Length > 0)
            m_clips?.Play(animationSpawn);
    }

    public void SetPlayerSpeed(float value)
    {
        s_speedMultiplier = value;
        m_clips?.SetSpeed(animationMove, speed * value);
        coinClips?.SetSpeed(animationCoin, value);
    }

    public void AttachToThis(SceneObject thing)
    {
        var before = Object.Position;
        m_attachedToObject = thing;
        Object.SetParent(thing);
        Object.LocalPosition = Vector3.Zero;
        isMoving = false;
        if (look != null)
            look.LocalPosition += Object.FromWorld(before);
    }

    public void AttachAnimation(SceneObject thing) => Run(GlideTo(thing));

    private IEnumerator<Wait> GlideTo(SceneObject thing)
    {
        while (thing.Exists() && Vector3.Distance(Object.Position, thing.Position) > NEAR)
        {
            Object.Position = Vector3.Lerp(Object.Position, thing.Position, Stage.Clock.Delta * GLIDE_SPEED);
            yield return Wait.NextPhysicsStep;
        }
        if (thing.Exists())
            Object.Position = thing.Position;
    }

    /// <summary>What carries it hangs on what moves, and that beside the lanes.</summary>
    public void Detach()
    {
        m_attachedToObject = null;
        Object.SetParent(Object.Parent?.Parent?.Parent);
    }

    public void Victory()
    {
        isVictorious = true;
        if (animationVictory.Length > 0)
            m_clips?.Play(animationVictory);
    }

    /// <summary>As before the first hop.</summary>
    public void GoBack(Vector3 start)
    {
        StopCoroutines();
        m_attachedToObject = null;
        Object.SetLocal(start, Quaternion.Identity, Vector3.One);
        s_targetPosition = m_previousPosition = start;
        s_speedMultiplier = 1;
        isMoving = isVictorious = false;
        moveProgress = 0;
        moveHeight = start.Y;
        m_moveDelay = 0;
        m_nextMove = m_currentMove = STOP;
        if (look != null)
            look.LocalPosition = Vector3.Zero;
    }

    private void Sound(List<string> sounds)
    {
        if (sounds.Count > 0)
            ActivityBase.PlaySound(sounds[Stage.Random.Range(0, sounds.Count)]);
    }
}
