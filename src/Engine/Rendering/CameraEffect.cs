namespace Nuvra.Engine;

/// <summary>What a finished picture can be made to look like. The names are those of the techniques in "looks.glsl".</summary>
public enum Look
{
    /// <summary>An old film.</summary>
    Grey,

    /// <summary>The last light of a summer's day.</summary>
    Warm,

    /// <summary>Drawn with ink, in few colours.</summary>
    Comic,

    /// <summary>Soft, with a glow round all that is bright.</summary>
    Dream,
}

/// <summary>Changes all that the camera beside it sees, in the window and in photos. Of several the last one switched on counts.</summary>
[Element("cameraEffect")]
public sealed class CameraEffect : Component
{
    [Field] public Look Look { get; set; }

    protected internal override void OnEnabled() => Object.Require<Camera>().Effect = this;

    protected internal override void OnDisabled()
    {
        if (Object.Get<Camera>() is { } camera && camera.Effect == this)
            camera.Effect = null;
    }
}
