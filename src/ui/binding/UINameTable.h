#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/base/ItemAt.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Gives parts of a screen names, so that code finds them wherever they are in the tree:
///     SceneObject* button = screen->GetComponent<UINameTable>()->Find("box_btn");
class UINameTable final : public Component {
public:
    static void Describe();

    struct BindPair {
        std::string Name;
        Ref<SceneObject> Widget;
    };

    /// Null for an unknown name.
    SceneObject* Find(const std::string& key) const;
    /// False when the name is taken.
    bool Add(const std::string& key, const Ref<SceneObject>& obj);
    int GetCount() const { return static_cast<int>(binds.size()); }
    const BindPair& GetBindPair(int index) const { return ItemAt(binds, index); }

private:
    const std::map<std::string, Ref<SceneObject>>& GetLookup() const;

    std::vector<BindPair> binds;
    mutable std::map<std::string, Ref<SceneObject>> lookup;    // filled on first use
};

}    // namespace client
