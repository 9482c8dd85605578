/*
 * Clones a template below the loader's object on activation and hands the copy to one waiting
 * callback, at once if the copy exists.
 */
#include "ui/widgets/UITemplateLoader.h"

#include "engine/object/Describe.h"

namespace client {

void UITemplateLoader::Describe() {
    Description<UITemplateLoader>("UITemplateLoader").Base<Component>().Method("Wait", &UITemplateLoader::Wait);
}

void UITemplateLoaderSync::Describe() {
    Description<UITemplateLoaderSync>("UITemplateLoaderSync")
        .Base<UITemplateLoader>()
        .Stored("template", &UITemplateLoaderSync::source)
        .Stored("instance", &UITemplateLoaderSync::instance);    // stored, so that clones of its object know their copy
}

void UITemplateLoaderSync::Wait(const Callback<void(SceneObject*)>& wait) {
    if (instance)
        wait(instance.Get());
    else
        waitLoad = wait;
}

void UITemplateLoaderSync::OnEnabled() {
    // A clone of the loader may already bring its copy, and must not make a second one.
    if (instance || !source) return;
    instance = &Clone(*source, &owner);
    // The callback is dropped here, as it is called only once.
    std::exchange(waitLoad, {})(instance.Get());
}

}    // namespace client
