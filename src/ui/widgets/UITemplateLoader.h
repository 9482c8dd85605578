#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Puts a copy of a template below its object.
class UITemplateLoader : public Component {
public:
    static void Describe();
    /// Calls back with the copy, at once when it is there. A later caller takes the place of one that still waits.
    virtual void Wait(const Callback<void(SceneObject*)>& wait) = 0;
};

/// The one whose template lies beside it: the copy is made when the object is switched on for the first time.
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
