#include "run/GameFixture.h"

#include <GLES3/gl31.h>
#include <SDL2/SDL.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <thread>

#include "GameBuilder.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/pools/SceneLoads.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/attach/AvatarAttach.h"
#include "assets/pools/images/UILods.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "assets/pools/materials/MaterialPropertyBlocks.h"
#include "assets/pools/typed/SpriteAtlasPools.h"
#include "audio/hosts/WebGLWebAudio.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/native/LocalPhone.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/bridge/SettingFile.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/device/Device.h"
#include "engine/input/Input.h"
#include "engine/input/TouchGestures.h"
#include "engine/web/Web.h"
#include "net/TcpConnection.h"
#include "render/optimize/Effects.h"
#include "render/optimize/SRPEffect.h"
#include "render/optimize/instancing/GPUInstances.h"
#include "render/targets/RenderTextures.h"
#include "root/GameRoot.h"
#include "script/DescribeAll.h"
#include "support/WaitUntil.h"
#include "ui/effects/materials/UIEffectMaterials.h"
#include "ui/order/OverrideOrderGroupMgr.h"

namespace client {
namespace {

/// Asks the driver itself, which also finds objects that our own counters miss. Spare programs are left out, because their number
/// grows whenever a frame needs a shader variant for the first time.
int CountGlNames() {
    int count = 0;
    for (GLuint name = 1; name < 20000; ++name)
        count += glIsTexture(name) + glIsBuffer(name) + glIsVertexArray(name) + glIsFramebuffer(name) + glIsRenderbuffer(name) +
                 glIsSampler(name) + glIsProgram(name) + glIsShader(name);
    return count - Device::Get().CountSparePrograms();
}

/// The game must not change the environment: other threads read it, and a change at the same time can crash the program.
int CountVariables() {
    int count = 0;
    while (environ[count]) ++count;
    return count;
}

}    // namespace

Holdings Holdings::Count() {
    return {.objects = Object::CountAlive(),
            .instances = SceneObjects::GetGoCount(),
            .scriptReferences = lua::Core::openReferences,
            .graphics = Graphics::CountResources(),
            .glNames = CountGlNames(),
            .bundles = AssetBundle::GetLoaded().size(),
            .borrowedBytes = WebGLSharedBuffers::usingBufferSize};
}

void PrintTo(const Holdings& holdings, std::ostream* out) {
    const Graphics::Counts& graphics = holdings.graphics;
    *out << holdings.objects << " objects, " << holdings.instances << " instances, " << holdings.scriptReferences
         << " script references, " << graphics.textures << " textures of " << graphics.textureBytes << " bytes, "
         << graphics.meshes << " meshes of " << graphics.meshBytes << " bytes, " << graphics.buffers << " buffers, "
         << graphics.programs << " programs, " << holdings.glNames << " GL names, " << holdings.bundles << " bundles, "
         << holdings.borrowedBytes << " borrowed bytes";
}

ServiceTotals ReadServiceTotals() {
    ServiceTotals totals = {
        {"graphic memory", WebGLMemory::graphicMem},
        {"clips of sounds", WebGLWebAudio::totalAudioClipCount},
        {"bytes of clips", WebGLWebAudio::totalAudioClipSize},
        {"bundles", WebGLBundleCache::totalAbCount},
        {"bytes of bundles", WebGLBundleCache::totalABMemSize},
        {"bytes of bundles that wait for their release", WebGLBundleCache::totalDelayUnloadAbMemSize},
        {"bytes of bundles that stay", WebGLBundleCache::totalABSizeInMemPolicy},
        {"assets that stay", WebGLAssetPools::GetTotalAssetMemPolicyCount()},
        {"assets that wait for a download", WebGLAssetPools::GetTotalPoolWaitDownloadCount()},
        {"assets that wait to be loaded", WebGLAssetPools::GetTotalPoolWaitLoadCount()},
        {"instances", SceneObjects::GetGoCount()},
        {"instances in the pool", SceneObjects::GetGoCountInPool()},
        {"instances that wait to be made", SceneObjects::GetWaitCreatCount()},
        {"whole scenes", SceneLoads::totalLoadTimes},
        {"bytes of their meshes", SceneLoads::totalLoadMeshSize},
        {"textures of atlases", SpriteAtlasPools::Instance().GetSpriteAtlasCount()},
        {"bytes of atlases", SpriteAtlasPools::Instance().GetSpriteAtlasMemSize()},
        {"small pictures", UILods::totalTextureCount},
        {"materials", MaterialDatas::GetUsingMaterialCount()},
        {"materials in the pool", MaterialDatas::GetMaterialPoolCount()},
        {"skeletons of templates", AvatarAttachs::GetAvatarCount()},
        {"clips", AnimationClipPools::Instance().GetClipCount()},
        {"downloads", WebGLLoadUtility::downloadingCount},
        {"borrowed bytes", WebGLSharedBuffers::usingBufferSize},
        {"render textures", RenderTextures::GetTotalRtCount()},
        {"bytes of render textures", RenderTextures::GetTotalRtSize()},
        {"materials of effects", UIEffectMaterials::Count()},
        {"renderers of effects", SRPEffect::totalParticleSystemCount},
        {"renderers of effects that may be drawn", SRPEffect::totalActParticleSystemCount},
        {"effects", Effects::Instance().GetUsedSlotCount()},
        {"boxes of effects", WebGLBoundsCullings::Instance().GetUsedSlotCount()},
        {"property blocks", MaterialPropertyBlocks::GetBlockCount()},
        {"groups of effects", MaterialPropertyBlocks::GetGroupCount()},
        {"batches of copies", GPUInstances::Instance().CountBatches()},
        {"handlers of gestures", TouchGestures::CountHandlers()},
        {"screens with orders", OverrideOrderGroupMgr::Instance().GetGroupCount()},
    };
    for (int tag = 1; tag < static_cast<int>(MemoryTag::MaxCount); ++tag)
        totals["bytes of memory tag " + std::to_string(tag)] = WebGLMemory::GetMemoryTagSize(static_cast<MemoryTag>(tag));
    std::erase_if(totals, [](const auto& total) { return total.second == 0; });    // so that failures only list the wrong ones
    return totals;
}

GameFixture::GameFixture()
    : folder(std::filesystem::temp_directory_path() / ("game-" + std::to_string(getpid()))),
      server([this](const Exchange& exchange) { return Answer(exchange); }) {
    PrepareDriver();
    DescribeAll();
}

GameFixture::~GameFixture() {
    HoldAnswers({});
    if (GameRoot* root = GameRoot::Instance()) {
        root->Restart();    // stops all services
        ServiceTotals left = ReadServiceTotals();
        RunFrames(1);
        const ServiceTotals later = ReadServiceTotals();
        // These totals reach 0 one frame later, when the scene is destroyed.
        for (const char* total : {"effects", "renderers of effects", "renderers of effects that may be drawn",
                                  "batches of copies", "boxes of effects", "groups of effects", "property blocks"})
            if (!later.contains(total)) left.erase(total);
        EXPECT_EQ(left, ServiceTotals()) << "when the game has stopped";
        EXPECT_EQ(CountVariables(), variables) << "since the game began";
    }
    application.reset();
    Input::Reset();    // a test may leave a key pressed
    Clock::SetStep(0);
    SettingFile::Set(Json::object());
    std::filesystem::remove_all(folder);
}

void GameFixture::CheckMessage(const CapturedLog::Message& message) const {
    EXPECT_THAT(message.text, testing::Not(testing::HasSubstr("BigBug")));
    if (message.type != LogType::Exception && !IsScriptError(message.text)) return;
    for (const std::string& allowed : allowedExceptions)
        if (message.text.find(allowed) != std::string::npos) return;
    ADD_FAILURE() << "An exception that the test has not allowed: " << message.text;
}

bool GameFixture::Answer(const Exchange& exchange) {
    const std::string path = exchange.target.substr(0, exchange.target.find('?'));
    std::unique_lock lock(mutex);
    requests.push_back(exchange.method != "POST" ? path
                       : exchange.target == path ? exchange.body
                                                 : exchange.target + "\n" + exchange.body);
    released.wait(lock, [&] {
        return std::none_of(heldAnswers.begin(), heldAnswers.end(),
                            [&](const std::string& text) { return path.find(text) != std::string::npos; });
    });
    if (const auto answer = answers.find(path); answer != answers.end()) {
        exchange.Answer(answer->second.empty() ? 500 : 200, answer->second);
    } else if (path == "/query") {
        exchange.Answer(200, R"({"param_list": {"update_url": ")" + server.Url("") + R"("}})");
    } else if (const auto file = ReadFile(folder / "game/server" / path.substr(1))) {
        exchange.Answer(200, *file);
    } else {
        exchange.Answer(exchange.method == "POST" ? 200 : 404, "");
    }
    return true;
}

std::string GameFixture::FindDownload(const std::string& name) const {
    const Path server = folder / "game/server", start = server / (name + "_").substr(1);
    for (const auto& entry : std::filesystem::directory_iterator(start.parent_path())) {
        const std::string& path = entry.path().native();
        // "/actors/villager_scarf_0a1b" is not a version of "/actors/villager".
        if (path.starts_with(start.native()) && path.find('_', start.native().size()) == path.npos)
            return path.substr(server.native().size());
    }
    ADD_FAILURE() << "there is no download " << name;
    return "";
}

std::vector<std::string> GameFixture::TakeRequests() {
    const std::lock_guard lock(mutex);
    return std::exchange(requests, {});
}

void GameFixture::SetAnswers(const std::map<std::string, std::string>& changes) {
    const std::lock_guard lock(mutex);
    answers = changes;
}

void GameFixture::HoldAnswers(const std::vector<std::string>& texts) {
    const std::lock_guard lock(mutex);
    heldAnswers = texts;
    released.notify_all();
}

bool GameFixture::IsHoldingAnswers() {
    const std::lock_guard lock(mutex);
    return !heldAnswers.empty();
}

void GameFixture::Start(const std::string& startScript, const Json& settings, const std::map<std::string, std::string>& files) {
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    CopySample(folder / "source", quality);
    WriteFile(folder / "source/scripts/login/lib/startup.lua", startScript);
    for (const auto& [path, content] : files) {
        std::filesystem::create_directories((folder / "source" / path).parent_path());
        WriteFile(folder / "source" / path, content);
    }
    builder::GameBuilder(folder / "source").Build(folder / "game");

    Json setting = {{"queryUrl", server.Url("/query")}, {"platType", "Android"}, {"isDebug", true}};
    setting.update(settings);
    SettingFile::Set(setting);
    WebGLPlatSetting::Load();
    DeviceFacts::Get().packagePath = (folder / "game/app").string();
    Options options;
    options.isHeadless = true;
    options.step = 0.02;
    options.data = folder / "data";
    application.emplace(options, Application::Look{.title = "test", .width = 72, .height = 128});
    ASSERT_TRUE(application->IsOpen());
    variables = CountVariables();
    UseLocalPhone();
    GameRoot::Launch();
}

void GameFixture::RunFrame() {
    application->RunFrame();
    // Game time is simulated, but answers take real time. So wait for them here, or the client would give up on a slow machine.
    // The wait is limited, so that the client's own time-outs still work when a server never answers.
    const auto patience = IsHoldingAnswers() ? std::chrono::milliseconds(20) : std::chrono::milliseconds(1000);
    const auto end = std::chrono::steady_clock::now() + patience;
    EXPECT_TRUE(
        WaitUntil([&] { return Web::CountOpen() == 0 || Web::HasAnswerWaiting() || std::chrono::steady_clock::now() > end; }));
}

testing::AssertionResult GameFixture::Settle() {
    int quietFrames = 0;
    return RunUntil([&] {
        const int assets = WebGLAssetPools::GetTotalPoolWaitDownloadCount() + WebGLAssetPools::GetTotalPoolWaitLoadCount();
        const bool isBusy =
            Web::CountOpen() + WebGLLoadUtility::downloadingCount + assets + SceneObjects::GetWaitCreatCount() != 0;
        quietFrames = isBusy ? 0 : quietFrames + 1;
        return quietFrames > 10;
    });
}

testing::AssertionResult GameFixture::RunUntil(const std::function<bool()>& condition) {
    constexpr int quickFrames = 25;
    int frames = 0;
    return WaitUntil(condition, [&] {
        const auto start = std::chrono::steady_clock::now();
        RunFrame();
        // There is no way to see whether an answer of the game server is on its way. So in a long wait, game time runs no faster
        // than real time.
        if (++frames > quickFrames && TcpConnection::CountOpen() > 0)
            std::this_thread::sleep_until(start + std::chrono::duration<double>(Clock::GetStep()));
    });
}

bool GameFixture::RunUntil(const std::function<bool()>& condition, int mostFrames) {
    for (int frame = 0; frame < mostFrames; ++frame) {
        if (condition()) return true;
        RunFrame();
    }
    return condition();
}

void GameFixture::RunFrames(int count) {
    for (int frame = 0; frame < count; ++frame) RunFrame();
}

void GameFixture::Tap(int x, int y) {
    SDL_Event event{.motion = {.type = SDL_MOUSEMOTION, .x = x, .y = y}};
    SDL_PushEvent(&event);
    for (const Uint32 type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP}) {
        event = {.button = {.type = type, .button = SDL_BUTTON_LEFT, .x = x, .y = y}};
        SDL_PushEvent(&event);
        RunFrames(2);
    }
}

}    // namespace client
