#pragma once

#include <map>

#include "core/Client.h"
#include "engine/ui/events/EventHandlers.h"
#include "engine/ui/graphics/Text.h"
#include "ui/emoji/EmojiTextButtonBuilder.h"
#include "ui/emoji/EmojiTextUtil.h"

namespace client {

/// A text with emojis, links, underlines and flashing letters; `EmojiTextUtil` tells how they are written.
///     text->SetText("Found <button><7>a [star] sword</button>!");
///     text->AddClickListener([](float x, float y) { ... }, 7);
/// It sets its own size, between two widths. Only its links receive pointer events; all others pass through. Links need a
/// canvas with a camera.
class EmojiText : public Text, public PointerClickHandler, public PointerDownHandler, public PointerUpHandler {
public:
    enum class LineMode { Top, Middle, Under };                // the height of underlines within the line
    using ClickCallback = Callback<void(float x, float y)>;    // the place of the press on the screen

    static void Describe();
    ~EmojiText() override;
    static void BuildEmojiLookUp(std::string_view emojiContent) { EmojiTextUtil::BuildEmojiLookUp(emojiContent); }

    void SetText(const std::string& value) override;
    /// Removes the text and the callbacks of its links.
    void Clear();
    /// Replaces the previous callback of this link.
    void AddClickListener(const ClickCallback& action, int index) { callBackDir[index] = action; }
    void RemoveClickListener(int index) { callBackDir.erase(index); }

    bool HasEmoji() const { return emojiHandleID >= 0 && EmojiTextUtil::HasEmoji(emojiHandleID); }
    /// The places of its emojis among the visible characters.
    std::vector<int> GetEmojiIndex() const { return EmojiTextUtil::GetEmojiIndex(emojiHandleID); }
    int GetHandleID() const { return emojiHandleID; }
    Vector2 GetRectSize() const { return GetRect().Size(); }

    // Sizes of emojis, in font sizes.
    float GetIconScale() const { return iconScale; }
    void SetIconScale(float scale) { SetScale(iconScale, scale); }
    void SetBigIconScale(float scale) { SetScale(bigIconScale, scale); }
    void SetLongIconScale(float scale) { SetScale(longIconScale, scale); }
    // How far letters and underlines are raised in a text with emojis.
    float GetTextOffect() const { return textOffect; }
    void SetTextOffect(float offset);
    float GetTextOffectLine() const { return textOffectLine; }
    void SetTextOffectLine(float offset);
    /// Whether emojis and other large letters leave the height of the text unchanged.
    bool IsNotChangingHeight() const { return isNotChangingHeight; }
    void SetNotChangeHeight(bool value);

    /// Calculates its size again.
    void OnLayoutDirty();
    /// Parses the markup again, too.
    void ForceSetAllDirty();

    LayoutSizes GetLayoutSizes(RectAxis axis) override;
    Ref<Material> GetDefaultMaterial() override;
    /// Other materials can't draw emojis. A text with emojis only takes over how grey they are.
    Ref<Material> AdjustMaterial(const Ref<Material>& baseMaterial) override;
    void FillMesh(MeshBuilder& mesh) override;
    void MarkLayoutDirty() override;
    bool AcceptsRay(Vector2 screenPoint, Camera* camera) override;
    void OnPointerClick(PointerEventData& data) override;
    // Overridden, so that a press on a link does not go to a parent of the text.
    void OnPointerDown(PointerEventData&) override {}
    void OnPointerUp(PointerEventData&) override {}

    void OnCreated() override;
    void OnEnabled() override;
    void OnDestroyed() override;

protected:
    const std::string& GetShownText() override;

private:
    void Parse();
    TextGenerationSettings GetRowSettings();
    void CalculateRect();
    void SetScale(float& field, float scale);
    std::optional<int> FindButton(Vector2 screenPoint) const;
    void AddEmoji(MeshBuilder& mesh, const EmojiInfo& emoji, Rectangle place, Color32 color, const Rectangle& uv) const;
    void AddUnderLine(MeshBuilder& mesh, const Rectangle& place, Color32 color);

    float workingRowWidth = 200, minRowWidth = 20, maxHeight = -1;
    Vector2 padding{0.0f}, buttonScale{1.0f};
    LineMode lineMode = LineMode::Under;
    float lineScale = 0.5f, lineOffset = 0;    // thickness in heights of "_"
    float iconScale = 1, bigIconScale = 1, longIconScale = 1;
    float textOffect = 0, textOffectLine = 0;
    bool isNotChangingHeight = false;
    bool hasTextOffect = false;    // whether the text had emojis when its mesh was last built

    int emojiHandleID = -1;    // taken when the text is first parsed, which may be before it is first active
    std::string emojiText;     // the parsed text, which is laid out
    TextGenerationSettings parsedFor;
    bool isSizing = false;
    std::map<int, ClickCallback> callBackDir;
    EmojiTextButtonBuilder buttonBuilder;
};

}    // namespace client
