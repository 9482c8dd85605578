#pragma once

#include <deque>
#include <map>
#include <mutex>

#include "engine/bridge/NativeLayer.h"
#include "engine/object/Json.h"

namespace engine {

/// Replaces a phone's native code: answers calls from a table, and logs them.
///     layer->SetAnswers(Json::parse(R"({
///         "com.example.Agent": {
///             "getChannel": "dev",
///             "login": {"listener": "onLogin", "arguments": ["{\"ok\": true}"]}
///         }})"));
/// An answer with a "listener" calls that method of every listener that was passed to the class before. Without an answer,
/// "getInstance" returns an object of the class, and all other methods return null. May be used on any thread.
class LocalNativeLayer final : public NativeLayer {
public:
    NativeValue Call(const std::string& className, const NativeObject* object, const std::string& method,
                     const NativeArguments& arguments) override;

    /// Adds to the answers given before.
    void SetAnswers(const Json& classes);
    /// Sets a function to run when the method is called. An answer in the table takes precedence.
    using Action = std::function<NativeValue(const NativeArguments& arguments)>;
    void SetAction(const std::string& className, const std::string& method, Action action);

    /// Returns and clears the log of calls, oldest first: `com.example.Agent.login("{}", 1.5)`. It keeps only the newest
    /// thousand.
    std::vector<std::string> TakeLog();

private:
    std::mutex mutex;
    std::map<std::string, Json> answers;    // by class and method
    std::map<std::string, Action> actions;
    std::multimap<std::string, std::shared_ptr<NativeListener>> listeners;    // by class
    std::deque<std::string> log;
};

}    // namespace engine
