{
    "name": "Scene/Meadow",
    "group": "MapPhong",
    "copies": true,
    "queue": 2000,
    "properties": {"_Color": [1, 1, 1, 1]},
    "cull": "Off",
    "passes": [{"tag": "Forward", "lit": true}]
}
---
// Grass and flowers: they are lit like the ground on which they stand, and sway in the wind.
interpolated vec3 place;
interpolated vec3 tint;

#ifdef VERTEX
void main() {
    place = LocalToWorld(vertexPosition);
    float gust = sin(_Time.y * 1.6 + place.x * 0.35 + place.z * 0.2) + 0.4 * sin(_Time.y * 4.3 + place.x * 1.9);
    place.xz += vec2(0.09, 0.04) * gust * vertexPosition.y * vertexPosition.y * 4.0;
    tint = vertexColor.rgb;
    gl_Position = WorldToClip(place);
}
#else
uniform vec4 _Color, _AdditionalLightsCount;

void main() {
    const vec3 up = vec3(0.0, 1.0, 0.0);
    vec3 light = LightAt(place, up, vec3(1.0));
#ifdef _ADDITIONAL_LIGHTS
    // Copies are drawn together, so nobody has chosen the lamps that are near one.
    for (int i = 0; i < int(_AdditionalLightsCount.x); ++i) light += AdditionalLightAt(i, place, up);
#endif
    fragmentColor = vec4(SeenThroughFog(tint * _Color.rgb * light, place), 1.0);
}
#endif
