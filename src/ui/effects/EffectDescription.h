#pragma once

#include <cctype>

#include "core/Client.h"
#include "engine/object/Describe.h"

namespace client {

/// Stores a setting and returns whether it has changed. Colours and directions are compared with a tolerance for rounding
/// errors.
template <class T>
bool Store(T& setting, const T& value) {
    const T old = std::exchange(setting, value);
    if constexpr (std::is_same_v<T, Color>) {
        return !IsSame(value.ToVector(), old.ToVector());    // NaN always counts as a change
    } else if constexpr (std::is_same_v<T, Vector2>) {
        return !IsSame(value, old);
    } else {
        return value != old;
    }
}

/// Describes an effect on graphics by its settings. Templates use the name of the field, scripts the same name with a capital:
///     EffectDescription<UISkew, UIMeshEffect>("Zolten.UISkew").Setting("skewMode", &UISkew::skewMode);
template <class T, class B>
class EffectDescription : public Description<T> {
public:
    explicit EffectDescription(const std::string& name) : Description<T>(name) { this->template Base<B>(); }

    /// `changed` is called when a script has changed the setting. By default it rebuilds the mesh of the graphic.
    template <class F>
    EffectDescription& Setting(std::string name, F T::*setting, void (T::*changed)() = &T::MarkVerticesDirty) {
        this->Stored(name, setting);
        name[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(name[0])));
        return Named(name, setting, changed);
    }
    /// A setting for scripts alone, with a name of its own.
    template <class F>
    EffectDescription& Named(std::string_view name, F T::*setting, void (T::*changed)() = &T::MarkVerticesDirty) {
        this->Property(
            name, [setting](T& self) { return self.*setting; },
            [setting, changed](T& self, const F& value) {
                if (Store(self.*setting, value)) (self.*changed)();
            });
        return *this;
    }
};

}    // namespace client
