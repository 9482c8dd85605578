#include "engine/graphics/Graphics.h"

#include <SDL2/SDL.h>
#include <fcntl.h>
#include <unistd.h>

#include <deque>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/graphics/QualitySettings.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/DrawListener.h"
#include "engine/graphics/components/LineRenderer.h"
#include "engine/graphics/components/LodGroup.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/components/Projector.h"
#include "engine/graphics/components/ReflectionProbe.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"
#include "engine/graphics/components/Skybox.h"
#include "engine/graphics/device/gl/GlDevice.h"
#include "engine/graphics/drawing/ActivePipeline.h"
#include "engine/graphics/drawing/Painter.h"
#include "engine/graphics/drawing/RenderContext.h"
#include "engine/graphics/drawing/RenderTrace.h"
#include "engine/graphics/resources/BuiltIn.h"
#include "engine/graphics/resources/ConstantBuffer.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/graphics/shading/ShaderVariants.h"
#include "engine/graphics/volumes/Volume.h"

namespace engine {
namespace {

struct GraphicsState {
    SDL_Window* window = nullptr;
    bool isShown = false;    // on a display
    int swapInterval = 1;
    RenderContext context;
    std::vector<Camera*> cameras;    // of this frame that are not drawn yet
    std::vector<Camera*> sharing;    // those that are drawn together into one texture
    bool isRendering = false;
};

GraphicsState& TheGraphics() {
    static auto* const state = new GraphicsState;
    return *state;
}

/// Uses the display if there is one, and draws off screen otherwise.
bool StartVideo(bool isHeadless) {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");    // signals must end the program even while a script hangs
    // Let input methods show the text being composed and their candidates in their own windows, and deliver long texts in one
    // piece.
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    if (!isHeadless && SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) return TheGraphics().isShown = true;
    TheGraphics().isShown = false;
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    return SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
}

/// Software drivers can store their compiled code on disk; without that the first draw takes a tenth of a second.
void LetDriverKeepCode(const Path& folder) {
    // The driver writes to this table through mapped memory, which ends the program when the disk is full. So reserve its full
    // size now.
    constexpr off_t tableSize = 8 + 65536 * 20;
    const Path table = folder / "mesa_shader_cache/index";
    std::error_code error;
    std::filesystem::create_directories(table.parent_path(), error);
    const int file = ::open(table.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    const bool hasRoom = file >= 0 && ::posix_fallocate(file, 0, tableSize) == 0;
    if (file >= 0) ::close(file);
    if (hasRoom) {
        setenv("MESA_SHADER_CACHE_DIR", folder.c_str(), 0);
    } else {
        setenv("MESA_SHADER_CACHE_DISABLE", "true", 0);
        std::filesystem::remove(table, error);
    }
}

bool Fail(std::string_view reason) {
    Log::Error("No OpenGL ES 3.1: {0}", reason);
    Graphics::ShutDown();
    return false;
}

/// One render call. An exception is logged and ends this call only.
void RunPipeline(std::span<Camera* const> cameras) {
    GraphicsState& graphics = TheGraphics();
    for (Camera* camera : cameras) DrawListener::TellAll(*camera);
    graphics.isRendering = true;
    if (!RenderWithActivePipeline(graphics.context, cameras)) graphics.context.EndCamera();
    graphics.isRendering = false;
}

/// Draws the cameras of each texture in a call of their own, so that each draws over the picture of the previous ones. The screen
/// is last, as it may show the textures.
void RunPipelineForEachTarget() {
    std::vector<Camera*>& cameras = TheGraphics().cameras;
    std::vector<Camera*>& sharing = TheGraphics().sharing;
    cameras = Camera::All();
    const auto hasTexture = [](const Camera* camera) { return static_cast<bool>(camera->target); };
    for (auto next = std::ranges::find_if(cameras, hasTexture); next != cameras.end();
         next = std::ranges::find_if(cameras, hasTexture)) {
        const Ref<RenderTexture> target = (*next)->target;
        const auto isSharing = [&](const Camera* camera) { return camera->target == target; };
        sharing.clear();
        std::ranges::copy_if(cameras, std::back_inserter(sharing), isSharing);
        std::erase_if(cameras, isSharing);
        RunPipeline(sharing);
    }
    RunPipeline(cameras);
}

/// Shrinks the window to fit the display, leaving room for its frame and title.
void FitDisplay(GraphicsSettings& settings) {
    SDL_Rect area;
    if (SDL_GetDisplayUsableBounds(0, &area) != 0) return;
    const float scale = std::min({1.0f, 0.95f * area.w / settings.width, 0.92f * area.h / settings.height});
    settings.width = static_cast<int>(settings.width * scale);
    settings.height = static_cast<int>(settings.height * scale);
}

}    // namespace

bool Graphics::Initialize(GraphicsSettings settings) {
    ShutDown();
    Screen::Resize(settings.width, settings.height);
    if (settings.isSilent) return true;
    if (!StartVideo(settings.isHeadless)) return Fail(SDL_GetError());
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 1);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);    // the texture of `Screen` has its own
    const bool isShown = TheGraphics().isShown;
    if (isShown && settings.fitsDisplay) FitDisplay(settings);
    // Gives the window all pixels of a scaled display. A size from the command line is that of the picture, so it is stretched.
    const Uint32 sharpness = settings.fitsDisplay ? SDL_WINDOW_ALLOW_HIGHDPI : 0;
    SDL_Window* window =
        SDL_CreateWindow(settings.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, isShown ? settings.width : 16,
                         isShown ? settings.height : 16, SDL_WINDOW_OPENGL | (isShown ? SDL_WINDOW_RESIZABLE | sharpness : 0));
    if (!window) return Fail(SDL_GetError());
    TheGraphics().window = window;
    if (isShown) {
        SDL_GL_GetDrawableSize(window, &settings.width, &settings.height);
        Screen::Resize(settings.width, settings.height);
    }
    SDL_StopTextInput();    // keys are for the game until a field asks for text
    if (!settings.cache.empty()) LetDriverKeepCode(settings.cache);
    std::string failure;
    std::unique_ptr<GlDevice> device = GlDevice::Create(*window, settings.cache, failure);
    if (!device) return Fail(failure);
    Device::Set(std::move(device));
    if (isShown) SDL_GL_SetSwapInterval(TheGraphics().swapInterval);
    return true;
}

void Graphics::ShutDown() {
    GraphicsState& graphics = TheGraphics();
    DisposePipeline();
    RenderTexturePool::Clear();
    ShaderGlobals::Clear();
    RenderSettings::Current() = {};
    BuiltIns::Clear();
    Screen::Free();
    FinishDestroys();
    Device::Set(nullptr);
    if (!graphics.window) return;
    SDL_DestroyWindow(std::exchange(graphics.window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

SDL_Window* Graphics::GetWindow() { return TheGraphics().isShown ? TheGraphics().window : nullptr; }

void Graphics::Render() {
    GraphicsState& graphics = TheGraphics();
    Painter::figures = {};
    if (RenderTrace::IsOn()) RenderTrace::Write(Format("frame {0}", Clock::FrameCount()));
    const float time = Clock::GameTime();
    PropertySheet& globals = ShaderGlobals::Properties();
    globals.SetVector("_Time", {time / 20, time, time * 2, time * 3});
    const RenderSettings& air = RenderSettings::Current();
    globals.SetVector("_FogColor", {Vector3(air.fogColor.ToVector()), air.hasFog ? static_cast<float>(air.fogMode) : 0.0f});
    globals.SetVector("_FogRange", {air.fogStart, air.fogEnd, air.fogDensity, 0});
    ShaderVariants::MakeMissing();

    RunPipelineForEachTarget();
    Guarded("Overlays", [&] { graphics.context.DrawOverlays(); });
    RenderTexturePool::FreeUnused();
}

void Graphics::RenderCamera(Camera& camera) {
    if (TheGraphics().isRendering) throw std::logic_error("A camera can't be drawn while another is");
    Camera* const cameras[] = {&camera};
    RunPipeline(cameras);
}

void Graphics::Present() {
    GraphicsState& graphics = TheGraphics();
    const int beats = QualitySettings::Current().vSyncCount;
    if (graphics.isShown && std::exchange(graphics.swapInterval, beats) != beats) SDL_GL_SetSwapInterval(beats);
    Device::Get().Present(Screen::GetTexture()->GetGpu());
}

Graphics::Counts Graphics::CountResources() { return Device::GetCounts(); }
const Graphics::FrameFigures& Graphics::GetFigures() { return Painter::figures; }

void DescribeGraphics() {
    Texture::Describe();
    CubeMap::Describe();
    RenderTexture::Describe();
    Mesh::Describe();
    ConstantBuffer::Describe();
    Shader::Describe();
    ShaderVariants::Describe();
    Material::Describe();
    Renderer::Describe();
    MeshFilter::Describe();
    MeshRenderer::Describe();
    SkinnedMeshRenderer::Describe();
    LineRenderer::Describe();
    Light::Describe();
    Camera::Describe();
    ReflectionProbe::Describe();
    LodGroup::Describe();
    Projector::Describe();
    Skybox::Describe();
    RenderSettings::Describe();
    RenderPipelineAsset::Describe();
    VolumeComponent::Describe();
    VolumeProfile::Describe();
    Volume::Describe();
}

}    // namespace engine
