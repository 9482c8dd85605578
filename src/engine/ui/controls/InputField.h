#pragma once

#include "engine/ui/controls/Selectable.h"

namespace engine {

class Image;
class Text;

enum class InputContent { Standard, IntegerNumber, Password };
enum class InputLines { Single, Multi };

/// A text that players type. It has the focus from a click until Return, Escape or a click elsewhere.
class InputField final : public Selectable,
                         public PointerClickHandler,
                         public DragHandler,
                         public SubmitHandler,
                         public UpdateSelectedHandler {
public:
    static void Describe();
    /// Gets the current text, the caret position and the typed text. Returns the text to insert instead.
    using ValidateInput = Callback<std::string(const std::string&, int, const std::string&), struct ValidateInputTag>;

    const std::string& GetText() const { return text; }
    void SetText(const std::string& value) { Set(value, true); }
    void SetTextWithoutNotify(const std::string& value) { Set(value, false); }
    Event<const std::string&> onValueChanged, onEndEdit;
    ValidateInput onValidateInput;

    Ref<Text> textComponent;     // shows the text
    Ref<Graphic> placeholder;    // visible while the text is empty
    int characterLimit = 0;      // in 16-bit units, as the servers count; 0: none
    InputContent contentType = InputContent::Standard;
    InputLines lineType = InputLines::Single;

    bool IsFocused() const { return isFocused; }
    void ActivateInputField() { Select(); }
    void DeactivateInputField();

    void OnPointerClick(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override { OnPointerClick(data); }
    void OnSelect(BaseEventData& data) override;
    void OnDeselect(BaseEventData& data) override;
    void OnSubmit(BaseEventData& data) override;
    void OnUpdateSelected(BaseEventData& data) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLoaded() override { ShowText(); }
    void OnRectChanged() override { ShowText(); }
    void OnCanvasChanged() override { ShowText(); }

private:
    void Set(const std::string& value, bool isNotifying);
    void Insert(const std::string& typed);
    void Erase(int first, int count);
    void EndEdit();
    void ShowText();
    std::u32string CutLine(const std::u32string& line);
    std::u32string CutLines(const std::u32string& text);
    Rectangle FindPlaceOnScreen() const;
    void PlaceCaret();
    Routine Blink();
    int FindCharacterAt(Vector2 point);

    std::string text;
    int caretPosition = 0;    // in characters
    int firstShown = 0;       // first visible character of a text that is larger than its rectangle
    bool isFocused = false;
    Ref<Image> caret;
    int blinking = 0;
};

}    // namespace engine
