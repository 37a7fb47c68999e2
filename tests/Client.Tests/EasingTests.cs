using System.Numerics;
using Nuvra.Client.Foundation;

namespace Nuvra.Client.Tests;

public class EasingTests
{
    public static TheoryData<EasingType> Entrances => [.. Enum.GetValues<EasingType>().Where(static type => $"{type}".StartsWith("IN_", StringComparison.Ordinal) && !IsBoth(type))];

    /// <summary>Each family is one curve: its end is its beginning turned round, and the two halves make the third.</summary>
    [Theory]
    [MemberData(nameof(Entrances))]
    public void The_three_curves_of_a_family_belong_together(EasingType entrance)
    {
        var (exit, both) = (entrance + 1, entrance + 2);
        // The halves of these are stretched or overshoot more than the single curves.
        var isOfHalves = entrance is not (EasingType.IN_ELASTIC or EasingType.IN_BACK);
        for (var time = 1; time < 100; time++)
        {
            Assert.Equal(1 - At(exit, 100 - time), At(entrance, time), 1e-4f);
            Assert.Equal(1 - At(both, 100 - time), At(both, time), 1e-4f);
            if (isOfHalves)
                Assert.Equal(time < 50 ? At(entrance, 2 * time) / 2 : 0.5f + At(exit, 2 * time - 100) / 2, At(both, time), 1e-4f);
        }
    }

    [Theory]
    [InlineData(EasingType.IN_QUADRATIC, 1, 0.25f)]
    [InlineData(EasingType.IN_CUBIC, 1, 0.125f)]
    [InlineData(EasingType.IN_SINE, 1, 0.29289f)]
    [InlineData(EasingType.IN_EXPONENTIAL, 1, 0.03125f)]
    [InlineData(EasingType.IN_CIRCULAR, 1, 0.13397f)]
    [InlineData(EasingType.OUT_ELASTIC, 1, 1.01563f)]
    [InlineData(EasingType.IN_OUT_ELASTIC, 1, 0.5f)]
    [InlineData(EasingType.OUT_BACK, 1, 1.08770f)]
    [InlineData(EasingType.OUT_BACK, 0, 0.875f)]
    [InlineData(EasingType.OUT_BOUNCE, 1, 0.76563f)]
    [InlineData(EasingType.LINEAR, 1, 0.5f)]
    [InlineData((EasingType)25, 1, 0)]
    public void Half_way_through(EasingType type, float param, float value) => Assert.Equal(value, Easing.Apply(0, 1, 1, 2, type, param), 1e-4f);

    [Fact]
    public void Outside_its_time_a_movement_stands_at_its_ends()
    {
        foreach (var type in Enum.GetValues<EasingType>())
            Assert.Equal([2, 2, 4, 4, 4], new[] { (-1, 3), (0, 3), (3, 3), (5, 3), (0, 0) }.Select(time => Easing.Apply(2, 4, time.Item1, time.Item2, type)));
    }

    [Fact]
    public void Turns_go_the_shorter_way_and_never_too_far()
    {
        Assert.Equal([370, -10, 180], new[] { (350, 10), (10, 350), (0, 180) }.Select(static turn => Easing.ApplyAngle(turn.Item1, turn.Item2, 1, 1, EasingType.LINEAR)));
        Assert.Equal(370, Easing.ApplyAngle(350, 10, 0.6f, 1, EasingType.OUT_BACK));
        var end = Quaternion.CreateFromAxisAngle(Vector3.UnitY, 1);
        Assert.Equal(1, Quaternion.Dot(end, Easing.Apply(EasingType.OUT_BACK, Quaternion.Identity, end, 0.6f, 1)), 1e-5f);
    }

    private static bool IsBoth(EasingType type) => $"{type}".StartsWith("IN_OUT_", StringComparison.Ordinal);

    private static float At(EasingType type, int time) => Easing.Apply(0, 1, time, 100, type);
}
