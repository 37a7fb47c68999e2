using System.Numerics;
using Nuvra.Client.Chat;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;

namespace Nuvra.Client.Tests;

/// <summary>What the scripts of zones make happen.</summary>
public class RuleTests
{
    /// <summary>Each case: the events that come, and after which of them the action did its thing.</summary>
    [Theory]
    [InlineData(false, "go go", "0")]
    [InlineData(true, "go other go", "0 2")]
    [InlineData(false, "go again go", "0 2")]
    [InlineData(false, "stop go again go", "3")]
    [InlineData(false, "again go", "1")]
    [InlineData(false, "GO  go", "2")]
    public void Actions_do_their_thing_when_their_event_comes(bool repeating, string events, string did)
    {
        var stage = ClientStage.Make();
        var action = stage.Create("Action").Add<CountingAction>();
        (action.trigger, action.reset, action.abort, action.repeating) = ("go", "again", "stop", repeating);
        var names = events.Split(' ');
        var times = new List<int>();
        for (var i = 0; i < names.Length; i++)
        {
            var before = action.Count;
            EventDispatcher.Dispatch(names[i]);
            if (action.Count > before)
                times.Add(i);
        }
        Assert.Equal(did, string.Join(' ', times));
        action.Object.Active = false;
        EventDispatcher.Dispatch("again");
        EventDispatcher.Dispatch("go");
        Assert.Equal(times.Count, action.Count);
    }

    [Theory]
    [InlineData("PlayEffect", "|stars|1,0,2", "|stars|1.000,0.000,2.000")]
    [InlineData("PlayEffect", "ding", "ding||0.000,0.000,0.000")]
    [InlineData("ActionShowPopup", "Popup", "Popup|||False")]
    [InlineData("GivePresent", "id|xp|london|5|7|b|x", "id|xp|london|5|7|b|0|item||0")]
    [InlineData("JoinMultiplayer", " 42 |more", "42")]
    public void Settings_are_read_by_their_place(string kind, string data, string read)
    {
        var target = ClientStage.Make().Create("Action");
        Assert.Equal(read, ActionBaseMapping.AttachAction(target, new ZoneLayoutAction { type = kind, data = data })!.GetDataString());
        Assert.Null(ActionBaseMapping.AttachAction(target, new ZoneLayoutAction { type = kind.ToLowerInvariant() }));
    }

    [Fact]
    public void Values_that_cannot_be_read_give_defaults()
    {
        Assert.Equal([42, 0, 0], new[] { " 42 ", "4.2", "1e3" }.Select(static text => StringSerializer.UnpackInt(text, 0)));
        Assert.Equal([1000, 0, 0], new[] { "1e3", "", "NaN" }.Select(static text => StringSerializer.UnpackFloat(text, 0)));
        Assert.Equal([true, false, false], new[] { "TRUE", "1", "" }.Select(static text => StringSerializer.UnpackBool(text, false)));
        Assert.Equal([Vector3.Zero, new(1, 0, 3)], new[] { "1,2", "1,x,3" }.Select(static text => StringSerializer.UnpackVector3(text, Vector3.Zero)));
        Assert.Equal([RewardModel.RewardType.XP, RewardModel.RewardType.XP, RewardModel.RewardType.Buff, RewardModel.RewardType.Buff],
            new[] { " xP ", "4", "nothing", "" }.Select(static text => StringSerializer.UnpackEnum(text, RewardModel.RewardType.Buff)));
    }

    public class CountingAction : ActionBase
    {
        public int Count { get; private set; }

        public override string nodeName => "Counting";

        protected override void InvokeAction() => Count++;

        protected override List<string> PackData() => [];

        protected override void UnpackData(string[] fields) { }
    }
}
