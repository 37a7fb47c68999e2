using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>What templates carry and no code asks for.</summary>
public sealed class SceneComponentTests
{
    [Fact]
    public void A_weight_pulls_its_body_down()
    {
        var stage = ClientStage.Make();
        var ball = new Template("""<object name="Ball"><Weight2D weight="4"/><sphereCollider/><body inPlane="true" gravityScale="0"/></object>""").Make(stage).Require<Body>();
        for (var i = 0; i < 10; i++)
            stage.Step(0.05f);
        Assert.Equal(-2, ball.Velocity.Y, 0.1f);
    }
}
