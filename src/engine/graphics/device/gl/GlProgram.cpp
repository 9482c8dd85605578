/*
 * Compiles shader stages, links them into a GL program and finds out what input the program takes.
 * Link makes only the GL name, which GlDevice may also get from a spare or a file; the constructor
 * then treats all three alike. It gives samplers texture units, blocks binding points and plain
 * uniforms zeros, and stores the locations for the device's Set functions. On destruction the name
 * goes back to the device for reuse.
 */
#include "engine/graphics/device/gl/GlProgram.h"

#include "engine/graphics/device/gl/GlDevice.h"

namespace engine {
namespace {

using InputKind = ProgramInput::Kind;

struct InputType {
    GLenum type;
    InputKind kind;
    int width;
};
// The last number is the count of values in one element, by which GlDevice::SetNumbers divides. A
// uniform of a type that is not listed gets no input.
constexpr InputType inputTypes[] = {
    {GL_FLOAT, InputKind::Float, 1},
    {GL_FLOAT_VEC2, InputKind::Float, 2},
    {GL_FLOAT_VEC3, InputKind::Float, 3},
    {GL_FLOAT_VEC4, InputKind::Float, 4},
    {GL_INT, InputKind::Int, 1},
    {GL_INT_VEC2, InputKind::Int, 2},
    {GL_INT_VEC3, InputKind::Int, 3},
    {GL_INT_VEC4, InputKind::Int, 4},
    {GL_BOOL, InputKind::Int, 1},
    {GL_FLOAT_MAT4, InputKind::Matrix4, 16},
    {GL_SAMPLER_2D, InputKind::Texture, 1},
    {GL_SAMPLER_CUBE, InputKind::CubeMap, 1},
    {GL_SAMPLER_2D_SHADOW, InputKind::ShadowMap, 1},
    {GL_IMAGE_2D, InputKind::Image, 1},
};

/// The compiler's message about a shader or a program.
std::string ReadInfoLog(decltype(glGetShaderInfoLog)* read, GLuint name) {
    char words[1024] = "";
    read(name, sizeof(words), nullptr, words);
    return words;
}

GLuint Compile(GLenum stage, const std::string& code, std::string& failure) {
    const GLuint shader = glCreateShader(stage);
    const char* text = code.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint isGood = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isGood);
    if (isGood) return shader;
    failure = ReadInfoLog(glGetShaderInfoLog, shader);
    glDeleteShader(shader);
    return 0;
}

}    // namespace

GLuint GlProgram::Link(const ProgramSource& source, std::string& failure) {
    const GLuint program = glCreateProgram();
    const std::pair<GLenum, const std::string&> stages[] = {
        {GL_VERTEX_SHADER, source.vertex}, {GL_FRAGMENT_SHADER, source.fragment}, {GL_COMPUTE_SHADER, source.compute}};
    for (const auto& [stage, code] : stages) {
        // Stages without code are left out, so the same path serves drawing and compute programs.
        if (code.empty()) continue;
        const GLuint shader = Compile(stage, code, failure);
        if (!shader) {
            glDeleteProgram(program);
            return 0;
        }
        glAttachShader(program, shader);
        glDeleteShader(shader);    // deleted as soon as it is detached
    }
    // Must come before linking, or the driver may not offer the binary that GlDevice::StoreProgram
    // saves.
    glProgramParameteri(program, GL_PROGRAM_BINARY_RETRIEVABLE_HINT, GL_TRUE);
    glLinkProgram(program);
    GLuint shaders[std::size(stages)];
    GLsizei count = 0;
    glGetAttachedShaders(program, std::size(shaders), &count, shaders);
    // The linked program no longer needs its shaders. Detaching frees them, as they are already
    // marked for deletion.
    for (GLsizei i = 0; i < count; ++i) glDetachShader(program, shaders[i]);
    GLint isGood = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isGood);
    if (isGood) return program;
    failure = ReadInfoLog(glGetProgramInfoLog, program);
    glDeleteProgram(program);
    return 0;
}

GlProgram::GlProgram(GlDevice& device, GLuint name, std::string code) : device(device), name(name), code(std::move(code)) {
    // The glUniform calls below set values in the program in use.
    device.UseProgram(*this);
    GLint count = 0;
    glGetProgramiv(name, GL_ACTIVE_UNIFORMS, &count);
    int unit = 0;
    for (GLint i = 0; i < count; ++i) {
        char text[256];
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(name, i, sizeof(text), nullptr, &size, &type, text);
        const GLint location = glGetUniformLocation(name, text);
        if (location < 0) continue;    // in a uniform block
        for (const InputType& known : inputTypes) {
            if (known.type != type) continue;
            const std::string_view whole = text;
            // GL names an array after its first element: `lights[0]` with size 4 becomes the input
            // `lights` with 4 elements.
            ProgramInput input{whole.substr(0, whole.find('[')), known.kind, known.width, size, location};
            if (known.kind == InputKind::Image) {
                glGetUniformiv(name, location, &input.location);    // the shader sets the unit
            } else if (known.kind >= InputKind::Texture) {
                // Units count up from 0 within each program, and the location now means the unit
                // instead of the uniform.
                input.location = unit++;
                glUniform1i(location, input.location);
            } else {
                const std::vector<float> zeros(static_cast<std::size_t>(known.width) * size);    // clears a reused program
                device.SetNumbers(input, zeros.data(), static_cast<int>(zeros.size()));
            }
            inputs.push_back(input);
        }
    }
    glGetProgramiv(name, GL_ACTIVE_UNIFORM_BLOCKS, &count);
    for (GLint i = 0; i < count; ++i) {
        char text[256];
        glGetActiveUniformBlockName(name, i, sizeof(text), nullptr, text);
        // The block index doubles as its binding point, which GlDevice::SetBuffer and SetBones use
        // as the location.
        glUniformBlockBinding(name, i, i);
        inputs.push_back({text, InputKind::Block, 1, 1, i});
    }
}

GlProgram::~GlProgram() {
    if (IsUsable()) device.Keep(std::move(code), name);
}

}    // namespace engine
