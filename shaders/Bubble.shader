{
    "name": "Effect/Bubble",
    "group": "Effect",
    "queue": 3000,
    "properties": {"_Color": [0.85, 0.97, 1, 0.9]},
    "depthWrite": false,
    "blend": "Alpha"
}
---
// An air bubble in water, for a ball-shaped mesh: clear in the middle, bright at the rim and where the light hits it.
interpolated vec3 place;
interpolated vec3 normal;

#ifdef VERTEX
void main() {
    place = LocalToWorld(vertexPosition);
    normal = NormalToWorld(vertexNormal);
    gl_Position = WorldToClip(place);
}
#else
uniform vec4 _Color;

void main() {
    vec3 view = normalize(_WorldSpaceCameraPos.xyz - place), outwards = normalize(normal);
    float rim = 1.0 - max(dot(view, outwards), 0.0);
    float shine = smoothstep(0.93, 0.97, dot(outwards, normalize(view + vec3(-0.5, 1.0, 0.0))));
    fragmentColor = vec4(SeenThroughFog(_Color.rgb, place), _Color.a * clamp(rim * rim + shine, 0.1, 1.0));
}
#endif
