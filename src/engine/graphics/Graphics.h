#pragma once

#include <string>

#include "engine/base/Callback.h"
#include "engine/base/Files.h"
#include "engine/base/Maths.h"

struct SDL_Window;

namespace engine {

class Camera;

struct GraphicsSettings {
    int width = 1280, height = 720;
    bool fitsDisplay = false;    // a window that is too large for the display gets smaller, in the same shape
    std::string title;
    bool isHeadless = false;    // no window, but real pictures
    bool isSilent = false;      // no GPU at all: only the trace and the counts
    Path cache;                 // where shader programs outlive a restart; empty: nowhere
};

/// Start here. What a frame needs of the drawing layer:
///     Graphics::Initialize({.width = 1280, .height = 720, .title = "Game"});
///     while (running) { ...; Graphics::Render(); Graphics::Present(); FinishDestroys(); }
///     Graphics::ShutDown();
/// Scenes are drawn by cameras and renderers (`Camera`, `Light`, `MeshRenderer`), through the active `RenderPipeline`.
/// "The screen" is `Screen`. Textures, meshes and shaders may be made before; they reach the GPU at their first use.
class Graphics {
public:
    /// False when there is no usable GPU; the log says why.
    static bool Initialize(GraphicsSettings settings);
    static void ShutDown();
    static SDL_Window* GetWindow();    // null without a display

    /// Cameras with a target of their own first, each on its own, then one call of the pipeline with all others, then
    /// what lies over all cameras. What fails is logged and costs this frame.
    static void Render();
    /// One camera now, outside of that. Throws while a frame is being drawn.
    static void RenderCamera(Camera& camera);
    static void Present();
    /// Before the frame's first camera. Listeners stay over a restart of the drawing layer.
    static Event<>& FrameBegins();

    /// What lives on the GPU now, for leak tests.
    struct Counts {
        int textures = 0, meshes = 0, buffers = 0, programs = 0;
        std::size_t textureBytes = 0, meshBytes = 0;
        friend bool operator==(const Counts&, const Counts&) = default;
    };
    static Counts CountResources();
    /// Of the last frame.
    struct FrameFigures {
        int draws = 0, instances = 0, triangles = 0, programChanges = 0;
    };
    static const FrameFigures& GetFigures();
};

/// Describes the classes of this folder.
void DescribeGraphics();

}    // namespace engine
