/*
 * Registers the classes of this folder, one after the other, from a single place.
 */
#include "assets/pools/DescribePools.h"

#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/SceneLoads.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/attach/ActorAnimControllerSetting.h"
#include "assets/pools/attach/AnimationAttach.h"
#include "assets/pools/attach/AvatarAttach.h"
#include "assets/pools/attach/MeshAttach.h"
#include "assets/pools/attach/ReflectionProbeAttach.h"
#include "assets/pools/attach/SceneObjectAttach.h"
#include "assets/pools/attach/ShapeMeshAttach.h"
#include "assets/pools/attach/SkeletonDataAttach.h"
#include "assets/pools/attach/TimelineAssetAttach.h"
#include "assets/pools/images/FontAttach.h"
#include "assets/pools/images/ImageAttach.h"
#include "assets/pools/images/RawImageAttach.h"
#include "assets/pools/images/SpriteAttach.h"
#include "assets/pools/images/UILodsSetting.h"
#include "assets/pools/images/WebGLAliasAtlasData.h"
#include "assets/pools/materials/MaterialAttach.h"
#include "assets/pools/warmup/ShaderWarmupSetting.h"
#include "assets/pools/warmup/TextWarmupSetting.h"

namespace client {

// A class that is left out here is not described by this function, so a new class needs both its
// include above and its call below. Nothing is passed from one call to the next, and no result is
// checked.
void DescribePools() {
    ActorAnimControllerSetting::Describe();
    AnimationAttach::Describe();
    AssetLoadPools::Describe();
    AvatarAttach::Describe();
    MaterialAttach::Describe();
    ReflectionProbeAttach::Describe();
    SkeletonDataAttach::Describe();
    SceneLoads::Describe();
    SceneObjects::Describe();
    MeshAttach::Describe();
    SceneObjectAttach::Describe();
    ShapeMeshAttach::Describe();
    TimelineAssetAttach::Describe();
    FontAttach::Describe();
    // `PictureAttach` has no include of its own in the list above; its declaration comes in
    // through another header. Keep that in mind when removing an include that seems to serve one
    // class only.
    PictureAttach::Describe();
    ImageAttach::Describe();
    RawImageAttach::Describe();
    SpriteAttach::Describe();
    UILodsSetting::Describe();
    // The same holds for `UIMinLodsSetting`, which is described separately from `UILodsSetting`.
    UIMinLodsSetting::Describe();
    WebGLAliasAtlasData::Describe();
    ShaderWarmupSetting::Describe();
    TextWarmupSetting::Describe();
}

}    // namespace client
