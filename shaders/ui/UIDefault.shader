{
    "name": "UI/Default",
    "queue": 3000,
    "properties": {
        "_MainTex": "white",
        "_Stencil": {"int": 0},
        "_StencilComp": {"int": 8},
        "_StencilOp": {"int": 0},
        "_StencilReadMask": {"int": 255},
        "_StencilWriteMask": {"int": 255},
        "_ColorMask": {"int": 15},
        "_AlphaClip": {"int": 0}
    },
    "cull": "Off",
    "depthWrite": false,
    "blend": "Alpha",
    "colorMask": "_ColorMask",
    "stencil": {"reference": "_Stencil", "compare": "_StencilComp", "pass": "_StencilOp",
                "readMask": "_StencilReadMask", "writeMask": "_StencilWriteMask"}
}
---
interpolated vec2 uv;
interpolated vec4 tint;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    tint = vertexColor;
    gl_Position = LocalToClip(vertexPosition);
}
#else
uniform sampler2D _MainTex;
uniform int _AlphaClip;

void main() {
    fragmentColor = texture(_MainTex, uv) * tint;
    // A mask covers only the visible parts of its image.
    if (_AlphaClip != 0 && fragmentColor.a < 0.002) discard;
}
#endif
