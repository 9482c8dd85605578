#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/Light.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/components/ReflectionProbe.h"
#include "engine/object/SceneObject.h"
#include "engine/physics/MeshCollider.h"
#include "scene/MinimapCamera.h"
#include "scene/data/RSceneData.h"

namespace client {

/// What stands in the scene for one record of a map. References read as nothing when a script has destroyed the object.
struct TreeNode {
    Ref<SceneObject> sceneObject;
    Ref<Transform> transform;
    // Those that are switched on and off together. In the scene all nodes lie side by side.
    TreeNode* parent = nullptr;
    std::vector<TreeNode*> childs;
};
struct RendererNode : TreeNode {
    Ref<MeshFilter> meshFilter;
    Ref<MeshRenderer> meshRenderer;
    Ref<MeshCollider> meshCollider;    // none when its record has none
    int sharedMaterialId = 0;          // of the material database, while it holds one; 0: none
};
struct CameraNode : TreeNode {
    Ref<Camera> camera;
    Ref<MinimapCamera> minimapCamera;    // only on that of the minimap
    int minimapTextureWidth = 0, minimapTextureHeight = 0;
    float minimapSnapEulerAnglesY = 0;
};
struct LightNode : TreeNode {
    Ref<Light> light;
};
struct ReflectionProbeNode : TreeNode {
    Ref<ReflectionProbe> reflectionProbe;
};

/// Puts the things of a map into the scene, and takes them out again. The objects serve the next map of the same slot.
///     nodeTree.Initialize(root, data);
///     nodeTree.GetRendererNodes()[k]->meshFilter->mesh = mesh;    // of record k; the nodes stay where they are until `Release`
///     nodeTree.Release();
class RSceneNodeTree {
public:
    template <class Node>
    using Nodes = std::vector<std::unique_ptr<Node>>;

    void Initialize(const Ref<SceneObject>& newRoot, const Ref<RSceneData>& newSceneData);
    void Release();

    // In the order of the records, none left out.
    const Nodes<RendererNode>& GetRendererNodes() const { return rendererNodes; }
    const Nodes<TreeNode>& GetEffectNodes() const { return effectNodes; }
    const Nodes<ReflectionProbeNode>& GetRefelctionProbeNodes() const { return reflectionProbeNodes; }

    /// Null when there is none; so below.
    TreeNode* GetLinkNode(int linkId) const;
    /// Switches a node, and all that are linked below it.
    static void SetNodeIsActive(TreeNode* node, bool isActive);

    Light* GetHeroLight() const;
    CameraNode* GetMinimapCameraNode() const;
    MinimapCamera* GetMinimapCamera() const;
    // Zeros without a minimap.
    Vector2 TransformWorldToMinimapUV(Vector3 position) const;
    Vector3 TransformMinimapUVToWorld(Vector2 uv) const;

private:
    /// A released node of the pool, or a new one with its object; the last of `nodes` from now on.
    template <class Node>
    Node& Add(Nodes<Node>& nodes, std::type_identity_t<Nodes<Node>>* pool, const RSceneData::TransformItem& item,
              std::string_view nameFormat);
    void Place(TreeNode& node, const RSceneData::TransformItem& item);
    /// Into the pool for the next map, or out of the scene.
    template <class Node>
    void PutAway(std::unique_ptr<Node>& node, Nodes<Node>& pool);
    template <class Node>
    void PutAway(Nodes<Node>& nodes, Nodes<Node>& pool);

    void BuildRenderers();
    void BuildCameras();
    void BuildLights();
    void BuildReflectionProbes();
    void LinkNodes();

    Ref<SceneObject> root;
    Ref<RSceneData> sceneData;
    Nodes<RendererNode> rendererNodes, rendererNodePools, rendererColliderNodePools;
    Nodes<TreeNode> effectNodes, effectNodePools;
    Nodes<CameraNode> cameraNodes, cameraNodePools;
    Nodes<LightNode> lightNodes, lightNodePools;
    Nodes<ReflectionProbeNode> reflectionProbeNodes, reflectionProbeNodePools;
    Nodes<TreeNode> emptys;

    struct Link {
        TreeNode* node;
        int parentLinkId;
    };
    std::vector<Link> links;               // in the order in which the nodes were built
    std::vector<TreeNode*> linkNodeDic;    // by link id, taken as a number without a sign
};

}    // namespace client
