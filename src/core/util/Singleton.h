#pragma once

#include "core/Client.h"

namespace client {

/// The one T of the process, made when it is first asked for. A restart of the game keeps it: services reset themselves.
///     class ObjectNameMgr : public Singleton<ObjectNameMgr> { ... };
template <class T>
class Singleton {
public:
    static T& Instance() {
        static T* const instance = new T;    // never destroyed: others may ask for it until the very end
        return *instance;
    }

protected:
    Singleton() = default;
};

}    // namespace client
