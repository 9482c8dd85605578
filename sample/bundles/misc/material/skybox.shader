{
    "name": "Scene/Skybox",
    "group": "MapPhong",
    "properties": {"_MainTex": "white"},
    "cull": "Off",
    "depthWrite": false
}
---
// The dome of a map: the texture runs from the horizon to the top.
interpolated vec3 direction;

#ifdef VERTEX
void main() {
    direction = vertexPosition;
    gl_Position = SkyToClip(vertexPosition);
}
#else
uniform sampler2D _MainTex;
uniform vec4 _MainTex_ST;

vec3 Picture(float height) { return texture(_MainTex, vec2(0.5, height) * _MainTex_ST.xy + _MainTex_ST.zw).rgb; }

void main() {
    // Water finds its reflection below the horizon; the sea ends a little below that.
    float way = normalize(direction).y, height = clamp(max(way, -way - 0.1), 0.01, 0.99);
    // The horizon has the colour of the fog, whatever the time of the day, and the rest of the sky follows it.
    fragmentColor = vec4(Picture(height) * _FogColor.rgb / max(Picture(0.01), 0.01), 1.0);
}
#endif
