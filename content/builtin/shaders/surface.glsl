// Everything with a mesh. Uniforms, "BonePoses(i)" and the pragmas are explained at the packer's ShaderReader.
#pragma technique Lit LIT
#pragma technique LitBones LIT BONES
#pragma technique Unlit
#pragma technique UnlitBones BONES
#pragma technique Outline OUTLINE
#pragma technique OutlineBones OUTLINE BONES

uniform mat4 ViewProjection;
uniform mat4 World;
uniform mat4x3 BonePoses[32];
uniform vec3 Eye;

uniform vec4 Tint;
uniform vec4 TextureArea;    // scale, offset
uniform float SeeThrough;    // 0: solid, and the corners' alpha is a share of the outline
uniform float Glow;          // 1: only adds to what lies behind
uniform float TwoSided;
uniform float OutlineWidth;
uniform vec2 Shine;          // strength, sharpness

uniform vec3 Ambient;
uniform vec3 ToKey;          // towards the light
uniform vec3 KeyColor;
uniform vec3 ToFill;
uniform vec3 FillColor;
uniform vec3 ToRim;
uniform vec3 RimColor;
uniform vec3 OutlineColor;
uniform vec3 FogColor;
uniform vec3 FogRange;       // start, 1 / length or density, 1 for fog by density

varying vec4 vColor;
varying vec2 vUv;
varying float vFog;
varying vec3 vPlace;
varying vec3 vNormal;

#pragma vertex
attribute vec3 Position;
attribute vec3 Normal;
attribute vec4 Color;
attribute vec2 Uv;
#ifdef BONES
attribute vec4 Bones;
attribute vec4 Weights;
#endif

void main()
{
    mat4 pose = World;
#ifdef BONES
    // What the weights leave over follows the mesh's own object.
    pose = World * (1.0 - dot(Weights, vec4(1.0)))
        + BonePoses(int(Bones.x)) * Weights.x + BonePoses(int(Bones.y)) * Weights.y
        + BonePoses(int(Bones.z)) * Weights.z + BonePoses(int(Bones.w)) * Weights.w;
#endif
    vec3 place = Position;
#ifdef OUTLINE
    place += Normal * (OutlineWidth * Color.a);
#endif
    vec4 inWorld = vec4(place, 1.0) * pose;

    // Normals by the products of the axes: right for any stretch, mirrored, and with an axis of length 0.
    vec3 x = vec3(pose[0].x, pose[1].x, pose[2].x);
    vec3 y = vec3(pose[0].y, pose[1].y, pose[2].y);
    vec3 z = vec3(pose[0].z, pose[1].z, pose[2].z);
    vec3 normal = Normal.x * cross(y, z) + Normal.y * cross(z, x) + Normal.z * cross(x, y);
    if (dot(x, cross(y, z)) < 0.0)
        normal = -normal;
    vNormal = normal * inversesqrt(max(dot(normal, normal), 1e-30));

    vPlace = inWorld.xyz;
    vColor = vec4(Color.rgb, mix(1.0, Color.a, SeeThrough)) * Tint;
    vUv = Uv * TextureArea.xy + TextureArea.zw;
    gl_Position = inWorld * ViewProjection;
    // What is see-through often lies close on something solid, like a face on its head, and must not sink in:
    // it counts as 4 mm nearer.
    if (SeeThrough > 0.5 && gl_Position.w > 0.1)
    {
        vec4 nearer = vec4(vPlace + normalize(Eye - vPlace) * (length(x) * 0.004), 1.0) * ViewProjection;
        gl_Position.z = nearer.z * gl_Position.w / nearer.w;
    }
    vFog = (gl_Position.w - FogRange.x) * FogRange.y;
}

#pragma pixel
uniform sampler2D Surface;

void main()
{
    // The texture's alpha is multiplied in already.
    vec4 color = vec4(vColor.rgb * vColor.a, vColor.a) * texture2D(Surface, vUv);
    color.a = mix(1.0, color.a, SeeThrough);
#ifdef OUTLINE
    color.rgb = mix(color.rgb * 0.55, OutlineColor, 0.62);
#endif
#ifdef LIT
    vec3 normal = normalize(vNormal);
    vec3 toEye = normalize(Eye - vPlace);
    if (TwoSided > 0.5 && dot(normal, toEye) < 0.0)
        normal = -normal;
    vec3 facing = max(vec3(dot(normal, ToKey), dot(normal, ToFill), dot(normal, ToRim)), 0.0);
    vec2 mirrored = max(vec2(dot(normal, normalize(ToKey + toEye)), dot(normal, normalize(ToRim + toEye))), 0.0001);
    vec2 shine = pow(mirrored, vec2(Shine.y)) * step(0.0001, facing.xz) * Shine.x;
    color.rgb = color.rgb * (Ambient + KeyColor * facing.x + FillColor * facing.y + RimColor * facing.z)
        + (KeyColor * (shine.x * 1.5) + RimColor * (shine.y * 0.75)) * color.a;
#endif
    float fog = clamp(mix(vFog, 1.0 - exp(-vFog), FogRange.z), 0.0, 1.0);
    color.rgb = mix(color.rgb, FogColor * (color.a * (1.0 - Glow)), fog);
    color.a *= 1.0 - Glow;
    gl_FragColor = color;
}
