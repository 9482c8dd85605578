#include "ui/binding/UINameTable.h"

#include "engine/lua/Map.h"
#include "engine/object/Describe.h"

namespace client {

void UINameTable::Describe() {
    Description<BindPair>("Zolten.UINameTable.BindPair").Stored("Name", &BindPair::Name).Stored("Widget", &BindPair::Widget);
    Description<UINameTable>("Zolten.UINameTable")
        .Base<Component>()
        .Stored("binds", &UINameTable::binds)
        .Property("Lookup", &UINameTable::GetLookup)
        .Method("Find", &UINameTable::Find)
        .Method("Add", &UINameTable::Add)
        .Method("GetCount", &UINameTable::GetCount)
        .Method("GetBindPair2", [](const UINameTable& table, int index) {
            const BindPair& pair = table.GetBindPair(index);
            return std::tuple(pair.Name, pair.Widget);
        });
}

const std::map<std::string, Ref<SceneObject>>& UINameTable::GetLookup() const {
    if (lookup.empty())
        for (const BindPair& pair : binds) lookup.emplace(pair.Name, pair.Widget);
    return lookup;
}

SceneObject* UINameTable::Find(const std::string& key) const {
    const auto found = GetLookup().find(key);
    return found == lookup.end() ? nullptr : found->second.Get();
}

bool UINameTable::Add(const std::string& key, const Ref<SceneObject>& obj) {
    GetLookup();
    if (!lookup.emplace(key, obj).second) return false;
    binds.push_back({key, obj});
    return true;
}

}    // namespace client
