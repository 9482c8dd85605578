{
    "name": "UI/Emoji",
    "queue": 3000,
    "properties": {
        "_MainTex": "white",
        "_EmojiTex": "white",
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
// Letters and emojis in one draw. The second texture coordinates say what each is: above 0 they lie in the atlas of the
// emojis, below 0 the letter flashes.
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

void main() {
    float letter = texture(_MainTex, uv).r;
    vec4 emoji = texture(_EmojiTex, emojiUv);
    if (uv == vec2(0.0)) letter = 1.0;    // an underline has no letter
    fragmentColor = emojiUv.x > 0.0 ? vec4(emoji.rgb, emoji.a * tint.a) : vec4(tint.rgb, tint.a * letter);
}
#endif
