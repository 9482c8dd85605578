{
    "name": "UI/Sweep",
    "queue": 3000,
    "properties": {
        "_MainTex": "white",
        "_Angle": 0,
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
// An image that is grey up to an angle, in degrees clockwise from the top, like a skill that is cooling down. It must fill its
// texture, because the center of an image in an atlas is elsewhere.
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
uniform float _Angle;
uniform int _AlphaClip;

void main() {
    fragmentColor = texture(_MainTex, uv) * tint;
    if (_AlphaClip != 0 && fragmentColor.a < 0.002) discard;
    vec2 way = uv - 0.5;
    if (mod(degrees(atan(way.x, way.y)), 360.0) < _Angle) fragmentColor.rgb = vec3(dot(fragmentColor.rgb, vec3(0.2, 0.4, 0.1)));
}
#endif
