#include "engine/bridge/DeviceFacts.h"

#include <sys/utsname.h>
#include <unistd.h>

#include <fstream>

#include "engine/base/Text.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

std::string ReadProcessorName() {
    std::ifstream facts("/proc/cpuinfo");
    for (std::string line; std::getline(facts, line);)
        if (line.starts_with("model name")) return std::string(Trim(line.substr(line.find(':') + 1)));
    return {};
}

DeviceFacts AskMachine() {
    DeviceFacts device;
    utsname system{};
    ::uname(&system);
    device.operatingSystem = std::string(system.sysname) + " " + system.release;
    device.model = Trim(ReadFile("/sys/devices/virtual/dmi/id/product_name").value_or(""));
    if (device.model.empty()) device.model = system.machine;
    device.processor = ReadProcessorName();
    if (device.processor.empty()) device.processor = system.machine;
    device.memoryMegabytes = static_cast<int>(::sysconf(_SC_PHYS_PAGES) / 1024 * ::sysconf(_SC_PAGESIZE) / 1024);
    return device;
}

}    // namespace

DeviceFacts& DeviceFacts::Get() {
    static DeviceFacts device = AskMachine();
    return device;
}

void DeviceFacts::Describe() {
    DescribeEnum<ScreenOrientation>("ScreenOrientation",
                                    {{"Portrait", ScreenOrientation::Portrait}, {"Landscape", ScreenOrientation::Landscape}});
    Description<DeviceFacts>("DeviceFacts")
        .Stored("version", &DeviceFacts::version)
        .Stored("platform", &DeviceFacts::platform)
        .Stored("isMobile", &DeviceFacts::isMobile)
        .Stored("isEditor", &DeviceFacts::isEditor)
        .Stored("model", &DeviceFacts::model)
        .Stored("operatingSystem", &DeviceFacts::operatingSystem)
        .Stored("processor", &DeviceFacts::processor)
        .Stored("memoryMegabytes", &DeviceFacts::memoryMegabytes)
        .Stored("packagePath", &DeviceFacts::packagePath)
        .Stored("crashReportId", &DeviceFacts::crashReportId)
        .StaticProperty("packagePath", [] { return Get().packagePath; })
        .StaticProperty("model", [] { return Get().model; })
        .StaticProperty("operatingSystem", [] { return Get().operatingSystem; })
        .StaticProperty("processor", [] { return Get().processor; })
        .StaticProperty("memoryMegabytes", [] { return Get().memoryMegabytes; });
}

}    // namespace engine
