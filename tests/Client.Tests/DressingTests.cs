using System.Numerics;
using System.Text;
using System.Xml;
using System.Xml.Linq;
using Newtonsoft.Json.Linq;
using Nuvra.Client.Account;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>What an avatar wears, and what of it shows.</summary>
public sealed class DressingTests : IDisposable
{
    private const string Fetch = "item/get_batch";

    /// <summary>Name, slot, side, model, and the movement of whoever wears it.</summary>
    private static readonly string[][] s_items =
    [
        ["shirt", "TopBody", "Left", "cloth", ""], ["overall", "FullBody", "Left", "cloth", ""], ["costume", "Costume", "Left", "cloth", ""],
        ["car", "Car", "Left", "cloth", ""], ["stone", "TopBody", "Left", "thing", ""], ["ghost", "TopBody", "Left", "missing", ""],
        ["hat", "Hat", "Left", "thing", ""], ["flower", "HairProp", "Left", "thing", ""], ["rings", "Earring", "Both", "thing", ""], ["ring", "Earring", "Right", "thing", ""],
        ["tower", "Hat", "Left", "tower", ""], ["drum", "Bracelet", "Left", "thing", "Play"], ["wings", "Back", "Left", "thing", "Fly"], ["bag", "Back", "Left", "thing", ""],
    ];

    private readonly LoggedInPlayer m_game;
    private readonly AvatarVisual m_look;

    public DressingTests()
    {
        var packages = new PackageSource();
        var clothes = new Dictionary<string, Asset>
        {
            ["avatar"] = new Template("""
                <object name="avatar">
                  <clips><clip name="Fly" length="1"/><clip name="Play" length="1"/></clips>
                  <object name="LOC_Head"/><object name="LOC_Hair"/><object name="LOC_Ear_L"/><object name="LOC_Ear_R"/><object name="LOC_Wrist_L"/>
                  <object name="LOC_Foot_L"/><object name="LOC_Foot_R"/><object name="LOC_Back"/>
                  <object name="Body"><mesh/></object><object name="Face1"><mesh/></object>
                </object>
                """),
            ["avatar-animations"] = new TextAsset("<AvatarAnimations/>"),
            ["weave"] = new Mesh([], [], [], [new Bone("Hip", -1, Vector3.Zero, Quaternion.Identity)]),
            ["cloth"] = new Template("""<object name="cloth"><mesh mesh="avatar-model:weave"/></object>"""),
            ["thing"] = new Template("""<object name="thing"/>"""),
            ["bricks"] = new Mesh([default, new MeshVertex { Position = new Vector3(0, 3, 0) }], [], []),
            ["tower"] = new Template("""<object name="tower"><mesh mesh="avatar-model:bricks"/></object>"""),
            ["default_boy_hair"] = new Template("""<object name="hair"><object name="Full"/><object name="Half"/></object>"""),
            ["default_boy_shoe"] = new Template("""<object name="shoe"/>"""),
        };
        clothes["default_boy_topbody"] = clothes["default_boy_lowerbody"] = clothes["cloth"];
        foreach (var name in new[] { "mat_skin_1", "mat_skin_2", "mat_skin_3", "mat_face_boy", "mat_face_girl" })
            clothes[name] = new Material();
        packages.Offer("avatar-model", PackageSource.Hash('1'), clothes);
        m_game = new LoggedInPlayer(packages: packages);
        m_game.LoadBodies();
        m_look = packages.Wire.Stage.Create("Look").Add<AvatarVisual>();
        m_look.InitializePartialVisual(new AvatarPartialVisual());
        m_game.Step();
        Assert.True(m_look.ready);
    }

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Each case: what is put on (+), taken off (-), or taken off while it is still on its way (~), and what shows then; the
    /// names of slots stand for first clothes.
    /// </summary>
    [Theory]
    [InlineData("", "Hair TopBody LowerBody Shoes")]
    [InlineData("+shirt", "Hair shirt LowerBody Shoes")]
    [InlineData("+shirt -shirt", "Hair TopBody LowerBody Shoes")]
    [InlineData("~shirt", "Hair TopBody LowerBody Shoes")]
    [InlineData("+shirt +stone +ghost", "Hair shirt LowerBody Shoes")]
    [InlineData("+overall", "Hair overall Shoes")]
    [InlineData("+flower", "Hair flower TopBody LowerBody Shoes")]
    [InlineData("+flower +hat", "HalfHair hat TopBody LowerBody Shoes")]
    [InlineData("+flower +hat -hat", "Hair flower TopBody LowerBody Shoes")]
    [InlineData("+car +hat +costume", "costume car")]
    [InlineData("+hat +costume -costume", "HalfHair hat TopBody LowerBody Shoes")]
    [InlineData("+drum +wings", "Hair TopBody LowerBody Shoes wings")]
    [InlineData("+wings +wings", "Hair TopBody LowerBody Shoes wings")]
    public void What_is_worn_covers_what_is_below(string steps, string shown)
    {
        Dress(steps);
        Assert.Equal(shown, string.Join(' ', m_look.allAttachedItems.OrderBy(static worn => worn.Key).Where(static worn => worn.Value.obj[0].Active).Select(static worn =>
            worn.Value.guid != "default" ? worn.Value.guid : worn.Value.obj[0].Child("Half") is { Active: true } ? "HalfHair" : $"{worn.Key}")));
    }

    [Theory]
    [InlineData("+rings", "LOC_Ear_L 1, LOC_Ear_R -1")]
    [InlineData("+ring", "LOC_Ear_R -1")]
    public void What_hangs_on_the_right_is_mirrored(string steps, string places)
    {
        Dress(steps);
        Assert.Equal(places, string.Join(", ", m_look.allAttachedItems[WearableTypeDataModel.Slot.Earring].obj.Select(static thing => $"{thing.Parent!.Name} {thing.LocalScale.X}")));
    }

    /// <summary>Games show a figure in their own size, and the result after them makes room for it. Names hang where it ends, also over whoever jumps.</summary>
    [Fact]
    public void A_high_hat_is_as_high_wherever_it_is_shown()
    {
        Dress("+tower");
        m_look.head!.LocalPosition = Vector3.UnitY;
        (m_look.Object.LocalScale, m_look.Object.LocalEuler) = (new Vector3(70), new Vector3(-34, 206, 0));
        m_look.Show();
        Assert.Equal(3, m_look.top, 0.01f);
    }

    [Theory]
    [InlineData("+drum +wings", "Fly")]
    [InlineData("+wings +wings", "Fly")]
    [InlineData("+wings +bag", null)]
    [InlineData("+wings -wings", null)]
    public void One_thing_at_a_time_moves_its_wearer(string steps, string? movement)
    {
        Dress(steps);
        Assert.Equal(movement, m_look.animatedItem?.avatarClip);
        m_look.PlayAnimatedItem();
        Assert.Equal(movement ?? "", m_look.avatarAnimation!.Current);
    }

    [Theory]
    [InlineData(AvatarModel.Gender.Male, 1, "mat_skin_2 mat_face_boy")]
    [InlineData(AvatarModel.Gender.Female, 2, "mat_skin_3 mat_face_girl")]
    public void Skin_and_face_are_as_chosen(AvatarModel.Gender gender, int skinTone, string materials)
    {
        var look = OfflineAvatar.Create(gender, skinTone, "").Object;
        Assert.Equal(materials, string.Join(' ', new[] { "Body", "Face1" }.Select(part => look.FindFromHere(part)!.Require<MeshRenderer>().Materials[0].Name.Replace("avatar-model:", ""))));
    }

    /// <summary>Before anybody is logged in there is no record of the items, only what was worn where. A copy looks the same.</summary>
    [Theory]
    [InlineData("", "Hair TopBody LowerBody Shoes")]
    [InlineData("Hair:thing Costume:cloth TopBody:cloth", "Costume:cloth")]
    [InlineData("HairProp:thing Hat:thing", "Hair Hat:thing TopBody LowerBody Shoes")]
    [InlineData("TopBody:missing Shoes:thing", "Hair TopBody LowerBody Shoes:thing")]
    [InlineData("TopBody:", "Hair TopBody LowerBody Shoes")]
    public void A_stored_avatar_is_dressed_without_a_server(string stored, string shown)
    {
        var session = new StoredSession();
        foreach (var item in stored.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            session.appearance.items[Enum.Parse<WearableTypeDataModel.Slot>(item.Split(':')[0])] = ($"avatar-model:{item.Split(':')[1]}", WearableTypeDataModel.Side.Both);
        var avatar = OfflineAvatar.Create(session);
        Assert.Equal(shown, Shown(avatar));
        Assert.Equal(shown, Shown(OfflineAvatar.Create(avatar)));

        string Shown(OfflineAvatar look)
        {
            for (var i = 0; i < 4; i++)
                m_game.Step();
            return string.Join(' ', look.visual.allAttachedItems.OrderBy(static worn => worn.Key).Where(static worn => worn.Value.obj.Exists(static thing => thing.Active))
                .Select(static worn => worn.Value.guid == "default" ? $"{worn.Key}" : $"{worn.Key}:{worn.Value.guid}"));
        }
    }

    [Fact]
    public void A_stored_avatar_wears_everything_where_it_was()
    {
        Dress("+ring +drum +shirt");
        var text = new StringBuilder();
        using (var writer = XmlWriter.Create(text))
            StoredAppearance.Of(m_look).Write(writer);
        var avatar = OfflineAvatar.Create(new StoredSession { appearance = StoredAppearance.Read(XElement.Parse(text.ToString())) });
        for (var i = 0; i < 4; i++)
            m_game.Step();
        Assert.Equal(PlacesOf(m_look), PlacesOf(avatar.visual));

        static IEnumerable<string> PlacesOf(AvatarVisual look) =>
            look.allAttachedItems.Select(static worn => $"{worn.Key} {string.Join(' ', worn.Value.obj.Select(static thing => thing.Parent!.Name))}").Order();
    }

    [Fact]
    public void A_stored_design_keeps_its_places_and_sizes()
    {
        CustomWearableItemModel.CustomItemLayer[] layers = [new() { texName = "dots", color = Color.White, texOffset = new Vector2(-0.137f, 0.0448f), texScale = new Vector2(2.3125f) }];
        var look = new StoredAppearance { customItems = { ["hoodie"] = layers } };
        var text = new StringBuilder();
        using (var writer = XmlWriter.Create(text))
            look.Write(writer);
        Assert.Equivalent(layers, StoredAppearance.Read(XElement.Parse(text.ToString())).customItems["hoodie"], strict: true);
    }

    private void Dress(string steps)
    {
        foreach (var step in steps.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            if (step[0] != '-')
                m_look.AttachItem(step[1..]);
            m_game.Step();
            if (step[0] != '+')
                m_look.RemoveItem(step[1..]);
            if (m_game.Waiting(Fetch).Count > 0)
                m_game.Answer(Fetch, new JArray(s_items.Where(item => item[0] == step[1..]).Select(static item => new JObject
                {
                    ["type"] = "Wearable", ["name"] = item[0], ["typeData"] = new JObject { ["slot"] = item[1], ["side"] = item[2] },
                    ["asset"] = $"avatar-model:{item[3]}", ["animationAvatar"] = item[4],
                })).ToString());
        }
        for (var i = 0; i < 4; i++)
            m_game.Step();
    }
}
