#include "core/util/StringUtil.h"

#include "engine/base/Base64.h"
#include "engine/base/Text.h"
#include "engine/object/Describe.h"

namespace client {

void StringUtil::Describe() {
    Description<StringUtil>("StringUtil").StaticOnly().Static("GetCharacterCount", &GetCharacterCount);
}

int StringUtil::GetCharacterCount(std::string_view text) { return static_cast<int>(Utf16Length(text)); }
std::string StringUtil::ToBase64Str(std::string_view text) { return ToBase64(text); }

}    // namespace client
