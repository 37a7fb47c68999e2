namespace Nuvra.Engine.Tests;

public class LayerTests
{
    [Fact]
    public void What_has_a_layer_of_its_own_keeps_it_below_any_parent()
    {
        var stage = new Stage();
        var made = new Template("<object name=\"Game\"><object name=\"Interface\" layer=\"ui\"><object name=\"Label\"/></object></object>").Make(stage, stage.Create("Parent"));
        Assert.Equal(Layers.Interface, made.Find("Label")!.Layer);
    }
}
