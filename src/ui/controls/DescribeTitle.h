#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Shows and hides the background of a title together with the title. The background may be anywhere in the tree.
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
