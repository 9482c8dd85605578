#include "engine/app/ScriptLibraries.h"

#include "engine/app/Application.h"
#include "engine/base/Clock.h"
#include "engine/base/MemoryUse.h"
#include "engine/base/Stopwatch.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/bridge/StoredSettings.h"
#include "engine/bridge/WebPage.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/Screen.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/ui/ImmediateUI.h"

namespace engine {
namespace {

/// The platform that the program reports to scripts.
enum class RuntimePlatform { Unknown = -1, Android, IOS, WindowsPlayer, WindowsEditor, Web, Linux };

/// What `Screen.sleepTimeout` can be.
struct SleepTimeout {
    static constexpr int NeverSleep = -1, SystemSetting = -2;
};

// These classes exist only because scripts know their names.
struct Profiler {};
struct Resources {};
struct SceneManager {};
struct EventBase {};
struct TrackedReference {};

enum class CoordinateSpace { World, Self };

void DescribeScenesAndMemory() {
    DescribeEnum<CoordinateSpace>("CoordinateSpace", {{"World", CoordinateSpace::World}, {"Self", CoordinateSpace::Self}});
    DescribeEnum<SceneLoadMode>("Scenes.LoadMode", {{"Single", SceneLoadMode::Single}, {"Additive", SceneLoadMode::Additive}});

    Description<Profiler>("Profiling.Profiler")
        .Static("GetUsedMemory", [] { return static_cast<double>(MemoryUse::Read().inUse); })
        .Static("GetReservedMemory", [] { return static_cast<double>(MemoryUse::Read().reserved); });
    Description<Resources>("Resources").StaticOnly().Static("UnloadUnusedAssets", [] {
        AssetBundle::DropUnusedAssets();
        return std::make_shared<AsyncOperation>();
    });
    Description<AsyncOperation>("AsyncOperation")
        .Property("isDone", [](AsyncOperation& self) { return self.isDone; })
        .Property("progress", [](AsyncOperation& self) { return self.progress; });
    Description<SceneRecord>("Scenes.Scene")
        .Property("name", [](SceneRecord& self) { return self.name; })
        .Operator("__eq", [](const SceneRecord& a, const SceneRecord& b) { return a == b; });
    Description<SceneManager>("SceneManager").Static("GetActiveScene", [] { return SceneRecord{Scene::GetName()}; });
    Description<EventBase>("Events.EventBase");
    Description<PhysicsScene>("PhysicsScene");
    Description<ContactPair>("ContactPair");
    Description<TrackedReference>("TrackedReference");
    Description<ImmediateUI>("ImmediateUI")
        .StaticOnly()
        .Static("Label", &ImmediateUI::Label)
        .Static("Button", &ImmediateUI::Button)
        .Static("Box", &ImmediateUI::Box, std::string());
}

}    // namespace

void DescribeScriptLibraries() {
    DescribeScenesAndMemory();
    DescribeEnum<RuntimePlatform>("Engine.RuntimePlatform", {{"Unknown", RuntimePlatform::Unknown},
                                                             {"Android", RuntimePlatform::Android},
                                                             {"IOS", RuntimePlatform::IOS},
                                                             {"WindowsPlayer", RuntimePlatform::WindowsPlayer},
                                                             {"WindowsEditor", RuntimePlatform::WindowsEditor},
                                                             {"Web", RuntimePlatform::Web},
                                                             {"Linux", RuntimePlatform::Linux}});
    DescribeEnum<LogType>("Engine.LogType", {{"Error", LogType::Error},
                                             {"Assert", LogType::Assert},
                                             {"Warning", LogType::Warning},
                                             {"Log", LogType::Log},
                                             {"Exception", LogType::Exception}});
    Description<Application>("Engine.Application")
        .StaticOnly()
        .StaticProperty("version", [] { return DeviceFacts::Get().version; })
        .StaticProperty(
            "platform",
            [] {
                return static_cast<RuntimePlatform>(EnumOf<RuntimePlatform>().ValueOf(DeviceFacts::Get().platform).value_or(-1));
            })
        .StaticProperty("isMobile", [] { return DeviceFacts::Get().isMobile; })
        .StaticProperty("isEditor", [] { return DeviceFacts::Get().isEditor; })
        .StaticProperty("dataPath", [] { return DeviceFacts::Get().dataPath.string(); })
        .StaticVariable("targetFrameRate", &DeviceFacts::Get().targetFrameRate)
        .StaticVariable("runsInBackground", &DeviceFacts::Get().runsInBackground)
        .Static("OpenURL", &OpenWebPage)
        .Static("Quit", [] { Application::Quit(); });
    Description<Clock>("Engine.Time")
        .StaticOnly()
        .StaticProperty("time", &Clock::GameTime)
        .StaticProperty("realTime", &Clock::RealTime)
        .StaticProperty("frameTime", &Clock::FrameTime)
        .StaticProperty("unscaledFrameTime", &Clock::UnscaledFrameTime)
        .StaticProperty("frameCount", &Clock::FrameCount)
        .Static("ReadStopwatch",
                [] {
                    static const Stopwatch watch;
                    return static_cast<double>(watch.GetTicks()) / Stopwatch::frequency;
                })
        .StaticProperty("scale", &Clock::GetScale, &Clock::SetScale);
    Description<Log>("Engine.Log")
        .Static("Info", [](std::string_view text) { Log::Write(LogType::Log, text); })
        .Static("Warning", [](std::string_view text) { Log::Write(LogType::Warning, text); })
        .Static("Error", [](std::string_view text) { Log::Write(LogType::Error, text); });
    Description<Screen>("Engine.Screen")
        .StaticOnly()
        .StaticProperty("width", &Screen::GetWidth)
        .StaticProperty("height", &Screen::GetHeight)
        .StaticProperty(
            "sleepTimeout",
            [] { return DeviceFacts::Get().isScreenAlwaysOn ? SleepTimeout::NeverSleep : SleepTimeout::SystemSetting; },
            [](int timeout) { DeviceFacts::Get().isScreenAlwaysOn = timeout == SleepTimeout::NeverSleep; });
    Description<SleepTimeout>("Engine.SleepTimeout")
        .StaticOnly()
        .StaticProperty("NeverSleep", [] { return SleepTimeout::NeverSleep; })
        .StaticProperty("SystemSetting", [] { return SleepTimeout::SystemSetting; });
    Description<StoredSettings>("Engine.StoredSettings")
        .Static("GetInt", &StoredSettings::GetInt, 0)
        .Static("GetFloat", &StoredSettings::GetFloat, 0.0f)
        .Static("GetString", &StoredSettings::GetString, std::string())
        .Static("SetInt", &StoredSettings::SetInt)
        .Static("SetFloat", &StoredSettings::SetFloat)
        .Static("SetString", &StoredSettings::SetString)
        .Static("Has", &StoredSettings::Has)
        .Static("Delete", &StoredSettings::Delete)
        .Static("Save", &StoredSettings::Save);
}

}    // namespace engine
