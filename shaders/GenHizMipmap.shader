{
    "name": "Pipeline/GenHizMipmap",
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false,
    "passes": [{"name": "First"}, {"name": "Reduce"}, {"name": "Copy"}]
}
---
// Makes the same depth pyramid as GenHizMipmapCS, for GPUs whose compute shaders can't write it.
#ifdef VERTEX
void main() { gl_Position = vec4(vertexPosition.xy, 0.0, 1.0); }
#else
uniform sampler2D _MainTex;
uniform vec4 _MainTexParams;    // 1 / width, 1 / height, the level to read

#ifdef PASS_First
void main() {
    ivec2 place = ivec2(gl_FragCoord.xy), size = ivec2(round(1.0 / _MainTexParams.xy)), depthSize = textureSize(_MainTex, 0);
    ivec2 start = place * depthSize / size, end = ((place + 1) * depthSize + size - 1) / size;
    float farthest = 0.0;
    for (int y = start.y; y < end.y; ++y)
        for (int x = start.x; x < end.x; ++x) farthest = max(farthest, texelFetch(_MainTex, ivec2(x, y), 0).r);
    fragmentColor = vec4(farthest);
}
#else
void main() {
    int level = int(_MainTexParams.z);
    ivec2 place = ivec2(gl_FragCoord.xy);
#ifdef PASS_Reduce
    ivec2 corner = place * 2;
    fragmentColor = vec4(max(max(texelFetch(_MainTex, corner, level).r, texelFetch(_MainTex, corner + ivec2(1, 0), level).r),
                             max(texelFetch(_MainTex, corner + ivec2(0, 1), level).r, texelFetch(_MainTex, corner + ivec2(1, 1), level).r)));
#else
    fragmentColor = texelFetch(_MainTex, place, level);
#endif
}
#endif
#endif
