#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Puts a copy of a template below its object.
class UITemplateLoader : public Component {
public:
    static void Describe();
    /// Calls back with the copy, immediately if it exists. Replaces a callback that is still waiting.
    virtual void Wait(const Callback<void(SceneObject*)>& wait) = 0;
};

/// Copies a template that is loaded already, when its object is activated for the first time.
class UITemplateLoaderSync final : public UITemplateLoader {
public:
    static void Describe();

    Ref<SceneObject> source;

    void Wait(const Callback<void(SceneObject*)>& wait) override;
    void OnEnabled() override;

private:
    Ref<SceneObject> instance;
    Callback<void(SceneObject*)> waitLoad;
};

}    // namespace client
