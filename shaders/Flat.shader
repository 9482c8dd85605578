{
    "name": "Profile/Flat",
    "properties": {
        "_Color": [0.6, 0.6, 0.6, 1],
        "_SrcBlend": {"int": 1},
        "_DstBlend": {"int": 0},
        "_ZWrite": {"int": 1}
    },
    "depthWrite": "_ZWrite",
    "blend": ["_SrcBlend", "_DstBlend"],
    "variants": []
}
---
// A single colour. A profiling tool replaces all materials by it to find out how expensive they are.
#ifdef VERTEX
void main() { gl_Position = LocalToClip(vertexPosition); }
#else
uniform vec4 _Color;

void main() { fragmentColor = _Color; }
#endif
