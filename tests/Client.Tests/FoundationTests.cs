using System.Security.Cryptography;
using System.Text;
using Newtonsoft.Json;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Client.Net;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>Small things that everything else stands on.</summary>
public class FoundationTests
{
    [Theory]
    [InlineData(0, "1970-01-01T00:00:00.000")]
    [InlineData(-1, "1969-12-31T23:59:59.999")]
    [InlineData(1_900_000_000_123, "2030-03-17T17:46:40.123")]
    [InlineData(long.MaxValue, "9999-12-31T23:59:59.999")]
    [InlineData(long.MinValue, "0001-01-01T00:00:00.000")]
    public void Any_time_of_a_server_is_a_date(long milliseconds, string date)
    {
        var time = Utils.DateTimeFromEpochMiliseconds(milliseconds);
        Assert.Equal((date, DateTimeKind.Utc), ($"{time:yyyy-MM-ddTHH:mm:ss.fff}", time.Kind));
        if (milliseconds is not (long.MaxValue or long.MinValue))
            Assert.Equal(milliseconds, Utils.MilisecondsEpochFromDateTime(time));
    }

    [Fact]
    public void Parts_are_bound_by_name_and_missing_ones_leave_the_field_alone()
    {
        var wire = new Wire();
        var screen = wire.Stage.Create("Screen").Add<Part>();
        var deep = wire.Stage.Create("Label", wire.Stage.Create("Frame", screen.Object)).Add<Part>();
        var direct = wire.Stage.Create("Label", screen.Object).Add<Part>();
        Part? field = null;
        Binding.BindComponent(screen, ref field, "Label");
        Assert.Same(direct, field);
        Binding.BindComponent(screen, ref field, "Frame/Label");
        Assert.Same(deep, field);
        Binding.BindComponent(screen, ref field, "Frame", suppressWarnings: true);
        Assert.Empty(wire.Log);
        Binding.BindComponent(screen, ref field, "Frame");
        Binding.BindComponent(screen, ref field, "Nothing");
        Assert.Same(deep, field);
        Assert.Equal(["Transform does not contain required component type.", "Transform not found."], wire.Log.Select(static line => line[(line.IndexOf('!') + 2)..]));
        Binding.BindComponent(screen, ref field);
        Assert.Same(screen, field);
    }

    [Fact]
    public void Posted_actions_run_in_order_and_a_failing_one_delays_the_rest_by_a_frame()
    {
        var wire = new Wire();
        MainThreadProxy.Prepare();
        var ran = new List<int>();
        var worker = new Thread(() =>
        {
            MainThreadProxy.ExecuteOnMainThread(() =>
            {
                ran.Add(1);
                MainThreadProxy.ExecuteOnMainThread(() => ran.Add(4));
            });
            MainThreadProxy.ExecuteOnMainThread(static () => throw new InvalidOperationException("a fault"));
            MainThreadProxy.ExecuteOnMainThread(() => ran.Add(3));
        });
        worker.Start();
        worker.Join();
        Assert.Empty(ran);
        wire.Stage.Step(0.1f);
        Assert.Equal([1], ran);
        Assert.Contains(wire.Log, static line => line.Contains("a fault"));
        wire.Stage.Step(0.1f);
        Assert.Equal([1, 3, 4], ran);
    }

    [Theory]
    [InlineData(0, 16)]
    [InlineData(15, 16)]
    [InlineData(16, 32)]
    [InlineData(17, 32)]
    public void What_is_enciphered_comes_back_only_when_nobody_changed_it(int length, int enciphered)
    {
        var folder = Directory.CreateTempSubdirectory();
        var files = new ProfileFiles(folder.FullName);
        App.Start(ClientStage.Make(), new Platform { Sockets = null!, Web = null!, Timers = null!, Files = files, Device = new Device(files) });
        folder.Delete(recursive: true);
        var plain = Encoding.UTF8.GetBytes(new string('x', length));
        var cipher = AESUtility.Encrypt(plain);
        Assert.Equal(enciphered, cipher.Length);
        Assert.Equal(plain, AESUtility.Decrypt(cipher));
        cipher[^1] ^= 1;
        try
        {
            Assert.NotEqual(plain, AESUtility.Decrypt(cipher));
        }
        catch (CryptographicException)
        {
            // The usual outcome: the padding is broken.
        }
    }

    [Fact]
    public void Only_who_presses_something_sees_a_page_in_the_browser_and_only_one()
    {
        var pages = new List<string>();
        App.Start(ClientStage.Make(), new Platform { Sockets = null!, Web = null!, Timers = null!, Files = null!, Device = null!, Browser = pages.Add });
        App.platform.OpenBrowser("https://one.example");
        App.stage.Step(new FrameInput { Pressed = true, Down = true }, 0.1f);
        App.platform.OpenBrowser("file:///bin/program");
        App.platform.OpenBrowser("https://two.example");
        App.platform.OpenBrowser("https://three.example");
        App.stage.Step(new FrameInput().Press(Key.Enter), 0.1f);
        App.platform.OpenBrowser("https://four.example");
        Assert.Equal(["https://two.example", "https://four.example"], pages);
    }

    [Fact]
    public void Json_chooses_the_class_of_a_record_and_gets_all_of_it_back()
    {
        var converter = new ItemModelConverter();
        var items = """[{"_id":"7","name":"hat","type":"Wearable"},null,{"name":"2026-01-02T03:04:05Z","type":"room"}]""".AsModel<ItemModel[]>(converter)!;
        Assert.Equal([typeof(WearableItemModel), null, typeof(RoomItemModel)], items.Select(static item => item?.GetType()));
        Assert.Equal(("7", "2026-01-02T03:04:05Z"), (items[0].guid, items[2].name));
        var again = items.AsJSON(converter);
        Assert.Equal(again, again.AsModel<ItemModel[]>(converter)!.AsJSON());
        Assert.Throws<JsonSerializationException>(() => """{"type":"ghost"}""".AsModel<ItemModel>(converter));
    }

    public class Part : Component;
}
