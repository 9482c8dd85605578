#include "scene/RSceneNodeTree.h"

#include "assets/delivery/tables/StringPool.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "engine/base/ListPool.h"
#include "scene/RGameLayers.h"

namespace client {
namespace {

// A node can be reused for another map only if it is unchanged. Scripts may have added children or components, moved it to
// another parent, or destroyed a part of it.
bool HasParts(const TreeNode& node, const SceneObject* root, std::size_t count) {
    return node.sceneObject && node.sceneObject->GetParent() == root && node.sceneObject->GetComponents().size() == 1 + count;
}
bool HasNoChildren(const TreeNode& node) { return node.sceneObject->GetChildren().empty(); }

// An effect node may have a child, the effect, which is released separately.
bool IsUnchanged(const TreeNode& node, const SceneObject* root) { return HasParts(node, root, 0); }
bool IsUnchanged(const RendererNode& node, const SceneObject* root) {
    return node.meshFilter && node.meshRenderer && HasParts(node, root, node.meshCollider ? 3 : 2) && HasNoChildren(node);
}
bool IsUnchanged(const CameraNode& node, const SceneObject* root) {
    return node.camera && HasParts(node, root, node.minimapCamera ? 2 : 1) && HasNoChildren(node);
}
bool IsUnchanged(const LightNode& node, const SceneObject* root) {
    return node.light && HasParts(node, root, 1) && HasNoChildren(node);
}
bool IsUnchanged(const ReflectionProbeNode& node, const SceneObject* root) {
    return node.reflectionProbe && HasParts(node, root, 1) && HasNoChildren(node);
}

// Replaces a component by a new one, to drop all that scripts have set on an earlier map, such as a light's shadows.
template <class T>
T& Recreate(Ref<T>& component, SceneObject& object) {
    DestroyNow(component);
    component = object.AddComponent<T>();
    return *component;
}

MinimapView ViewOf(const CameraNode& node) {
    return MinimapView(*node.camera, node.minimapTextureWidth, node.minimapTextureHeight);
}
float YawOf(const CameraNode& node) {
    return node.minimapSnapEulerAnglesY != 0 ? node.minimapSnapEulerAnglesY : node.camera->GetTransform().GetEuler().y;
}

}    // namespace

// ---- Building ----------------------------------------------------------------------------------------------------

void RSceneNodeTree::Initialize(const Ref<SceneObject>& newRoot, const Ref<RSceneData>& newSceneData) {
    root = newRoot;
    sceneData = newSceneData;
    BuildRenderers();
    for (const RSceneData::EffectItem& item : sceneData->effects)
        Add(effectNodes, &effectNodePools, item.transform, "effect_{0}").sceneObject->SetActive(true);
    BuildCameras();
    BuildLights();
    BuildReflectionProbes();
    for (const RSceneData::TransformItem& item : sceneData->emptys) Add(emptys, nullptr, item, "empty_{0}");
    LinkNodes();
}

template <class Node>
Node& RSceneNodeTree::Add(Nodes<Node>& nodes, std::type_identity_t<Nodes<Node>>* pool, const RSceneData::TransformItem& item,
                          std::string_view nameFormat) {
    std::unique_ptr<Node> node;
    while (pool && !pool->empty() && !node) {
        node = std::move(pool->back());
        pool->pop_back();
        if (!node->sceneObject || node->sceneObject->IsDestroying()) node = nullptr;
    }
    if (!node) {
        node = std::make_unique<Node>();
        node->sceneObject = &SceneObject::Create(Format(nameFormat, nodes.size()), root.Get());
        node->transform = &node->sceneObject->GetTransform();
    }
    Place(*node, item);
    return *nodes.emplace_back(std::move(node));
}

void RSceneNodeTree::Place(TreeNode& node, const RSceneData::TransformItem& item) {
    Transform& transform = *node.transform;
    transform.SetLocalPosition(sceneData->GetVector(item.positionId));
    transform.SetLocalRotation(sceneData->GetRotation(item.rotationId));
    transform.SetLocalScale(sceneData->GetScale(item.scaleId));
    node.sceneObject->tag = StringPool::GetString(item.tagStrId);
    node.sceneObject->SetLayer(item.layer < 32 ? item.layer : RGameLayers::Default);

    const auto linkId = static_cast<std::uint16_t>(item.linkId);
    if (linkId >= linkNodeDic.size()) linkNodeDic.resize(linkId + std::size_t{1});
    if (linkNodeDic[linkId]) return;    // if several nodes have the same link id, the first one counts
    linkNodeDic[linkId] = &node;
    links.push_back({&node, item.parentLinkId});
}

void RSceneNodeTree::BuildRenderers() {
    for (const RSceneData::RendererItem& item : sceneData->renderers) {
        const bool hasCollider = item.useCollider == 1;
        RendererNode& node =
            Add(rendererNodes, hasCollider ? &rendererColliderNodePools : &rendererNodePools, item.transform, "renderer_{0}");
        SceneObject& object = *node.sceneObject;
        if (!node.meshFilter) {
            node.meshFilter = object.AddComponent<MeshFilter>();
            node.meshRenderer = object.AddComponent<MeshRenderer>();
            if (hasCollider) node.meshCollider = object.AddComponent<MeshCollider>();
        }
        object.SetActive(true);

        MeshRenderer& renderer = *node.meshRenderer;
        renderer.lightmap = item.lightmapIndex == 255 ? -1 : item.lightmapIndex;
        renderer.lightmapPlace = sceneData->GetScaleOffset(item.lightmapScaleOffsetId);
        if (const Ref<Material> material = MaterialDatas::GetSharedMaterial(item.materialId)) {
            renderer.SetMaterial(material);
            node.sharedMaterialId = item.materialId;
        }
        renderer.reflectionProbes = item.reflectionProbeUsage;
        renderer.lightProbes = item.lightProbeUsage;
        renderer.renderingLayers = item.renderingLayerMask;
        // Resets what scripts and culling may have changed on an earlier map.
        renderer.SetEnabled(true);
        renderer.isForcedOff = false;
        renderer.castsShadows = renderer.receivesShadows = true;
        renderer.sortingLayer = renderer.sortingOrder = 0;
        if (node.meshCollider) node.meshCollider->SetEnabled(true);
    }
}

void RSceneNodeTree::BuildCameras() {
    for (const RSceneData::CameraItem& item : sceneData->cameras) {
        CameraNode& node = Add(cameraNodes, &cameraNodePools, item.transform, "camera_{0}");
        SceneObject& object = *node.sceneObject;
        // Destroying a minimap camera clears `Instance`, so this comes before the map's own one is added below.
        DestroyNow(node.minimapCamera);
        Camera& camera = Recreate(node.camera, object);
        camera.SetEnabled(item.enabled == 1 && item.isMinimapCamera != 1);
        object.SetActive(true);

        camera.isOrthographic = item.orthographic == 1;
        camera.orthographicSize = item.orthographicSize;
        camera.clearMode = RSceneData::Known(item.clearFlags, CameraClear::Sky);
        camera.background = sceneData->GetColor(item.colorId);
        camera.cullingMask = {item.cullingMask};
        camera.fieldOfView = item.fieldOfView;
        camera.nearPlane = item.nearClipPlane;
        camera.farPlane = item.farClipPlane;
        camera.depth = item.depth;
        node.minimapTextureWidth = item.minimapTextureWidth;
        node.minimapTextureHeight = item.minimapTextureHeight;
        node.minimapSnapEulerAnglesY = item.minimapSnapEulerAnglesY;
    }
    for (const auto& node : cameraNodes) {
        if (sceneData->cameras[static_cast<std::size_t>(&node - cameraNodes.data())].isMinimapCamera != 1) continue;
        MinimapCamera& minimap = *(node->minimapCamera = node->sceneObject->AddComponent<MinimapCamera>());
        minimap.mapTextureWidth = node->minimapTextureWidth;
        minimap.mapTextureHeight = node->minimapTextureHeight;
        minimap.snapEulerAnglesY = node->minimapSnapEulerAnglesY;
        minimap.Refresh();
    }
}

void RSceneNodeTree::BuildLights() {
    for (const RSceneData::LightItem& item : sceneData->lights) {
        LightNode& node = Add(lightNodes, &lightNodePools, item.transform, "light_{0}");
        Light& light = Recreate(node.light, *node.sceneObject);
        node.sceneObject->SetActive(true);
        light.type = RSceneData::Known(item.type, LightType::Directional);
        light.color = sceneData->GetColor(item.colorId);
        light.intensity = item.intensity;
        light.layers = {item.cullingMask};
        light.renderingLayers = static_cast<std::uint32_t>(item.renderingLayerMask);
    }
}

void RSceneNodeTree::BuildReflectionProbes() {
    for (const RSceneData::ReflectionProbeItem& item : sceneData->reflectionProbes) {
        ReflectionProbeNode& node = Add(reflectionProbeNodes, &reflectionProbeNodePools, item.transform, "reflectionprobe_{0}");
        ReflectionProbe& probe = Recreate(node.reflectionProbe, *node.sceneObject);
        node.sceneObject->SetActive(true);
        probe.importance = item.importance;
        probe.intensity = item.intensity;
        probe.blendDistance = item.blendDistance;
        probe.size = sceneData->GetVector(item.sizeId);
        probe.center = sceneData->GetVector(item.centerId);
    }
}

void RSceneNodeTree::LinkNodes() {
    for (const Link& link : links) {
        TreeNode* parent = GetLinkNode(link.parentLinkId);
        if (!parent || parent == link.node) continue;
        link.node->parent = parent;
        parent->childs.push_back(link.node);
    }
}

// ---- Release -----------------------------------------------------------------------------------------------------

template <class Node>
void RSceneNodeTree::ReturnToPool(std::unique_ptr<Node>& node, Nodes<Node>& pool) {
    node->parent = nullptr;
    node->childs.clear();
    if (!IsUnchanged(*node, root.Get())) return Destroy(node->sceneObject);
    node->sceneObject->SetActive(false);
    pool.push_back(std::move(node));
}

template <class Node>
void RSceneNodeTree::ReturnToPool(Nodes<Node>& nodes, Nodes<Node>& pool) {
    for (std::unique_ptr<Node>& node : nodes) ReturnToPool(node, pool);
    nodes.clear();
}

void RSceneNodeTree::Release() {
    sceneData = nullptr;
    links.clear();
    linkNodeDic.clear();
    for (std::unique_ptr<RendererNode>& node : rendererNodes) {
        if (node->meshRenderer) {
            node->meshRenderer->materials.clear();
            node->meshRenderer->SetPropertyBlock(nullptr);
        }
        if (node->sharedMaterialId != 0) MaterialDatas::ReleaseSharedMaterial(std::exchange(node->sharedMaterialId, 0));
        if (node->meshFilter) node->meshFilter->mesh = nullptr;
        if (node->meshCollider) node->meshCollider->SetMesh(nullptr);
        ReturnToPool(node, node->meshCollider ? rendererColliderNodePools : rendererNodePools);
    }
    rendererNodes.clear();
    ReturnToPool(effectNodes, effectNodePools);
    for (const auto& node : cameraNodes)
        if (node->minimapCamera) node->minimapCamera->Leave();
    ReturnToPool(cameraNodes, cameraNodePools);
    ReturnToPool(lightNodes, lightNodePools);
    ReturnToPool(reflectionProbeNodes, reflectionProbeNodePools);
    for (const auto& node : emptys) Destroy(node->sceneObject);
    emptys.clear();
    root = nullptr;
}

// ---- Queries -----------------------------------------------------------------------------------------------------

TreeNode* RSceneNodeTree::GetLinkNode(int linkId) const {
    const auto place = static_cast<std::uint16_t>(linkId);
    return place < linkNodeDic.size() ? linkNodeDic[place] : nullptr;
}

void RSceneNodeTree::SetNodeIsActive(TreeNode* node, bool isActive) {
    if (!node) return;
    // Switching an object runs other code that may release the map, so all objects are collected first.
    auto nodes = ListPool<TreeNode*>::Get();
    auto objects = ListPool<Ref<SceneObject>>::Get();
    nodes.push_back(node);
    while (!nodes.empty()) {
        TreeNode* next = nodes.back();
        nodes.pop_back();
        objects.push_back(next->sceneObject);
        // Each node has one parent, so a cycle of links can only lead back to the first node.
        for (auto child = next->childs.rbegin(); child != next->childs.rend(); ++child)
            if (*child != node) nodes.push_back(*child);
    }
    for (const Ref<SceneObject>& object : objects)
        if (object) object->SetActive(isActive);
}

Light* RSceneNodeTree::GetHeroLight() const { return lightNodes.empty() ? nullptr : lightNodes.front()->light.Get(); }

CameraNode* RSceneNodeTree::GetMinimapCameraNode() const {
    for (const auto& node : cameraNodes)
        if (node->minimapCamera) return node.get();
    return nullptr;
}

MinimapCamera* RSceneNodeTree::GetMinimapCamera() const {
    const CameraNode* node = GetMinimapCameraNode();
    return node ? node->minimapCamera.Get() : nullptr;
}

Vector2 RSceneNodeTree::TransformWorldToMinimapUV(Vector3 position) const {
    const CameraNode* node = GetMinimapCameraNode();
    return node && node->camera ? ViewOf(*node).ToUV(position, YawOf(*node)) : Vector2();
}

Vector3 RSceneNodeTree::TransformMinimapUVToWorld(Vector2 uv) const {
    const CameraNode* node = GetMinimapCameraNode();
    return node && node->camera ? ViewOf(*node).ToWorld(uv, YawOf(*node)) : Vector3();
}

}    // namespace client
