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

/// The scene object built from one record of a map. The references are null if a script has destroyed the object.
struct TreeNode {
    Ref<SceneObject> sceneObject;
    Ref<Transform> transform;
    // Links for switching nodes on and off together. In the scene, all nodes are children of the root.
    TreeNode* parent = nullptr;
    std::vector<TreeNode*> childs;
};
struct RendererNode : TreeNode {
    Ref<MeshFilter> meshFilter;
    Ref<MeshRenderer> meshRenderer;
    Ref<MeshCollider> meshCollider;    // null if the record has no collider
    int sharedMaterialId = 0;          // id in the material database while the node holds a reference; otherwise 0
};
struct CameraNode : TreeNode {
    Ref<Camera> camera;
    Ref<MinimapCamera> minimapCamera;    // null for all cameras but the minimap's
    int minimapTextureWidth = 0, minimapTextureHeight = 0;
    float minimapSnapEulerAnglesY = 0;
};
struct LightNode : TreeNode {
    Ref<Light> light;
};
struct ReflectionProbeNode : TreeNode {
    Ref<ReflectionProbe> reflectionProbe;
};

/// Creates the scene objects of a map, and removes them again. The objects are reused for the next map of the same slot.
///     nodeTree.Initialize(root, data);
///     nodeTree.GetRendererNodes()[k]->meshFilter->mesh = mesh;    // for record k; the nodes keep their addresses until `Release`
///     nodeTree.Release();
class RSceneNodeTree {
public:
    template <class Node>
    using Nodes = std::vector<std::unique_ptr<Node>>;

    void Initialize(const Ref<SceneObject>& newRoot, const Ref<RSceneData>& newSceneData);
    void Release();

    // One node for each record, in the same order.
    const Nodes<RendererNode>& GetRendererNodes() const { return rendererNodes; }
    const Nodes<TreeNode>& GetEffectNodes() const { return effectNodes; }
    const Nodes<ReflectionProbeNode>& GetRefelctionProbeNodes() const { return reflectionProbeNodes; }

    /// Null if there is none, as for the functions below.
    TreeNode* GetLinkNode(int linkId) const;
    /// Switches a node and all nodes linked below it.
    static void SetNodeIsActive(TreeNode* node, bool isActive);

    Light* GetHeroLight() const;
    CameraNode* GetMinimapCameraNode() const;
    MinimapCamera* GetMinimapCamera() const;
    // These return zeros if there is no minimap.
    Vector2 TransformWorldToMinimapUV(Vector3 position) const;
    Vector3 TransformMinimapUVToWorld(Vector2 uv) const;

private:
    /// Takes a node from the pool, or creates one with its object, and appends it to `nodes`.
    template <class Node>
    Node& Add(Nodes<Node>& nodes, std::type_identity_t<Nodes<Node>>* pool, const RSceneData::TransformItem& item,
              std::string_view nameFormat);
    void Place(TreeNode& node, const RSceneData::TransformItem& item);
    /// Returns the node to the pool, or destroys its object if scripts have changed it.
    template <class Node>
    void ReturnToPool(std::unique_ptr<Node>& node, Nodes<Node>& pool);
    template <class Node>
    void ReturnToPool(Nodes<Node>& nodes, Nodes<Node>& pool);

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
    std::vector<Link> links;               // in the order in which the nodes were created
    std::vector<TreeNode*> linkNodeDic;    // indexed by link id as an unsigned number
};

}    // namespace client
