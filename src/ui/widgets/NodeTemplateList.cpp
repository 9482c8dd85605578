/*
 * Gives cloned objects the look of their template again. `ResetNode` lists the rectangles of both
 * hierarchies and hands them pair by pair to `ResetGo`, which applies the look that it read when
 * it first met that template object. What was read stays in `run`, by the id of the template
 * object, until the game stops.
 */
#include "ui/widgets/NodeTemplateList.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/Text.h"

namespace client {

// Both caches sit in one struct, so that the single assignment in `OnGameStop` clears them, as
// well as a cache that is added here later.
struct NodeTemplateList::Run {
    // By object of the template.
    std::unordered_map<ObjectId, NodeTemplateAttrCacheStruct> nodeTemplateAttrCacheDic;
    std::unordered_map<ObjectId, std::vector<Ref<RectTransform>>> nodeRectListCacheDic;
};
NodeTemplateList::Run NodeTemplateList::run;

void NodeTemplateElement::Describe() {
    Description<NodeTemplateElement>("NodeTemplateElement").Field("template", &NodeTemplateElement::source);
}

void NodeTemplateList::Describe() {
    NodeTemplateElement::Describe();
    Description<NodeTemplateList>("NodeTemplateList")
        .Base<Component>()
        .Field("nodeList", &NodeTemplateList::nodeList)
        .Field("nodeRoot", &NodeTemplateList::nodeRoot)
        .Static("ResetNode", &NodeTemplateList::ResetNode)
        .Static("ResetGo", &NodeTemplateList::ResetGo);
}

void NodeTemplateList::ResetGo(SceneObject& go, SceneObject& goTemplate) {
    const auto [entry, isNew] = run.nodeTemplateAttrCacheDic.try_emplace(goTemplate.GetId());
    NodeTemplateAttrCacheStruct& look = entry->second;
    if (isNew) {
        look.activeSelf = goTemplate.IsActiveSelf();
        look.localScale = goTemplate.GetTransform().GetLocalScale();
        look.localRotation = goTemplate.GetTransform().GetLocalRotation();
        if (const auto* rect = As<RectTransform>(&goTemplate.GetTransform())) look.anchoredPosition = rect->GetAnchoredPosition();
        if (auto* text = goTemplate.GetComponent<Text>()) {
            look.text = text->GetText();
            look.fontSize = text->GetFontSize();
        }
    }
    // A copy: activating the object may run any callback, and one that resets other nodes may move the cached entry.
    const NodeTemplateAttrCacheStruct wanted = look;
    if (auto* rect = As<RectTransform>(&go.GetTransform())) rect->SetAnchoredPosition(wanted.anchoredPosition);
    go.GetTransform().SetLocalScale(wanted.localScale);
    go.GetTransform().SetLocalRotation(wanted.localRotation);
    // `text` has no value if the template has no `Text`, and then the clone keeps its own. An
    // empty string is a value and is written.
    if (auto* text = go.GetComponent<Text>(); text && wanted.text) {
        text->SetFontSize(wanted.fontSize);
        text->SetText(*wanted.text);
    }
    // Activation comes last, so that callbacks which it runs find the look already restored.
    go.SetActive(wanted.activeSelf);
}

void NodeTemplateList::ResetNode(SceneObject& node, SceneObject& nodeTemplate) {
    // This also serves a node without a `RectTransform`, which the lists below would not contain.
    ResetGo(node, nodeTemplate);
    const auto [entry, isNew] = run.nodeRectListCacheDic.try_emplace(nodeTemplate.GetId());
    if (isNew)
        for (RectTransform* rect : nodeTemplate.GetComponentsInChildren<RectTransform>(true)) entry->second.emplace_back(rect);
    const std::vector<Ref<RectTransform>> patterns = entry->second;
    // Both lists are complete before the first part is reset, because the callbacks run by
    // `ResetGo` may change the cache or the hierarchy. References that are null by then are
    // skipped.
    std::vector<Ref<RectTransform>> parts;
    for (RectTransform* rect : node.GetComponentsInChildren<RectTransform>(true)) parts.emplace_back(rect);
    // With 5 parts and 3 patterns, parts 0 to 2 are reset and the other two stay as they are. A
    // part inserted in the middle shifts the pairs after it.
    for (std::size_t i = 0; i < std::min(parts.size(), patterns.size()); ++i)
        if (parts[i] && patterns[i]) ResetGo(parts[i]->owner, patterns[i]->owner);
}

void NodeTemplateList::OnGameStop() { run = {}; }

}    // namespace client
