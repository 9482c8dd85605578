#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Refers to the panel of a template, for code that looks for it.
class UITemplatePanel final : public Component {
public:
    static void Describe();
    Ref<SceneObject> panel;
};

/// Notes of the screen designers: which template folders use which atlas folders. The client doesn't read them.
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
