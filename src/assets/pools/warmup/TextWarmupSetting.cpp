#include "assets/pools/warmup/TextWarmupSetting.h"

#include "engine/object/Describe.h"

namespace client {

void TextWarmupSetting::TextItem::Describe() {
    Description<TextItem>("TextWarmupSetting.TextItem")
        .Field("fontName", &TextItem::fontName)
        .Field("fontSize", &TextItem::fontSize)
        .Field("content", &TextItem::content);
}

void TextWarmupSetting::Describe() {
    TextItem::Describe();
    Description<TextWarmupSetting>("TextWarmupSetting")
        .Base<Object>()
        .Stored("textList", &TextWarmupSetting::textList)
        .Stored("isUseCollect", &TextWarmupSetting::isUseCollect)
        .Stored("fontNames", &TextWarmupSetting::fontNames)
        .Stored("collectSets", &TextWarmupSetting::collectSets);
}

}    // namespace client
