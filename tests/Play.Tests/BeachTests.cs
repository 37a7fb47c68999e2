using System.Numerics;
using System.Reflection;
using Nuvra.Demo;
using Nuvra.Engine;
using Nuvra.Engine.Tests;

namespace Nuvra.Play.Tests;

public class BeachTests
{
    private const float Frame = 1 / 60f;

    private readonly List<string> m_log = [];
    private readonly Stage m_stage = new();
    private readonly SimulatedPointer m_pointer;
    private readonly Beach m_beach;

    public BeachTests()
    {
        m_stage.Log.Written += (level, text) => m_log.Add($"{level} {text}");
        var folder = typeof(BeachTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Content").Value!;
        foreach (var package in (string[])["builtin", "avatar-model", "scenery", "demo"])
            m_stage.Assets.LoadNow(package, File.ReadAllBytes(Directory.GetFiles(folder, package + "_*").Single()));
        m_beach = Beach.Make(m_stage);
        m_pointer = new SimulatedPointer(m_stage, input => m_stage.Step(input, Frame));
        Run(1);
    }

    [Fact]
    public void Walks_to_where_the_sand_is_clicked_and_nowhere_when_a_button_is()
    {
        m_pointer.Click("WaveButton");
        Run(0.5f);
        Assert.Equal(0, m_beach.Player.Walked);

        var start = m_beach.Player.Object.Position;
        var target = start + new Vector3(-3, 0, 0.8f);
        var pixel = m_stage.Cameras.Main!.ToScreen(target);
        m_pointer.PressAt(new Vector2(pixel.X, pixel.Y));
        m_pointer.Release();
        Run(1);
        Assert.InRange(Vector3.Distance(start, m_beach.Player.Object.Position), 1.9f, 2.1f);
        Run(1);
        Assert.InRange(Vector3.Distance(target, m_beach.Player.Object.Position), 0, 0.02f);
        Assert.Equal("3", Text("Steps/Label"));
    }

    [Fact]
    public void The_panel_works_and_keeps_clicks_from_what_lies_below()
    {
        m_pointer.Click("PanelButton");
        m_pointer.Drag("Loudness/Thumb", new Vector2(500, 0));
        Assert.Equal(1, m_stage.Lookup.ByName("Loudness")!.Require<Slider>().Value);
        m_pointer.Click("PrizesTab");
        Run(0.1f);
        Assert.Equal(4, m_stage.Lookup.ByName("List")!.Find("View/Content")!.Children.Count);
        Assert.ThrowsAny<Exception>(() => m_pointer.Click("DanceButton"));
        m_pointer.Click("OkButton");
        m_pointer.Click("LanguageButton");
        Assert.Equal("English", Text("LanguageButton/Label"));
        Assert.Empty(m_log);
    }

    [Theory]
    [InlineData(800, 600)]
    [InlineData(1280, 720)]
    [InlineData(1680, 720)]
    public void Everything_stays_in_reach_whatever_the_window_looks_like(int width, int height)
    {
        m_stage.Size = new Vector2(width, height);
        Run(0.1f);
        string[] buttons = ["LanguageButton", "WaveButton", "PanelButton", "CloseButton", "OkButton", "FriendsTab"];
        foreach (var button in buttons)
        {
            if (button == "CloseButton")
                m_pointer.Click("PanelButton");
            var place = m_pointer.PlaceOf(button);
            Assert.InRange(place.X, 30, width - 30);
            Assert.InRange(place.Y, 20, height - 20);
        }
    }

    [Fact]
    public void A_steady_scene_allocates_nothing()
    {
        var list = new DrawList();
        void Play(float seconds)
        {
            for (var time = 0f; time < seconds; time += Frame)
            {
                m_stage.Step(Frame);
                list.Clear();
                for (var i = 0; i < m_stage.Cameras.InOrder.Count; i++)
                    m_stage.Interface.Draw(m_stage.Cameras.InOrder[i], list);
            }
        }
        // Long enough for each movement to begin anew.
        Play(10);
        Assert.Equal(0, Allocations.In(() => Play(10)));
    }

    private string Text(string path) => m_pointer.Find(path).Require<Label>().Text;

    private void Run(float seconds)
    {
        for (var time = 0f; time < seconds - Frame / 2; time += Frame)
            m_stage.Step(Frame);
    }
}
