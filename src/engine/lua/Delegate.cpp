#include "engine/lua/Delegate.h"

namespace engine::lua::detail {
namespace {

// A function alone and the same function on nil are called differently.
std::pair<int, int> KeyOf(const ScriptTarget& target) {
    return {target.function.Number(), target.self ? target.self->Number() : -1};
}

}    // namespace

std::shared_ptr<void> FindCallback(const ScriptTarget& wanted, const std::type_info& signature) {
    auto& callbacks = wanted.function.GetCore()->callbacks;
    const auto found = callbacks.find(KeyOf(wanted));
    if (found == callbacks.end()) return nullptr;
    std::shared_ptr<void> target = found->second.target.lock();
    if (!target) {
        callbacks.erase(found);
        return nullptr;
    }
    if (*found->second.signature != signature)
        throw LuaException("Cannot bind the callback: the function already serves callbacks with other arguments");
    return target;
}

void RecordCallback(const ScriptTarget& made, const std::type_info& signature, std::shared_ptr<void> target) {
    made.function.GetCore()->callbacks[KeyOf(made)] = {&signature, target};
}

}    // namespace engine::lua::detail
