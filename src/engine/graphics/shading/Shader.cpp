/*
 * Turns the text of a shader into passes, default property values and GLSL code, and compiles
 * programs from them on demand. Read splits the text at the --- line and lets the fields of the
 * head fill a common pass, which ReadPass copies and overrides for each entry of the list. An
 * index from FindPass or FindPassByTag and the bits from FindVariant lead GetProgram to a stored
 * variant or to Compile. The shaders share the list of living ones, the greatest level of detail,
 * and a record of the last compiled program, by which MustWait and LogSlowFrame judge the current
 * frame.
 */
#include "engine/graphics/shading/Shader.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/graphics/shading/ShaderPrelude.h"
#include "engine/graphics/shading/ShaderProgram.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"

namespace engine {
namespace {

// The vector is never deleted, so a shader that is freed while the process ends can still erase
// itself from it. New shaders go to the end, and Find relies on that order.
std::vector<Shader*>& LivingShaders() {
    static auto* const shaders = new std::vector<Shader*>;
    return *shaders;
}

// A pass whose lod is higher than this is skipped. ReadPass accepts 0 to 1000, so the starting
// value lets every pass through.
int greatestLod = 1000;
int frameOfNewProgram = -1;    // the last frame that compiled one
std::string nameOfNewProgram;

// The keywords that `LightAt` has variants for.
const Keyword lightKeywords[] = {"_MAIN_LIGHT_SHADOWS", "_MAIN_LIGHT_SHADOWS_SCREEN", "_MAIN_LIGHT_SHADOWS_CASCADE",
                                 "_SHADOWS_SOFT", "_ADDITIONAL_LIGHTS"};

/// Reads a field of the state: a name of the enumeration, a number, a boolean, or the name of a material property. If the
/// material does not have that property, the previous value applies.
template <class E>
void ReadState(StateValue& state, const Json& json) {
    // A pass starts as a copy of the common one, so a property name from the head has to go before
    // a fixed value of the pass can count. When the new value is itself a property name,
    // state.value stays untouched and serves as the fallback. A boolean becomes 0 or 1, so
    // "depthWrite": true stores 1.
    state.property = {};
    if (json.is_string() && json.get_ref<const std::string&>().starts_with('_'))
        state.property = json.get<std::string>();
    else if (json.is_boolean())
        state.value = json.get<bool>();
    else if constexpr (std::is_enum_v<E>)
        state.value = static_cast<std::uint8_t>(ReadEnum(json, EnumOf<E>()));
    else
        state.value = static_cast<std::uint8_t>(ReadInteger(json, 0, 255));
}

// A property of the material can stand only for a single factor inside a list. A plain string such
// as "_Blend" is none of the four presets and fails.
void ReadBlend(RenderState& state, const Json& json) {
    using enum BlendFactor;
    // Sets colour and alpha factors alike and replaces each state value as a whole, including a
    // property name that came from the head.
    const auto set = [&](BlendFactor source, BlendFactor destination) {
        state.sourceBlend = state.sourceAlphaBlend = {static_cast<std::uint8_t>(source)};
        state.destinationBlend = state.destinationAlphaBlend = {static_cast<std::uint8_t>(destination)};
    };
    if (json == "Off") return set(One, Zero);
    if (json == "Alpha") {
        set(SourceAlpha, OneMinusSourceAlpha);
        // With a source alpha of 0.5 over an opaque target, the alpha becomes 0.5 * 1 + 1 * 0.5 =
        // 1. With SourceAlpha as the factor it would be 0.25 + 0.5 = 0.75.
        state.sourceAlphaBlend = {static_cast<std::uint8_t>(One)};    // otherwise the target would become transparent
        return;
    }
    if (json == "Add") return set(SourceAlpha, One);
    // The result is source times target: 0.5 drawn over 0.8 gives 0.4.
    if (json == "Multiply") return set(DestinationColor, Zero);
    if (!json.is_array() || (json.size() != 2 && json.size() != 4))
        FailExpected("Off, Alpha, Add, Multiply or a list of factors", json);
    ReadState<BlendFactor>(state.sourceBlend, json[0]);
    ReadState<BlendFactor>(state.destinationBlend, json[1]);
    // A list of four has the order source, destination, source alpha, destination alpha. With two
    // factors, the alpha channel reads the same two entries again.
    ReadState<BlendFactor>(state.sourceAlphaBlend, json[json.size() == 4 ? 2 : 0]);
    ReadState<BlendFactor>(state.destinationAlphaBlend, json[json.size() == 4 ? 3 : 1]);
}

// Parts that the object doesn't name keep their values, so a pass can change only the reference
// and take the other parts of the stencil state from the head.
void ReadStencil(RenderState& state, const Json& json) {
    if (!json.is_object()) FailExpected("object", json);
    for (const auto& [key, value] : json.items()) {
        if (key == "reference")
            ReadState<int>(state.stencil, value);
        else if (key == "compare")
            ReadState<CompareFunction>(state.stencilCompare, value);
        else if (key == "pass")
            ReadState<StencilOperation>(state.stencilPass, value);
        else if (key == "fail")
            ReadState<StencilOperation>(state.stencilFail, value);
        else if (key == "depthFail")
            ReadState<StencilOperation>(state.stencilDepthFail, value);
        else if (key == "readMask")
            ReadState<int>(state.stencilReadMask, value);
        else if (key == "writeMask")
            ReadState<int>(state.stencilWriteMask, value);
        else
            throw ContentError("." + key + ": not a part of the stencil state");
    }
}

/// Reads a field that both the head and its passes may have. False if `key` is no such field.
bool ReadPassField(Shader::Pass& pass, const std::string& key, const Json& value) {
    // Each branch writes into the pass it is given. For the head this is the common pass, so what
    // is read there reaches every pass through the copy in ReadPass.
    RenderState& state = pass.state;
    if (key == "cull")
        ReadState<CullMode>(state.cull, value);
    else if (key == "depthTest")
        ReadState<CompareFunction>(state.depthTest, value);
    else if (key == "depthWrite")
        ReadState<int>(state.depthWrite, value);
    else if (key == "colorMask")
        ReadState<int>(state.colorMask, value);
    else if (key == "blend")
        ReadBlend(state, value);
    else if (key == "lit")
        ReadValue(pass.isLit, value);
    else if (key == "blendOperation")
        ReadState<BlendOperation>(state.blendOperation, value);
    else if (key == "stencil")
        ReadStencil(state, value);
    else if (key == "depthBias") {
        // The first component is the bias that grows with the slope, the second the constant one.
        Vector2 bias;
        ReadValue(bias, value);
        state.slopeDepthBias = bias.x;
        state.depthBias = bias.y;
    } else if (key == "keywords") {
        // Keywords are added to those already there, unlike the other fields, which replace the
        // value from the head. A pass thus declares the keywords of the head and its own.
        if (!value.is_array()) FailExpected("list of keywords", value);
        for (const Json& keyword : value) {
            std::string name;
            ReadValue(name, keyword);
            pass.keywords.emplace_back(name);
        }
        // The count includes the keywords of the head: 20 there and 6 in the pass are too many.
        // The limit leaves room in the 32 bits of a variant: 25 here, five for light, and the two
        // bits for instanced and skinned drawing.
        if (pass.keywords.size() > 25) FailExpected("at most 25 keywords", value);
    } else {
        return false;
    }
    return true;
}

Shader::Pass ReadPass(const Shader::Pass& common, const Json& json) {
    if (!json.is_object()) FailExpected("object", json);
    // Fields that the entry doesn't mention keep the values of the head.
    Shader::Pass pass = common;
    for (const auto& [key, value] : json.items()) {
        try {
            std::string text;
            if (key == "name")
                ReadValue(pass.name, value);
            else if (key == "tag")
                ReadValue(text, value), pass.tag = text;
            else if (key == "lod")
                pass.lod = static_cast<int>(ReadInteger(value, 0, 1000));
            else if (key == "compute")
                ReadValue(pass.isCompute, value);
            else if (!ReadPassField(pass, key, value))
                throw ContentError(": a pass has no such field");
        } catch (const ContentError& error) {
            // Hands the error on with the field's key. Read does the same with the index of the
            // pass, so the message can tell the place in the file.
            throw error.Inside("." + key);
        }
    }
    // This waits until all fields are read, as the name depends on the final tag. An entry with
    // neither gets the name of the common tag, "DefaultUnlit".
    if (pass.name.empty()) pass.name = pass.tag.GetName();
    // The light keywords come last, after the limit of 25 was checked, so they take at most the
    // bits 25 to 29 and stay below skinnedBit, which is bit 30. In a lit pass that declares two
    // keywords, _MAIN_LIGHT_SHADOWS is bit 2. Compile and FindVariant both count places in this
    // list, so its order must not change once variants exist.
    if (pass.isLit) pass.keywords.insert(pass.keywords.end(), std::begin(lightKeywords), std::end(lightKeywords));
    return pass;
}

// The form of the JSON value chooses the type of the property: a plain number is a float even if
// it is written without a fraction, so an integer needs the form {"int": 3}.
void ReadDefault(PropertySheet& defaults, const std::string& name, const Json& json) {
    if (json.is_number()) {
        defaults.SetFloat(name, json.get<float>());
    } else if (json.is_object() && json.size() == 1 && json.contains("int")) {
        // The upper limit is that of an unsigned number, so that masks with the highest bit set
        // can be written too: 4294967295 is stored as -1.
        defaults.SetInt(
            name, static_cast<std::int32_t>(ReadInteger(json["int"], std::numeric_limits<std::int32_t>::min(), 0xFFFFFFFFu)));
    } else if (json.is_array() || (json.is_string() && json.get_ref<const std::string&>().starts_with('#'))) {
        Color color;
        ReadValue(color, json);
        defaults.SetColor(name, color);
    } else {
        // Both "white" and "cube" pass the checks below without assigning a texture and so leave
        // this null.
        Ref<Texture> texture;    // null reads as white, or as a black cube map
        if (json == "black")
            texture = Texture::Black();
        else if (json == "gray")
            texture = Texture::Gray();
        else if (json == "normal")
            texture = Texture::FlatNormal();
        else if (json != "white" && json != "cube")
            FailExpected("number, {\"int\": number}, colour, or a texture: white, black, gray, normal or cube", json);
        defaults.SetTexture(name, texture);
        // Each texture default brings a second value named after it: "_MainTex" also defines
        // "_MainTex_ST" as (1, 1, 0, 0).
        defaults.SetVector(name + "_ST", {1, 1, 0, 0});
    }
}

/// Lets the material set what screens control in everything drawn between their canvases: masks, clipping and opacity.
void AddScreenProperties(Shader::Pass& common, PropertySheet& defaults) {
    RenderState& state = common.state;
    // The state value gets the name of a property, and its present value becomes the default of
    // that property. A material that sets nothing is therefore drawn with the same state as
    // before.
    const auto take = [&](StateValue& value, const char* property) {
        value.property = property;
        defaults.SetInt(property, value.value);
    };
    take(state.depthTest, "_ZTest");
    take(state.colorMask, "_ColorMask");
    take(state.stencil, "_Stencil");
    take(state.stencilCompare, "_StencilComp");
    take(state.stencilPass, "_StencilOp");
    take(state.stencilReadMask, "_StencilReadMask");
    take(state.stencilWriteMask, "_StencilWriteMask");
    // With these three defaults, InScreen in the screen prelude returns its colour unchanged: no
    // bit asks for clipping or grey, and the opacity is multiplied by 1.
    defaults.SetInt("_PostEffectType", 0);
    defaults.SetVector("_ClipRect", {0, 0, 0, 0});
    defaults.SetFloat("_AlphaMultiplier", 1);
}

// Turns a pass name into something that a macro name can contain: "Depth-Only" becomes
// "Depth_Only". Two names that differ only in such characters give the same macro. The cast is
// needed because std::isalnum is undefined for negative characters.
std::string MacroName(std::string name) {
    for (char& letter : name)
        if (!std::isalnum(static_cast<unsigned char>(letter))) letter = '_';
    return name;
}

}    // namespace

// The strings are the spellings that shader files use, as ReadState looks them up through EnumOf.
// Renaming one makes the files that contain it fail to load.
void Shader::Describe() {
    DescribeEnum<CompareFunction>("CompareFunction", {{"Off", CompareFunction::Off},
                                                      {"Never", CompareFunction::Never},
                                                      {"Less", CompareFunction::Less},
                                                      {"Equal", CompareFunction::Equal},
                                                      {"LessEqual", CompareFunction::LessEqual},
                                                      {"Greater", CompareFunction::Greater},
                                                      {"NotEqual", CompareFunction::NotEqual},
                                                      {"GreaterEqual", CompareFunction::GreaterEqual},
                                                      {"Always", CompareFunction::Always}});
    DescribeEnum<BlendFactor>("BlendFactor", {{"Zero", BlendFactor::Zero},
                                              {"One", BlendFactor::One},
                                              {"DestinationColor", BlendFactor::DestinationColor},
                                              {"SourceColor", BlendFactor::SourceColor},
                                              {"OneMinusDestinationColor", BlendFactor::OneMinusDestinationColor},
                                              {"SourceAlpha", BlendFactor::SourceAlpha},
                                              {"OneMinusSourceColor", BlendFactor::OneMinusSourceColor},
                                              {"DestinationAlpha", BlendFactor::DestinationAlpha},
                                              {"OneMinusDestinationAlpha", BlendFactor::OneMinusDestinationAlpha},
                                              {"SourceAlphaSaturate", BlendFactor::SourceAlphaSaturate},
                                              {"OneMinusSourceAlpha", BlendFactor::OneMinusSourceAlpha}});
    DescribeEnum<BlendOperation>("BlendOperation", {{"Add", BlendOperation::Add},
                                                    {"Subtract", BlendOperation::Subtract},
                                                    {"ReverseSubtract", BlendOperation::ReverseSubtract},
                                                    {"Minimum", BlendOperation::Minimum},
                                                    {"Maximum", BlendOperation::Maximum}});
    DescribeEnum<CullMode>("CullMode", {{"Off", CullMode::Off}, {"Front", CullMode::Front}, {"Back", CullMode::Back}});
    DescribeEnum<StencilOperation>("StencilOperation", {{"Keep", StencilOperation::Keep},
                                                        {"Zero", StencilOperation::Zero},
                                                        {"Replace", StencilOperation::Replace},
                                                        {"IncreaseHeld", StencilOperation::IncreaseHeld},
                                                        {"DecreaseHeld", StencilOperation::DecreaseHeld},
                                                        {"Invert", StencilOperation::Invert},
                                                        {"IncreaseAround", StencilOperation::IncreaseAround},
                                                        {"DecreaseAround", StencilOperation::DecreaseAround}});
    Description<Shader>("Shader").Base<Object>().Stored("source", &Shader::source).Static("Find", [](std::string_view name) {
        return Shader::Find(name);
    });
}

// The constructor and the destructor alone maintain the list, so it never holds a pointer to freed
// memory. A destroyed shader stays in it until it is freed.
Shader::Shader() { LivingShaders().push_back(this); }
Shader::~Shader() { std::erase(LivingShaders(), this); }

Ref<Shader> Shader::Create(std::string_view text) {
    Ref<Shader> shader = MakeAsset<Shader>();
    shader->Read(text);
    return shader;
}

Shader* Shader::Find(std::string_view name) {
    // Goes backwards, so that of several shaders with one name the last constructed is found.
    // Those that are destroyed but not yet freed no longer have an object in their life record and
    // are passed over.
    for (auto shader = LivingShaders().rbegin(); shader != LivingShaders().rend(); ++shader)
        if ((*shader)->name == name && (*shader)->GetLife()->object) return *shader;
    return nullptr;
}

void Shader::Read(std::string_view text) {
    // The search includes the line break, so the three dashes count only at the beginning of a
    // line, and never on the first line of the text.
    const std::size_t line = text.find("\n---");
    if (line == std::string_view::npos) throw ContentError(": a JSON head, a line with --- and code expected");
    Json head;
    try {
        head = ParseJson(text.substr(0, line));
    } catch (const Json::exception& exception) {
        // Errors of the JSON parser are turned into a ContentError, so that callers need to handle
        // only one kind for a wrong head.
        throw ContentError(std::string(": ") + exception.what());
    }
    if (!head.is_object()) FailExpected("object", head);

    Pass common;
    common.tag = "DefaultUnlit";
    // A head without "passes" acts as if it listed one empty pass, which then consists of the
    // head's own fields. An explicit empty list gives a shader without passes.
    Json list = Json::array({Json::object()});
    const bool isInScreens = head.contains("inScreens") && head["inScreens"] == true;
    if (isInScreens) AddScreenProperties(common, defaults);    // first, so that the head itself can override it
    for (const auto& [key, value] : head.items()) {
        try {
            if (key == "name")
                ReadValue(name, value);
            else if (key == "queue")
                renderQueue = static_cast<int>(ReadInteger(value, 0, 5000));
            else if (key == "inScreens" || key == "group" || key == "copies" || key == "variants")
                continue;    // only the code that warms up shaders reads these; "inScreens" was read above
            else if (key == "properties")
                for (const auto& [property, standard] : value.items()) ReadDefault(defaults, property, standard);
            else if (key == "passes")
                list = value;
            else if (!ReadPassField(common, key, value))
                throw ContentError(": a shader has no such field");
        } catch (const ContentError& error) {
            throw error.Inside("." + key);
        }
    }
    if (!list.is_array()) FailExpected("list of passes", list);
    passes.clear();
    for (std::size_t i = 0; i < list.size(); ++i) {
        try {
            passes.push_back(ReadPass(common, list[i]));
        } catch (const ContentError& error) {
            throw error.Inside(".passes[" + std::to_string(i) + "]");
        }
    }
    // With this line number, the compiler's messages refer to lines of the file.
    const std::size_t start = text.find('\n', line + 1);
    const auto lines = std::count(text.begin(), text.begin() + std::min(start, text.size()), '\n');
    // The screen prelude stands before the #line directive, so its own lines don't shift the
    // numbers of the file.
    code = (isInScreens ? screenPrelude : "") + ("#line " + std::to_string(lines + 2)) + "\n";
    if (start != std::string_view::npos) code += text.substr(start + 1);
    // The stored programs belong to the old code, and their pass indices to the old list. This
    // frees them, so pointers that GetProgram returned earlier end here.
    variants.clear();
}

void Shader::SetGreatestLod(int lod) { greatestLod = lod; }

// The first match wins, so passes of the same name can offer a choice by lod. With "Forward" at
// lod 300 and then at lod 0, a greatest lod of 200 selects the second.
int Shader::FindPass(std::string_view passName) const {
    for (std::size_t i = 0; i < passes.size(); ++i)
        if (passes[i].name == passName && passes[i].lod <= greatestLod) return static_cast<int>(i);
    return -1;
}

// Kernels are left out because they too have a tag, "DefaultUnlit" if they name none, and would
// otherwise be picked for drawing.
int Shader::FindPassByTag(PassTag tag) const {
    for (std::size_t i = 0; i < passes.size(); ++i)
        if (passes[i].tag == tag && passes[i].lod <= greatestLod && !passes[i].isCompute) return static_cast<int>(i);
    return -1;
}

// Bit i stands for the keyword at place i of the pass. If it declares A, B and C, and C and A are
// on, the result is 1 + 4 = 5, in whatever order they are given. Keywords that the pass doesn't
// declare add nothing, so they don't lead to more programs. The caller adds instancedBit and
// skinnedBit, and must give a valid pass index.
std::uint32_t Shader::FindVariant(int pass, std::span<const Keyword> enabled) const {
    const std::vector<Keyword>& declared = passes[pass].keywords;
    std::uint32_t bits = 0;
    for (const Keyword keyword : enabled)
        for (std::size_t i = 0; i < declared.size(); ++i)
            if (declared[i] == keyword) bits |= 1u << i;
    return bits;
}

// An index of -1, as the searches for a pass return it, gives null. The shader owns the program.
// The pointer survives growth of the variant list, as only the unique_ptr moves, but not a new
// compilation of the same variant.
ShaderProgram* Shader::GetProgram(int pass, std::uint32_t bits) {
    if (pass < 0 || pass >= static_cast<int>(passes.size())) return nullptr;
    const int device = GpuResource::GetDeviceSerial();
    for (Variant& variant : variants)
        if (variant.pass == pass && variant.bits == bits) {
            // Programs belong to the graphics device that made them. After its serial has changed,
            // the variant is compiled again in its old place, the first time that it is asked for.
            if (variant.device != device) {
                variant.program = Compile(pass, bits);
                variant.device = device;
            }
            return variant.program.get();
        }
    // A failed compilation is stored as null, so it isn't repeated at each draw, only after a
    // change of the device.
    variants.push_back({pass, bits, Compile(pass, bits), device});
    return variants.back().program.get();
}

// The first new program of a frame never waits, however late it is, so each frame that needs one
// makes progress. Later ones wait once the frame has lasted secondsForNewPrograms. With its
// initial value, infinity, nothing waits.
bool Shader::MustWait(int pass, std::uint32_t bits) const {
    if (frameOfNewProgram != Clock::FrameCount() || Clock::Seconds() - Clock::RealTime() < secondsForNewPrograms) return false;
    return !HasProgram(pass, bits);
}

// Uses the same three conditions as GetProgram, including the device. A variant for which this is
// true costs no compilation there.
bool Shader::HasProgram(int pass, std::uint32_t bits) const {
    return std::any_of(variants.begin(), variants.end(), [&](const Variant& variant) {
        return variant.pass == pass && variant.bits == bits && variant.device == GpuResource::GetDeviceSerial();
    });
}

// The first condition matters while the frame count is 0: the initial -1 would otherwise equal 0 -
// 1 and pass for a program of the last frame.
bool Shader::HasJustMadeProgram() { return frameOfNewProgram >= 0 && frameOfNewProgram >= Clock::FrameCount() - 1; }

void Shader::LogSlowFrame() {
    constexpr double tooLong = 0.25;
    // The time since this frame began, so this has to be called at the end of the frame's work. If
    // several programs were compiled, the log names only the last.
    const double seconds = Clock::Seconds() - Clock::RealTime();
    if (frameOfNewProgram == Clock::FrameCount() && seconds > tooLong)
        Log::Warning("A frame took {0} ms, with the new shader program {1}", static_cast<int>(seconds * 1000), nameOfNewProgram);
}

// Puts together the source of each stage and has the device build it. Returns null on failure,
// which GetProgram stores like a success.
std::unique_ptr<ShaderProgram> Shader::Compile(int place, std::uint32_t bits) {
    const Pass& pass = passes[place];
    // Noted before the work and regardless of its outcome, since a failed compilation takes time
    // too.
    frameOfNewProgram = Clock::FrameCount();
    nameOfNewProgram = name + ":" + pass.name;
    std::string defines;
    const auto define = [&](const std::string& macro) { defines += "#define " + macro + " 1\n"; };
    if (!pass.name.empty()) define("PASS_" + MacroName(pass.name));
    if (bits & instancedBit) define("INSTANCED");
    if (bits & skinnedBit) define("SKINNED");
    if (pass.isLit) define("LIT");
    // The inverse of FindVariant: bits of 5 define the first and the third keyword. The list has
    // at most 30 entries, so the loop doesn't reach the bits for skinned and instanced drawing.
    for (std::size_t i = 0; i < pass.keywords.size(); ++i)
        if (bits >> i & 1) define(pass.keywords[i].GetName());

    // The order matters. GLSL wants #version first, the prelude tests the macros and so follows
    // them, and the shader's code uses what the prelude declares.
    const auto stage = [&](const char* macro) {
        return "#version 310 es\n#define " + std::string(macro) + " 1\n" + defines + shaderPrelude + code;
    };
    ProgramSource program;
    if (pass.isCompute) {
        program.compute = stage("COMPUTE");
    } else {
        // The skinned main comes after the shader's code, because it calls the function that the
        // prelude has renamed from main to ShaderMain.
        program.vertex = stage("VERTEX") + (bits & skinnedBit ? skinnedMain : "");
        program.fragment = stage("FRAGMENT");
    }
    std::string failure;
    std::unique_ptr<GpuProgram> made = Device::Get().CreateProgram(program, failure);
    if (made) return std::make_unique<ShaderProgram>(std::move(made));
    // Only the first failure of this shader gets past here. The line breaks are then replaced, so
    // that the message stays on one line of the log.
    if (std::exchange(hasComplained, true)) return nullptr;
    std::replace(failure.begin(), failure.end(), '\n', ' ');
    Log::Error("Shader {0}, pass {1}: {2}", name, pass.name, failure);
    return nullptr;
}

void Shader::OnLoaded() {
    // Takes the text out of the field, so that the shader doesn't keep it beside the code. With no
    // text, what was read before stays as it is.
    const std::string text = std::exchange(source.content, {});
    if (!text.empty()) Read(text);
}

void Shader::OnDestroyed() {
    // Keep the programs until the object is freed: something that is drawn in this frame may still use one.
    code.clear();
}

}    // namespace engine
