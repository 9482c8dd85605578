#pragma once

#include <set>
#include <string>

#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/Text.h"

namespace client {

/// Shows how a host page fetches the parts of a split program. Nothing opens it yet, so it stays still.
class WebGLWasmSplitWindow {
public:
    enum class State { None, Resuming, Collecting, Reporting, Applying };

    void Initialize(const Ref<SceneObject>& /*window*/) {}
    void Update() {}
    /// The page has fetched that part.
    void OnFetchJs(int codeIndex) {
        if (!isOpenWasmSplit || state != State::Collecting || !newCodeIndexSet.insert(ToText(codeIndex)).second) return;
        if (infoTxt) infoTxt->SetText(Format("Total:{0}   New: {1}", funNameSet.size(), newCodeIndexSet.size()));
    }

    bool isOpenWasmSplit = false;
    State state = State::None;
    std::set<std::string> funNameSet, newCodeIndexSet;
    Ref<Text> infoTxt;
};

}    // namespace client
