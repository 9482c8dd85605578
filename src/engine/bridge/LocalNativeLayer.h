#pragma once

#include <deque>
#include <map>
#include <mutex>

#include "engine/bridge/NativeLayer.h"
#include "engine/object/Json.h"

namespace engine {

/// Stands in for a phone: answers from a table, and notes every call.
///     layer->SetAnswers(Json::parse(R"({
///         "com.example.Agent": {
///             "getChannel": "dev",
///             "login": {"listener": "onLogin", "arguments": ["{\"ok\": true}"]}
///         }})"));
/// An answer with a "listener" calls that method of every listener that was handed to the class before. "getInstance"
/// gives an object of the class, and whatever has no answer gives nothing. Any thread.
class LocalNativeLayer final : public NativeLayer {
public:
    NativeValue Call(const std::string& className, const NativeObject* object, const std::string& method,
                     const NativeArguments& arguments) override;

    /// Adds to the answers given before.
    void SetAnswers(const Json& classes);
    /// Does something when the method is called. An answer of the table goes before it.
    using Action = std::function<NativeValue(const NativeArguments& arguments)>;
    void SetAction(const std::string& className, const std::string& method, Action action);

    /// The calls since the last time, oldest first: `com.example.Agent.login("{}", 1.5)`. Only the newest thousand are kept.
    std::vector<std::string> TakeLog();

private:
    std::mutex mutex;
    std::map<std::string, Json> answers;    // by class and method
    std::map<std::string, Action> actions;
    std::multimap<std::string, std::shared_ptr<NativeListener>> listeners;    // by class
    std::deque<std::string> log;
};

}    // namespace engine
