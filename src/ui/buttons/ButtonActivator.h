#pragma once

#include "engine/object/SceneObject.h"
#include "ui/Listening.h"

namespace client {

/// Each click on the button of its object switches others on that were off, and off those that were on. Without a button,
/// switching the toggle on does so.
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
