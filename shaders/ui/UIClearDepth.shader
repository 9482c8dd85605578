{
    "name": "UI/ClearDepth",
    "queue": 3000,
    "cull": "Off",
    "depthTest": "Always",
    "colorMask": 0
}
---
// Makes room for figures in the screens above: those before it are as far away as can be from then on. It shows nothing.
#ifdef VERTEX
void main() {
    gl_Position = LocalToClip(vertexPosition);
    gl_Position.z = gl_Position.w;
}
#else
void main() { fragmentColor = vec4(0.0); }
#endif
