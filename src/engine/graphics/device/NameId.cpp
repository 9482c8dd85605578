#include "engine/graphics/device/NameId.h"

#include <deque>
#include <unordered_map>

namespace engine {
namespace {

struct NameTable {
    std::deque<std::string> names{""};    // a deque never moves its strings, which the keys of the map point to
    std::unordered_map<std::string_view, int> numbers{{names[0], 0}};
};

NameTable& Names() {
    static NameTable* const table = new NameTable;    // static ids in other files may need it before and after all other statics
    return *table;
}

}    // namespace

NameId::NameId(std::string_view name) {
    NameTable& table = Names();
    const auto known = table.numbers.find(name);
    if (known != table.numbers.end()) {
        number = known->second;
        return;
    }
    number = static_cast<int>(table.names.size());
    table.numbers.emplace(table.names.emplace_back(name), number);
}

const std::string& NameId::GetName() const {
    const NameTable& table = Names();
    return table.names[number >= 0 && number < static_cast<int>(table.names.size()) ? number : 0];
}

}    // namespace engine
