#include "engine/content/TextAsset.h"

#include "engine/object/Describe.h"

namespace engine {

void TextAsset::Describe() {
    Description<TextAsset>("TextAsset").Base<Object>().Stored("file", &TextAsset::file).Property("text", &TextAsset::GetText);
}

}    // namespace engine
