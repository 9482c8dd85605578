#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Shows how a host page fetches the parts of a split program.
class WebGLWasmSplitWindow {
public:
    void Initialize(const Ref<SceneObject>& /*window*/) {}
    void Update() {}
    void OnFetchJs(int /*codeIndex*/) {}
};

}    // namespace client
