#pragma once

#include "engine/base/OrderedMap.h"
#include "profiling/TableProfile.h"
#include "profiling/assets/ActiveItems.h"

namespace engine {
class SkinnedMeshRenderer;
}

namespace client {

class IActorRender;
class SRPEffect;

/// Lists the skinned meshes of each effect and figure, how long they were active, and an estimate of their cost.
class WebGLSkinProfile final : public TableProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLSkinProfile;
    WebGLSkinProfile() : TableProfile("skin.csv", "【WebGLSkinProfile】") {}

    void OnEffectEnable(SRPEffect& effect);
    void OnEffectDisable(SRPEffect& effect);
    void OnEffectDestroy(SRPEffect& effect);
    void OnActorRenderEnable(IActorRender& actorRender);
    void OnActorRenderDisable(IActorRender& actorRender);
    void OnActorRenderDestroy(IActorRender& actorRender);

    void Start() override;
    void Update() override;
    std::string MakeTable() override;

private:
    struct GoItem : ActiveItem {
        std::string abName, assetName;    // empty until known, and for objects not created from a template
    };
    struct SkinRecordItem {
        std::string name, meshName;
        int triangleCount = 0, triangleCountLod1 = 0, triangleCountLod2 = 0;
        float totalActiveTime = 0;    // seconds, of all objects with that key
    };
    void OnEnable(SceneObject& go);
    void OnDisable(SceneObject& go);
    void OnDestroy(SceneObject& go);
    static void TryCalcAbAssetName(GoItem& item);
    void CalcSkins(GoItem& item);

    ActiveItems<GoItem> items;
    std::vector<Ref<SceneObject>> unnamed;                                  // enabled in this frame
    OrderedMap<std::string, std::vector<SkinRecordItem>> skinRecordsDic;    // by "bundle#asset", or the object's name
};

}    // namespace client
