#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// A title whose background comes and goes with it, wherever that lies in the tree.
class DescribeTitle final : public Component {
public:
    static void Describe();

    void OnEnabled() override { ShowBackground(true); }
    void OnDisabled() override { ShowBackground(false); }

private:
    void ShowBackground(bool isShown) {
        if (bg) bg->SetActive(isShown);
    }
    Ref<SceneObject> bg;
};

}    // namespace client
