{
    "name": "Scene/ProjectedShadowCaster",
    "depthTest": "Always",
    "depthWrite": false,
    "cull": "Off",
    "blend": ["One", "One"],
    "blendOperation": "Maximum"
}
---
// How near objects are to the projector that casts their shadows: 1 at its near plane, 0 at its far plane. The nearest object
// wins.
#ifdef VERTEX
void main() { gl_Position = LocalToClip(vertexPosition); }
#else
void main() { fragmentColor = vec4(1.0 - gl_FragCoord.z); }
#endif
