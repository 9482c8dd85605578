#pragma once

#include "core/util/Singleton.h"
#include "engine/object/Describe.h"

namespace client {

/// Lets scripts reach a singleton. Call it before you describe the class itself.
///     DescribeSingleton<Weather>("Singleton_Weather");
///     Description<Weather>("Weather").Base<Singleton<Weather>>().Method("Rain", &Weather::Rain);    // Weather.Instance:Rain()
template <class T>
void DescribeSingleton(std::string name) {
    Description<Singleton<T>>(std::move(name)).StaticProperty("Instance", [] {
        // Scripts hold shared pointers. This one has no owner and never destroys the singleton.
        return std::shared_ptr<T>(std::shared_ptr<void>(), &T::Instance());
    });
}

}    // namespace client
