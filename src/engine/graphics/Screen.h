#pragma once

#include "engine/base/Files.h"
#include "engine/graphics/resources/RenderTexture.h"

namespace engine {

/// "The screen" is a texture that is copied to the window at the end of the frame. So it can be read during the frame and saved
/// as a picture, and it is the same with and without a display.
class Screen {
public:
    static int GetWidth();
    static int GetHeight();
    static void Resize(int width, int height);
    static const Ref<RenderTexture>& GetTexture();
    static void Free();    // `GetTexture` creates it again

    /// The rows from bottom to top. Waits for the GPU.
    static std::vector<Color32> ReadPixels();
    /// Saves a PNG. False if the file can't be written.
    static bool SavePicture(const Path& file);
};

}    // namespace engine
