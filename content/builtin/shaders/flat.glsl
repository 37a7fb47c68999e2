// Pictures, letters and particles: corners that are worked out already.
#pragma technique Flat
#pragma technique Shadow SHADOW

uniform mat4 ViewProjection;

varying vec4 vColor;
varying vec2 vUv;

#pragma vertex
attribute vec3 Position;
attribute vec4 Color;
attribute vec2 Uv;

void main()
{
    vColor = Color;
    vUv = Uv;
    gl_Position = vec4(Position, 1.0) * ViewProjection;
}

#pragma pixel
uniform sampler2D Surface;

void main()
{
#ifdef SHADOW
    // One number for each pixel: how much of the colour there is.
    gl_FragColor = vColor * texture2D(Surface, vUv).r;
#else
    gl_FragColor = vColor * texture2D(Surface, vUv);
#endif
}
