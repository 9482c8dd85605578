/*
 * Describes the fields of the element under their public names. Each is paired with an instance of
 * `Set`, so a change made through the description marks the layout just like one made in C++, and
 * an equal value does nothing.
 */
#include "engine/ui/layout/LayoutElement.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {

void LayoutElement::Describe() {
    using Element = LayoutElement;
    // Each setter states the type of its field: float for sizes, int for the priority, bool for
    // the flag.
    Description<Element>("LayoutElement")
        .Base<UIBehaviour>()
        .Needs<RectTransform>()
        .Field("minWidth", &Element::minWidth, &Element::Set<&Element::minWidth, float>)
        .Field("minHeight", &Element::minHeight, &Element::Set<&Element::minHeight, float>)
        .Field("preferredWidth", &Element::preferredWidth, &Element::Set<&Element::preferredWidth, float>)
        .Field("preferredHeight", &Element::preferredHeight, &Element::Set<&Element::preferredHeight, float>)
        .Field("flexibleWidth", &Element::flexibleWidth, &Element::Set<&Element::flexibleWidth, float>)
        .Field("flexibleHeight", &Element::flexibleHeight, &Element::Set<&Element::flexibleHeight, float>)
        .Field("layoutPriority", &Element::layoutPriority, &Element::Set<&Element::layoutPriority, int>)
        .Field("ignoreLayout", &Element::ignoreLayout, &Element::Set<&Element::ignoreLayout, bool>);
}

}    // namespace engine
