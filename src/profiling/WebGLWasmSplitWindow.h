#pragma once

#include <set>
#include <string>

#include "core/Client.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/Text.h"

namespace client {

/// Shows which parts of a split program the host page fetches. Nothing opens this window yet, so it never shows anything.
class WebGLWasmSplitWindow {
public:
    enum class State { None, Resuming, Collecting, Reporting, Applying };

    void Initialize(const Ref<SceneObject>& /*window*/) {}
    void Update() {}
    /// Called when the page has fetched a part.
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
