#include "UITables.h"

#include <algorithm>

#include "assets/pools/images/PictureAttach.h"
#include "engine/content/TreeReader.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "engine/ui/graphics/Text.h"
#include "formats/ByteWriter.h"
#include "ui/buttons/ButtonClickSound.h"

namespace builder {
namespace {

/// Names no references, because these components do not refer to anything yet.
struct NoNames final : engine::ReferenceNamer {
    Json NameOf(engine::Object&) override { return {}; }
    Json NameOf(const engine::Bytes&) override { return {}; }
};

template <class Visit>
void ForEach(Json& object, const char* list, Visit visit) {
    if (!object.is_object() || !object.contains(list) || !object[list].is_array()) return;
    for (std::size_t i = 0; i < object[list].size(); ++i) {
        try {
            visit(object[list][i]);
        } catch (const ContentError& error) {
            throw error.Inside("." + std::string(list) + "[" + std::to_string(i) + "]");
        }
    }
}

/// Null if this is not a component with a described type.
const engine::TypeInfo* TypeOfComponent(const Json& component) {
    const bool hasType = component.is_object() && component.contains("type") && component["type"].is_string();
    return hasType ? engine::TypeInfo::Find(component["type"].get<std::string>()) : nullptr;
}

void CheckPicturesOf(const Content& content, Json& object) {
    ForEach(object, "components", [&](Json& component) {
        const engine::TypeInfo* type = TypeOfComponent(component);
        if (!type || !type->Is(engine::TypeOf<client::PictureAttach>())) return;
        const auto text = [&](const char* field) {
            return component.contains(field) && component[field].is_string() ? component[field].get<std::string>()
                                                                             : std::string();
        };
        const std::string picture = text("bundleName") + "/" + text("assetName");
        if (picture != "/" && !content.sprites.contains(picture) && !content.Find(picture))
            throw ContentError(".assetName: there is no picture " + picture);
    });
    ForEach(object, "children", [&](Json& child) { CheckPicturesOf(content, child); });
}

class UITables {
public:
    void MoveFrom(Json& object) {
        ForEach(object, "components", [&](Json& component) { MoveFromComponent(component); });
        ForEach(object, "children", [&](Json& child) { MoveFrom(child); });
    }

    std::string WriteTexts() const {
        ByteWriter writer;
        writer.WriteCount<std::int32_t>(texts.size());
        for (const Json& text : texts) writer.WriteText<std::int16_t>(text.get_ref<const std::string&>());
        return writer.Bytes();
    }

    Json colors = Json::array(), fonts = Json::array();

private:
    static int Add(Json& table, const Json& value) {
        const auto known = std::find(table.begin(), table.end(), value);
        if (known != table.end()) return static_cast<int>(known - table.begin());
        table.push_back(value);
        return static_cast<int>(table.size()) - 1;
    }

    void MoveFromComponent(Json& component) {
        const engine::TypeInfo* type = TypeOfComponent(component);
        if (type && type->Is(engine::TypeOf<client::PictureAttach>())) return MoveNames(component);
        if (type == &engine::TypeOf<client::ButtonClickSound>()) return MovePath(component);
        const bool isGraphic = type && type->Is(engine::TypeOf<engine::Graphic>());
        if (!isGraphic && !(type && type->Is(engine::TypeOf<engine::Shadow>()))) return;
        if (!type->create || component.contains("uiData")) return;

        // Creates a component with the plain fields, which checks their values and adds the defaults of missing ones.
        Json plain = Json::object(), font;
        for (const char* field : {"color", "text", "fontData", "effectColor"}) {
            if (!component.contains(field)) continue;
            plain[field] = component[field];
            component.erase(field);
        }
        if (plain.contains("fontData") && plain["fontData"].contains("font")) {
            font = plain["fontData"]["font"];
            plain["fontData"].erase("font");
        }
        const engine::Ref<engine::SceneObject> object = engine::SceneObject::CreateTemplate("");
        engine::Component* made = object->AddComponent(*type);
        engine::ReadFields(made, *type, plain, engine::NoReferences());
        NoNames names;
        const Json all = engine::WriteFields(made, *type, names);

        component["uiData"] = ".";
        if (!isGraphic) {
            component["effectColorIndex"] = Add(colors, all["effectColor"]);
            return;
        }
        component["colorIndex"] = Add(colors, all["color"]);
        if (!type->Is(engine::TypeOf<engine::Text>())) return;
        component["textStrId"] = Add(texts, all["text"]);
        Json settings = all["fontData"];
        settings["font"] = font;
        component["fontDataIndex"] = Add(fonts, settings);
    }

    void MovePath(Json& component) {
        if (!component.contains("path")) return;
        component["pathStrId"] = Add(texts, component["path"]);
        component["dataAttach"] = ".";
        component.erase("path");
    }

    void MoveNames(Json& component) {
        if (component.contains("uiData")) return;
        component["uiData"] = ".";
        for (const std::string field : {"bundleName", "assetName"}) {
            const Json name = component.contains(field) ? component[field] : Json("");
            if (!name.is_string()) throw ContentError("." + field + ": text expected, found " + name.dump());
            component[field + "StrId"] = Add(texts, name);
            component.erase(field);
        }
    }

    Json texts = Json::array();
};

}    // namespace

void CheckPictures(const Content& content) {
    for (const auto& [bundle, assets] : content.GetBundles())
        for (const auto& [name, asset] : assets)
            if (asset.file.string().ends_with(std::string(engine::templateSuffix) + ".json"))
                InSource(asset.file, [&, &file = asset.file] {
                    Json source = ReadJsonSource(file);    // without the tables, which replace the names
                    CheckPicturesOf(content, source);
                });
}

void WriteUITables(Asset& asset) {
    if (!asset.record.is_object() || !asset.record.contains("components") || !asset.record["components"].is_array()) return;
    Json& components = asset.record["components"];
    // A component with further fields was written by hand and stays as it is.
    const auto place = std::find(components.begin(), components.end(), Json{{"type", "UIDataAttach"}});
    if (place == components.end()) return;
    const auto index = static_cast<std::size_t>(place - components.begin());
    UITables tables;
    tables.MoveFrom(asset.record);
    Json& table = asset.record["components"][index];
    table["stringBuffer"] = {{"block", asset.blocks.size()}};
    table["colors"] = std::move(tables.colors);
    table["fontDatas"] = std::move(tables.fonts);
    asset.blocks.push_back(tables.WriteTexts());
}

}    // namespace builder
