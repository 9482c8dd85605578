#include "engine/base/CallbackList.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace engine {
namespace {

bool AreEqual(const CallbackList::Entry& a, const CallbackList::Entry& b) { return a->Equals(*b); }

void CallLogged(const char* place, CallbackList::Visit call, const CallbackTarget& target) {
    try {
        call(target);
    } catch (const std::exception& exception) {
        Log::Exception(place, exception);
    }
}

}    // namespace

CallbackTarget::~CallbackTarget() = default;
std::shared_ptr<const CallbackTarget> CallbackTarget::Hold() const { return shared_from_this(); }

CallbackList::CallbackList(const CallbackList& other) = default;
CallbackList::~CallbackList() = default;

CallbackList& CallbackList::operator=(CallbackList other) noexcept {
    first.swap(other.first);
    rest.swap(other.rest);
    return *this;
}

CallbackList::CallbackList(std::vector<Entry> entries) {
    if (entries.empty()) return;
    first = entries.front();
    entries.erase(entries.begin());
    if (!entries.empty()) rest = std::make_shared<std::vector<Entry>>(std::move(entries));
}

std::vector<CallbackList::Entry> CallbackList::GetEntries() const {
    std::vector<Entry> entries;
    if (first) entries.push_back(first);
    if (rest) entries.insert(entries.end(), rest->begin(), rest->end());
    return entries;
}

CallbackList CallbackList::operator+(const CallbackList& other) const {
    std::vector<Entry> entries = GetEntries();
    for (Entry& entry : other.GetEntries()) entries.push_back(std::move(entry));
    return CallbackList(std::move(entries));
}

CallbackList CallbackList::operator-(const CallbackList& other) const {
    std::vector<Entry> entries = GetEntries();
    const auto run = std::ranges::find_end(entries, other.GetEntries(), AreEqual);
    if (run.empty()) return *this;
    entries.erase(run.begin(), run.end());
    return CallbackList(std::move(entries));
}

bool CallbackList::operator==(const CallbackList& other) const {
    return std::ranges::equal(GetEntries(), other.GetEntries(), AreEqual);
}

// This and `CallAllButLast` use a copy, as a call may change or destroy the list.
void CallbackList::CallEach(Visit call) const {
    const CallbackList running = *this;
    if (running.first) CallLogged("Listener", call, *running.first);
    if (running.rest)
        for (const Entry& entry : *running.rest) CallLogged("Listener", call, *entry);
}

CallbackList::Entry CallbackList::CallAllButLast(Visit call) const {
    const CallbackList running = *this;
    CallLogged("Callback", call, *running.first);
    for (std::size_t i = 0; i + 1 < running.rest->size(); ++i) CallLogged("Callback", call, *(*running.rest)[i]);
    return running.rest->back();
}

}    // namespace engine
