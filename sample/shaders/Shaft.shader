{
    "name": "Effect/Shaft",
    "group": "Effect",
    "queue": 3000,
    "properties": {"_Color": [1, 1, 1, 1]},
    "cull": "Off",
    "depthWrite": false,
    "blend": "Add"
}
---
// A shaft of light in dusty air. It is faint where it is nearer than the player, because it would hide him in bright light.
interpolated vec3 place;
interpolated vec4 tint;

#ifdef VERTEX
void main() {
    place = LocalToWorld(vertexPosition);
    tint = vertexColor;
    gl_Position = WorldToClip(place);
}
#else
uniform vec4 _Color;
uniform vec4 _ObstaclePositions[10];    // the first one is the player's place, from `JxGrassPos`

void main() {
    vec3 camera = _WorldSpaceCameraPos.xyz;
    float way = distance(place, camera) / distance(_ObstaclePositions[0].xyz, camera);
    fragmentColor = tint * _Color;
    fragmentColor.a *= mix(0.15, 1.0, smoothstep(0.7, 1.1, way));
}
#endif
