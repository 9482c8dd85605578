#pragma once

#include <optional>
#include <unordered_map>

#include "core/Client.h"
#include "engine/ui/RectTransform.h"

namespace client {

/// A template for nodes of a screen.
struct NodeTemplateElement {
    Ref<SceneObject> source;
    static void Describe();
};

/// Resets used nodes to the look of the template that they were cloned from: which parts are active, where and how large they
/// are, and what their texts say.
///     NodeTemplateList.ResetNode(row, pattern)
/// Templates are read once, so they must not change afterwards.
class NodeTemplateList final : public Component {
public:
    struct NodeTemplateAttrCacheStruct {
        bool activeSelf = true;
        Vector2 anchoredPosition{0.0f};
        Vector3 localScale{1.0f};
        Quaternion localRotation{1, 0, 0, 0};
        std::optional<std::string> text;
        int fontSize = 0;
    };

    static void Describe();

    std::vector<NodeTemplateElement> nodeList;
    Ref<SceneObject> nodeRoot;

    /// Resets all parts, matched by their order: the node must have the structure of its template.
    static void ResetNode(SceneObject& node, SceneObject& nodeTemplate);
    /// Resets one object alone.
    static void ResetGo(SceneObject& go, SceneObject& goTemplate);
    static void OnGameStop();

private:
    struct Run;
    static Run run;
};

}    // namespace client
