#pragma once

#include <algorithm>

#include "engine/graphics/resources/Texture.h"
#include "engine/object/ValueType.h"

namespace engine {

/// A value of a volume component, which each volume may override or leave alone. In a file it is the plain value:
///     "intensity": 1.5        also switches the override on
///     "intensity": null       no override, as if the parameter were missing
template <class T>
class VolumeParameter {
public:
    VolumeParameter(T value = {}, bool overrideState = false) : overrideState(overrideState), value(std::move(value)) {}

    const T& Get() const { return value; }
    void Set(T newValue) { value = std::move(newValue); }

    bool overrideState;    // false: the volume does not change this value

protected:
    T value;
};

/// Limits its value to a range.
template <class T>
class NumberParameter : public VolumeParameter<T> {
public:
    using Limits = std::numeric_limits<T>;
    NumberParameter(T value = {}, T low = Limits::lowest(), T high = Limits::max())
        : VolumeParameter<T>(std::clamp(value, low, high)), low(low), high(high) {}

    /// Ignores NaN.
    void Set(T newValue) {
        if (newValue == newValue) this->value = std::clamp(newValue, low, high);
    }

private:
    T low, high;
};

using BoolParameter = VolumeParameter<bool>;
using FloatParameter = NumberParameter<float>;
using IntParameter = NumberParameter<int>;
using ColorParameter = VolumeParameter<Color>;
using TextureParameter = VolumeParameter<Ref<Texture>>;

/// How a `VolumeStack` blends a parameter.
class VolumeParameterType : public ValueType {
public:
    /// Moves the parameter a part of the way to another volume's value, if that volume overrides it.
    virtual void Blend(void* parameter, const void* other, float part) const = 0;

protected:
    static bool IsSaid(const Json& json);
    static void SaySilent(Json& json);
};

namespace detail {

template <class P>
concept IsVolumeParameter = requires(P& parameter) {
    parameter.overrideState;
    parameter.Set(parameter.Get());
};

template <class P>
class ParameterValue final : public TypedValue<P, VolumeParameterType> {
    using T = std::remove_cvref_t<decltype(std::declval<P&>().Get())>;

public:
    void Read(void* value, const Json& json, ReferenceResolver& resolver) const override {
        P& parameter = *static_cast<P*>(value);
        parameter.overrideState = this->IsSaid(json);
        if (!parameter.overrideState) return;
        T read = parameter.Get();
        ValueTypeOf<T>().Read(&read, json, resolver);
        parameter.Set(std::move(read));
    }
    void Write(Json& json, const void* value, ReferenceNamer& namer) const override {
        const P& parameter = *static_cast<const P*>(value);
        if (parameter.overrideState)
            ValueTypeOf<T>().Write(json, &parameter.Get(), namer);
        else
            this->SaySilent(json);
    }

    void Blend(void* parameter, const void* other, float part) const override {
        P& blended = *static_cast<P*>(parameter);
        const P& target = *static_cast<const P*>(other);
        if (!target.overrideState) return;
        // Floats and colours change gradually, everything else switches at once.
        if constexpr (std::is_same_v<T, float>)
            blended.Set(Lerp(blended.Get(), target.Get(), part));
        else if constexpr (std::is_same_v<T, Color>)
            blended.Set(Color::Mix(blended.Get(), target.Get(), part));
        else
            blended.Set(target.Get());
    }
};

template <IsVolumeParameter P>
struct Choose<P> {
    using Type = ParameterValue<P>;
};

}    // namespace detail
}    // namespace engine
