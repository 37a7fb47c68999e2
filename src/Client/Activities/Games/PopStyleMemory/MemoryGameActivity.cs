using System.Numerics;
using System.Xml.Linq;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Activities.PopStyleMemory;

/// <summary>A film star is dressed, its stand-in is not. One looks, the curtain falls, and the stand-in has to wear the same.</summary>
public class MemoryGameActivity : ActivityBase
{
    public enum State
    {
        LoadingItems = 0,
        LoadingComplete = 1,
        Idle = 2,
        PrepareStage = 3,
        Init = 4,
        GameOver = 5,
    }

    private const int POSES = 5;
    private const float AVATAR_SCALE = 0.8f;
    private static readonly Vector3 s_playerPlace = new(0.7f, 0, 0);
    private static readonly Vector3 s_otherPlace = new(-0.6f, 0, 0);

    /// <summary>What is taken off before a round.</summary>
    private static readonly Slot[] s_bareSlots = [Slot.CostumeHead, Slot.Hair, Slot.Hat, Slot.TopBody, Slot.FullBody, Slot.LowerBody, Slot.Shoes];

    /// <summary>The garments and their pictures. They stay while the game runs, or each round would read them again.</summary>
    private static readonly string[] s_packages = ["wearables", "avatar-icons"];

    [Bind("AvatarsContainer")] private SceneObject m_avatarsContainer = null!;
    [Bind("MediumRotatingLoader")] private RotatingLoader m_loader = null!;
    private MemoryGameAvatar m_playerAvatar = null!;
    private MemoryGameAvatar? m_otherAvatar;
    private State m_state = State.Idle;

    public MemoryGameConfig config { get; private set; } = null!;
    public MemoryGameRules rules { get; private set; } = null!;

    // What one can choose from in this round.
    public List<MemoryGameItem> headItems { get; private set; } = [];
    public List<MemoryGameItem> bodyItems { get; private set; } = [];
    public List<MemoryGameItem> legsItems { get; private set; } = [];
    public List<MemoryGameItem> shoesItems { get; private set; } = [];

    protected override string reportName => "memory";

    protected override void Init(XDocument document)
    {
        activityName = "memory-activity";
        foreach (var package in s_packages)
        {
            PackageManager.instance!.Hold(package);
            PackageManager.instance[package]?.Get();
        }
        config = new MemoryGameConfig(document.Root!);
        rules = new MemoryGameRules(config);
        var record = FindRecord();
        m_playerAvatar = InitAvatar(MemoryGameAvatar.Create(record?.gender ?? default, record?.skinTone ?? 0), s_playerPlace);
        SetState(State.Init);
    }

    protected override void Reset()
    {
        m_playerAvatar.Object.Active = true;
        rules = new MemoryGameRules(config);
        SetState(State.PrepareStage);
    }

    protected override void Cleanup()
    {
        foreach (var package in s_packages)
            PackageManager.instance?.Release(package);
    }

    /// <param name="aborted">Without a result.</param>
    public void Exit(bool aborted)
    {
        m_playerAvatar.Object.Active = false;
        if (m_otherAvatar != null)
            m_otherAvatar.Object.Active = false;
        DispatchActivityComplete(aborted);
    }

    public void Play(MemoryGameConfig.Sounds sound) => PlaySound(config.SoundIds[sound]);

    /// <summary>Puts something on the stand-in. A hat takes the place of hair, and hair that of a hat.</summary>
    public void Equip(MemoryGameItem item)
    {
        var slot = item.data.typeData.slot;
        m_playerAvatar.ClearSlot(slot == Slot.Hat ? Slot.Hair : slot);
        if (slot is Slot.Hair or Slot.Hat)
            m_playerAvatar.ClearSlot(Slot.Hat);
        m_playerAvatar.EquipItem(item);
    }

    /// <summary>Head, top, trousers, shoes: true for each that is right.</summary>
    public bool[] CompareAvatars() => MemoryGameRules.Compare(m_playerAvatar.GetItemAtSlot, m_otherAvatar!.GetItemAtSlot);

    public void SetScore(bool[] results, int multiplier) => AddScore(rules.Judge(results, multiplier));

    /// <summary>What both do when it is known how alike they look.</summary>
    public void LetAvatarsReact(string player, string other)
    {
        m_playerAvatar.Play(player);
        m_otherAvatar!.Play(other);
    }

    /// <summary>Ends a round.</summary>
    public void Progress()
    {
        rules.Progress();
        SetState(rules.lost ? State.GameOver : State.PrepareStage);
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.Init when !Array.Exists(s_packages, static package => PackageManager.instance![package] is { expected: true }):
                SetState(State.PrepareStage);
                PlayMusic(config.SoundIds[MemoryGameConfig.Sounds.Music]);
                DispatchLoadingComplete();
                break;
            case State.PrepareStage:
                SetState(State.LoadingItems);
                break;
            case State.LoadingItems when ProcessLoadingItems(headItems) && ProcessLoadingItems(bodyItems) && ProcessLoadingItems(legsItems) && ProcessLoadingItems(shoesItems):
                SetState(State.LoadingComplete);
                break;
            case State.LoadingComplete:
                SetState(State.Idle);
                break;
        }
    }

    private void SetState(State state)
    {
        m_state = state;
        if (state is State.LoadingItems or State.LoadingComplete or State.Init)
            m_loader.Object.Active = state == State.LoadingItems;
        switch (state)
        {
            case State.LoadingItems:
                m_loader.Play();
                headItems = CreateItemsFromList(config.itemsHead);
                bodyItems = CreateItemsFromList(config.itemsBody);
                legsItems = CreateItemsFromList(config.itemsLegs);
                shoesItems = CreateItemsFromList(config.itemsShoes);
                break;
            case State.LoadingComplete:
                ResetAvatar(m_otherAvatar!);
                ResetAvatar(m_playerAvatar);
                RandomizeAvatar(m_otherAvatar!);
                m_menuManager!.SetScreen("MemoryGameScreen", "ready", true, null);
                break;
            case State.PrepareStage:
                CreateOtherAvatar();
                m_menuManager!.SetScreen("MemoryGameScreen", "reset", true, null);
                break;
            case State.GameOver:
                Exit(false);
                break;
        }
    }

    // ---- What there is to wear

    private List<MemoryGameItem> CreateItemsFromList(string[] ids)
    {
        var left = ids.ToList();
        List<MemoryGameItem> drawn = [];
        while (drawn.Count < rules.numberOfItemsPerCategory && left.Count > 0)
        {
            var place = Stage.Random.Range(0, left.Count);
            drawn.Add(new MemoryGameItem(left[place]));
            left.RemoveAt(place);
        }
        return drawn;
    }

    /// <summary>True when all that can be had is there.</summary>
    private static bool ProcessLoadingItems(List<MemoryGameItem> list)
    {
        var isComplete = true;
        for (var i = list.Count - 1; i >= 0; i--)
        {
            list[i].Update();
            if (list[i].failed)
            {
                App.Log.Warning($"[MemoryGameActivity] Could not load item {list[i].id}!");
                list.RemoveAt(i);
            }
            else
                isComplete &= list[i].ready;
        }
        return isComplete;
    }

    // ---- The two

    private void CreateOtherAvatar()
    {
        m_otherAvatar?.Object.Destroy();
        var gender = Stage.Random.Range(0f, 1f) >= 0.5f ? AvatarModel.Gender.Female : AvatarModel.Gender.Male;
        m_otherAvatar = InitAvatar(MemoryGameAvatar.Create(gender, Stage.Random.Range(0, 3)), s_otherPlace);
    }

    private MemoryGameAvatar InitAvatar(MemoryGameAvatar avatar, Vector3 position)
    {
        avatar.Object.SetParent(m_avatarsContainer, Keep.Nothing);
        avatar.Object.SetLocal(position, Quaternion.Identity, new Vector3(AVATAR_SCALE));
        avatar.Object.SetLayer(m_avatarsContainer.Layer);
        avatar.avatarAnimation.SetMode(AvatarAnimation.AnimationMode.ManualOverride);
        Pose(avatar);
        return avatar;
    }

    private void Pose(MemoryGameAvatar avatar) => avatar.Play($"photo_pose_{Stage.Random.Range(1, POSES + 1)}");

    private void ResetAvatar(MemoryGameAvatar avatar)
    {
        foreach (var slot in s_bareSlots)
            avatar.ClearSlot(slot);
        Pose(avatar);
    }

    private void RandomizeAvatar(MemoryGameAvatar avatar)
    {
        // Without any garment of a kind, both go in their plain ones.
        foreach (var list in (ReadOnlySpan<List<MemoryGameItem>>)[headItems, bodyItems, legsItems, shoesItems])
            if (list.Count > 0)
                avatar.EquipItem(list[Stage.Random.Range(0, list.Count)]);
    }
}
