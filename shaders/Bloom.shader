{
    "name": "Pipeline/Bloom",
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false,
    "passes": [{"name": "Prefilter"}, {"name": "BlurAcross"}, {"name": "BlurDown"}, {"name": "Join"}]
}
---
// Extracts the bright parts of the picture, blurs them into smaller and smaller pictures, and adds those up from the smallest.
interpolated vec2 uv;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    gl_Position = vec4(vertexPosition.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform vec4 _Params;    // weight of the smaller picture, greatest brightness, threshold, half the threshold

#if defined(PASS_Prefilter)
void main() {
    vec3 color = texture(_MainTex, uv).rgb;
    // A single pixel with NaN or infinity would darken or fill the whole screen. The small formats end at 64512.
    color = mix(vec3(0.0), min(color, vec3(min(_Params.y, 64000.0))), greaterThan(color, vec3(0.0)));
    // The threshold is in linear light, but the picture has gamma values. The glow begins softly around the threshold.
    float light = pow(max(max(color.r, color.g), color.b), 2.2), knee = _Params.w;
    float onset = clamp(light - _Params.z + knee, 0.0, 2.0 * knee);
    float glowing = max(light - _Params.z, onset * onset / max(4.0 * knee, 1e-4));
    fragmentColor = vec4(color * glowing / max(light, 1e-4), 1.0);
}
#elif defined(PASS_BlurAcross)
// Reads eight texels of a picture that is twice as wide, with four filtered reads.
void main() {
    float texel = 1.0 / float(textureSize(_MainTex, 0).x);
    vec2 near = vec2(texel * 0.875, 0.0), far = vec2(texel * 2.625, 0.0);
    fragmentColor = 0.4375 * (texture(_MainTex, uv - near) + texture(_MainTex, uv + near)) +
                    0.0625 * (texture(_MainTex, uv - far) + texture(_MainTex, uv + far));
}
#elif defined(PASS_BlurDown)
void main() {
    vec2 next = vec2(0.0, 0.5 / float(textureSize(_MainTex, 0).y));
    fragmentColor = 0.5 * (texture(_MainTex, uv - next) + texture(_MainTex, uv + next));
}
#else
uniform sampler2D _MainTexLowMip;

void main() { fragmentColor = mix(texture(_MainTex, uv), texture(_MainTexLowMip, uv), _Params.x); }
#endif
#endif
