using System.Numerics;
using System.Text.Json.Nodes;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Engine;
using Nuvra.Server;

namespace Nuvra.Program;

/// <summary>Shows every garment of the world as it is worn, from the front and from behind.</summary>
internal sealed class FittingRoom(Stage stage, Action<float> play)
{
    private const int Columns = 6;
    private const int CellWidth = 150;
    private const int CellHeight = 200;

    /// <summary>Seconds for all models to come.</summary>
    private const float LongestWait = 60;

    /// <summary>Far above the world, which would be seen behind the figures.</summary>
    private static readonly Vector3 s_place = new(0, 2000, 0);

    private static readonly string[] s_design = ["plain_blue", "stars", "duck"];

    /// <summary>Their names.</summary>
    public static string[] Garments { get; } =
    [
        .. Directory.GetFiles(Path.Combine(WorldFolders.World, "items"), "*.json").Order(StringComparer.Ordinal)
            .SelectMany(static file => JsonNode.Parse(File.ReadAllText(file))!.AsArray())
            .Where(static item => (string?)item!["type"] == "Wearable").Select(static item => (string)item!["name"]!),
    ];

    public Picture Draw()
    {
        var figures = Garments.Select(Dress).ToArray();
        for (var time = 0f; !Array.TrueForAll(figures, static figure => figure.ready) && time < LongestWait; time += 1)
            play(1);

        foreach (var figure in figures)
            Print(figure);
        var camera = SetCamera();
        var title = PreviewSet.Title(stage, s_place - new Vector3(0, 0.14f, 0));
        var sheet = new Picture(CellWidth * 2 * Columns, CellHeight * ((Garments.Length + Columns - 1) / Columns));
        foreach (var figure in figures)
            figure.Hide();
        for (var i = 0; i < Garments.Length; i++)
        {
            title.Text = Garments[i];
            figures[i].Show();
            for (var side = 0; side < 2; side++)
            {
                figures[i].Object.LocalEuler = new Vector3(0, side == 0 ? -20 : 160, 0);
                play(0.05f);
                PreviewSet.Paste(stage.Offscreen.Render(camera, CellWidth, CellHeight, transparent: false), sheet, (i % Columns * 2 + side) * CellWidth, i / Columns * CellHeight);
            }
            figures[i].Hide();
        }
        return sheet;
    }

    private AvatarVisual Dress(string item, int number)
    {
        var figure = stage.Create(item);
        figure.Position = s_place;
        var look = figure.Add<AvatarVisual>();
        look.InitializePartialVisual(new AvatarPartialVisual
        {
            gender = number % 2 == 0 ? AvatarModel.Gender.Male : AvatarModel.Gender.Female, skinTone = number % 3,
            wearable = [new InventoryWearableItemModel { guid = item, equipped = true }],
        });
        return look;
    }

    /// <summary>What players design is white until then.</summary>
    private static void Print(AvatarVisual figure)
    {
        foreach (var item in figure.allAttachedItems.Values)
            if (item.package == "custom-items")
                item.obj[0].Add<AttachedCustomItem>().Init([.. s_design.Select(static texture => new CustomWearableItemModel.CustomItemLayer { texName = texture, texScale = Vector2.One })]);
    }

    private Camera SetCamera()
    {
        var camera = stage.Create("FittingRoomCamera").Add<Camera>();
        camera.Enabled = false;
        camera.Background = PreviewSet.Sky;
        camera.Angle = 24;
        camera.Object.Position = s_place + new Vector3(0, 1.5f, 5.6f);
        camera.Object.LookAt(s_place + new Vector3(0, 0.88f, 0));
        return camera;
    }
}
