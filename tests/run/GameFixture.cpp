#include "run/GameFixture.h"

#include <GLES3/gl32.h>
#include <SDL2/SDL.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "GameBuilder.h"
#include "assets/delivery/packs/WebGLSharedBuffers.h"
#include "assets/pools/SceneObjects.h"
#include "core/GameRoot.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/native/LocalPhone.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/bridge/SettingFile.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/device/Device.h"
#include "engine/web/Web.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

/// Asked of the driver itself, so that names count which our own books do not know. Spare programs are left out: there
/// is one more whenever a frame happens to need a variant of a shader for the first time.
int CountGlNames() {
    int count = 0;
    for (GLuint name = 1; name < 20000; ++name)
        count += glIsTexture(name) + glIsBuffer(name) + glIsVertexArray(name) + glIsFramebuffer(name) + glIsRenderbuffer(name) +
                 glIsSampler(name) + glIsProgram(name) + glIsShader(name);
    return count - Device::Get().CountSparePrograms();
}

}    // namespace

Holdings Holdings::Count() {
    return {.objects = Object::CountAlive(),
            .instances = SceneObjects::GetGoCount(),
            .scriptReferences = lua::Core::allHolders,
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

GameFixture::GameFixture()
    : folder(std::filesystem::temp_directory_path() / ("game-" + std::to_string(getpid()))),
      server([this](const Exchange& exchange) { return Answer(exchange); }),
      listener(Log::AddListener([this](std::string_view text, std::string_view, LogType) {
          EXPECT_THAT(lines.emplace_back(text), testing::Not(testing::HasSubstr("BigBug")));
      })) {
    DescribeAll();
}

GameFixture::~GameFixture() {
    if (GameRoot* root = GameRoot::Instance()) {
        root->Restart();    // stops all services
        RunFrames(1);
    }
    application.reset();
    Log::RemoveListener(listener);
    Clock::SetStep(0);
    SettingFile::Set(Json::object());
    std::filesystem::remove_all(folder);
}

bool GameFixture::Answer(const Exchange& exchange) {
    const std::string path = exchange.target.substr(0, exchange.target.find('?'));
    const std::lock_guard lock(mutex);
    requests.push_back(exchange.method != "POST" ? path
                       : exchange.target == path ? exchange.body
                                                 : exchange.target + "\n" + exchange.body);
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

std::vector<std::string> GameFixture::TakeRequests() {
    const std::lock_guard lock(mutex);
    return std::exchange(requests, {});
}

void GameFixture::SetAnswers(const std::map<std::string, std::string>& changes) {
    const std::lock_guard lock(mutex);
    answers = changes;
}

void GameFixture::Start(const std::string& startScript, const Json& settings, const std::map<std::string, std::string>& files) {
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    std::filesystem::copy(Path(SOURCE_DIR) / "sample", folder / "source", std::filesystem::copy_options::recursive);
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
    UseLocalPhone();
    GameRoot::Launch();
}

bool GameFixture::RunUntil(const std::function<bool()>& condition, int mostFrames) {
    for (int frame = 0; frame < mostFrames; ++frame) {
        if (condition()) return true;
        application->RunFrame();
        // Frames take no time here, answers of the server do.
        if (Web::CountOpen() > 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
}

void GameFixture::RunFrames(int count) {
    for (int frame = 0; frame < count; ++frame) application->RunFrame();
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

int GameFixture::CountLines(std::string_view text) const {
    return static_cast<int>(
        std::count_if(lines.begin(), lines.end(), [&](const std::string& line) { return line.find(text) != std::string::npos; }));
}

}    // namespace client
