#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <tuple>
#include <utility>
#include <variant>
#include <vector>

namespace engine {

/// A call that the native layer does not know, or an answer of the wrong kind.
class NativeError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

class NativeListener;

/// A handle to an object of the native layer, through which its methods can be called.
class NativeObject {
public:
    explicit NativeObject(std::string className) : className(std::move(className)) {}
    virtual ~NativeObject() = default;

    /// `agent->Call<std::string>("getChannelID")`
    template <class R = void, class... Args>
    R Call(const std::string& method, const Args&... arguments) const;

    const std::string className;
};

/// The values that can be passed to and from the native layer. `std::monostate` stands for null.
using NativeValue = std::variant<std::monostate, bool, std::int32_t, float, double, std::string, std::shared_ptr<NativeObject>,
                                 std::shared_ptr<NativeListener>>;
using NativeArguments = std::vector<NativeValue>;

/// The platform's own code, such as a phone's, called by class and method name. Install another layer for another platform or a
/// test.
class NativeLayer {
public:
    virtual ~NativeLayer() = default;
    /// Without an object, calls a static method of the class. Throws a `NativeError` when there is no such class or method.
    virtual NativeValue Call(const std::string& className, const NativeObject* object, const std::string& method,
                             const NativeArguments& arguments) = 0;

    /// The installed layer; by default a `LocalNativeLayer`.
    static NativeLayer& Get();
    static void Install(std::shared_ptr<NativeLayer> layer);
};

namespace detail {

template <class T>
bool Holds(const NativeValue& value) {
    if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>)
        return std::holds_alternative<std::int32_t>(value) || std::holds_alternative<float>(value) ||
               std::holds_alternative<double>(value);
    else
        return std::holds_alternative<T>(value) || (!std::is_arithmetic_v<T> && value.index() == 0);
}

/// Null gives the type's zero value, and numbers are converted to each other.
template <class T>
T Take(const NativeValue& value) {
    if (value.index() == 0) return T();
    if (const T* exact = std::get_if<T>(&value)) return *exact;
    if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) {
        if (const auto* number = std::get_if<std::int32_t>(&value)) return static_cast<T>(*number);
        if (const auto* number = std::get_if<float>(&value)) return static_cast<T>(*number);
        if (const auto* number = std::get_if<double>(&value)) return static_cast<T>(*number);
    }
    throw NativeError("The native layer returned a value of the wrong type");
}

}    // namespace detail

/// The methods of a class in the native layer.
///     NativeClass device("com.example.Device");
///     const float brightness = device.Call<float>("getBrightness");
class NativeClass {
public:
    explicit NativeClass(std::string name) : name(std::move(name)) {}

    template <class R = void, class... Args>
    R Call(const std::string& method, const Args&... arguments) const {
        const NativeValue answer = NativeLayer::Get().Call(name, nullptr, method, {NativeValue(arguments)...});
        if constexpr (!std::is_void_v<R>) return detail::Take<R>(answer);
    }

    const std::string name;
};

template <class R, class... Args>
R NativeObject::Call(const std::string& method, const Args&... arguments) const {
    const NativeValue answer = NativeLayer::Get().Call(className, this, method, {NativeValue(arguments)...});
    if constexpr (!std::is_void_v<R>) return detail::Take<R>(answer);
}

/// An object of ours that the native layer calls back by method name, from any thread.
///     struct DialogListener : NativeListener {
///         DialogListener() : NativeListener("com.example.DialogListener") {
///             On("onPick", [this](const std::string& choice) { MainThread::Post(...); });
///         }
///     };
class NativeListener {
public:
    explicit NativeListener(std::string interfaceName) : interfaceName(std::move(interfaceName)) {}
    virtual ~NativeListener() = default;

    /// Throws a `NativeError` when no method of that name takes these arguments.
    void Invoke(const std::string& method, const NativeArguments& arguments) const;

    const std::string interfaceName;

protected:
    /// Adds a method. Of several with the same name, the first that accepts the arguments is called.
    template <class F>
    void On(std::string method, F handler) {
        AddMethod(std::move(method), std::move(handler), &F::operator());
    }

private:
    struct Method {
        std::string name;
        std::function<bool(const NativeArguments&)> call;    // false when the arguments don't match
    };

    template <class F, class C, class... Args>
    void AddMethod(std::string method, F handler, void (C::*)(Args...) const) {
        methods.push_back({std::move(method), [handler = std::move(handler)](const NativeArguments& arguments) {
                               if (arguments.size() != sizeof...(Args)) return false;
                               return [&]<std::size_t... I>(std::index_sequence<I...>) {
                                   if (!(detail::Holds<std::remove_cvref_t<Args>>(arguments[I]) && ...)) return false;
                                   handler(detail::Take<std::remove_cvref_t<Args>>(arguments[I])...);
                                   return true;
                               }
                               (std::index_sequence_for<Args...>());
                           }});
    }

    std::vector<Method> methods;
};

}    // namespace engine
