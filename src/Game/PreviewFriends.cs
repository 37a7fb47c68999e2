using System.Numerics;
using System.Text.Json.Nodes;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Social;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Engine;
using Nuvra.Server;

namespace Nuvra.Program;

/// <summary>Gives whoever plays for the previews friends with faces of their own, and letters from them.</summary>
/// <param name="playUntil">Plays until something is so, and says what is missing if it never gets so.</param>
internal sealed class PreviewFriends(Session session, Action<Func<bool>, string> playUntil)
{
    /// <param name="Clothes">Names of items, with blanks between them.</param>
    /// <param name="Letters">The newest first, in English and Hebrew.</param>
    private sealed record Friend(string Name, AvatarModel.Gender Gender, int SkinTone, string Clothes, params string[] Letters);

    /// <summary>Far above the world.</summary>
    private static readonly Vector3 s_place = new(0, 2500, 0);

    private static readonly Friend[] s_friends =
    [
        new("Dana", AvatarModel.Gender.Female, 0, "hair-pigtails rainbow-tee tutu high-tops hair-bow", "D:Look who is surfing!|תראו מי גולש!:1", "D:Do you know this cat?|מכירים את החתול הזה?:7", ":Good morning!|בוקר טוב!:"),
        new("Omer", AvatarModel.Gender.Male, 2, "hair-curly football-shirt shorts high-tops headphones", "D:Tea at five?|תה בחמש?:2", ":I found a red leaf!|מצאתי עלה אדום!:"),
        new("Luna", AvatarModel.Gender.Female, 1, "hair-waves ball-gown ballet-slippers crown", "D:See you on the red carpet!|נתראה על השטיח האדום!:6", "D:Thank you for the flowers!|תודה על הפרחים!:3"),
        new("Yoni", AvatarModel.Gender.Male, 0, "hair-spiky hoodie jeans sneakers round-glasses", ":Who wants to play?|מי רוצה לשחק?:"),
        new("Zoe", AvatarModel.Gender.Female, 2, "hair-buns dotty-dress sandals flower-wreath", "D:Shhh, do not wake it up|ששש, לא להעיר אותו:4", ":Thank you for the visit!|תודה על הביקור!:"),
        new("Ido", AvatarModel.Gender.Male, 1, "hair-crop raincoat jeans rain-boots wizard-hat", "D:It is warm here|חם פה:5", ":Abracadabra!|אברקדברה!:"),
        new("Maya", AvatarModel.Gender.Female, 0, "hair-bob star-pyjamas bunny-slippers kitten-paint", "D:Good night!|לילה טוב!:4", ":My slippers have ears|לנעלי הבית שלי יש אוזניים:"),
        new("Leo", AvatarModel.Gender.Male, 2, "hair-crop sailor-shirt shorts sneakers sun-hat", "D:Ahoy!|אהוי!:1"),
        new("Rona", AvatarModel.Gender.Female, 1, "hair-ponytail varsity-jacket plaid-skirt high-tops heart-glasses", "D:See you at the show!|נתראה בהופעה!:6"),
        new("Adam", AvatarModel.Gender.Male, 0, "hair-spiky snow-sweater sport-trousers high-tops beanie", "D:So much snow!|כמה שלג!:5", ":Snowball?|כדור שלג?:"),
        new("Noa", AvatarModel.Gender.Female, 2, "hair-curly dungarees sandals cat-ears", ":Meow!|מיאו!:"),
        new("Ziv", AvatarModel.Gender.Male, 1, "hair-crop bear-suit bear-hood", "D:Honey for everybody!|דבש לכולם!:3"),
    ];

    private bool m_areHere;

    /// <summary>Whose passport is looked at: the newest friend's, or that of somebody as new as the player.</summary>
    private string? m_somebody;

    /// <summary>The newest first; none until they are invited.</summary>
    public IReadOnlyList<string> Guids { get; private set; } = [];

    public static bool AreSeenOn(string screen) => screen is "MailScreen" or "LuggageScreen" or "ActivityOverScreen" or "LeaderboardScreen" || PreviewPair.Shows(screen);

    public void Invite()
    {
        if (m_areHere)
            return;
        m_areHere = true;
        var faces = Photograph();
        var me = Player.instance!.avatar!.data!;
        var guids = new string[s_friends.Length];
        var count = 0;
        session.ChangeWorld(world =>
        {
            for (; count < guids.Length; count++)
                guids[count] = Create(world, s_friends[count], faces[count], me.guid!, count);
            Equip(world, guids[0], me);
        });
        playUntil(() => count == guids.Length, "its friends");
        m_somebody = guids[0];
        Guids = guids;
        // The first are the newest.
        foreach (var guid in guids.Reverse())
            me.AddFriend(guid);
        var mail = MailMessageManager.instance!;
        mail.Poll();
        playUntil(() => mail.MessageCount > 0, "its letters");
    }

    public string Meet()
    {
        if (m_somebody == null)
            session.ChangeWorld(world => m_somebody = world.Avatars.Create("Gali", nameof(AvatarModel.Gender.Female), 1, isRegistered: true));
        playUntil(() => m_somebody != null, "somebody else");
        return m_somebody!;
    }

    /// <summary>Lets the friend whose passport is looked at have reached as much as the player.</summary>
    private static void Equip(WorldServer world, string friend, AvatarModel me)
    {
        var own = AvatarDeltaSnapshot.CreateSnapshot(me);
        var events = JsonNode.Parse(own["trackedEvents"])!.AsArray();
        events.Add(JsonNode.Parse("""{"name":"passport_background_index","value":1}"""));
        own["trackedEvents"] = events.ToJsonString();
        world.Avatars.Update(friend, new[] { "rooms", "levels", "inventory.emoticons", "trackedEvents" }.Select(section => (section, JsonNode.Parse(own[section]))));
        foreach (var game in ActivityManager.instance!.activities.Keys)
            world.Scores.Add(game, friend, 790);
    }

    /// <summary>Gives that friend some of the player's photos.</summary>
    public void ShareAlbum() => session.ChangeWorld(world => world.Database.Change(
        "UPDATE photos SET avatar = ?1 WHERE avatar = ?2 AND type = 0 AND guid < '4'", m_somebody!, Player.instance!.avatar!.guid));

    private static string Create(WorldServer world, Friend friend, byte[] face, string reader, int number)
    {
        var guid = world.Avatars.Create(friend.Name, friend.Gender.ToString(), friend.SkinTone, isRegistered: true);
        world.Avatars.Update(guid, [("inventory.wearable", new JsonArray([.. friend.Clothes.Split(' ').Select(static item => new JsonObject { ["guid"] = item, ["equipped"] = true })]))]);
        world.Avatars.SetOnline(guid, number % 3 != 1);
        var picture = Guid.NewGuid().ToString("N");
        world.Pictures.Write(new Upload(picture, face, default, null));
        world.Database.Change("INSERT INTO photos (guid, avatar, type, script, time) VALUES (?1, ?2, ?3, '', ?4)", picture, guid, Pictures.Profile, world.NowMilliseconds);
        for (var i = 0; i < friend.Letters.Length; i++)
            world.Database.Change(
                "INSERT INTO mail (guid, sender, recipient, body, read, time) VALUES (?1, ?2, ?3, ?4, ?5, ?6)",
                Guid.NewGuid().ToString("N"), guid, reader, Translate(friend.Letters[i]), i > 0 || number > 2 ? 1 : 0, world.NowMilliseconds - (long)TimeSpan.FromHours(2 + 7 * number + 25 * i).TotalMilliseconds);
        return guid;
    }

    private static string Translate(string letter)
    {
        var body = MailBody.Read(letter);
        return (body with { Text = HebrewInput.HebrewFix(body.Text.Split('|')[Game.instance!.GetLocale() == "he_IL" ? 1 : 0]) }).ToString();
    }

    private byte[][] Photograph()
    {
        var stage = session.Stage;
        var figures = Array.ConvertAll(s_friends, friend =>
        {
            var look = stage.Create(friend.Name).Add<AvatarVisual>();
            look.Object.Position = s_place;
            look.InitializePartialVisual(new AvatarPartialVisual
            {
                gender = friend.Gender, skinTone = friend.SkinTone, wearable = [.. friend.Clothes.Split(' ').Select(static item => new InventoryWearableItemModel { guid = item, equipped = true })],
            });
            return look;
        });
        playUntil(() => Array.TrueForAll(figures, static figure => figure is { ready: true, dressing: false, head: not null }), "the faces of its friends");
        var camera = stage.Lookup.ByName("MainSceneContainer")!.GetAll<ProfilePictureCamera>(withInactive: true)[0];
        return Array.ConvertAll(figures, figure =>
        {
            figure.Object.SetLayer(ProfilePictureCamera.LAYER);
            var picture = camera.SnapProfilePicture(figure.head!.Position, figure.head.Rotation);
            // It is gone only at the end of the frame, and the next one stands in the same place.
            figure.Object.SetLayer(0);
            figure.Object.Destroy();
            return PictureFile.WriteJpg(picture, 80);
        });
    }
}
