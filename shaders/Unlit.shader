{
    "name": "Effect/Unlit",
    "group": "Effect",
    "queue": 3000,
    "inScreens": true,
    "properties": {
        "_MainTex": "white",
        "_Color": [1, 1, 1, 1],
        "_SrcBlend": {"int": 5},
        "_DstBlend": {"int": 10}
    },
    "cull": "Off",
    "depthWrite": false,
    "blend": ["_SrcBlend", "_DstBlend"]
}
---
interpolated vec2 uv;
interpolated vec4 tint;

#ifdef VERTEX
uniform vec4 _MainTex_ST;

void main() {
    uv = vertexUv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    tint = vertexColor;
    gl_Position = LocalToClip(vertexPosition);
}
#else
uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform bool _HasCoverageOnly;    // for letters that are drawn with this shader instead of their own

void main() {
    vec4 color = texture(_MainTex, uv);
    if (_HasCoverageOnly) color = vec4(1.0, 1.0, 1.0, color.r);
    fragmentColor = InScreen(color * _Color * tint);
}
#endif
