{
    "name": "Scene/Sea",
    "group": "MapPhong",
    "queue": 2100,
    "properties": {
        "_ShallowColor": "#8fdcd0",
        "_DeepColor": "#2f86b0",
        "_FoamColor": "#f4fbf6"
    },
    "passes": [{"tag": "Forward", "lit": true}]
}
---
// The opacity of a corner says how deep the water is there: 0 on the beach, 1 where the ground is out of sight.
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

/// Near enough to the sine, and far cheaper where it is worked out by hand: the sea fills half of the picture.
float Sine(float angle) {
    float x = abs(fract(angle * 0.15915494 - 0.25) * 2.0 - 1.0);
    return x * x * (6.0 - 4.0 * x) - 1.0;
}

/// Two trains of waves that cross: how high the water stands, -1 to 1.
float WaveAt(vec2 at, float time) {
    return 0.5 * Sine(at.x * 0.35 + time + 1.5 * Sine(at.y * 0.11)) + 0.5 * Sine(at.y * 0.5 - time * 0.8 + 1.2 * Sine(at.x * 0.17));
}

void main() {
    float time = _Time.y, wave = WaveAt(place.xz, time);
    vec3 light = LightAt(place, vec3(0.0, 1.0, 0.0), vec3(1.0));
    vec3 water = mix(_ShallowColor.rgb, _DeepColor.rgb, sqrt(depth));
    water *= 1.0 + 0.05 * smoothstep(0.2, 0.9, wave);

    // The flatter one looks over the water, the more of the sky is in it.
    vec3 view = normalize(_WorldSpaceCameraPos.xyz - place);
    vec3 normal = normalize(vec3(0.06 * WaveAt(place.zx * 3.1, time * 1.7), 1.0, 0.06 * WaveAt(place.xz * 2.7, time * 1.3)));
    water = mix(water * light, _FogColor.rgb, 0.5 * pow(1.0 - max(view.y, 0.0), 5.0));
    float sparkle = max(dot(reflect(-view, normal), _MainLightDirection.xyz), 0.0);
    water += _MainLightColor.rgb * 0.6 * smoothstep(0.985, 0.998, sparkle);

    // Foam runs up the beach and back.
    float reach = 0.10 + 0.05 * Sine(time * 0.9 + 0.4 * Sine(place.x * 0.5) + 0.4 * Sine(place.z * 0.4));
    float foam = smoothstep(0.025, 0.0, abs(depth - reach)) + 0.7 * smoothstep(0.06, 0.0, depth);
    water = mix(water, _FoamColor.rgb * min(light, 1.0), min(foam, 1.0) * 0.85);
    fragmentColor = vec4(SeenThroughFog(water, place), 1.0);
}
#endif
