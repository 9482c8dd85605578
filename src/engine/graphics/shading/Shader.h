#pragma once

#include <limits>
#include <memory>
#include <vector>

#include "engine/graphics/device/RenderState.h"
#include "engine/graphics/shading/PropertySheet.h"
#include "engine/object/ValueType.h"

namespace engine {

class ShaderProgram;

/// How surfaces are drawn. A shader file is a JSON head, a line with "---", then GLSL for all passes:
///     {
///         "name": "Scene/Lit", "queue": 2000, "group": "MapPhong",
///         "properties": { "_MainTex": "white", "_Color": [1, 1, 1, 1], "_Cutoff": 0.5, "_Mode": {"int": 0} },
///         "passes": [ { "name": "Forward", "tag": "Forward", "cull": "_CullMode", "keywords": ["_SHADOWS_SOFT"] } ]
///     }
///     ---
///     interpolated vec2 uv;
///     #ifdef VERTEX
///     void main() { uv = vertexUv0.xy; gl_Position = LocalToClip(vertexPosition); }
///     #else
///     uniform sampler2D _MainTex;
///     void main() { fragmentColor = texture(_MainTex, uv); }
///     #endif
/// The code can use VERTEX, FRAGMENT or COMPUTE, PASS_ with the name of its pass, and each keyword that is on. The engine itself sets
/// the keyword MIP_BIAS for materials that have a texture with a mip bias. A uniform float whose name is that of the texture with
/// "_MipBias" at its end then has the bias.
/// ShaderPrelude.cpp declares everything else that the engine offers. These fields may be set for a pass, or in the head for
/// all passes:
///     "cull", "depthTest", "depthWrite", "colorMask", "blend", "blendOperation", "stencil", "depthBias", "keywords"
/// Their values are fixed or name a property of the material ("depthWrite": "_ZWrite"). "blend" is "Off", "Alpha", "Add",
/// "Multiply" or a list of 2 or 4 factors. A pass with "lod" is skipped while the greatest allowed one is lower. A pass with
/// "compute": true is a kernel, and one with "lit": true may call `LightAt`. Programs are compiled when they are first needed.
class Shader final : public Object {
public:
    static void Describe();

    Shader();
    ~Shader() override;

    /// Reads the text of a shader file. Throws a `ContentError` if the head is wrong. Wrong GLSL is noticed at the first draw:
    /// it causes one line in the log, and the objects are not drawn.
    static Ref<Shader> Create(std::string_view text);
    /// The newest existing shader of that name, or null.
    static Shader* Find(std::string_view name);

    struct Pass {
        std::string name;    // the tag's name if the file gives none
        PassTag tag;         // "DefaultUnlit" if the file gives none
        RenderState state;
        std::vector<Keyword> keywords;    // at most 30, five of them for light
        int lod = 0;
        bool isCompute = false;
        bool isLit = false;
    };
    const std::vector<Pass>& GetPasses() const { return passes; }
    int FindPass(std::string_view passName) const;    // -1 if there is none; also finds the kernels of compute shaders
    int FindPassByTag(PassTag tag) const;
    static void SetGreatestLod(int lod);
    int GetRenderQueue() const { return renderQueue; }
    const PropertySheet& GetDefaults() const { return defaults; }
    PropertySheet computeValues;    // the values that its kernels use

    // A variant of a pass is a number. It has a bit for each keyword that is on, and this one for instanced drawing.
    static constexpr std::uint32_t instancedBit = 1u << 31;
    static constexpr std::uint32_t skinnedBit = 1u << 30;    // for skinned meshes
    std::uint32_t FindVariant(int pass, std::span<const Keyword> enabled) const;
    /// The program of a variant, compiled now if it is new; null if it can't be compiled.
    ShaderProgram* GetProgram(int pass, std::uint32_t variant);

    /// The first draw with a new program takes up to a tenth of a second. If a frame has already compiled a program and lasts
    /// this long, things that are drawn in every frame wait for the next one.
    static inline double secondsForNewPrograms = std::numeric_limits<double>::infinity();
    bool MustWait(int pass, std::uint32_t variant) const;
    bool HasProgram(int pass, std::uint32_t variant) const;    // also true if compiling it has failed
    /// Whether this frame or the last one has compiled a program. Others may be waiting then, so code that compiles programs
    /// ahead should pause.
    static bool HasJustMadeProgram();
    /// Logs the program that this frame has compiled, if the frame took more than a quarter of a second.
    static void LogSlowFrame();

    void OnLoaded() override;
    void OnDestroyed() override;

private:
    void Read(std::string_view text);

    struct Variant {
        int pass;
        std::uint32_t bits;
        std::unique_ptr<ShaderProgram> program;    // null if it can't be compiled
        int device;
    };
    std::unique_ptr<ShaderProgram> Compile(int pass, std::uint32_t variant);

    Bytes source;    // used only between reading and `OnLoaded`
    std::string code;
    std::vector<Pass> passes;
    std::vector<Variant> variants;
    PropertySheet defaults;
    int renderQueue = 2000;
    bool hasComplained = false;    // the other variants fail for the same reason, so only the first error is logged
};

}    // namespace engine
