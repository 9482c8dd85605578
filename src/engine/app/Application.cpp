/*
 * Runs the whole life of the program around a scene: the constructor opens settings, graphics and
 * sound, `Run` repeats `RunFrame` until something asks to quit, and the destructor closes it all
 * again. A start that fails returns early from the constructor and leaves `isOpen` false, so
 * callers check `IsOpen` before `Run`. Quitting is only a request, kept in two variables that all
 * instances share, and the loop looks at it between frames.
 */
#include "engine/app/Application.h"

#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <thread>

#include "engine/animation/DescribeAnimation.h"
#include "engine/app/ScriptLibraries.h"
#include "engine/audio/DescribeAudio.h"
#include "engine/audio/Sound.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/bridge/SettingFile.h"
#include "engine/bridge/StoredSettings.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/QualitySettings.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/drawing/RenderTrace.h"
#include "engine/graphics/shading/Shader.h"
#include "engine/input/Input.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/particles/DescribeParticles.h"
#include "engine/physics/Physics.h"
#include "engine/tween/TweenManager.h"
#include "engine/ui/UI.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/web/ScriptRequest.h"

namespace engine {
namespace {

// Outside the class because `Quit` is static. The constructor resets both, so a second application
// in the same process doesn't stop at once.
bool isQuitting = false;
int quitCode = 0;

/// The builder writes the game's title into the package folder.
std::optional<std::string> FindTitle() {
    const std::string& package = DeviceFacts::Get().packagePath;
    // Without a package or a readable file there is no title, and the constructor falls back to
    // the one in `look`.
    return package.empty() ? std::nullopt : ReadFile(Path(package) / "title.txt");
}

/// The shortest time for a frame in the window, in seconds. Some drivers never wait for the display, and others don't while the
/// window is minimised.
double GetWindowPace() {
    SDL_Window* window = Graphics::GetWindow();
    if (!window) return 0;
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) return 0.1;
    // Zeroed first, so a display that reports no rate leaves 0 here and counts as 60 Hz.
    SDL_DisplayMode mode{};
    SDL_GetCurrentDisplayMode(std::max(SDL_GetWindowDisplayIndex(window), 0), &mode);
    const int rate = mode.refresh_rate > 0 ? mode.refresh_rate : 60;
    // With a count of 1 at 60 Hz, the result is 0.9 * 1 / 60 = 0.015 seconds. A count of 0 gives
    // 0, which means no waiting.
    const int refreshes = std::clamp(QualitySettings::Current().vSyncCount, 0, 4);    // content may ask for any number
    // Slightly faster than the display, so that we never miss a refresh for which the driver does wait.
    return 0.9 * refreshes / rate;
}

}    // namespace

// Every failure returns instead of throwing, so the object still exists and its destructor runs
// even after half a start.
Application::Application(const Options& options, const Look& look) : options(options), look(look) {
    isQuitting = false;
    quitCode = 0;
    Clock::SetStep(options.step);
    if (!options.trace.empty() && !RenderTrace::OpenFile(options.trace)) {
        Log::Error("The trace can't be written to {0}", options.trace.string());
        return;
    }
    DeviceFacts& device = DeviceFacts::Get();
    try {
        if (!options.setting.empty()) SettingFile::Load(options.setting);
        SettingFile::ReadPart("engine", device);
        if (!options.input.empty()) {
            const std::optional<std::string> input = ReadFile(options.input);
            if (!input) throw std::runtime_error(options.input.string() + " can't be read");
            inputScript.emplace(*input, &EventSystem::FindPlaceToTap);
        }
    } catch (const std::runtime_error& error) {
        // An input file that can't be read ends up here too, through the throw above.
        Log::Error(error.what());
        return;
    }
    // Comes after the setting file has been read, so that `--data` wins, and before the folder is
    // created and the stored settings are opened in it.
    if (!options.data.empty()) device.dataPath = options.data;
    std::error_code error;
    std::filesystem::create_directories(device.dataPath, error);    // code that writes there reports the failure
    StoredSettings::Open(device.dataPath / "settings.txt");
    GraphicsSettings settings;
    settings.width = options.width > 0 ? options.width : look.width;
    settings.height = options.height > 0 ? options.height : look.height;
    // Only a size from the command line is taken as it is. `Options::Parse` sets width and height
    // together, so testing the width is enough.
    settings.fitsDisplay = options.width == 0;
    settings.title = FindTitle().value_or(look.title);
    settings.isHeadless = options.isHeadless;
    settings.isSilent = look.isSilent;
    if (!options.data.empty()) settings.cache = options.data / "shaders";
    Shader::secondsForNewPrograms = 0.03;
    if (!Graphics::Initialize(settings)) return;
    // A sound file takes the place of the sound card. With neither a file nor a window, no sound
    // output is opened here.
    if (!options.sound.empty()) {
        if (!Sound::OpenFile(options.sound)) {
            Log::Error("The sound can't be written to {0}", options.sound.string());
            return;
        }
    } else if (Graphics::GetWindow()) {
        Sound::OpenCard();
    }
    isOpen = true;
}

// The order matters: quit calls come first, while the scene still exists, and saving follows so
// that settings changed by them are kept. Scene and bundles go before graphics and sound close,
// and the trace closes last.
Application::~Application() {
    FrameCalls::SendQuit();
    StoredSettings::Save();
    TweenManager::KillAll();
    Scene::Clear();
    AssetBundle::UnloadAll(true);
    FinishDestroys();
    Web::Stop();
    MainThread::Clear();
    Sound::Close();
    Graphics::ShutDown();
    RenderTrace::Close();
}

// Only leaves a note: the current frame runs to its end. If called from `start`, no frame runs at
// all. The code of the last call counts.
void Application::Quit(int exitCode) {
    isQuitting = true;
    quitCode = exitCode;
}

int Application::Run(const std::function<void()>& start) {
    if (!Guarded("Start", start)) return 1;
    for (int frame = 1; !isQuitting; ++frame) {
        const auto begin = std::chrono::steady_clock::now();
        RunFrame();
        // With `--frames`, the count alone decides and the end of the input doesn't matter.
        // Passing `quitCode` keeps a code that the game has set during this same frame.
        if (options.frames > 0 ? frame >= options.frames : inputScript && (inputScript->IsFinished() || inputScript->IsStuck()))
            Quit(quitCode);
        // With `--step`, frames run as fast as they can, except while a server is involved: servers use real time.
        const int rate = DeviceFacts::Get().targetFrameRate;
        // The longer of the two waits wins: a target of 30 frames in a 60 Hz window gives 0.033
        // rather than 0.015 seconds. The time is measured from the start of the frame, so a frame
        // that took longer doesn't sleep.
        const double shortest =
            options.step > 0 ? (IsOnline() ? options.step : 0) : std::max(rate > 0 ? 1.0 / rate : 0, GetWindowPace());
        std::this_thread::sleep_until(begin + std::chrono::duration<double>(shortest));
    }
    // Input that was cut off by the frame count or got stuck counts as a failure, but an exit code
    // other than 0 is kept. Without `--frames`, a game that quits by itself in the middle of the
    // input is no error.
    if (inputScript && !inputScript->IsFinished() && (options.frames > 0 || inputScript->IsStuck())) {
        Log::Error("The input stopped at: {0}", inputScript->GetCurrentLine());
        quitCode = quitCode == 0 ? 1 : quitCode;
    }
    if (!options.screenshot.empty() && !Screen::SavePicture(options.screenshot)) {
        Log::Error("The picture can't be written to {0}", options.screenshot.string());
        return 1;
    }
    return quitCode;
}

// The callback is optional, and calling an empty `std::function` would throw, hence the test.
bool Application::IsOnline() const { return Web::CountOpen() > 0 || (look.isOnline && look.isOnline()); }

// The order of the parts is a contract: input is gathered before components run, late calls come
// after animation and so find its result, and the UI is updated after both, just before sound and
// drawing.
void Application::RunFrame() {
    const auto begin = [](const char* part) {
        if (onFramePart) onFramePart(part);
    };
    begin("input");
    Clock::BeginFrame();
    Input::BeginFrame();
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        Input::Handle(event);
        if (event.type == SDL_QUIT) Quit();
        if (event.type == SDL_WINDOWEVENT) {
            const auto kind = event.window.event;
            if (kind == SDL_WINDOWEVENT_SIZE_CHANGED) {
                // A window of 1280x720 on a display scaled by 2 has 2560x1440 pixels, and the
                // screen needs the latter.
                int width = event.window.data1, height = event.window.data2;
                // On a scaled display, the window has more pixels than its size says.
                if (SDL_Window* window = Graphics::GetWindow()) SDL_GL_GetDrawableSize(window, &width, &height);
                Screen::Resize(width, height);
            }
            if (kind == SDL_WINDOWEVENT_FOCUS_GAINED || kind == SDL_WINDOWEVENT_FOCUS_LOST)
                FrameCalls::SendFocus(kind == SDL_WINDOWEVENT_FOCUS_GAINED);
            // Pause calls go out before the save below, so it includes settings that they change.
            if (kind == SDL_WINDOWEVENT_MINIMIZED || kind == SDL_WINDOWEVENT_RESTORED)
                FrameCalls::SendPause(kind == SDL_WINDOWEVENT_MINIMIZED);
            if (kind == SDL_WINDOWEVENT_MINIMIZED) StoredSettings::Save();    // phones end paused programs without notice
        }
    }
    // Follows the real events and precedes all component calls, so scripted input takes effect in
    // the same frame.
    if (inputScript) inputScript->Update();
    Log::DeliverWaiting();
    MainThread::RunPosted();
    AssetBundle::UpdateRequests(AssetBundle::secondsPerFrame);
    begin("components");
    FrameCalls::RunFrame();
    begin("routines");
    FrameCalls::RunRoutines();
    TweenManager::Update(Clock::FrameTime(), Clock::UnscaledFrameTime());
    begin("animation");
    FrameCalls::RunAnimation();
    begin("late calls");
    FrameCalls::RunLateFrame();
    begin("UI");
    UI::Update();
    begin("sound");
    Sound::Update();
    begin("drawing");
    Graphics::Render();
    Shader::LogSlowFrame();
    begin("end");
    // These calls find the picture drawn but not yet presented. Destroyed objects and scene loads
    // are finished only afterwards, when no part of the frame is still running.
    FrameCalls::RunEndOfFrame();
    Graphics::Present();
    FinishDestroys();
    Scene::FinishLoad();
    begin("");
}

// Nothing is collected automatically: a new module needs its own call in this list.
void DescribeEngine() {
    DescribeObjects();
    DescribeContent();
    DescribeGraphics();
    DescribeInput();
    DescribeUI();
    DescribeAnimation();
    DescribeAudio();
    DeviceFacts::Describe();
    DescribeParticles();
    DescribePhysics();
    DescribeScriptLibraries();
    DescribeTweens();
    DescribeWeb();
}

}    // namespace engine
