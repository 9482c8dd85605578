/*
 * Registers the parts of a displayed figure, and destroys three of them along with the component.
 */
#include "actors/mounts/RolePreview.h"

#include "engine/object/Describe.h"

namespace client {

void RolePreview::Describe() {
    Description<RolePreview>("RolePreview")
        .Base<Component>()
        .Stored("face", &RolePreview::face)
        .Stored("hair", &RolePreview::hair)
        .Stored("body", &RolePreview::body)
        .Stored("weapon1", &RolePreview::weapon1)
        .Stored("weapon2", &RolePreview::weapon2);
}

void RolePreview::OnDestroyed() {
    // Each reference is emptied before its object is destroyed, so none points to a dying part.
    for (Ref<SceneObject>* part : {&face, &hair, &body}) DestroyNow(std::exchange(*part, nullptr));
}

}    // namespace client
