{
    "name": "Pipeline/LensFlare",
    "properties": {"_BaseMap": "white"},
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false,
    "blend": "Add"
}
---
// The spots of a lens flare. Whether something hides the light is checked before they are drawn.
interpolated vec2 uv;
interpolated vec4 tint;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    tint = vec4(pow(vertexColor.rgb, vec3(1.0 / 2.2)), vertexColor.a);    // the vertex colours are in linear light
    gl_Position = LocalToClip(vertexPosition);
    gl_Position.z = 0.0;    // a fixed depth, so that the far plane never cuts off spots as far away as the sun
}
#else
uniform sampler2D _BaseMap;

void main() { fragmentColor = texture(_BaseMap, uv) * tint; }
#endif
