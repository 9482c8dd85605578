/*
 * Sets up the services of content delivery for each test and resets their static state afterwards,
 * so that tests in one process don't affect each other. The constructor registers the type
 * descriptions, prepares the folders and the clock, and then starts the services. Tests then move
 * time on with the frame methods, and can write bundles with `MakeBundle`.
 */
#include "support/DeliveryFixture.h"

#include "assets/delivery/DescribeDelivery.h"
#include "assets/delivery/download/WebGLDiskCache.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/log/WebGLLogs.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/content/BundleWriter.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"
#include "engine/web/ScriptRequest.h"
#include "engine/web/Web.h"

namespace client {

DeliveryFixture::DeliveryFixture() {
    DescribeObjects();
    AssetBundle::Describe();
    DescribeWeb();
    DescribeDelivery();
    WebGLPlatSetting::Describe();
    WebGLSharedBuffers::Describe();
    // The process id keeps test programs that run at the same time apart. Tests of one process
    // share the name, so leftovers are removed first.
    const Path folder = Path(testing::TempDir()) / ("delivery" + std::to_string(::getpid()));
    std::filesystem::remove_all(folder);
    // The paths and the memory capacity are set before the services start.
    DeviceFacts::Get().dataPath = data = folder / "data";
    package = folder / "package";
    DeviceFacts::Get().packagePath = package.string();
    std::filesystem::create_directories(data);
    std::filesystem::create_directories(package);
    Clock::Advance(0);
    NextFrame();

    WebGLMemory::memoryCapacity = MemoryCapacity::Big;
    WebGLMemory::Initialize();
    WebGLSharedBuffers::Initialize();
    WebGLLzmaBundles::Initialize();
    WebGLBundleCache::Initialize();
}

// `log` is a member and outlives this body, so it still collects messages from the shutdown.
DeliveryFixture::~DeliveryFixture() {
    WebGLLoadUtility::Clear();
    WebGLLoadCache::Clear();
    WebGLAssetBundleManifest::Clear();
    WebGLAssetBundleManifest::luaAbList.clear();
    WebGLBaseRes::Dispose();
    WebGLMemory::OnGameStop();
    WebGLSharedBuffers::OnGameStop();
    WebGLLzmaBundles::OnGameStop();
    WebGLBundleCache::OnGameStop();
    WebGLUpdateUrl::OnGameStop();
    WebGLLogs::OnGameStop();
    WebGLLoadUtility::iWebglLoad = nullptr;
    WebGLGameEngineEvent::roleLevel = -1;
    WebGLGameEngineEvent::isInFullScreenView = false;
    WebGLGameEngineEvent::loginStepAction = WebGLGameEngineEvent::LoginStepAction::None;
    AssetBundle::UnloadAll(true);
    FinishDestroys();
    // The parent folder holds both `data` and `package`.
    std::filesystem::remove_all(data.parent_path());
}

void DeliveryFixture::NextFrame(double seconds) {
    Clock::Advance(seconds);
    Clock::BeginFrame();
}

void DeliveryFixture::NextFrameWithAnswers(double seconds) {
    // With an open request the clock advances by 0, but a new frame still begins. Waiting messages
    // and posted calls are then handled on this thread.
    NextFrame(Web::CountOpen() > 0 ? 0 : seconds);
    Log::DeliverWaiting();
    MainThread::RunPosted();
}

std::string DeliveryFixture::MakeBundle(const std::string& name, std::size_t size) {
    BundleWriter writer(name);
    // The size counts only the filler bytes, so the file also has the overhead of the format.
    writer.Add("content", "SceneObject", Json::object(), {std::string(size, 'x')});
    return writer.Write();
}

}    // namespace client
