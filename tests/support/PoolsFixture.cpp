/*
 * Runs the asset pools against bundles that tests write to the disk, frame by frame and without
 * real memory figures. The constructor describes the types, resets the shared counters and starts
 * the services; `Publish` writes a bundle and renews the manifest, and `Pass` moves loading
 * forward. Much of the state is static and outlives a test, so the destructor puts it back.
 * `ScriptPoolsFixture` adds a Lua state whose callback `hear` keeps a log of what arrived.
 */
#include "support/PoolsFixture.h"

#include "assets/delivery/ahead/WebGLPreLoad.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/typed/TypedPools.h"
#include "engine/base/MainThread.h"
#include "engine/content/BundleWriter.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "script/DelegateFactory.h"
#include "script/DescribeAll.h"
#include "script/LuaBinder.h"
#include "support/Evaluate.h"

namespace client {

void Probe::Describe() { Description<Probe>("Probe").Base<Component>(); }
// Counts before calling back, so the callback already sees the new number.
void Probe::OnEnabled() {
    ++enabled;
    if (onEnabled) onEnabled();
}

PoolsFixture::PoolsFixture() {
    DescribeAll();
    Probe::Describe();
    Probe::created = Probe::enabled = Probe::templates = 0;
    WebGLLoadCache::Initialize();
    // Must come before the services start, so that they do not see the real memory use of the test
    // process.
    UseMemory(0);
    StartServices();
}

PoolsFixture::~PoolsFixture() {
    // Comes first, because the callback may refer to variables of the test that no longer exist
    // while the scene is cleared.
    Probe::onEnabled = nullptr;
    SceneObjects::isUseBudgetLimit = true;
    StopServices();
    Scene::Clear();
    WebGLMemory::measure = MemoryUse::Read;
}

void PoolsFixture::StartServices() {
    WebGLLoadUtility::Initialize("");
    AssetBundle::secondsPerFrame = 1;
    AssetLoadPools::Initialize();
    TexturePools::Instance().Initialize();
    TemplatePools::Instance().Initialize();
    SceneObjects::Initialize();
    WebGLPreLoad::Initialize();
}

void PoolsFixture::StopServices() {
    WebGLLoadUtility::Clear();    // first, in the same order as at the end of a game
    WebGLPreLoad::OnGameStop();
    AssetLoadPools::OnGameStop();
    SceneObjects::OnGameStop();
    TemplatePools::Instance().OnGameStop();
    TexturePools::Instance().OnGameStop();
    WebGLBaseRes::Dispose();
}

// The records of earlier calls are kept, and the whole manifest is read again each time. The
// string pool goes first because the manifest names bundles by id. Bundles in `needs` are written
// as texts and get no id here.
void PoolsFixture::Publish(const std::string& bundle, const std::vector<Asset>& assets, int count,
                           const std::vector<std::string>& needs) {
    BundleWriter writer(bundle, needs);
    for (const Asset& asset : assets) writer.Add(asset.name, asset.type, asset.record, asset.blocks);
    const std::string file = writer.Write();
    WriteFile(data / (bundle + "_m"), file);
    records += texts.Id(bundle) + texts.Id("m") + packs::Int32(static_cast<std::int64_t>(file.size())) + packs::Int32(count) +
               packs::Int32(static_cast<std::int64_t>(needs.size()));
    for (const std::string& need : needs) records += packs::Text16(need);
    StringPool::ReadDataInBuffer(texts.Section());
    WebGLAssetBundleManifest::ReadDataInBuffer(packs::Int32(0) + records);
}

// The clock moves first, so all updates see the new time. Bundle requests advance after the pools,
// which notice the results in their next update, and destroyed objects go last.
void PoolsFixture::Pass(double seconds) {
    NextFrame(seconds);
    MainThread::RunPosted();
    WebGLMemory::Update();
    WebGLAssetPools::ClearInEveryFrame();
    WebGLPreLoad::Update();
    AssetLoadPools::Update();
    SceneObjects::Update();
    WebGLBundleCache::Update();
    TexturePools::Instance().Update();
    TemplatePools::Instance().Update();
    WebGLLoadUtility::Update();
    AssetBundle::UpdateRequests(1);
    FinishDestroys();
}

void PoolsFixture::UseMemory(int megabytes) {
    static std::int64_t bytes;
    // Widened before multiplying, as 2048 MB would already overflow an `int`. The variable is
    // static because `measure` reads it long after this call has returned.
    bytes = std::int64_t{megabytes} * 1024 * 1024;
    WebGLMemory::measure = [] { return MemoryUse{.reserved = bytes, .inUse = bytes}; };
}

ScriptPoolsFixture::ScriptPoolsFixture() {
    LuaBinder::Bind(state);
    DelegateFactory::Init();
    // An empty string counts as true in Lua, so the `and`/`or` picks "" when there is an object.
    // `hear(7, nil)` logs "7!" and removes any object stored under 7.
    Run(R"(
        heard, objects = {}, {}
        function hear(id, object)
            heard[#heard + 1] = id .. (object and "" or "!")
            objects[id] = object
        end)");
}

// A script error becomes a test failure, and the test goes on after it.
void ScriptPoolsFixture::Run(const std::string& script) {
    try {
        state.Run(script, "test");
    } catch (const lua::LuaException& exception) {
        ADD_FAILURE() << exception.what();
    }
}

std::string ScriptPoolsFixture::Get(const std::string& expression) { return Evaluate(state, "return " + expression); }

// Empties only the log. The table `objects` keeps what it has, so a test can still use objects
// after taking their ids.
std::string ScriptPoolsFixture::TakeHeard() {
    const std::string text = Get("table.concat(heard, ' ')");
    Run("heard = {}");
    return text;
}

}    // namespace client
