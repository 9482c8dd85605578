/*
 * Edits a text while its field is selected. `OnSelect` starts the text input, the caret and its
 * blinking; `OnUpdateSelected` turns keys into `Insert`, `Erase` or caret moves; `EndEdit` takes
 * all that down and reports the result. Both kinds of edit end in `Set`, which applies the limit,
 * refreshes the display and notifies. `caretPosition` and `firstShown` count whole characters of
 * `text`, whereas the limit counts 16-bit units, and what is displayed is only the part of the
 * text from `firstShown` on.
 */
#include "engine/ui/controls/InputField.h"

#include <SDL_clipboard.h>

#include "engine/base/Text.h"
#include "engine/input/Input.h"
#include "engine/object/Describe.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/Text.h"

namespace engine {
namespace {

constexpr float blinkSeconds = 0.53f;
// In units of the rectangle. Text is measured in pixels, so `CutLine` converts it.
constexpr float caretWidth = 2;

std::string ToUtf8(std::u32string_view characters) {
    std::string text;
    for (const char32_t character : characters) AppendCharacter(text, character);
    return text;
}

/// How many of the first characters fit into a number of 16-bit units.
std::size_t CountFitting(std::u32string_view characters, std::size_t units) {
    std::size_t count = 0;
    for (; count < characters.size(); ++count) {
        // Characters above 0xffff take two units and are never split: with 2 units, "a" and such a
        // character give 1, because only one unit is left for the second.
        const std::size_t size = characters[count] > 0xffff ? 2 : 1;
        if (size > units) break;
        units -= size;
    }
    return count;
}

}    // namespace

void InputField::Describe() {
    lua::DescribeCallback<ValidateInput>("InputField.ValidateInput");
    DescribeEnum<InputContent>("InputField.ContentType", {{"Standard", InputContent::Standard},
                                                          {"IntegerNumber", InputContent::IntegerNumber},
                                                          {"Password", InputContent::Password}});
    DescribeEnum<InputLines>("InputField.LineType", {{"SingleLine", InputLines::Single}, {"MultiLine", InputLines::Multi}});
    Description<InputField>("InputField")
        .Base<Selectable>()
        .Field("text", &InputField::text, &InputField::SetText)
        .Field("textComponent", &InputField::textComponent)
        .Field("placeholder", &InputField::placeholder)
        .Field("characterLimit", &InputField::characterLimit)
        .Field("contentType", &InputField::contentType)
        .Field("lineType", &InputField::lineType)
        .Part("onValueChanged", &InputField::onValueChanged)
        .Part("onEndEdit", &InputField::onEndEdit)
        .Variable("onValidateInput", &InputField::onValidateInput)
        .Property("isFocused", &InputField::IsFocused)
        .Method("SetTextWithoutNotify", &InputField::SetTextWithoutNotify)
        .Method("ActivateInputField", &InputField::ActivateInputField)
        .Method("DeactivateInputField", &InputField::DeactivateInputField);
}

void InputField::Set(const std::string& value, bool isNotifying) {
    std::string limited = value;
    // A limit of zero or less means that there is none.
    if (characterLimit > 0) {
        const std::u32string characters = ToCharacters(value);
        const std::size_t count = CountFitting(characters, static_cast<std::size_t>(characterLimit));
        if (count < characters.size()) limited = ToUtf8(characters.substr(0, count));
    }
    // Compared after cutting, so a text that differs only beyond the limit neither redraws nor
    // notifies.
    if (text == limited) return;
    text = limited;
    // A shorter text may end before the old caret, and both drawing and inserting need a caret
    // within the text.
    caretPosition = std::min(caretPosition, static_cast<int>(ToCharacters(text).size()));
    ShowText();
    // Last, when text, caret and display agree, since a listener may set the text again.
    if (isNotifying) onValueChanged.Invoke(text);
}

void InputField::Insert(const std::string& typed) {
    std::string accepted;
    // Nothing may go before the sign of a number: with the caret at the start of "-5", a typed 3
    // is dropped.
    const bool isBeforeSign = caretPosition == 0 && text.starts_with('-');
    for (const char32_t character : ToCharacters(typed)) {
        // Drops control characters such as tabs; a line break passes only in a field with several
        // lines.
        if (character < ' ' && !(character == '\n' && lineType == InputLines::Multi)) continue;
        // A minus counts only as the very first character. Pasting "-12" into an empty number
        // field keeps all of it, while "1-2" becomes "12".
        const bool isNumber =
            (character >= '0' && character <= '9') || (character == '-' && caretPosition == 0 && accepted.empty());
        if (contentType == InputContent::IntegerNumber && (!isNumber || isBeforeSign)) continue;
        AppendCharacter(accepted, character);
    }
    // The callback gets all accepted characters at once and may replace them. Its result is not
    // filtered again, only cut to the limit.
    if (onValidateInput && !accepted.empty()) accepted = onValidateInput(text, caretPosition, accepted);
    std::u32string inserted = ToCharacters(accepted);
    // Text over the limit is cut from the new text, not from the old one.
    if (characterLimit > 0) {
        const std::size_t limit = static_cast<std::size_t>(characterLimit);
        // With a limit of 10 and 8 units in use, 2 are left. The inner `min` gives 0 for a text
        // that is already too long, where the unsigned subtraction would wrap around.
        inserted.resize(CountFitting(inserted, limit - std::min(limit, Utf16Length(text))));
    }
    if (inserted.empty()) return;
    std::u32string characters = ToCharacters(text);
    characters.insert(static_cast<std::size_t>(caretPosition), inserted);
    // Moved before `Set`, which already draws the caret at its new place.
    caretPosition += static_cast<int>(inserted.size());
    Set(ToUtf8(characters), true);
}

void InputField::Erase(int first, int count) {
    std::u32string characters = ToCharacters(text);
    // Backspace at the start asks for -1 and Delete at the end for one past the last character;
    // both end here.
    if (first < 0 || first + count > static_cast<int>(characters.size())) return;
    characters.erase(static_cast<std::size_t>(first), static_cast<std::size_t>(count));
    caretPosition = first;
    Set(ToUtf8(characters), true);
}

void InputField::ShowText() {
    if (placeholder) placeholder->SetEnabled(text.empty());
    if (!textComponent) return;
    std::u32string shown = ToCharacters(text);
    // One star for each character, so caret positions stay the same as in the real text.
    if (contentType == InputContent::Password) shown.assign(shown.size(), '*');
    // Typed tags have to appear as they are; if they were interpreted, shown characters and
    // positions would no longer match.
    textComponent->SetRichText(false);
    if (lineType == InputLines::Single) {
        textComponent->SetHorizontalOverflow(HorizontalWrapMode::Overflow);
        shown = CutLine(shown);
    } else {
        shown = CutLines(shown);
    }
    textComponent->SetText(ToUtf8(shown));
    // Comes last, as it needs the new `firstShown` and the text that was just set.
    PlaceCaret();
}

/// The part of a line that fits into the rectangle. A long line scrolls only as far as needed to keep the caret visible.
std::u32string InputField::CutLine(const std::u32string& line) {
    TextGenerator& generator = textComponent->GetLayoutGenerator();
    // Called for the advances it leaves in the generator; the width itself is not needed. The
    // whole line is measured, not just the visible part.
    generator.GetPreferredWidth(ToUtf8(line), textComponent->GetGenerationSettings({0, 0}));
    const std::vector<float>& advances = generator.GetAdvances();
    const float pixels = textComponent->GetPixelsPerUnit();
    // Keeps space for the caret, so that it is still visible behind the last character.
    float room = (textComponent->GetRectTransform()->GetSize().x - caretWidth) * pixels;
    if (room <= 0) return line;              // it has not been laid out yet
    const auto findFirst = [&](int end) {    // the first character from which all up to `end` fit
        int first = end;
        // Walks back while the characters fit: with a room of 25, advances of 10 and `end` = 5 it
        // stops at 3, as a third character would need 30.
        for (float width = 0; first > 0 && (width += advances[first - 1]) <= room;) --first;
        return first;
    };
    const int count = static_cast<int>(line.size());
    // Moves the start only if it leaves the allowed range. The lower bound keeps the caret from
    // running out on the right; the upper one keeps it from vanishing on the left and closes the
    // gap when the end of the line is deleted. With 8 characters of 10, a room of 25 and the caret
    // at 5 the range is 3 to 5, so a start of 0 becomes 3.
    firstShown = std::clamp(firstShown, findFirst(caretPosition), std::min(caretPosition, findFirst(count)));
    int end = firstShown;
    // The caret's space is given back here, and characters are added as long as they fit
    // completely.
    for (room += caretWidth * pixels; end < count && (room -= advances[end]) >= 0;) ++end;
    return line.substr(static_cast<std::size_t>(firstShown), static_cast<std::size_t>(end - firstShown));
}

/// The text from the first visible line on. Lines scroll as the characters of a long line do.
std::u32string InputField::CutLines(const std::u32string& text) {
    TextGenerator& generator = textComponent->GetLayoutGenerator();
    TextGenerationSettings settings = textComponent->GetGenerationSettings(textComponent->GetRectTransform()->GetSize());
    // Otherwise lines below the rectangle could be missing, and the caret may be in one of them.
    settings.fontData.verticalOverflow = VerticalWrapMode::Overflow;
    generator.Populate(ToUtf8(text), settings);
    const std::vector<TextGenerator::Line>& lines = generator.GetLines();
    const float room = settings.extents.y * settings.scaleFactor;
    const auto findLine = [&](int character) {
        std::size_t line = lines.size() - 1;
        while (line > 0 && lines[line].firstCharacter > character) --line;
        return line;
    };
    const auto findFirst = [&](std::size_t last) {    // the first line from which all up to `last` fit
        const float bottom = lines[last].top - lines[last].height;
        std::size_t first = last;
        while (first > 0 && lines[first - 1].top - bottom <= room) --first;
        return first;
    };
    const std::size_t caretLine = findLine(caretPosition);
    // Scrolling stops at the caret's line, and earlier if all remaining lines already fit, so no
    // empty space is left below.
    const std::size_t lastFirst = std::min(caretLine, findFirst(lines.size() - 1));
    // The old start may lie inside a line after an edit; going through `findLine` brings it back
    // to the beginning of one.
    firstShown = lines[std::clamp(findLine(firstShown), findFirst(caretLine), lastFirst)].firstCharacter;
    return text.substr(static_cast<std::size_t>(firstShown));
}

void InputField::PlaceCaret() {
    if (!caret || !textComponent) return;
    TextGenerator& generator = textComponent->GetGenerator();
    const RectTransform& rect = *textComponent->GetRectTransform();
    // `FindPlace` answers for the text that was laid out last, so the text just shown is laid out
    // first.
    generator.Populate(textComponent->GetText(), textComponent->GetGenerationSettings(rect.GetSize()));
    const float unit = 1 / textComponent->GetPixelsPerUnit();
    // The generator knows only the shown part: caret 12 with 9 as the first shown character is
    // place 3 there.
    const std::optional<TextGenerator::Place> place = generator.FindPlace(caretPosition - firstShown);
    if (!place) return;
    // The anchored position then counts from the pivot of the text. With its own pivot at the top
    // left, the caret hangs down from the place that was found.
    caret->GetRectTransform()->SetAnchors(rect.GetPivot(), rect.GetPivot());
    caret->GetRectTransform()->SetPivot({0, 1});
    caret->GetRectTransform()->SetAnchoredPosition(Vector2(place->x, place->top) * unit);
    caret->GetRectTransform()->SetSizeDelta({caretWidth, place->height * unit});
    caret->SetColor(textComponent->GetColor());
}

Routine InputField::Blink() {
    // Never ends by itself; `EndEdit` stops the routine.
    for (bool isShown = true;; isShown = !isShown) {
        if (caret) caret->SetEnabled(isShown);
        co_await RealSeconds(blinkSeconds);
    }
}

int InputField::FindCharacterAt(Vector2 point) {
    TextGenerator& generator = textComponent->GetGenerator();
    // Reverses the steps of `PlaceCaret`: units become pixels, and the characters scrolled out at
    // the front are added again.
    return firstShown + generator.FindCharacterAt(point * textComponent->GetPixelsPerUnit());
}

void InputField::OnPointerClick(PointerEventData& data) {
    Vector2 point;
    // A click moves the caret only in a field that already has the focus.
    if (!isFocused || !textComponent) return;
    if (!ScreenPointToLocalPointInRectangle(*textComponent->GetRectTransform(), data.position, data.GetPressCamera(), point))
        return;
    caretPosition = FindCharacterAt(point);
    PlaceCaret();
}

Rectangle InputField::FindPlaceOnScreen() const {
    Canvas* canvas = Canvas::Find(owner);
    const Camera* camera = canvas ? canvas->GetEventCamera() : nullptr;
    // Starts with an inverted box, so the first corner replaces both values. Taking all corners
    // gives the enclosing box of a rotated field, too.
    Vector2 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
    for (const Vector3& corner : GetRectTransform()->GetWorldCorners()) {
        const Vector2 point = WorldToScreenPoint(camera, corner);
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void InputField::OnSelect(BaseEventData& data) {
    Selectable::OnSelect(data);
    if (isFocused || !IsInteractable()) return;
    isFocused = true;
    caretPosition = static_cast<int>(ToCharacters(text).size());
    Input::StartTextInput(FindPlaceOnScreen());
    if (textComponent) {
        SceneObject& object = SceneObject::Create("Caret", &textComponent->owner);
        caret = object.AddComponent<Image>();
        // The caret must not catch clicks that are meant for the text below it.
        caret->isRaycastTarget = false;
    }
    // After the caret was created, because this also puts it in its place.
    ShowText();
    blinking = StartRoutine(Blink());
}

void InputField::OnDeselect(BaseEventData& data) {
    Selectable::OnDeselect(data);
    EndEdit();
}

void InputField::EndEdit() {
    // Makes a second call harmless: `DeactivateInputField` may get here through the deselection
    // and then calls this itself, yet `onEndEdit` is raised once.
    if (!std::exchange(isFocused, false)) return;
    Input::StopTextInput();
    StopRoutine(std::exchange(blinking, 0));
    if (caret) Destroy(&caret->owner);
    caret = nullptr;
    caretPosition = 0;    // so the text shows from its beginning
    ShowText();
    onEndEdit.Invoke(text);
}

void InputField::DeactivateInputField() {
    EventSystem* system = EventSystem::Current();
    // Clears the selection only if it is this field, so ending the edit does not deselect another
    // object.
    if (system && system->GetSelectedObject() == &owner) system->SetSelectedObject(nullptr);
    EndEdit();
}

void InputField::OnSubmit(BaseEventData&) { ActivateInputField(); }

void InputField::OnUpdateSelected(BaseEventData& data) {
    if (!isFocused) return;
    data.isUsed = true;
    // Kept in a list of its own, because the edits below run listeners while the loop is still
    // going.
    const std::vector<Input::Typed> typed = Input::GetTyped();
    for (const Input::Typed& each : typed) {
        // A listener of the previous key may have ended the edit; the remaining keys are dropped
        // then.
        if (!isFocused) return;
        const int count = static_cast<int>(ToCharacters(text).size());
        switch (each.key) {
            case KeyCode::None:
                Insert(each.text);
                // `continue` goes to the next key, as `Set` has already refreshed the display.
                // Caret moves use `break` instead and reach `ShowText` below.
                continue;
            case KeyCode::Backspace:
                Erase(caretPosition - 1, 1);
                continue;
            case KeyCode::Delete:
                Erase(caretPosition, 1);
                continue;
            case KeyCode::LeftArrow:
                caretPosition = std::max(caretPosition - 1, 0);
                break;
            case KeyCode::RightArrow:
                caretPosition = std::min(caretPosition + 1, count);
                break;
            case KeyCode::Home:
                caretPosition = 0;
                break;
            case KeyCode::End:
                caretPosition = count;
                break;
            case KeyCode::V:
                if (!each.hasControl) continue;
                if (char* copied = SDL_GetClipboardText()) {
                    // SDL allocates the text and wants it back through `SDL_free`. It is copied
                    // and freed before `Insert`, which runs callbacks.
                    const std::string pasted = copied;
                    SDL_free(copied);
                    Insert(pasted);
                }
                continue;
            case KeyCode::Return:
                if (lineType == InputLines::Multi) {
                    Insert("\n");
                    continue;
                }
                // In a field with a single line Return ends the edit just as Escape does. Both
                // keep what was typed.
                [[fallthrough]];
            case KeyCode::Escape:
                if (!Input::IsKeyPressed(each.key)) continue;    // the key is still held from what opened the field
                DeactivateInputField();
                return;
            default:
                continue;
        }
        ShowText();
    }
}

void InputField::OnEnabled() {
    Selectable::OnEnabled();
    ShowText();
}

void InputField::OnDisabled() {
    // Ends a running edit first, so a disabled field leaves no caret, blinking or text input
    // behind.
    DeactivateInputField();
    Selectable::OnDisabled();
}

}    // namespace engine
