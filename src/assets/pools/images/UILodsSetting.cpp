/*
 * Registers the fields of both settings under the names used in the stored assets. The strings
 * must therefore match the data, even if a member is renamed.
 */
#include "assets/pools/images/UILodsSetting.h"

#include "engine/object/Describe.h"

namespace client {

// Describes one entry of `templates`. It holds ids only, which `UILods::Initialize` turns into
// names.
void UILodsSetting::TemplateItem::Describe() {
    Description<TemplateItem>("UILodsSetting.TemplateItem")
        .Field("abNameStrId", &TemplateItem::abNameStrId)
        .Field("assetNameStrId", &TemplateItem::assetNameStrId)
        .Field("packageStrIdList", &TemplateItem::packageStrIdList);
}

void UILodsSetting::Describe() {
    // The entry type comes first, because the field `templates` below is a list of it.
    TemplateItem::Describe();
    Description<UILodsSetting>("UILodsSetting")
        .Base<Object>()
        .Stored("isUse", &UILodsSetting::isUse)
        .Stored("lowMemSizeLimit", &UILodsSetting::lowMemSizeLimit)
        .Stored("normalMemSizeLimit", &UILodsSetting::normalMemSizeLimit)
        .Stored("bigMemSizeLimit", &UILodsSetting::bigMemSizeLimit)
        .Stored("stealLoadPackage", &UILodsSetting::stealLoadPackage)
        .Stored("templates", &UILodsSetting::templates)
        .Stored("excludeCollectRawimagePrefixList", &UILodsSetting::excludeCollectRawimagePrefixList)
        .Stored("excludeAbList", &UILodsSetting::excludeAbList)
        .Stored("excludeTemplateAbList", &UILodsSetting::excludeTemplateAbList);
}

// Has a single switch, so an absent asset and one with `isUse` off have the same effect in
// `UIMinLods::Initialize`.
void UIMinLodsSetting::Describe() {
    Description<UIMinLodsSetting>("UIMinLodsSetting").Base<Object>().Stored("isUse", &UIMinLodsSetting::isUse);
}

}    // namespace client
