#pragma once

#include <string_view>

#include "engine/object/Object.h"

namespace engine {

/// Objects that are created at their first use and shared until the drawing layer shuts down.
class BuiltIns {
public:
    static Ref<Object>& Get(std::string_view name);
    static void Clear();
};

template <class T, class Make>
Ref<T> BuiltIn(std::string_view name, Make make) {
    Ref<Object>& known = BuiltIns::Get(name);
    if (!known) {
        const Ref<T> made = make();
        made->name = name;
        BuiltIns::Get(name) = made;    // looked up again, as `make` may have added others
    }
    return static_cast<T*>(BuiltIns::Get(name).Get());
}

}    // namespace engine
