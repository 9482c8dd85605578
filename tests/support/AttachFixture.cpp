/*
 * Starts the render engine and the mesh pool for a test, drives them frame by frame, and shuts
 * them down again. String ids and asset records build up in tables in memory, which `NumberOf`
 * loads again after each addition. Frames run only when the test asks for them, since the
 * automatic update is off.
 */
#include "support/AttachFixture.h"

#include <cstring>

#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/typed/TypedPools.h"
#include "core/host/SystemInfos.h"
#include "engine/object/FrameCalls.h"
#include "render/kernel/SRPEngine.h"
#include "render/kernel/SRPScheduler.h"

namespace client {

AttachFixture::AttachFixture() {
    SystemInfos::s_isAssetBundle = true;
    SRPEngine::StartUpEngine();
    SRPEngine::CheckRuntimeInstance();
    SRPEngine::isAutoUpdate = false;
    MeshPools::Instance().Initialize();
    texts.Id("");    // 0 is not a valid id
    Pass();
}

AttachFixture::~AttachFixture() {
    SRPScheduler::Instance().Clear();
    MeshPools::Instance().OnGameStop();
    SystemInfos::s_isAssetBundle = false;
}

int AttachFixture::NumberOf(const std::string& text) {
    // The id comes as packed bytes, and its first four are the number.
    const std::string id = texts.Id(text);
    StringPool::ReadDataInBuffer(texts.Section());
    std::int32_t number;
    std::memcpy(&number, id.data(), sizeof(number));
    return number;
}

int AttachFixture::NumberOf(const std::string& bundle, const std::string& asset) {
    const int number = NumberOf("number of " + bundle + "/" + asset);
    // Records pile up in `assets`, so each load contains the earlier assets too. The three ids of
    // a record must keep this order.
    assets += packs::Int32(number) + texts.Id(bundle) + texts.Id(asset);
    StringPool::ReadDataInBuffer(texts.Section());
    EXPECT_TRUE(WebGLDatabase::ReadDataInBuffer(packs::Int32(0) + assets));
    return number;
}

void AttachFixture::Wait(double seconds) {
    PoolsFixture::Pass(seconds);
    SRPEngine::ExecuteUpdate();
    MeshPools::Instance().Update();
    FrameCalls::RunFrame();
    FrameCalls::RunLateFrame();
    FinishDestroys();
}

bool AttachFixture::IsAnyMeshHeld() {
    UseMemory(10000);
    // 200 frames of 5 seconds make 1000 seconds of test time.
    for (int i = 0; i < 200; ++i) Wait(5);
    UseMemory(0);
    return MeshPools::Instance().GetMeshCount() > 0;
}

}    // namespace client
