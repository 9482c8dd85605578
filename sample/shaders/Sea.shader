{
    "name": "Scene/Sea",
    "group": "MapPhong",
    "queue": 2501,
    "properties": {
        "_ShallowColor": "#8fdcd0",
        "_DeepColor": "#2f86b0",
        "_FoamColor": "#f4fbf6",
        "_WaterRefelctionTexture": "white"
    },
    "passes": [
        {"name": "Mirroring", "tag": "Forward", "lit": true, "lod": 300, "keywords": ["ENABLE_DEPTH"]},
        {"tag": "Forward", "lit": true}
    ]
}
---
// A vertex's opacity is the depth of the water: 0 on the beach, 1 where the ground is invisible. At the better quality levels a
// material with ENABLE_DEPTH reflects the world and the sky, and shows the ground. Its object must then be one of the surfaces of
// an SRPScenePlanarReflections.
#if defined(PASS_Mirroring) && defined(ENABLE_DEPTH)
#define MIRRORING
#endif
interpolated vec3 place;
interpolated float depth;

#ifdef VERTEX
void main() {
    place = LocalToWorld(vertexPosition);
    depth = vertexColor.a;
    gl_Position = WorldToClip(place);
}
#else
uniform vec4 _ShallowColor, _DeepColor, _FoamColor;

/// An approximate sine, which is much cheaper with software rendering. The sea fills half of the picture.
float Sine(float angle) {
    float x = abs(fract(angle * 0.15915494 - 0.25) * 2.0 - 1.0);
    return x * x * (6.0 - 4.0 * x) - 1.0;
}

/// The height of the water, from -1 to 1: the sum of two waves that cross.
float WaveAt(vec2 at, float time) {
    return 0.5 * Sine(at.x * 0.35 + time + 1.5 * Sine(at.y * 0.11)) + 0.5 * Sine(at.y * 0.5 - time * 0.8 + 1.2 * Sine(at.x * 0.17));
}

#ifdef MIRRORING
uniform sampler2D _WaterRefelctionTexture, _SkyReflectionTexture, _GrabTexture;

/// The reflection at a place of the screen.
vec3 MirroredAt(vec2 at) {
    // Unfiltered, because mixing the white that marks the sky with something dark would give a bright outline.
    ivec2 size = textureSize(_WaterRefelctionTexture, 0);
    vec3 things = texelFetch(_WaterRefelctionTexture, clamp(ivec2(at * vec2(size)), ivec2(0), size - 1), 0).rgb;
    float sky = smoothstep(0.95, 0.99, min(things.r, min(things.g, things.b)));
    return mix(things, texture(_SkyReflectionTexture, at).rgb, sky);
}

/// How many metres the ground that is visible at a place of the screen is below the surface.
float GroundBelow(vec2 at) {
    float way = WayToDepth(texture(_CameraDepthTexture, at).r) / WayToDepth(gl_FragCoord.z);
    return (way - 1.0) * (_WorldSpaceCameraPos.y - place.y);
}
#endif

void main() {
    float time = _Time.y, wave = WaveAt(place.xz, time);
    vec3 light = LightAt(place, vec3(0.0, 1.0, 0.0), vec3(1.0));
    vec3 view = normalize(_WorldSpaceCameraPos.xyz - place);
    vec3 normal = normalize(vec3(0.06 * WaveAt(place.zx * 3.1, time * 1.7), 1.0, 0.06 * WaveAt(place.xz * 2.7, time * 1.3)));
    vec3 body = light * (0.5 + 0.5 * light);    // at night, the water is darker than objects that float on it
    float shore = depth;

#ifdef MIRRORING
    vec2 at = ScreenPlace(place), sway = normal.xz * vec2(0.25, 0.4);
    vec2 below = at + sway * 0.3;
    float ground = GroundBelow(below);
    shore = GroundBelow(at) * 0.3;
    if (ground < 0.0) {    // an object in front of the water
        below = at;
        ground = shore / 0.3;
    }
    // Deeper than a person's height, the ground is invisible.
    float clear = 1.0 - clamp(ground / 1.7, 0.0, 1.0);
    vec3 water = mix(_DeepColor.rgb, _ShallowColor.rgb, clear * clear) * body;
    water = mix(water, texture(_GrabTexture, below).rgb, clear * clear * clear);
    water *= 1.0 + 0.05 * smoothstep(0.2, 0.9, wave);
    // The flatter the viewing angle, the stronger the reflection.
    float grazing = 1.0 - max(view.y, 0.0);
    water = mix(water, MirroredAt(at + sway), 0.12 + 0.75 * grazing * grazing * grazing);
#else
    // The flatter the viewing angle, the more of the sky is reflected.
    vec3 water = mix(_ShallowColor.rgb, _DeepColor.rgb, sqrt(max(depth, 0.0)));
    water *= 1.0 + 0.05 * smoothstep(0.2, 0.9, wave);
    water = mix(water * body, _FogColor.rgb, 0.5 * pow(1.0 - clamp(view.y, 0.0, 1.0), 5.0));
#endif
    float sparkle = max(dot(reflect(-view, normal), _MainLightDirection.xyz), 0.0);
    water += _MainLightColor.rgb * 0.6 * smoothstep(0.985, 0.998, sparkle);

    // Foam runs up the beach and back.
    float reach = 0.10 + 0.05 * Sine(time * 0.9 + 0.4 * Sine(place.x * 0.5) + 0.4 * Sine(place.z * 0.4));
    float foam = 1.7 - smoothstep(0.0, 0.025, abs(shore - reach)) - 0.7 * smoothstep(0.0, 0.06, shore);
    water = mix(water, _FoamColor.rgb * min(light, 1.0), min(foam, 1.0) * 0.85);
    fragmentColor = vec4(SeenThroughFog(water, place), 1.0);
}
#endif
