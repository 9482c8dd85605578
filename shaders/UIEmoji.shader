{
    "name": "UI/Emoji",
    "queue": 3000,
    "properties": {
        "_MainTex": "white",
        "_EmojiTex": "white",
        "_GrayLerp": 1,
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
// Letters and emojis in one draw call. The second texture coordinates tell them apart: above 0 they are a place in the emoji
// atlas, below 0 the letter flashes.
interpolated vec2 uv, emojiUv;
interpolated vec4 tint;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    emojiUv = vertexUv1.xy;
    tint = vertexColor;
    if (emojiUv.x < 0.0) tint.a *= 0.6 + 0.4 * cos(_Time.y * 6.0);
    gl_Position = LocalToClip(vertexPosition);
}
#else
uniform sampler2D _MainTex, _EmojiTex;
uniform bool _HasCoverageOnly;    // for a font's texture, except that of an art font
uniform float _GrayLerp;          // how much of the colour remains

void main() {
    vec4 letter = texture(_MainTex, uv), emoji = texture(_EmojiTex, emojiUv);
    if (_HasCoverageOnly) letter = vec4(1.0, 1.0, 1.0, letter.r);
    if (uv == vec2(0.0)) letter = vec4(1.0);    // an underline has no texture
    vec4 color = emojiUv.x > 0.0 ? vec4(emoji.rgb, emoji.a * tint.a) : letter * tint;
    fragmentColor = vec4(mix(vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), color.rgb, _GrayLerp), color.a);
}
#endif
