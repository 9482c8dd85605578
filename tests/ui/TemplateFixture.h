#pragma once

#include "engine/content/TreeReader.h"
#include "engine/object/Json.h"
#include "engine/ui/UIFixture.h"
#include "script/DescribeAll.h"

namespace client {

/// Screens from their text form on a canvas of 400 x 300 pixels, one unit each, where pointers and keys work.
class TemplateFixture : public UIFixture {
protected:
    explicit TemplateFixture(bool isSilent = true) : UIFixture(isSilent) { DescribeAll(); }

    /// An object may have a "rect" in its parent: left, bottom, width and height.
    static Ref<SceneObject> Read(const std::string& text) {
        Json json = Json::parse(text, nullptr, true, true);
        PlaceAll(json);
        return ReadTemplate(json, NoReferences());
    }
    SceneObject& Show(const std::string& text) {
        SceneObject& shown = Clone(*Read(text), &canvas->owner);
        UI::Update();
        return shown;
    }
    static void RunFrames(int count) {
        while (count-- > 0) RunFrame();
    }
    /// The rectangle of an object, from the bottom left of its parent.
    static Rectangle PlaceOf(const SceneObject& object) {
        const auto& rect = static_cast<const RectTransform&>(object.GetTransform());
        const Rectangle place = rect.GetRectInParent(), frame = rect.GetParentRect()->GetRect();
        return {place.x - frame.x, place.y - frame.y, place.width, place.height};
    }

private:
    static void PlaceAll(Json& object) {
        if (object.contains("rect")) {
            const Json place = object["rect"];
            object.erase("rect");
            Json& components = object["components"];
            if (components.is_null()) components = Json::array();
            components.insert(components.begin(), Json{{"type", "RectTransform"},
                                                       {"pivot", {0, 0}},
                                                       {"anchorMin", {0, 0}},
                                                       {"anchorMax", {0, 0}},
                                                       {"anchoredPosition", {place[0], place[1]}},
                                                       {"sizeDelta", {place[2], place[3]}}});
        }
        if (object.contains("children"))
            for (Json& child : object["children"]) PlaceAll(child);
    }
};

}    // namespace client
