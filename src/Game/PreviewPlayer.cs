using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Goals;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;
using Nuvra.Engine.Desktop;

namespace Nuvra.Program;

/// <summary>A screen or popup that the client lists.</summary>
internal sealed record PreviewScreen(string Name, string Template, bool IsPopup)
{
    public bool IsMeant(string name) => name == "all" || Name.Equals(name, StringComparison.OrdinalIgnoreCase)
        || Template.Equals(name, StringComparison.OrdinalIgnoreCase) || Template.StartsWith(name + ":", StringComparison.OrdinalIgnoreCase);

    /// <summary>Popups have a package for each language, "ui_popups_en_us".</summary>
    public bool IsMadeFrom(string template) => template == Template
        || IsPopup && template.StartsWith("ui_popups_", StringComparison.Ordinal) && template.EndsWith(Template[Template.IndexOf(':')..], StringComparison.Ordinal);
}

/// <summary>Plays the real game up to the world, quicker than a player could, and opens one screen after another.</summary>
internal sealed class PreviewPlayer
{
    private const float Frame = 1 / 60f;

    /// <summary>Seconds of the game; whoever is not in the world by then will never be.</summary>
    private const float LongestStart = 60;

    /// <summary>Most popups show a text; this one says something that every player may read.</summary>
    private const string SomeText = "POPUP_EXIT_CONFIRMATION";

    private const string SomeMission = "viz-ducklings-lost";

    /// <summary>The story of the beach, and the task of the level that one has.</summary>
    private static readonly string[] s_overMissions = ["viz-ducklings-party", "ranked-8"];

    /// <summary>Screens that tell of a play.</summary>
    private static readonly string[] s_afterGames = ["ActivityOverScreen", "LeaderboardScreen"];

    private readonly Session m_session;
    private readonly Stage m_stage;
    private readonly GameWindow m_window;
    private readonly PreviewPair m_pair;
    private readonly PreviewFriends m_friends;
    private readonly PreviewAlbum m_album;
    private readonly bool m_isNew;

    /// <param name="session">The running client.</param>
    /// <param name="window">What it is drawn in.</param>
    /// <param name="isNew">Somebody who has nothing yet and knows nobody.</param>
    public PreviewPlayer(Session session, GameWindow window, bool isNew)
    {
        m_isNew = isNew;
        m_session = session;
        m_stage = session.Stage;
        m_window = window;
        m_friends = new PreviewFriends(session, PlayUntil);
        m_pair = new PreviewPair(session, m_friends, PlayUntil);
        m_album = new PreviewAlbum(m_stage, Play, PlayUntil);
        session.Begin();
        PlayUntil(static () => Player.instance is { ready: true }, "an avatar");
        GrowUp(isNew);
        PlayUntil(static () => Game.instance is { idle: true }, "the world");
        if (!isNew)
        {
            CollectStickers();
            WinGames();
        }
        Play(1);
    }

    /// <summary>Somebody who has played for some weeks has more to show. It happens before the world looks at it, so nothing is celebrated.</summary>
    private static void GrowUp(bool isNew)
    {
        if (Player.instance?.avatar?.data is not { } record)
            return;
        // Whoever meets a story for the first time is told of it, over everything else.
        record.missions = Array.ConvertAll(s_overMissions, static name => new MissionStateModel { guid = name, state = MissionStateModel.MissionStatus.Claimed });
        record.SetTrackedEvent("last_daily_reward", 10);
        // Otherwise today's gift would lie before whatever is looked at.
        record.SetTrackedEvent("ftue", 0);
        DailyBonusManager.instance?.DispatchClaimed();
        if (isNew)
            return;
        record.AddCurrency("coins", 4500);
        record.SetExpAtZone(AvatarModel.GENERAL_LEVEL, 8.4f);
        foreach (var (city, stars) in new[] { ("viz", 4.7f), ("london", 2.3f), ("kruger", 3.5f), ("devad", 1.2f), ("hollywood", 0.6f) })
            record.SetExpAtZone(city, stars);
        Array.ForEach(["viz-room-2", "london-room-1", "devad-room-1"], record.AddRoom);
        BuffsManager.instance?.StartBuff("double-xp");
        foreach (var garment in FittingRoom.Garments)
            record.inventory.AddWearableItem(new InventoryWearableItemModel { guid = garment });
    }

    /// <summary>Medals, and plays of all games.</summary>
    private void WinGames()
    {
        if (Player.instance?.avatar?.data is not { guid: { } me } record)
            return;
        string[] games = [.. ActivityManager.instance!.activities.Keys];
        for (var i = 0; i < games.Length; i++)
            record.SetTrackedMostPlayedStatistics(games[i], 34 - 7 * i);
        foreach (var game in MultiplayerActivityManager.instance!.activityIds)
        {
            record.SetTrackedMultiplayerWinsStatistics(game, 12);
            record.SetTrackedMultiplayerTotalStatistics(game, 19);
        }
        foreach (var (medal, count) in new[] { ("alltime_gold", 1), ("alltime_silver", 3), ("alltime_bronze", 2), ("weekly_gold", 6), ("weekly_silver", 4), ("weekly_bronze", 11) })
            record.SetTrackedEvent($"statistics::{medal}", count);
        m_session.ChangeWorld(world => Array.ForEach(games, game => world.Scores.Add(game, me, 870)));
    }

    /// <summary>Of who owns nothing one would only see empty places.</summary>
    private static void CollectStickers()
    {
        foreach (var page in EmoticonManager.instance?.EmoticonAlbum?.pages ?? [])
            foreach (var sticker in page.items.Select(static item => item.value).Append(page.unlock!))
                Player.instance?.avatar?.data?.AddEmoticon(sticker);
    }

    /// <param name="screen">What to open.</param>
    /// <param name="parameter">Its parameter, and after each ">" the name of something to press; "Sender:*" is the first one whose path has that in it.</param>
    /// <param name="seconds">How long it plays first.</param>
    public Picture Draw(PreviewScreen screen, string parameter, float seconds)
    {
        var presses = parameter.Split('>');
        parameter = presses[0];
        if (PreviewFriends.AreSeenOn(screen.Name) && !m_isNew)
            m_friends.Invite();
        if (PreviewMissions.AreSeenOn(screen.Name) && !m_isNew)
            PreviewMissions.Begin();
        if (!m_isNew && (presses.Contains("PhotosTabButton") || presses.Contains("PostcardSelectButton")))
        {
            // The passport has the figure, as long as it is open.
            MenuManager.Instance?.SetScreen("HUD", true);
            m_album.Fill();
            m_friends.ShareAlbum();
        }
        var isAfterGame = s_afterGames.Contains(screen.Name);
        if (isAfterGame)
            FinishPlay();
        var isAtHome = screen.Name == "RoomCustomization";
        if (isAtHome)
        {
            Enter("viz-room-1");
            PlayerRoomManager.instance!.StartEditing();
        }
        var inventory = Player.instance!.avatar!.data!.inventory;
        var wardrobe = inventory.wearable;
        if (screen.Name == "ClothesCatalogScreen")
        {
            // Each shop looks like its city, and who owns everything sees no prices.
            parameter = parameter.Length > 0 ? parameter : "viz";
            Enter($"{parameter.Split('-')[0]}-landing");
            inventory.wearable = Array.FindAll(wardrobe, static item => item.equipped);
        }
        // "DailyBonus=7" has taken seven gifts already.
        if (screen.Name == "DailyBonus" && int.TryParse(parameter, out var gifts))
        {
            var me = Player.instance.avatar.guid!;
            m_session.ChangeWorld(world => world.Database.Change("INSERT OR REPLACE INTO dailyBonus (avatar, claims, claimedOn) VALUES (?1, ?2, 0)", me, gifts));
            DailyBonusManager.instance!.UpdateData();
        }
        // Without a present there is nothing to choose from.
        if (screen.Name.StartsWith("Present", StringComparison.Ordinal))
            PresentsManager.instance!.GivePresent("preview", [MakeReward(RewardModel.RewardType.Emoticon, "emoticon_013", 1), MakeReward(RewardModel.RewardType.Item, "sandcastle", 1), MakeReward(RewardModel.RewardType.Currency, "coins", 200)]);
        var isOfTwo = PreviewPair.Shows(screen.Name);
        if (isOfTwo)
            m_pair.Open(screen.Name, parameter);
        else if (screen.IsPopup)
            PopupManager.Instance?.Show(screen.Name, null, parameter.Length > 0 ? parameter : screen.Name.StartsWith("Mission", StringComparison.Ordinal) ? SomeMission : SomeText, false);
        else if (screen.Name == "EventScreen" && Enum.TryParse<EventModel.EventState>(parameter, out var state))
            PreviewEvents.Open(m_session, state);
        else if (!isAfterGame || MenuManager.Instance?.currentScreenName != screen.Name)
            MenuManager.Instance?.SetScreen(screen.Name, parameter, true, parameter == "RemotePassport" ? m_friends.Meet() : null);
        // The pictures of all clothes take their time.
        if (screen.Name == "ClothesCatalogScreen")
            PlayUntil(static () => MenuManager.Instance?.GetCurrentScreen() is ClothesCatalogScreen { state: ClothesCatalogScreen.State.Idle }, "the shop's pages");
        Play(seconds);
        foreach (var name in presses.Skip(1))
        {
            new SimulatedPointer(m_stage, input => Step(1, input)).Click(name.EndsWith('*') ? FindButton(name[..^1]) : name);
            Play(seconds);
        }
        if ((screen.IsPopup ? PopupManager.Instance?.currentPopupName : MenuManager.Instance?.currentScreenName) != screen.Name)
            m_stage.Log.Error($"[Preview] {screen.Name} does not stay open");
        var picture = m_window.TakeScreenshot();
        inventory.wearable = wardrobe;
        if (isOfTwo)
            m_pair.End();
        PopupManager.Instance?.CloseAllPopups();
        if (isAtHome)
        {
            PlayerRoomManager.instance!.StopEditing();
            Enter("viz-landing");
        }
        if (isAfterGame)
            GoBack();
        return picture;
    }

    private string FindButton(string part) =>
        m_stage.Lookup.All<Button>().FirstOrDefault(button => button.Object.Live && button.Object.Path.Contains(part, StringComparison.Ordinal))?.Object.Path ?? part;

    /// <summary>A mini-game, in the middle of a play.</summary>
    public Picture DrawGame(string package)
    {
        if (ActivityManager.instance!.activities.Values.FirstOrDefault(activity => activity.prefab.StartsWith(package + ":", StringComparison.Ordinal)) is not { } activity)
            return DrawGameForTwo(package);
        ActivityManager.instance.ShowStartActivityDialog(activity.id);
        Play(1);
        Game.instance!.StartActivity(activity.id, false);
        PlayUntil(static () => ActivityManager.instance.state == ActivityManager.State.ActivityRunning, activity.id);
        PlayMoves(package);
        var picture = m_window.TakeScreenshot();
        GoBack();
        return picture;
    }

    private Picture DrawGameForTwo(string package)
    {
        var games = MultiplayerActivityManager.instance!;
        m_pair.Begin(games.activityIds.First(id => games.GetDefinition(id)!.prefab.StartsWith(package + ":", StringComparison.Ordinal)), MultiplayerActivityManager.State.Playing);
        PlayMoves(package);
        var picture = m_window.TakeScreenshot();
        m_pair.End();
        return picture;
    }

    /// <summary>A place of the world, as one arrives there: "viz-landing", or "viz-landing=viz-ducklings-party@pier" with a mission, or a whole event, that runs and a place to stand.</summary>
    public Picture DrawPlace(string place, float seconds)
    {
        string[] parts = [.. place.Split('=', '@'), "", ""];
        // Without a mission the place is plain.
        PreviewEvents.Quiet();
        var decoration = PreviewEvents.Find(parts[1]);
        if (parts[1].Length > 0 && decoration.Length == 0)
            RunMission(parts[1]);
        Enter(parts[0], parts[2]);
        PreviewEvents.Decorate(decoration);
        Play(seconds);
        // A city that begins its story says so over everything else.
        PopupManager.Instance?.CloseAllPopups();
        Play(0.5f);
        return m_window.TakeScreenshot();
    }

    /// <summary>Alone, also if the player has done it already.</summary>
    private static void RunMission(string name)
    {
        var missions = MissionManager.instance!;
        foreach (var mission in missions.activeMissions)
            mission.state.state = MissionStateModel.MissionStatus.Claimed;
        if (missions.FindActiveMission(name) is { } known)
            known.state.state = MissionStateModel.MissionStatus.Active;
        else
            missions.StartMission(name, null, false);
        PopupManager.Instance?.CloseAllPopups();
    }

    /// <summary>A room belongs to the player, and is furnished.</summary>
    private void Enter(string zone, string spawnPoint = "")
    {
        if (PlayerRoomStore.instance!.GetRoomData(zone) == null)
            ChatManager.instance!.EnterRoom(zone, spawnPoint);
        else
        {
            var room = ZoneListManager.instance!.GetZone(zone)!;
            ChatManager.instance!.EnterPlayerRoom(PreviewHome.Furnish(room), room.zoneGroup!, null);
        }
        PlayUntil(() => ZoneManager.instance is { ready: true } zones && zones.data?.name == zone && MenuManager.Instance?.currentScreenName != "LoadingScreen", zone);
    }

    private void PlayMoves(string package) =>
        new InputScript(m_stage, input => Step(1, input), Frame) { Other = m_pair.Send }.Play(m_stage.Assets.Get<TextAsset>($"{package}:play")!.Text);

    private void GoBack()
    {
        Game.instance!.ResumeGame();
        PlayUntil(static () => Game.instance.idle, "the world");
    }

    /// <summary>Plays a game to its end, against all friends and for three rewards, until all of that is told.</summary>
    private void FinishPlay()
    {
        var activity = ActivityManager.instance!.activities.Values.First();
        activity.rewards = [new() { rewards = [MakeReward(RewardModel.RewardType.Currency, "coins", 25), MakeReward(RewardModel.RewardType.XP, "viz", 40), MakeReward(RewardModel.RewardType.Emoticon, "emoticon_001", 1)] }];
        m_session.ChangeWorld(world =>
        {
            for (var i = 0; i < m_friends.Guids.Count; i++)
                world.Scores.Add(activity.id, m_friends.Guids[i], 3400 - 250 * i);
        });
        Game.instance!.StartActivity(activity.id, false);
        PlayUntil(static () => ActivityManager.instance.state == ActivityManager.State.ActivityRunning, activity.id);
        ActivityBase.current!.SetScore(2480);
        ActivityBase.current.DispatchActivityComplete(false);
        PlayUntil(static () => MenuManager.Instance?.GetCurrentScreen() is ActivityOverScreen { state: ActivityOverScreen.State.Idle }, "the end of the result");
    }

    private static RewardModel MakeReward(RewardModel.RewardType type, string guid, int count)
    {
        var reward = new RewardModel { rewardType = type, guid = guid, count = count };
        reward.Init();
        return reward;
    }

    /// <summary>All garments, worn.</summary>
    public Picture DrawGarments() => new FittingRoom(m_stage, Play).Draw();

    private void PlayUntil(Func<bool> isThere, string place)
    {
        for (var time = 0f; !isThere(); time += Frame)
        {
            if (time > LongestStart)
            {
                m_stage.Log.Error($"[Preview] The client does not reach {place}; it stays at {Game.instance?.state.ToString() ?? "its start"}");
                break;
            }
            // The server has slow work to do here, over which the client must not lose its patience.
            Step(4);
        }
    }

    private void Play(float seconds)
    {
        for (var time = 0f; time < seconds; time += Frame)
            Step(1);
    }

    /// <param name="rest">Milliseconds for the server, which answers in real time.</param>
    /// <param name="input">What the player does.</param>
    private void Step(int rest, FrameInput? input = null)
    {
        m_stage.Step(input ?? new FrameInput(), Frame);
        Thread.Sleep(rest);
    }
}
