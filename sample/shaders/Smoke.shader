{
    "name": "Scene/Smoke",
    "group": "Effect",
    "queue": 3000,
    "properties": {"_Color": [1, 1, 1, 0.6]},
    "depthWrite": false,
    "blend": "Alpha"
}
---
// Puffs that rise, grow and fade. The opacity of a corner says how far up its puff stands in the model, from 0 to 1.
interpolated vec4 tint;

#ifdef VERTEX
uniform vec4 _Color;
uniform vec4 _GlossyEnvironmentColor, _MainLightDirection, _MainLightColor;

const vec3 way = vec3(1.0, 3.5, 0.0);    // from the chimney to where nothing is left; the model has the same

void main() {
    float age = fract(vertexColor.a + _Time.y * 0.12 + objectToWorld[3].x * 0.37);    // no two chimneys in step
    vec3 corner = (vertexPosition - way * vertexColor.a) * mix(0.35, 1.3, age);
    gl_Position = LocalToClip(way * vec3(age * age, age, 0.0) + corner);
    float facing = 0.6 + 0.4 * dot(NormalToWorld(vertexNormal), _MainLightDirection.xyz);
    tint = _Color * vec4(_GlossyEnvironmentColor.rgb + _MainLightColor.rgb * facing, smoothstep(0.0, 0.08, age) * (1.0 - age));
}
#else
void main() { fragmentColor = tint; }
#endif
