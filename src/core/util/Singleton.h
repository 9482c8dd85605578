#pragma once

#include "core/Client.h"

namespace client {

/// The only T of the process, created on first use. A restart of the game keeps it: services reset themselves.
///     class ObjectNameMgr : public Singleton<ObjectNameMgr> { ... };
template <class T>
class Singleton {
public:
    static T& Instance() {
        static T* const instance = new T;    // never destroyed, because other code may use it until the very end of the program
        return *instance;
    }

protected:
    Singleton() = default;
};

}    // namespace client
