{
    "name": "UI/SpriteMesh",
    "queue": 3000,
    "properties": {"_MainTex": "white"},
    "cull": "Off",
    "depthWrite": false,
    "blend": "Alpha"
}
---
interpolated vec2 uv;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    gl_Position = LocalToClip(vertexPosition);
}
#else
uniform sampler2D _MainTex;

void main() { fragmentColor = texture(_MainTex, uv); }
#endif
