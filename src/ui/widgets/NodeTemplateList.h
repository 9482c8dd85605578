#pragma once

#include <optional>
#include <unordered_map>

#include "core/Client.h"
#include "engine/ui/RectTransform.h"

namespace client {

/// A pattern for nodes of a screen.
struct NodeTemplateElement {
    Ref<SceneObject> source;
    static void Describe();
};

/// Gives used nodes back the look of the pattern that they were copied from: which parts show, where and how large they are, and
/// what their texts say.
///     NodeTemplateList.ResetNode(row, pattern)
/// Patterns are read once, so they must not change afterwards.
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

    /// All parts, matched by their order: the node must have the structure of its pattern.
    static void ResetNode(SceneObject& node, SceneObject& nodeTemplate);
    /// One object alone.
    static void ResetGo(SceneObject& go, SceneObject& goTemplate);
    static void OnGameStop();

private:
    struct Run;
    static Run run;
};

}    // namespace client
