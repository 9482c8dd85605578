#pragma once

#include "core/util/Singleton.h"
#include "engine/object/Describe.h"

namespace client {

/// Lets scripts find a singleton; it stands before the description of the class itself.
///     DescribeSingleton<Weather>("Singleton_Weather");
///     Description<Weather>("Weather").Base<Singleton<Weather>>().Method("Rain", &Weather::Rain);    // Weather.Instance:Rain()
template <class T>
void DescribeSingleton(std::string name) {
    Description<Singleton<T>>(std::move(name)).StaticProperty("Instance", [] {
        // Scripts keep it as they keep what they share with C++ code; nobody ever destroys it.
        return std::shared_ptr<T>(std::shared_ptr<void>(), &T::Instance());
    });
}

}    // namespace client
