#pragma once

#include <utility>

#include "core/Client.h"

namespace client {

/// Base of the render engine's services. Each exists once in the process; the first call of `Instance()` creates and starts it.
/// `SRPEngine` stops and starts them all when the game restarts. Starting or stopping one twice changes nothing.
///     class Features final : public RenderService<Features> {
///         void OnInitialize() override;
///         void OnDispose() override;
///     };
template <class T>
class RenderService {
public:
    static T& Instance() {
        static T* instance = nullptr;
        if (!instance) {
            instance = new T;    // never destroyed, as other objects may call it until the process ends
            instance->Initialize();
        }
        return *instance;
    }

    void Initialize() {
        if (!std::exchange(isInitialized, true)) OnInitialize();
    }
    void Dispose() {
        if (std::exchange(isInitialized, false)) OnDispose();
    }
    bool IsInitialized() const { return isInitialized; }

protected:
    RenderService() = default;
    virtual ~RenderService() = default;
    virtual void OnInitialize() {}
    virtual void OnDispose() {}

private:
    bool isInitialized = false;
};

}    // namespace client
