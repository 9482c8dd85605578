{
    "name": "UI/ClearDepth",
    "queue": 3000,
    "cull": "Off",
    "depthTest": "Always",
    "colorMask": 0
}
---
// Resets the depth to the farthest value, so that figures in the screens above are not hidden by earlier ones. It draws no
// colour.
#ifdef VERTEX
void main() {
    gl_Position = LocalToClip(vertexPosition);
    gl_Position.z = gl_Position.w;
}
#else
void main() { fragmentColor = vec4(0.0); }
#endif
