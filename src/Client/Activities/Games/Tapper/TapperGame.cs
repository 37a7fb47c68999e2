/*
 * Runs a play as a state machine. Init builds the pools and must come first, since gameData and
 * progression are null before it; PrepareGame then borrows the player's figure and sets the
 * gravity, and AvatarIntro leads to GameStarted. While playing, OnStep asks the progression
 * whether to throw, and the thrown objects report taps and slips through events, which switch to
 * Grabbing or Striking until the animation ends. When the progression is over, AvatarOutro shows
 * the reason, and Ended gives back what was borrowed and tells the activity.
 */
using System.Globalization;
using System.Numerics;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;
using Sound = Nuvra.Activities.Tapper.TapperGameData.Sound;

namespace Nuvra.Activities.Tapper;

/// <summary>Throws things into the air, and counts what is done with them.</summary>
public class TapperGame : StateComponent<TapperGame.State>
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        GameStarted = 2,
        Ended = 3,
        PrepareGame = 4,
        AvatarIntro = 5,
        Grabbing = 6,
        Striking = 7,
        AvatarOutro = 8,
    }

    private const string ANIM_INTRO = "tapper_start";
    private const string ANIM_IDLE = "tapper_idle";
    private const string ANIM_GRAB = "tapper_grab";
    private const string ANIM_STRIKE = "tapper_strike";

    /// <summary>From here on the cook is in a hurry.</summary>
    private const int LAST_SECONDS = 10;

    /// <summary>Seconds in which one sees what ended the play.</summary>
    private const float OUTRO = 1.5f;

    [Bind("/")] private TapperActivity m_activity = null!;
    [Bind("ObjectsContainer")] private SceneObject m_objectsContainer = null!;
    [Bind("AvatarContainer")] private SceneObject m_avatarContainer = null!;
    [Bind("Effects")] private Moments m_effects = null!;
    [Bind("/Interface/TapperScreen/Points")] private Moments m_points = null!;
    [Bind("/Interface/TapperScreen/Ending")] private Banner m_ending = null!;
    [Bind("/Place/Cook")] private Onlooker m_cook = null!;
    private TapperObject[] m_templates = [];
    private Pool<TapperObject>[] m_pools = [];
    private (float time, float weight)[] m_templateChances = [];
    private (float time, float weight)[] m_pointChances = [];
    private PlayerAvatarOverride? m_currentAvatar;
    /// <summary>
    /// Null while the world's gravity is its own; otherwise the value that GiveBack has to restore.
    /// </summary>
    private Vector3? m_originalGravity;
    private int m_spawnedObjects;

    public TapperGameData gameData { get; private set; } = null!;
    public TapperProgression progression { get; private set; } = null!;

    /// <summary>
    /// Grabbing and Striking count as play too, so the clock, the throws and the taps go on during
    /// those animations.
    /// </summary>
    private bool isPlaying => m_state is State.GameStarted or State.Grabbing or State.Striking;

    public void Init(TapperGameData data)
    {
        SetState(State.Loading);
        gameData = data;
        progression = new TapperProgression(data);
        MusicManager.instance?.Play(data.Sounds[Sound.Music], -1);
        m_templates = [.. Object.GetAll<TapperObject>(withInactive: true)];
        // Has to run before the chances are read from the templates below. Names are compared
        // without outer spaces and case; an item without a template is skipped, and a template
        // without an item keeps its own values.
        foreach (var item in data.Items)
            if (Array.Find(m_templates, template => template.Object.Name.Trim().Equals(item.PrefabName.Trim(), StringComparison.OrdinalIgnoreCase)) is { } template)
                (template.probability, template.score, template.timeBeforeActive) = (item.Probability, item.Value, item.TimeToActivate);
        m_templateChances = Array.ConvertAll(m_templates, static template => (template.timeBeforeActive, template.probability));
        // Each point weighs the same, so those whose time has come are equally likely.
        m_pointChances = Array.ConvertAll(data.SpawnPoints, static point => (point.TimeBeforeActive, 1f));
        m_pools = Array.ConvertAll(m_templates, template => new Pool<TapperObject>(template, m_objectsContainer));
        // Each pool is filled up to the whole limit, because everything in the air may come from
        // one template. This comes before the loop below, which attaches the handlers only to
        // objects that are in the container by then, inactive ones included.
        foreach (var pool in m_pools)
            pool.Fill(data.MaximumItemsOnScreen);
        foreach (var thrown in m_objectsContainer.GetAll<TapperObject>(withInactive: true))
        {
            thrown.OnTapperObjectClickedEvent += OnObjectClicked;
            thrown.OnTapperObjectSlippedEvent += OnObjectSlipped;
        }
    }

    public void Reset()
    {
        // Clears the air before the new progression starts, then goes straight on to AvatarIntro;
        // the first play waits there for the screen to finish its fade.
        foreach (var pool in m_pools)
            pool.Clear();
        progression = new TapperProgression(gameData);
        m_activity.UpdateLives(gameData.Lives);
        m_activity.UpdateMultiplier(1, 0);
        SetState(State.PrepareGame);
        SetState(State.AvatarIntro);
    }

    /// <summary>The figure and the world's gravity.</summary>
    public void GiveBack()
    {
        // Reached from Ended, from an abort and from the activity's cleanup, so it may run twice:
        // the second time both fields are null and nothing happens.
        ReleaseAvatar();
        if (m_originalGravity is { } gravity)
            Stage.Physics.Gravity = gravity;
        m_originalGravity = null;
    }

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.PrepareGame:
                TakeAvatar();
                // Keeps the value saved first. After a Reset in the middle of a play the world
                // already has the game's gravity, which must not be taken for the original.
                m_originalGravity ??= Stage.Physics.Gravity;
                Stage.Physics.Gravity = m_originalGravity.Value with { Y = gameData.Gravity };
                m_cook.SetMood("Cooking");
                break;
            case State.AvatarIntro:
                PlayAnimation(ANIM_INTRO);
                break;
            case State.GameStarted:
                Play(Sound.GameStart);
                PlayAnimation(ANIM_IDLE);
                break;
            case State.Grabbing:
                PlayAnimation(ANIM_GRAB);
                break;
            case State.Striking:
                Play(Sound.LifeLost);
                PlayAnimation(ANIM_STRIKE);
                m_effects.Play("Bonk");
                break;
            case State.AvatarOutro:
                Play(Sound.GameEnd);
                // Lives left over mean that the clock ended the play; none left means that the
                // bombs did.
                m_ending.Show(StringManager.Format(progression.Lives > 0 ? "TAPPER__TIME" : "TAPPER__HOT"));
                break;
            case State.Ended:
                GiveBack();
                m_activity.GameEnded();
                break;
        }
    }

    protected override void OnStep()
    {
        // The pattern also matches a missing figure or animation, so without a figure these states
        // end at the next step instead of holding up the play.
        if (m_state is State.AvatarIntro or State.Grabbing or State.Striking && m_currentAvatar?.animation is not { Playing: true })
            SetState(State.GameStarted);
        if (m_state == State.AvatarOutro && m_timer >= OUTRO)
            SetState(State.Ended);
        if (!isPlaying)
            return;
        // Step moves the clock before Over is read, and it returns false once the play is over. A
        // last bomb tapped between two steps is therefore noticed here, and nothing more is
        // thrown.
        var isThrowing = progression.Step(App.Clock.Delta, CountFlying());
        if (progression.Over)
            SetState(State.AvatarOutro);
        else if (isThrowing)
            Throw();
        // With 60 seconds of play the mood is set on each step from second 50 on.
        if (gameData.Time - progression.GameTimer <= LAST_SECONDS)
            m_cook.SetMood("Hurrying");
    }

    /// <summary>
    /// Objects waiting in the pools lie in the same container but are inactive, so the active
    /// children are those in the air, bombs included. Step compares the result with
    /// MaximumItemsOnScreen.
    /// </summary>
    private int CountFlying()
    {
        var flying = 0;
        for (var i = 0; i < m_objectsContainer.Children.Count; i++)
            if (m_objectsContainer.Children[i].Active)
                flying++;
        return flying;
    }

    private void Throw()
    {
        Play(Sound.Fly);
        var template = progression.Draw(m_templateChances, Stage.Random.Range(0f, 1f));
        var point = progression.Draw(m_pointChances, Stage.Random.Range(0f, 1f));
        // Draw gives -1 while no entry's time has come. The spawn timer has already gone back to
        // zero, so the next try waits a whole interval.
        if (template < 0 || point < 0)
            return;
        // The running number chooses the depth at which the object flies: 1, 2, 3 and 4 give 0,
        // 0.42, 0.84 and -0.42, then it starts again.
        m_pools[template].Take().Init(++m_spawnedObjects, gameData.SpawnPoints[point], gameData.HeightToDestroy);
        m_cook.React("Throwing");
    }

    private void OnObjectClicked(TapperObject thrown, bool isFinal)
    {
        // Objects still in the air during the outro can be pressed, but count for nothing.
        if (!isPlaying)
            return;
        var place = thrown.Object.LocalPosition;
        if (thrown.type == TapperObject.Type.Bomb)
        {
            // Only the name tells big from small. Both cost one life and the multiplier; the big
            // one has its own sound and effects.
            var isBig = thrown.Object.Name.StartsWith("BigBomb", StringComparison.Ordinal);
            progression.TapBomb();
            m_effects.Play(isBig ? "BigBombTap" : "BombTap", place);
            m_activity.UpdateLives(progression.Lives);
            Play(isBig ? Sound.BigBomb : Sound.SmallBomb);
            if (isBig)
            {
                m_effects.Play("Tears");
                m_cook.React("Weeping", strong: true);
            }
        }
        else
        {
            ActivityManager.instance?.m_eventsManager.ReportEvent("tapper-item-clicked", 1, true, false);
            // The tap that raises the multiplier is already paid at the new rate: with five taps
            // to a step, the fifth on an item worth 2 brings 4 at the start, not 2.
            var points = progression.TapItem(thrown.score);
            m_effects.Play(isFinal ? "Done" : "ItemTap", place);
            m_points.PlayOver("Number", thrown.Object.Position, $"+{points.ToString("0.##", CultureInfo.InvariantCulture)}");
            Play(Sound.FinalTap);
            // After a tap the step is 0 only if the multiplier has just gone up.
            if (progression.MultiplierStep == 0)
                m_cook.React("Cheering", strong: true);
        }
        m_activity.UpdateMultiplier(progression.Multiplier, progression.MultiplierStep);
        // A tap during Striking still scores, but does not cut that animation short.
        if (m_state != State.Striking)
            SetState(State.Grabbing);
    }

    private void OnObjectSlipped(TapperObject thrown)
    {
        // A bomb that falls costs nothing. An item that falls costs the multiplier, but no life.
        if (!isPlaying || thrown.type == TapperObject.Type.Bomb)
            return;
        progression.ResetMultiplier();
        m_activity.UpdateMultiplier(1, 0);
        SetState(State.Striking);
    }

    private void Play(Sound sound) => ActivityBase.PlaySound(gameData.Sounds[sound]);

    // ---- The player's own figure

    private void TakeAvatar()
    {
        // Stays null without a player or a figure; the animation calls and ReleaseAvatar then do
        // nothing.
        m_currentAvatar = Player.instance?.avatar?.GetAvatarOverride();
        if (m_currentAvatar == null)
            return;
        m_currentAvatar.sceneObject.SetParent(m_avatarContainer, Keep.Nothing);
        m_currentAvatar.sceneObject.SetLayer(m_avatarContainer.Layer);
        m_currentAvatar.visual.Show();
        m_currentAvatar.visual.HideItem(Slot.Car);
    }

    private void ReleaseAvatar()
    {
        if (m_currentAvatar == null)
            return;
        // Undoes the hiding from TakeAvatar while the figure is still held; clearing the field
        // last makes a second call harmless.
        m_currentAvatar.visual.ShowItem(Slot.Car);
        Player.instance?.avatar?.ReleaseAvatarOverride();
        m_currentAvatar = null;
    }

    private void PlayAnimation(string name) => m_currentAvatar?.animation?.CrossFade(name);
}
