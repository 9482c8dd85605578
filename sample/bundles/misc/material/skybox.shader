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
    gl_Position = WorldToClip(vertexPosition + _WorldSpaceCameraPos.xyz);
    gl_Position.z = gl_Position.w;    // behind everything
}
#else
uniform sampler2D _MainTex;
uniform vec4 _MainTex_ST;

void main() {
    vec2 place = vec2(0.5, clamp(normalize(direction).y, 0.01, 0.99));
    fragmentColor = vec4(texture(_MainTex, place * _MainTex_ST.xy + _MainTex_ST.zw).rgb, 1.0);
}
#endif
