/*
 * Keeps one registry per kind of record, which a type enters in two stages. Constructing its
 * record lists the type as in use; registering it later adds a name and a number, by which it can
 * be found. The maps are keyed by views into the records' own names, so a registered record must
 * keep its name and stay alive as long as lookups are made.
 */
#include "engine/base/Named.h"

#include <cxxabi.h>

#include <algorithm>
#include <stdexcept>
#include <unordered_map>

#include "engine/base/EnumInfo.h"
#include "engine/base/Text.h"
#include "engine/base/TypeInfo.h"

namespace engine {
namespace {

template <class Info>
struct Registry {
    std::vector<const Info*> inUse, described;
    std::unordered_map<std::string_view, const Info*> byFullName;
    std::unordered_map<std::string_view, std::vector<const Info*>> byShortName;

    // Created on the first call, so records constructed during static initialisation find it ready
    // in whatever order they come.
    static Registry& Get() {
        static Registry registry;
        return registry;
    }
};

}    // namespace

template <class Info>
Named<Info>::Named(const std::type_info& pointerType) : pointerType(pointerType) {
    // The derived part is not constructed yet, so only the address may be used here.
    Registry<Info>::Get().inUse.push_back(static_cast<const Info*>(this));
}

template <class Info>
std::string Named<Info>::GetLabel() const {
    if (IsDescribed()) return name;
    const std::unique_ptr<char, void (*)(void*)> pointer(abi::__cxa_demangle(pointerType.name(), nullptr, nullptr, nullptr),
                                                         std::free);
    const std::string_view spelt = pointer ? pointer.get() : "type*";
    // Drops the final asterisk of the pointer type: "Zolten::ListView*" gives "undescribed
    // Zolten::ListView".
    return "undescribed " + std::string(spelt.substr(0, spelt.size() - 1));
}

template <class Info>
bool Named<Info>::Register(std::string fullName) {
    if (name == fullName) return false;
    if (IsDescribed()) throw std::logic_error("One type is described as " + name + " and as " + fullName);
    auto& registry = Registry<Info>::Get();
    // Checked before the name is set, so a throw leaves this record undescribed.
    if (registry.byFullName.contains(fullName)) throw std::logic_error("Two types are described as " + fullName);
    name = std::move(fullName);
    const auto* info = static_cast<const Info*>(this);
    registry.described.push_back(info);
    number = static_cast<int>(registry.described.size());
    registry.byFullName[name] = info;
    registry.byShortName[ShortName()].push_back(info);
    return true;
}

template <class Info>
const Info* Named<Info>::Find(std::string_view name) {
    const auto& registry = Registry<Info>::Get();
    if (const auto found = registry.byFullName.find(name); found != registry.byFullName.end()) return found->second;
    const auto found = registry.byShortName.find(name);
    return found != registry.byShortName.end() && found->second.size() == 1 ? found->second.front() : nullptr;
}

template <class Info>
std::string Named<Info>::ExplainName(std::string_view name) {
    const auto& byShortName = Registry<Info>::Get().byShortName;
    const auto found = byShortName.find(name);
    // An ambiguous short name may also be the full name of a type without a namespace; `Find` then
    // succeeds and there is nothing to explain.
    if (found == byShortName.end() || Find(name)) return "";
    std::vector<std::string> names;
    for (const Info* info : found->second) names.push_back(info->name);
    std::ranges::sort(names);
    return "; use a full name: " + Join(names, " or ");
}

template <class Info>
const std::vector<const Info*>& Named<Info>::All() {
    return Registry<Info>::Get().described;
}

template <class Info>
const std::vector<const Info*>& Named<Info>::AllInUse() {
    return Registry<Info>::Get().inUse;
}

// The member templates are defined in this source file, so another kind of `Info` needs its own
// line here to link.
template class Named<TypeInfo>;
template class Named<EnumInfo>;

}    // namespace engine
