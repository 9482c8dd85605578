/*
 * Distributes the width that a text leaves unused over the gaps between its characters. Modify
 * computes one step for the whole text and then goes line by line, adding a step at each gap that
 * IsSkipped doesn't exclude. Returning false midway makes the base class drop the moves made so
 * far.
 */
#include "ui/effects/meshes/UITextExpand.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/SceneObject.h"
#include "ui/effects/EffectDescription.h"
#include "ui/effects/meshes/LetterQuads.h"

namespace client {

void UITextExpand::Describe() {
    EffectDescription<UITextExpand, UIMeshEffect>("Zolten.UITextExpand")
        .Setting("N", &UITextExpand::N)
        .Setting("fitWidth", &UITextExpand::fitWidth)
        .Setting("skips", &UITextExpand::skips)
        .Needs<Text>();
}

// A line of 5 characters has gaps 0 to 3, so -1 stands for -1 + 5 - 1 = 3.
bool UITextExpand::IsSkipped(int gap, int lineLength) const {
    return std::any_of(skips.begin(), skips.end(),
                       [&](std::int64_t skip) { return gap == (skip < 0 ? skip + lineLength - 1 : skip); });
}

bool UITextExpand::Modify(std::vector<UIVertex>& verts) {
    auto* text = owner.GetComponent<Text>();
    if (!text) {
        Log::Warning("LetterSpacing: Missing Text component");
        return false;
    }
    if (!GetRectTransform()) {
        Log::Warning("LetterSpacing: Missing rectangle component");
        return false;
    }
    const float spare = (fitWidth > 0 ? fitWidth : GetRectTransform()->GetSize().x) - text->GetPreferredWidth();
    const std::vector<RichText::Character>& characters = text->GetGenerator().GetCharacters();
    const auto isShown = [](const RichText::Character& character) { return !character.isTag; };
    const auto shown = std::count_if(characters.begin(), characters.end(), isShown);
    // Counted over the whole text, line feeds included, less one for each entry of skips.
    const std::ptrdiff_t gaps = shown - 1 - std::ssize(skips);
    // The negated comparison rejects NaN as well, and the division below needs a positive number
    // of gaps.
    if (!(spare >= 0) || gaps <= 0) return false;
    // A width of 100 and a text of 60 with 5 characters give 40 / 4 = 10.
    const float step = spare / static_cast<float>(gaps);
    const float alignment = AlignmentFactor(text->GetFontData().alignment);

    LetterQuads quads(verts, text->GetGenerator().GetVisibleCharacterCount());
    const auto begin = characters.begin(), end = characters.end();
    for (auto line = begin; line != end;) {
        const auto lineEnd = std::find_if(line, end, [](const RichText::Character& each) { return each.code == '\n'; });
        const int length = static_cast<int>(std::count_if(line, lineEnd, isShown));
        int place = 0, widened = 0;    // characters and widened gaps before this one
        for (; line != lineEnd; ++line) {
            // Counts tags and line feeds as well, because they have quads too.
            const auto quad = static_cast<std::size_t>(line - begin);
            if (!quads.Has(quad)) return false;    // the text was cut off
            if (line->isTag) continue;
            // With a step of 10, a factor of 0.5, 5 characters and no skips, the shifts run from
            // -20 to 20, so the line grows around its middle.
            quads.Move(quad, {step * (static_cast<float>(widened) - alignment * static_cast<float>(length - 1)), 0});
            if (!IsSkipped(place++, length)) ++widened;
        }
        if (line != end) ++line;    // the line feed has a quad too
    }
    return true;
}

}    // namespace client
