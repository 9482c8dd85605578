/*
 * Registers the base class of UI components and finds an object's rectangle by casting its
 * transform.
 */
#include "engine/ui/UIBehaviour.h"

#include "engine/object/Describe.h"
#include "engine/ui/RectTransform.h"

namespace engine {

void UIBehaviour::Describe() { Description<UIBehaviour>("UIBehaviour").Base<Component>(); }

RectTransform* UIBehaviour::GetRectTransform() const { return As<RectTransform>(&GetTransform()); }

}    // namespace engine
