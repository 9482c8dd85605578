{
    "name": "Pipeline/LensFlare",
    "properties": {"_BaseMap": "white"},
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false,
    "blend": "Add"
}
---
// The spots of light in a lens. What may hide the light has been asked before.
interpolated vec2 uv;
interpolated vec4 tint;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    tint = vec4(pow(vertexColor.rgb, vec3(1.0 / 2.2)), vertexColor.a);    // they come as linear light
    gl_Position = LocalToClip(vertexPosition);
    gl_Position.z = 0.0;    // they lie as far away as the sun, which no far plane may cut off
}
#else
uniform sampler2D _BaseMap;

void main() { fragmentColor = texture(_BaseMap, uv) * tint; }
#endif
