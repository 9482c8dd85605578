#include "engine/content/TreeReader.h"

#include "engine/object/Describe.h"
#include "engine/object/Json.h"
#include "engine/object/Layers.h"

namespace engine {
namespace {

constexpr int deepestTree = 200;    // the files are downloaded: they must not be able to exhaust the stack

Object* PartOf(SceneObject* object, const TypeInfo& type) {
    return !object || type.Is(TypeOf<SceneObject>()) ? static_cast<Object*>(object) : object->GetComponentByType(type);
}

class TreeReader final : public ReferenceResolver {
public:
    explicit TreeReader(ReferenceResolver& assets) : assets(assets) {}

    Ref<SceneObject> ReadRoot(const Json& json) {
        try {
            ReadObject(json, nullptr);
            for (const auto& resolve : waiting) resolve(*root);
        } catch (...) {
            DestroyNow(root);    // parts that refer to each other would keep it in memory
            throw;
        }
        root->ForEachObject(true, [](SceneObject& object) {
            for (Component* component : object.GetComponents()) component->OnLoaded();
            return true;
        });
        root->GetLife()->ownReferences = CountOwnReferences(*root);
        return root;
    }

private:
    void ReadObject(const Json& json, SceneObject* parent) {
        if (!json.is_object()) FailExpected("scene object", json);
        if (++depth > deepestTree) throw ContentError(": the tree is too deep");
        Ref<SceneObject> object;
        if (const auto pattern = json.find("template"); pattern != json.end()) {
            std::string name;
            ReadValue(name, *pattern);
            auto* source =
                As<SceneObject>(assets.FindAsset(name.starts_with('@') ? name.substr(1) : name, TypeOf<SceneObject>()));
            if (!source) throw ContentError(".template: there is no template " + name);
            if (depth + source->CountLevels() > deepestTree) throw ContentError(".template: the tree is too deep");
            object = CloneTemplate(*source, parent);
            object->name = source->name;
        } else {
            object = SceneObject::CreateTemplate("");
            if (parent) object->SetParent(parent, false);
        }
        if (!parent) root = object;
        for (const auto& [key, value] : json.items()) {
            try {
                ReadPart(*object, key, value);
            } catch (const ContentError& error) {
                throw error.Inside("." + key);
            }
        }
        // A `RectTransform` replaces the plain transform, so read the position only when all components exist.
        for (const char* key : {"position", "rotation", "scale"})
            if (const auto value = json.find(key); value != json.end())
                ReadFields(&object->GetTransform(), TypeOf<Transform>(), Json{{key, *value}}, *this);
        --depth;
    }

    void ReadPart(SceneObject& object, const std::string& key, const Json& value) {
        if (key == "name") {
            ReadValue(object.name, value);
        } else if (key == "tag") {
            ReadValue(object.tag, value);
        } else if (key == "active") {
            bool isActive = true;
            ReadValue(isActive, value);
            object.SetActive(isActive);
        } else if (key == "keep") {
            ReadValue(object.isKeptAcrossScenes, value);
        } else if (key == "layer") {
            int layer =
                value.is_string() ? Layers::NumberOf(value.get<std::string>()) : static_cast<int>(ReadInteger(value, 0, 31));
            if (layer < 0) FailExpected("name of a layer", value);
            object.SetLayer(layer);
        } else if (key == "components") {
            if (!value.is_array()) FailExpected("list of components", value);
            ReadEach(key, value, [&](const Json& item) { ReadComponent(object, item); });
        } else if (key == "children") {
            if (!value.is_array()) FailExpected("list of scene objects", value);
            ReadEach(key, value, [&](const Json& item) { ReadObject(item, &object); });
        } else if (key != "template" && key != "position" && key != "rotation" && key != "scale") {
            throw ContentError(": a scene object has no such field");
        }
    }

    void ReadEach(const std::string& key, const Json& list, const std::function<void(const Json&)>& read) {
        const std::size_t outer = place.size();
        for (std::size_t i = 0; i < list.size(); ++i) {
            const std::string index = "[" + std::to_string(i) + "]";
            place.append(".").append(key).append(index);
            try {
                read(list[i]);
            } catch (const ContentError& error) {
                throw error.Inside(index);
            }
            place.resize(outer);
        }
    }

    void ReadComponent(SceneObject& object, const Json& json) {
        if (!json.is_object() || !json.contains("type") || !json["type"].is_string())
            FailExpected("component with a \"type\"", json);
        const std::string name = json["type"].get<std::string>();
        const TypeInfo* type = TypeInfo::Find(name);
        if (!type || !type->create || !type->Is(TypeOf<Component>()))
            throw ContentError(".type: there is no component " + name + TypeInfo::ExplainName(name));
        // It may exist already, because another component needs it.
        Component* component = object.AddComponent(*type);
        if (!component) component = object.GetComponentByType(*type);
        if (!component) throw ContentError(".type: the object can have only one " + type->FindOnePerObject()->name);
        Json fields = json;
        fields.erase("type");
        ReadFields(component, *type, fields, *this);
    }

    Object* FindAsset(const std::string& name, const TypeInfo& type) override { return assets.FindAsset(name, type); }
    std::string_view FindBytes(const Json& name) override { return assets.FindBytes(name); }

    void FindInTree(const std::string& path, const TypeInfo& type, std::function<void(Object*)> set) override {
        waiting.push_back([place = place, path, &type, set = std::move(set)](SceneObject& root) {
            SceneObject* found = path == "." ? &root : root.Find(path);
            Object* part = PartOf(found, type);
            if (!part) throw ContentError(place + ": there is no " + type.name + " at \"" + path + "\"");
            set(part);
        });
    }

    ReferenceResolver& assets;
    Ref<SceneObject> root;
    std::vector<std::function<void(SceneObject&)>> waiting;
    std::string place;    // path of what is being read, for errors that are found only when the whole tree exists
    int depth = 0;
};

std::map<std::string, SceneSettingReader>& SceneSettings() {
    static auto* const settings = new std::map<std::string, SceneSettingReader>;
    return *settings;
}

/// Resolves references in the settings of a scene. All its objects exist by then.
class SettingResolver final : public ReferenceResolver {
public:
    SettingResolver(const std::vector<Ref<SceneObject>>& roots, ReferenceResolver& assets) : roots(roots), assets(assets) {}

    Object* FindAsset(const std::string& name, const TypeInfo& type) override { return assets.FindAsset(name, type); }
    std::string_view FindBytes(const Json& name) override { return assets.FindBytes(name); }
    void FindInTree(const std::string& path, const TypeInfo& type, std::function<void(Object*)> set) override {
        const std::size_t end = path.find('/');
        for (const Ref<SceneObject>& root : roots) {
            if (!root || root->name != path.substr(0, end)) continue;
            SceneObject* found = end == path.npos ? root.Get() : root->Find(path.substr(end + 1));
            if (Object* part = PartOf(found, type)) return set(part);
        }
        throw ContentError(": there is no " + type.name + " at \"" + path + "\"");
    }

private:
    const std::vector<Ref<SceneObject>>& roots;
    ReferenceResolver& assets;
};

}    // namespace

Ref<SceneObject> ReadTemplate(const Json& json, ReferenceResolver& assets) { return TreeReader(assets).ReadRoot(json); }

void AddSceneSetting(std::string name, SceneSettingReader read) { SceneSettings()[std::move(name)] = std::move(read); }

SceneContent ReadScene(const Json& json, ReferenceResolver& assets) {
    if (!json.is_object() || !json.contains("objects") || !json["objects"].is_array())
        FailExpected("scene with a list of \"objects\"", json);
    SceneContent scene;
    for (std::size_t i = 0; i < json["objects"].size(); ++i) {
        try {
            scene.objects.push_back(ReadTemplate(json["objects"][i], assets));
        } catch (const ContentError& error) {
            throw error.Inside(".objects[" + std::to_string(i) + "]");
        }
    }
    SettingResolver resolver(scene.objects, assets);
    for (const auto& [key, value] : json.items())
        if (key != "objects" && !SceneSettings().contains(key)) throw ContentError("." + key + ": a scene has no such field");
    // Settings that are missing in the file get their default values, not those of the scene before.
    for (const auto& [key, read] : SceneSettings()) {
        try {
            scene.settings.push_back(read(json.value(key, Json::object()), resolver));
        } catch (const ContentError& error) {
            throw error.Inside("." + key);
        }
    }
    return scene;
}

void SceneContent::Enter(SceneLoadMode mode) const {
    if (mode == SceneLoadMode::Single)
        for (const auto& set : settings) set();
    for (const Ref<SceneObject>& object : objects)
        if (object) object->EnterScene();
}

}    // namespace engine
