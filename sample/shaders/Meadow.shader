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
// Grass and flowers. They are lit like the ground on which they stand, sway in the wind, and bend away from passing figures.
interpolated vec3 place;
interpolated vec3 tint;

#ifdef VERTEX
uniform float _PositionArray;    // the number of `_ObstaclePositions`
uniform vec4 _ObstaclePositions[10];

/// In which direction, and how far, the obstacles bend a plant with its root at this place.
vec2 BendAt(vec3 root) {
    vec2 bend = vec2(0.0);
    for (int i = 0; i < int(_PositionArray); ++i) {
        vec3 way = root - _ObstaclePositions[i].xyz;
        float near = clamp(1.3 - length(way), 0.0, 1.0);
        bend += normalize(way.xz + 1e-4) * near;
    }
    return bend;
}

void main() {
    place = LocalToWorld(vertexPosition);
    float gust = sin(_Time.y * 1.6 + place.x * 0.35 + place.z * 0.2) + 0.4 * sin(_Time.y * 4.3 + place.x * 1.9);
    place.xz += vec2(0.09, 0.04) * gust * vertexPosition.y * vertexPosition.y * 4.0;
    vec2 bend = BendAt(LocalToWorld(vec3(0.0))) * vertexPosition.y;
    place += vec3(bend.x, -0.6 * length(bend), bend.y);
    tint = vertexColor.rgb;
    gl_Position = WorldToClip(place);
}
#else
uniform vec4 _Color, _AdditionalLightsCount;

void main() {
    const vec3 up = vec3(0.0, 1.0, 0.0);
    vec3 light = LightAt(place, up, vec3(1.0));
#ifdef _ADDITIONAL_LIGHTS
    // Many copies share one draw call, so there is no list of the lamps near each copy: all lamps are added.
    for (int i = 0; i < int(_AdditionalLightsCount.x); ++i) light += AdditionalLightAt(i, place, up);
#endif
    fragmentColor = vec4(SeenThroughFog(tint * _Color.rgb * light, place), 1.0);
}
#endif
