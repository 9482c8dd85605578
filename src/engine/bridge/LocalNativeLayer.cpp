#include "engine/bridge/LocalNativeLayer.h"

#include "engine/base/Format.h"
#include "engine/object/Json.h"

namespace engine {
namespace {

struct TextOfValue {
    std::string operator()(std::monostate) const { return "null"; }
    std::string operator()(const std::string& text) const { return WriteJson(text); }
    std::string operator()(const std::shared_ptr<NativeObject>& object) const { return object->className; }
    std::string operator()(const std::shared_ptr<NativeListener>& listener) const { return listener->interfaceName; }
    template <class T>
    std::string operator()(T value) const {
        return ToText(value);
    }
};

NativeValue ValueOf(const Json& json) {
    if (json.is_boolean()) return json.get<bool>();
    if (json.is_number_integer()) return json.get<std::int32_t>();
    if (json.is_number()) return json.get<double>();
    if (json.is_string()) return json.get<std::string>();
    return {};
}

}    // namespace

NativeValue LocalNativeLayer::Call(const std::string& className, const NativeObject*, const std::string& method,
                                   const NativeArguments& arguments) {
    const std::string name = className + "." + method;
    std::string line;
    for (const NativeValue& argument : arguments) line += (line.empty() ? "" : ", ") + std::visit(TextOfValue(), argument);

    Json answer;
    Action action;
    std::vector<std::shared_ptr<NativeListener>> called;
    {
        std::lock_guard lock(mutex);
        log.push_back(name + "(" + line + ")");
        if (log.size() > 1000) log.pop_front();
        for (const NativeValue& argument : arguments)
            if (const auto* listener = std::get_if<std::shared_ptr<NativeListener>>(&argument))
                listeners.emplace(className, *listener);
        if (const auto known = answers.find(name); known != answers.end()) answer = known->second;
        if (const auto known = actions.find(name); known != actions.end()) action = known->second;
        if (answer.is_object())
            for (auto [entry, end] = listeners.equal_range(className); entry != end; ++entry) called.push_back(entry->second);
    }
    if (answer.is_null() && action) return action(arguments);
    if (answer.is_null() && method == "getInstance") return std::make_shared<NativeObject>(className);
    if (!answer.is_object()) return ValueOf(answer);

    NativeArguments told;
    for (const Json& argument : answer.value("arguments", Json::array())) told.push_back(ValueOf(argument));
    for (const auto& listener : called) listener->Invoke(answer.value("listener", ""), told);
    return {};
}

void LocalNativeLayer::SetAnswers(const Json& classes) {
    std::lock_guard lock(mutex);
    for (const auto& [className, methods] : classes.items())
        for (const auto& [method, answer] : methods.items()) answers[className + "." + method] = answer;
}

void LocalNativeLayer::SetAction(const std::string& className, const std::string& method, Action action) {
    std::lock_guard lock(mutex);
    actions[className + "." + method] = std::move(action);
}

std::vector<std::string> LocalNativeLayer::TakeLog() {
    std::lock_guard lock(mutex);
    std::vector<std::string> taken(log.begin(), log.end());
    log.clear();
    return taken;
}

}    // namespace engine
