#pragma once

#include <string>

#include "engine/base/Files.h"
#include "engine/base/Maths.h"

struct SDL_Window;

namespace engine {

class Camera;

struct GraphicsSettings {
    int width = 1280, height = 720;
    bool fitsDisplay = false;    // shrinks a window that is too large for the display, in the same shape
    std::string title;
    bool isHeadless = false;    // draws without showing a window
    bool isSilent = false;      // no GPU: only the trace and the resource counts work
    Path cache;                 // folder for compiled shader programs; empty: they are not stored
};

/// Start here. How to draw frames:
///     Graphics::Initialize({.width = 1280, .height = 720, .title = "Game"});
///     while (running) { ...; Graphics::Render(); Graphics::Present(); FinishDestroys(); }
///     Graphics::ShutDown();
/// Scenes are drawn by cameras and renderers (`Camera`, `Light`, `MeshRenderer`), through the active `RenderPipeline`. "The
/// screen" is `Screen`. Textures, meshes and shaders are uploaded at their first use.
class Graphics {
public:
    /// False when there is no usable GPU; the log says why.
    static bool Initialize(GraphicsSettings settings);
    static void ShutDown();
    static SDL_Window* GetWindow();    // null without a display

    /// Draws the cameras with a target texture, in one pipeline call for each texture, then all others in one call, then the
    /// overlays. A failure is logged and costs only this frame.
    static void Render();
    /// Draws one camera now, outside of `Render`. Throws while a frame is being drawn.
    static void RenderCamera(Camera& camera);
    static void Present();

    /// The resources that are on the GPU now, for leak tests.
    struct Counts {
        int textures = 0, meshes = 0, buffers = 0, programs = 0;
        std::size_t textureBytes = 0, meshBytes = 0;
        friend bool operator==(const Counts&, const Counts&) = default;
    };
    static Counts CountResources();
    /// What the last frame has drawn.
    struct FrameFigures {
        int draws = 0, instances = 0, triangles = 0, programChanges = 0;
    };
    static const FrameFigures& GetFigures();
};

/// Describes the classes of this folder.
void DescribeGraphics();

}    // namespace engine
