{
    "name": "Pipeline/Blit",
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false
}
---
// Copies one texture to another.
interpolated vec2 uv;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    gl_Position = vec4(vertexPosition.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;

void main() { fragmentColor = texture(_MainTex, uv); }
#endif
