#pragma once

#include "core/Client.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/graphics/RawImage.h"

namespace client {

/// Makes all of a screen fit that was designed for another shape: on wider ones the height counts, on higher ones the width.
class ResolutionAdapter final : public Component {
public:
    static void Describe();
    void AdaptResolution();
    void OnStart() override { AdaptResolution(); }

private:
    Ref<CanvasScaler> scaler;
    bool _isLandScape = true;
};

/// Scales its element until it covers the parent. It becomes smaller than it is only with `is_limit_scale`.
class ResolutionAdapterFixHeight final : public UIBehaviour {
public:
    static void Describe();
    void AdaptResolution();
    void OnStart() override { AdaptResolution(); }
    void OnFrame() override { AdaptResolution(); }

private:
    bool is_limit_scale = false;
};

/// Covers the parent, and scales the picture in its middle until that covers it too.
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
