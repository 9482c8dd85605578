#include "engine/bridge/NativeLayer.h"

#include "engine/bridge/LocalNativeLayer.h"

namespace engine {
namespace {

std::shared_ptr<NativeLayer>& InstalledLayer() {
    static std::shared_ptr<NativeLayer> layer = std::make_shared<LocalNativeLayer>();
    return layer;
}

}    // namespace

NativeLayer& NativeLayer::Get() { return *InstalledLayer(); }

void NativeLayer::Install(std::shared_ptr<NativeLayer> layer) { InstalledLayer() = std::move(layer); }

void NativeListener::Invoke(const std::string& method, const NativeArguments& arguments) const {
    for (const Method& known : methods)
        if (known.name == method && known.call(arguments)) return;
    throw NativeError(interfaceName + " has no method " + method + " for these " + std::to_string(arguments.size()) +
                      " arguments");
}

}    // namespace engine
