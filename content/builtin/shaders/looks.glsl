// Shows a finished picture once more, as something else.
#pragma technique Grey GREY
#pragma technique Warm WARM
#pragma technique Comic COMIC
#pragma technique Dream DREAM

uniform vec2 Step;    // a 400th of the picture's height: the same share of it at any size

varying vec2 vUv;

#pragma vertex
attribute vec3 Position;
attribute vec2 Uv;

void main()
{
    vUv = Uv;
    gl_Position = vec4(Position, 1.0);
}

#pragma pixel
uniform sampler2D Surface;

vec3 At(vec2 steps)
{
    return texture2D(Surface, vUv + steps * Step).rgb;
}

float Light(vec3 color)
{
    return dot(color, vec3(0.3, 0.59, 0.11));
}

// 0 in the middle, 1 in the corners.
float Edge()
{
    vec2 way = vUv * 2.0 - 1.0;
    return dot(way, way) * 0.5;
}

void main()
{
    vec3 color = At(vec2(0.0));
#ifdef GREY
    float grey = smoothstep(-0.05, 1.02, Light(color));
    color = mix(vec3(0.07, 0.06, 0.09), vec3(1.0, 0.985, 0.95), grey) * (1.0 - 0.4 * Edge() * Edge());
#endif
#ifdef WARM
    color = mix(color, vec3(Light(color)), 0.15) * vec3(1.14, 0.98, 0.74) + vec3(0.07, 0.03, 0.0);
    // The sun stands in the upper left corner.
    color += vec3(0.5, 0.27, 0.06) * pow(max(0.0, 1.0 - length(vUv * vec2(1.2, 1.0))), 1.6);
#endif
#ifdef COMIC
    float across = Light(At(vec2(1.0, -1.0)) + 2.0 * At(vec2(1.0, 0.0)) + At(vec2(1.0, 1.0)) - At(vec2(-1.0, -1.0)) - 2.0 * At(vec2(-1.0, 0.0)) - At(vec2(-1.0, 1.0)));
    float down = Light(At(vec2(-1.0, 1.0)) + 2.0 * At(vec2(0.0, 1.0)) + At(vec2(1.0, 1.0)) - At(vec2(-1.0, -1.0)) - 2.0 * At(vec2(0.0, -1.0)) - At(vec2(1.0, -1.0)));
    float light = Light(color);
    vec3 flat_ = color * (floor(light * 5.0 + 0.6) / 5.0 + 0.06) / max(light, 0.05);
    flat_ = mix(vec3(Light(flat_)), flat_, 1.25);
    // Printed dots, larger where it is darker.
    vec2 grid = mat2(0.707, -0.707, 0.707, 0.707) * (vUv / Step) / 5.0;
    float dots = smoothstep(0.06, -0.06, length(fract(grid) - 0.5) - 0.5 * (0.8 - light));
    color = mix(flat_, flat_ * 0.78, dots);
    color = mix(color, vec3(0.13, 0.09, 0.24), smoothstep(0.5, 0.9, length(vec2(across, down))));
#endif
#ifdef DREAM
    vec3 glow = vec3(0.0);
    for (int i = 0; i < 16; i++)
    {
        float turn = float(i) * 2.4;
        glow += At(vec2(cos(turn), sin(turn)) * (1.5 + float(i) * 0.75));
    }
    glow /= 16.0;
    color = mix(color, glow, 0.3);
    color = 1.0 - (1.0 - color) * (1.0 - glow * glow * 0.4);
    color = mix(color, vec3(1.0, 0.86, 0.97), 0.04 + 0.6 * smoothstep(0.35, 1.0, Edge()));
#endif
    gl_FragColor = vec4(clamp(color, 0.0, 1.0), 1.0);
}
