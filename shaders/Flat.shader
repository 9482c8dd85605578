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
// One colour and nothing else: with it in place of all materials, a tool finds out what those cost.
#ifdef VERTEX
void main() { gl_Position = LocalToClip(vertexPosition); }
#else
uniform vec4 _Color;

void main() { fragmentColor = _Color; }
#endif
