/*
 * Registers the fields of two data holders under their names; there is no behaviour beyond that.
 */
#include "ui/widgets/UITemplatePanel.h"

#include "engine/object/Describe.h"

namespace client {

void UITemplatePanel::Describe() {
    Description<UITemplatePanel>("UITemplatePanel").Base<Component>().Field("panel", &UITemplatePanel::panel);
}

void UIBundleDependChecker::UIDependItem::Describe() {
    Description<UIDependItem>("UIDependItem")
        .Field("templateFloder", &UIDependItem::templateFloder)
        .Field("atlasFloder", &UIDependItem::atlasFloder);
}

void UIBundleDependChecker::Describe() {
    // Describes the item type along with the list that holds it, so a caller needs only this one
    // call.
    UIDependItem::Describe();
    Description<UIBundleDependChecker>("UIBundleDependChecker").Base<Object>().Field("list", &UIBundleDependChecker::list);
}

}    // namespace client
