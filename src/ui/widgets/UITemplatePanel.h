#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Names the panel of a template for those who look for it.
class UITemplatePanel final : public Component {
public:
    static void Describe();
    Ref<SceneObject> panel;
};

/// Notes of those who make screens: which folders of templates use which folders of atlases. The client doesn't read them.
class UIBundleDependChecker final : public Object {
public:
    struct UIDependItem {
        std::string templateFloder, atlasFloder;
        static void Describe();
    };
    static void Describe();
    std::vector<UIDependItem> list;
};

}    // namespace client
