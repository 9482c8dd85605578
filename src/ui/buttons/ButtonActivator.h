#pragma once

#include "core/util/Listening.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Each click on the button of its object switches active objects off and inactive ones on. Without a button, it does so when
/// the toggle on its object is switched on.
class ButtonActivator final : public Component {
public:
    static void Describe();
    void OnCreated() override;

private:
    void Flip();

    std::vector<Ref<SceneObject>> objects;
    Listening listening;
};

}    // namespace client
