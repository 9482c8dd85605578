#pragma once

#include "core/Client.h"
#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace client {

/// Widens the backdrop of the role selection on screens that are wider than its picture.
class XuanJueBgAdaptive final : public Component {
public:
    static void Describe();
    void OnStart() override;

private:
    Vector2 RawImageSize{0.0f}, RawScreenSize{0.0f};
};

}    // namespace client
