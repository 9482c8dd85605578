/*
 * Carries out the engine's drawing commands with OpenGL ES in one SDL window. The device remembers
 * the bound vertex array, program, framebuffer and textures and the last draw state, and skips
 * calls that would repeat them, so code that changes one of these directly must restore it or
 * correct the record. Meshes therefore bind through the device and are forgotten when they are
 * deleted. A program's GL name returns here as a spare, and CreateProgram tries the spares first,
 * then a binary file, and only then the compiler.
 */
#include "engine/graphics/device/gl/GlDevice.h"

#include <SDL2/SDL.h>
#include <cstring>

#include <algorithm>
#include <functional>

#include "engine/base/Log.h"
#include "engine/graphics/device/gl/GlMesh.h"
#include "engine/graphics/device/gl/GlProgram.h"
#include "engine/graphics/device/gl/GlTexture.h"
#include "engine/graphics/resources/FrameBones.h"
#include "engine/graphics/resources/Mesh.h"

namespace engine {
namespace {

class GlBuffer final : public GpuBuffer {
public:
    explicit GlBuffer(std::span<const Vector4> values) {
        glGenBuffers(1, &name);
        glBindBuffer(GL_UNIFORM_BUFFER, name);
        glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(values.size_bytes()), values.data(), GL_STATIC_DRAW);
    }
    ~GlBuffer() override {
        if (IsUsable()) glDeleteBuffers(1, &name);
    }
    GLuint name = 0;
};

// Indexed by the engine's enumerations.
constexpr GLenum compareFunctions[] = {GL_ALWAYS,  GL_NEVER,    GL_LESS,   GL_EQUAL, GL_LEQUAL,
                                       GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
constexpr GLenum blendFactors[] = {GL_ZERO,
                                   GL_ONE,
                                   GL_DST_COLOR,
                                   GL_SRC_COLOR,
                                   GL_ONE_MINUS_DST_COLOR,
                                   GL_SRC_ALPHA,
                                   GL_ONE_MINUS_SRC_COLOR,
                                   GL_DST_ALPHA,
                                   GL_ONE_MINUS_DST_ALPHA,
                                   GL_SRC_ALPHA_SATURATE,
                                   GL_ONE_MINUS_SRC_ALPHA};
constexpr GLenum blendOperations[] = {GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT, GL_MIN, GL_MAX};
constexpr GLenum stencilOperations[] = {GL_KEEP, GL_ZERO, GL_REPLACE, GL_INCR, GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};
constexpr GLenum topologies[] = {GL_TRIANGLES, GL_LINES, GL_LINE_STRIP, GL_POINTS};

/// Limits the index, as materials may store any number.
template <std::size_t count>
GLenum Pick(const GLenum (&table)[count], int place) {
    // The conversion to an unsigned type turns a negative number into a huge one, so -1 also ends
    // at the last entry. For the 11 blend factors, 20 becomes place 10, GL_ONE_MINUS_SRC_ALPHA.
    return table[std::min<std::size_t>(place, count - 1)];
}

void Switch(GLenum what, bool isOn) { (isOn ? glEnable : glDisable)(what); }

}    // namespace

std::unique_ptr<GlDevice> GlDevice::Create(SDL_Window& window, const Path& cache, std::string& failure) {
    // SDL also makes the new context current, so the constructor can call GL at once.
    void* context = SDL_GL_CreateContext(&window);
    if (!context) {
        failure = SDL_GetError();
        return nullptr;
    }
    return std::unique_ptr<GlDevice>(new GlDevice(window, context, cache));
}

GlDevice::GlDevice(SDL_Window& window, void* context, const Path& cache) : window(window), context(context), cache(cache) {
    // These texts become part of the name of each cached program file.
    for (const GLenum part : {GL_VENDOR, GL_RENDERER, GL_VERSION})
        driver += reinterpret_cast<const char*>(glGetString(part)) + std::string("\n");
    // Rows of pixels are packed without gaps. The default alignment of 4 would expect a row of 3
    // one-byte pixels to take 4 bytes.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glFrontFace(GL_CW);
    glGenBuffers(1, &instances);
    // Places 0 to 2 hold the largest group size along each axis, place 3 the largest product of
    // the three.
    for (int axis = 0; axis < 3; ++axis) glGetIntegeri_v(GL_MAX_COMPUTE_WORK_GROUP_SIZE, axis, &workGroupLimits[axis]);
    glGetIntegerv(GL_MAX_COMPUTE_WORK_GROUP_INVOCATIONS, &workGroupLimits[3]);
    glGenBuffers(1, &bones);
    // The values for vertex attributes that a mesh does not have.
    glVertexAttrib4f(static_cast<GLuint>(VertexInput::Color), 1, 1, 1, 1);
    glVertexAttrib4f(static_cast<GLuint>(VertexInput::Normal), 0, 1, 0, 0);
    glVertexAttrib4f(static_cast<GLuint>(VertexInput::Tangent), 1, 0, 0, 1);
    glVertexAttribI4ui(static_cast<GLuint>(VertexInput::Bones), 0, 0, 0, 0);
    glVertexAttrib4f(static_cast<GLuint>(VertexInput::Weights), 1, 0, 0, 0);
}

// The spare programs, framebuffers and buffers go with the context, so they are not deleted one by
// one.
GlDevice::~GlDevice() { SDL_GL_DeleteContext(context); }

std::unique_ptr<GpuTexture> GlDevice::CreateTexture(const GpuTextureInfo& info) {
    return std::make_unique<GlTexture>(*this, info);
}
std::unique_ptr<GpuMesh> GlDevice::CreateMesh() { return std::make_unique<GlMesh>(*this); }
std::unique_ptr<GpuBuffer> GlDevice::CreateBuffer(std::span<const Vector4> values) { return std::make_unique<GlBuffer>(values); }

// In OpenGL ES 3.1, drawing into floating-point textures is an extension, which all drivers that we know have.
bool GlDevice::IsSupported(TextureFormat) const { return true; }

// Programs

std::unique_ptr<GpuProgram> GlDevice::CreateProgram(const ProgramSource& source, std::string& failure) {
    // The zero bytes mark where each stage ends, so that text moved from one stage to the next
    // gives a different key.
    std::string code = source.vertex + '\0' + source.fragment + '\0' + source.compute;
    const auto spare = std::find_if(spares.begin(), spares.end(), [&](const auto& each) { return each.first == code; });
    if (spare != spares.end()) {
        const GLuint name = spare->second;
        // Taken out of the list, so that one GL program never has two owners.
        spares.erase(spare);
        return std::make_unique<GlProgram>(*this, name, std::move(code));
    }
    // The path is empty if there is no cache folder, and then LoadProgram and StoreProgram do
    // nothing.
    const Path file = CacheFileOf(source);
    GLuint program = LoadProgram(file);
    if (!program) {
        program = GlProgram::Link(source, failure);
        if (!program) return nullptr;
        StoreProgram(file, program);
    }
    return std::make_unique<GlProgram>(*this, program, std::move(code));
}

Path GlDevice::CacheFileOf(const ProgramSource& source) const {
    if (cache.empty()) return {};
    // With the driver's texts in the hash, a driver update leads to new file names instead of
    // binaries that the new driver may refuse.
    const std::size_t hash = std::hash<std::string>()(driver + source.vertex + source.fragment + source.compute);
    return cache / (Format("{0:X16}", static_cast<std::uint64_t>(hash)) + ".program");
}

// Returns 0 whenever the file gives no usable program, and the caller then compiles the source.
// The file holds the driver's format number, as long as a GLenum, and then the binary itself.
GLuint GlDevice::LoadProgram(const Path& file) const {
    if (file.empty()) return 0;
    const std::optional<std::string> content = ReadFile(file);
    if (!content || content->size() <= sizeof(GLenum)) return 0;
    GLenum format = 0;
    std::memcpy(&format, content->data(), sizeof(format));
    const GLuint program = glCreateProgram();
    glProgramBinary(program, format, content->data() + sizeof(format), static_cast<GLsizei>(content->size() - sizeof(format)));
    GLint isGood = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isGood);
    if (isGood) return program;
    // Reading the error also removes it, or Present would log it at the end of the frame.
    glGetError();    // the driver has changed, or the file is damaged: it is written again
    glDeleteProgram(program);
    return 0;
}

void GlDevice::StoreProgram(const Path& file, GLuint program) const {
    if (file.empty()) return;
    GLint size = 0;
    glGetProgramiv(program, GL_PROGRAM_BINARY_LENGTH, &size);
    if (size <= 0) return;
    std::string content(sizeof(GLenum) + size, '\0');
    GLenum format = 0;
    // The binary goes behind the space for the format, which is known only after this call.
    glGetProgramBinary(program, size, nullptr, &format, content.data() + sizeof(GLenum));
    std::memcpy(content.data(), &format, sizeof(format));
    WriteFile(file, content);
}

// Binding

void GlDevice::Bind(const GlMesh& mesh) {
    if (boundArray == mesh.GetName()) return;
    boundArray = mesh.GetName();
    glBindVertexArray(boundArray);
}

// Binds on the last unit, kept for changes, so the entries of boundTextures for the other units
// stay true. Programs count their units from 0, so one with up to 31 textures never reaches unit
// 31.
void GlDevice::BindForChange(const GlTexture& texture) {
    if (activeUnit != changeUnit) glActiveTexture(GL_TEXTURE0 + (activeUnit = changeUnit));
    glBindTexture(texture.GetTarget(), texture.GetName());
}

void GlDevice::Forget(const GlMesh& mesh) {
    // GL returns to vertex array 0 when the bound one is deleted. Without this, a new mesh that
    // gets the same name would be taken for bound.
    if (boundArray == mesh.GetName()) boundArray = 0;
}

// GL gives deleted names out again. A later texture with this name would otherwise be taken for
// bound, or would find framebuffers made for the old one.
void GlDevice::Forget(const GlTexture& texture) {
    for (GLuint& bound : boundTextures)
        if (bound == texture.GetName()) bound = 0;
    std::erase_if(framebuffers, [&](const auto& known) {
        if (std::get<0>(known.first) != texture.GetName() && std::get<1>(known.first) != texture.GetName()) return false;
        // Deleting the bound framebuffer makes GL bind 0.
        if (boundFramebuffer == known.second) boundFramebuffer = 0;
        glDeleteFramebuffers(1, &known.second);
        return true;
    });
}

// Holds at most 64 spares: the 65th pushes out the one that has waited longest. A spare keeps its
// GL name, so boundProgram stays right when it is used again.
void GlDevice::Keep(std::string code, GLuint program) {
    constexpr std::size_t mostSpares = 64;
    spares.emplace_back(std::move(code), program);
    if (spares.size() <= mostSpares) return;
    const GLuint oldest = spares.front().second;
    spares.pop_front();
    if (boundProgram == oldest) boundProgram = 0;
    glDeleteProgram(oldest);
}

// Looks up the framebuffer for these textures and makes it on first use. That first call also
// binds it and changes boundFramebuffer, so a caller that wants the old binding back must read it
// before.
GLuint GlDevice::FindFramebuffer(const GlTexture* color, int mip, const GlTexture* depth) {
    // A new entry starts as 0, which GL never gives out as a name, so 0 means not made yet. The
    // reference lets the new name go straight into the map.
    GLuint& framebuffer = framebuffers[{color ? color->GetName() : 0, depth ? depth->GetName() : 0, mip}];
    if (framebuffer) return framebuffer;
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, boundFramebuffer = framebuffer);
    if (color) glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color->GetName(), mip);
    // More than 16 depth bits are attached together with stencil: 24 bits attach both, 16 bits
    // only depth.
    if (depth)
        glFramebufferTexture2D(GL_FRAMEBUFFER, depth->info.depthBits > 16 ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT,
                               GL_TEXTURE_2D, depth->GetName(), 0);
    const GLenum buffer = color ? GL_COLOR_ATTACHMENT0 : GL_NONE;
    glDrawBuffers(1, &buffer);
    glReadBuffer(buffer);
    // Checked only at creation, so an unusable pair of textures is logged once, and its
    // framebuffer is still kept and returned.
    const GLenum status = glCheckFramebufferStatus(GL_FRAMEBUFFER);
    if (status != GL_FRAMEBUFFER_COMPLETE)
        Log::Error("The GPU can't draw into this texture: {0:X4}", static_cast<std::uint32_t>(status));
    return framebuffer;
}

void GlDevice::SetTarget(GpuTexture* color, int mip, GpuTexture* depth, bool keepsColor, bool keepsDepth) {
    const GLuint framebuffer = FindFramebuffer(static_cast<GlTexture*>(color), mip, static_cast<GlTexture*>(depth));
    if (framebuffer != boundFramebuffer) glBindFramebuffer(GL_FRAMEBUFFER, boundFramebuffer = framebuffer);
    // Declaring content worthless can spare tile-based GPUs from loading it. It is undefined until
    // it is cleared or drawn over. The call acts on the bound framebuffer, so the binding comes
    // first.
    GLenum dropped[2];
    int count = 0;
    if (color && !keepsColor) dropped[count++] = GL_COLOR_ATTACHMENT0;
    if (depth && !keepsDepth) dropped[count++] = GL_DEPTH_ATTACHMENT;
    if (count > 0) glInvalidateFramebuffer(GL_FRAMEBUFFER, count, dropped);
}

void GlDevice::SetViewport(const PixelArea& area) { glViewport(area.x, area.y, area.width, area.height); }

void GlDevice::SetScissor(const std::optional<PixelArea>& area) {
    Switch(GL_SCISSOR_TEST, area.has_value());
    // A negative size is a GL error, which would leave the old area in force. As 0 it lets no
    // pixel through.
    if (area) glScissor(area->x, area->y, std::max(area->width, 0), std::max(area->height, 0));
}

void GlDevice::SetInvertedWinding(bool isInverted) { glFrontFace(isInverted ? GL_CCW : GL_CW); }

void GlDevice::Clear(bool color, bool depth, bool stencil, const Color& value) {
    // Clearing obeys the write masks, so they are set here and the cached state becomes invalid.
    state.reset();
    GLbitfield parts = 0;
    if (color) {
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        glClearColor(value.r, value.g, value.b, value.a);
        parts |= GL_COLOR_BUFFER_BIT;
    }
    if (depth) {
        glDepthMask(GL_TRUE);
        parts |= GL_DEPTH_BUFFER_BIT;
    }
    if (stencil) {
        glStencilMask(0xFF);
        parts |= GL_STENCIL_BUFFER_BIT;
    }
    glClear(parts);
}

// Drawing

void GlDevice::SetState(const DrawState& wanted) {
    if (state == wanted) return;
    // Null at the start and after Clear, and then every group below counts as changed. It points
    // into `state`, which therefore must not be assigned before the end.
    const DrawState* old = state ? &*state : nullptr;
    const auto changes = [&](auto... members) { return !old || ((old->*members != wanted.*members) || ...); };
    using S = DrawState;

    if (changes(&S::cull)) {
        // Cull 0 draws both sides, 1 drops the front, and other values drop the back.
        Switch(GL_CULL_FACE, wanted.cull != 0);
        glCullFace(wanted.cull == 1 ? GL_FRONT : GL_BACK);
    }
    if (changes(&S::depthTest, &S::depthWrite)) {
        // GL writes no depth while the test is off. To write without comparing, depthTest must be
        // 8, which is on with GL_ALWAYS.
        Switch(GL_DEPTH_TEST, wanted.depthTest != 0);
        glDepthFunc(Pick(compareFunctions, wanted.depthTest));
        glDepthMask(wanted.depthWrite != 0);
    }
    // Bit 3 is red, bit 2 green, bit 1 blue and bit 0 alpha: 14, binary 1110, writes all but
    // alpha.
    if (changes(&S::colorMask))
        glColorMask(wanted.colorMask >> 3 & 1, wanted.colorMask >> 2 & 1, wanted.colorMask >> 1 & 1, wanted.colorMask & 1);
    if (changes(&S::sourceBlend, &S::destinationBlend, &S::sourceAlphaBlend, &S::destinationAlphaBlend, &S::blendOperation)) {
        // Factors 1 (one) and 0 (zero) with addition just replace the old colour, which is what GL
        // does without blending.
        const bool isPlain = wanted.sourceBlend == 1 && wanted.destinationBlend == 0 && wanted.sourceAlphaBlend == 1 &&
                             wanted.destinationAlphaBlend == 0 && wanted.blendOperation == 0;
        Switch(GL_BLEND, !isPlain);
        glBlendFuncSeparate(Pick(blendFactors, wanted.sourceBlend), Pick(blendFactors, wanted.destinationBlend),
                            Pick(blendFactors, wanted.sourceAlphaBlend), Pick(blendFactors, wanted.destinationAlphaBlend));
        glBlendEquation(Pick(blendOperations, wanted.blendOperation));
    }
    if (changes(&S::stencil, &S::stencilCompare, &S::stencilPass, &S::stencilFail, &S::stencilDepthFail, &S::stencilReadMask,
                &S::stencilWriteMask)) {
        // Compare function 8 passes every pixel and operation 0 keeps the stored value, so with
        // these the test has no effect and stays off.
        const bool isUsed =
            wanted.stencilCompare != 8 || wanted.stencilPass != 0 || wanted.stencilFail != 0 || wanted.stencilDepthFail != 0;
        Switch(GL_STENCIL_TEST, isUsed);
        glStencilFunc(Pick(compareFunctions, wanted.stencilCompare), wanted.stencil, wanted.stencilReadMask);
        glStencilOp(Pick(stencilOperations, wanted.stencilFail), Pick(stencilOperations, wanted.stencilDepthFail),
                    Pick(stencilOperations, wanted.stencilPass));
        glStencilMask(wanted.stencilWriteMask);
    }
    if (changes(&S::depthBias, &S::slopeDepthBias)) {
        Switch(GL_POLYGON_OFFSET_FILL, wanted.depthBias != 0 || wanted.slopeDepthBias != 0);
        glPolygonOffset(wanted.slopeDepthBias, wanted.depthBias);
    }
    state = wanted;
}

void GlDevice::UseProgram(GpuProgram& program) {
    const GLuint name = static_cast<GlProgram&>(program).GetName();
    if (boundProgram != name) glUseProgram(boundProgram = name);
}

// The program must be in use. `count` is the number of single values, not of vectors: 12 numbers
// for an input of width 4 are 3 elements.
void GlDevice::SetNumbers(const ProgramInput& input, const float* numbers, int count) {
    // Integers arrive as their bits in the memory of floats and are not converted: 1.0f would
    // reach the shader as 1065353216.
    const auto* integers = reinterpret_cast<const GLint*>(numbers);
    const int elements = count / input.width;
    switch (input.kind) {
        case ProgramInput::Kind::Float:
            if (input.width == 4)
                glUniform4fv(input.location, elements, numbers);
            else if (input.width == 3)
                glUniform3fv(input.location, elements, numbers);
            else if (input.width == 2)
                glUniform2fv(input.location, elements, numbers);
            else
                glUniform1fv(input.location, elements, numbers);
            break;
        case ProgramInput::Kind::Int:
            if (input.width == 4)
                glUniform4iv(input.location, elements, integers);
            else if (input.width == 3)
                glUniform3iv(input.location, elements, integers);
            else if (input.width == 2)
                glUniform2iv(input.location, elements, integers);
            else
                glUniform1iv(input.location, elements, integers);
            break;
        default:
            glUniformMatrix4fv(input.location, elements, GL_FALSE, numbers);
    }
}

// For samplers, `input.location` is the texture unit that GlProgram assigned, not a GL uniform
// location. Images have units of their own, outside boundTextures.
void GlDevice::SetTexture(const ProgramInput& input, GpuTexture& gpuTexture, int mip) {
    const auto& texture = static_cast<GlTexture&>(gpuTexture);
    if (input.kind == ProgramInput::Kind::Image) {
        glBindImageTexture(input.location, texture.GetName(), mip, GL_FALSE, 0, GL_READ_WRITE, texture.GetInternalFormat());
        return;
    }
    GLuint& bound = boundTextures[input.location % unitCount];
    if (bound == texture.GetName()) return;
    bound = texture.GetName();
    if (activeUnit != input.location) glActiveTexture(GL_TEXTURE0 + (activeUnit = input.location));
    glBindTexture(texture.GetTarget(), bound);
}

void GlDevice::SetBuffer(const ProgramInput& input, GpuBuffer& buffer) {
    // GlProgram gave each block a binding point and stored it as the location.
    glBindBufferBase(GL_UNIFORM_BUFFER, input.location, static_cast<GlBuffer&>(buffer).name);
}

namespace {
// The size of the block "Bones" in the shader prelude.
constexpr GLsizeiptr bonesBytes = (1 + 3 * FrameBones::mostBones) * sizeof(Vector4);
}    // namespace

void GlDevice::WriteBones(std::span<const Vector4> rows) {
    const auto size = static_cast<GLsizeiptr>(rows.size_bytes());
    glBindBuffer(GL_UNIFORM_BUFFER, bones);
    // SetBones binds a range of full block size. Even if that starts at the last row, the extra
    // room keeps it inside the buffer.
    glBufferData(GL_UNIFORM_BUFFER, size + bonesBytes, nullptr, GL_STREAM_DRAW);    // room for a whole block at the end
    glBufferSubData(GL_UNIFORM_BUFFER, 0, size, rows.data());
}

// GL wants the offset to be a multiple of GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT. If that is 256 and a
// row has 16 bytes, `firstRow` must be a multiple of 16.
void GlDevice::SetBones(const ProgramInput& input, int firstRow) {
    glBindBufferRange(GL_UNIFORM_BUFFER, input.location, bones, firstRow * static_cast<GLintptr>(sizeof(Vector4)), bonesBytes);
}

// `first` and `count` are in indices, not triangles. GL wants the start in bytes: index 6 of a
// mesh with 2-byte indices starts at byte 12.
void GlDevice::Draw(GpuMesh& gpuMesh, MeshTopology topology, int first, int count) {
    const auto& mesh = static_cast<GlMesh&>(gpuMesh);
    Bind(mesh);
    glDrawElements(Pick(topologies, static_cast<int>(topology)), count, mesh.GetIndexType(),
                   reinterpret_cast<const void*>(static_cast<std::size_t>(first) * mesh.GetIndexSize()));
}

void GlDevice::DrawInstanced(GpuMesh& gpuMesh, MeshTopology topology, int first, int count, std::span<const Matrix4> matrices) {
    auto& mesh = static_cast<GlMesh&>(gpuMesh);
    Bind(mesh);
    // Needs the bound vertex array, which stores the attribute setup. Later fills keep the
    // buffer's name, so one setup for each mesh is enough.
    mesh.UseInstances(instances);
    glBindBuffer(GL_ARRAY_BUFFER, instances);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(matrices.size_bytes()), matrices.data(), GL_STREAM_DRAW);
    glDrawElementsInstanced(Pick(topologies, static_cast<int>(topology)), count, mesh.GetIndexType(),
                            reinterpret_cast<const void*>(static_cast<std::size_t>(first) * mesh.GetIndexSize()),
                            static_cast<GLsizei>(matrices.size()));
}

void GlDevice::Dispatch(int groupsX, int groupsY, int groupsZ) {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);    // reading a texture of the bound framebuffer is undefined
    glDispatchCompute(groupsX, groupsY, groupsZ);
    // Without the barrier, later draws, reads or dispatches might not see what the shader wrote.
    glMemoryBarrier(GL_ALL_BARRIER_BITS);
    glBindFramebuffer(GL_FRAMEBUFFER, boundFramebuffer);
}

std::vector<Color32> GlDevice::ReadPixels(GpuTexture& texture) {
    std::vector<Color32> pixels(static_cast<std::size_t>(texture.info.width) * texture.info.height);
    ReadInto(pixels.data(), GL_UNSIGNED_BYTE, texture, 0);
    return pixels;
}

std::vector<Vector4> GlDevice::ReadNumbers(GpuTexture& texture, int mip) {
    std::vector<Vector4> numbers(static_cast<std::size_t>(texture.info.GetWidth(mip)) * texture.info.GetHeight(mip));
    ReadInto(numbers.data(), GL_FLOAT, texture, mip);
    return numbers;
}

void GlDevice::ReadInto(void* numbers, GLenum type, GpuTexture& texture, int mip) {
    // Saved first, because FindFramebuffer may change boundFramebuffer.
    const GLuint before = boundFramebuffer;
    glBindFramebuffer(GL_FRAMEBUFFER, boundFramebuffer = FindFramebuffer(static_cast<GlTexture*>(&texture), mip, nullptr));
    // Waits until the GPU has finished the texture. Each pixel comes as four values of this type.
    glReadPixels(0, 0, texture.info.GetWidth(mip), texture.info.GetHeight(mip), GL_RGBA, type, numbers);
    glBindFramebuffer(GL_FRAMEBUFFER, boundFramebuffer = before);
}

void GlDevice::Present(GpuTexture& screen) {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(&window, &width, &height);
    const GLuint framebuffer = FindFramebuffer(static_cast<GlTexture*>(&screen), 0, nullptr);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    boundFramebuffer = 0;
    // The scissor area would also cut the copy. The test stays off until the next SetScissor.
    Switch(GL_SCISSOR_TEST, false);
    const bool fits = width == screen.info.width && height == screen.info.height;
    glBlitFramebuffer(0, 0, screen.info.width, screen.info.height, 0, 0, width, height, GL_COLOR_BUFFER_BIT,
                      fits ? GL_NEAREST : GL_LINEAR);
    SDL_GL_SwapWindow(&window);
    // The error may come from any call since the last check, not just from the copy.
    if (const GLenum error = glGetError()) Log::Error("OpenGL: error {0:X4} in this frame", static_cast<std::uint32_t>(error));
}

}    // namespace engine
