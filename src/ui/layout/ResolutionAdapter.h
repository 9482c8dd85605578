#pragma once

#include "core/Client.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/graphics/RawImage.h"

namespace client {

/// Fits a whole screen into a window of another shape: wider windows scale it by height, narrower ones by width.
class ResolutionAdapter final : public Component {
public:
    static void Describe();
    void AdaptResolution();
    void OnStart() override { AdaptResolution(); }

private:
    Ref<CanvasScaler> scaler;
    bool _isLandScape = true;
};

/// Scales its element until it covers the parent. It scales below the original size only with `is_limit_scale`.
class ResolutionAdapterFixHeight final : public UIBehaviour {
public:
    static void Describe();
    void AdaptResolution();
    void OnStart() override { AdaptResolution(); }
    void OnFrame() override { AdaptResolution(); }

private:
    bool is_limit_scale = false;
};

/// Stretches its element over the parent, and scales the picture in its middle until that covers the element, too.
class ResolutionImageAdapter final : public UIBehaviour {
public:
    static void Describe();
    void AdaptResolution();
    void OnStart() override;
    void OnLateFrame() override { AdaptResolution(); }

private:
    Ref<RawImage> rawimage;
    bool is_limit_scale = false;
};

}    // namespace client
