#pragma once

#include <string_view>

#include "engine/object/Object.h"

namespace engine {

/// Things that are made at their first use and shared by everybody until the drawing layer is shut down.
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
        BuiltIns::Get(name) = made;    // making one may have asked for others
    }
    return static_cast<T*>(BuiltIns::Get(name).Get());
}

}    // namespace engine
