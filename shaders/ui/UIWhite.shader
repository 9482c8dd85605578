{
    "name": "UI/White",
    "queue": 3000,
    "properties": {
        "_Stencil": {"int": 0},
        "_StencilComp": {"int": 8},
        "_StencilOp": {"int": 0},
        "_StencilReadMask": {"int": 255},
        "_StencilWriteMask": {"int": 255},
        "_ColorMask": {"int": 15}
    },
    "cull": "Off",
    "depthWrite": false,
    "blend": "Alpha",
    "colorMask": "_ColorMask",
    "stencil": {"reference": "_Stencil", "compare": "_StencilComp", "pass": "_StencilOp",
                "readMask": "_StencilReadMask", "writeMask": "_StencilWriteMask"}
}
---
interpolated vec4 tint;

#ifdef VERTEX
void main() {
    tint = vertexColor;
    gl_Position = LocalToClip(vertexPosition);
}
#else
void main() { fragmentColor = tint; }
#endif
