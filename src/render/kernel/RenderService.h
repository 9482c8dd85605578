#pragma once

#include <utility>

#include "core/Client.h"

namespace client {

/// A service of the render engine. There is one a process; the first `Instance()` makes and starts it. `SRPEngine` starts
/// and stops them all around a restart of the game, and doing either twice changes nothing.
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
            instance = new T;    // never destroyed: others may ask for it until the very end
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
