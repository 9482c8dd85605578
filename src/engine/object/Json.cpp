#include "engine/object/Json.h"

template class nlohmann::basic_json<nlohmann::ordered_map>;

namespace engine {

Json ParseJson(std::string_view text, bool mayHaveComments) { return Json::parse(text, nullptr, true, mayHaveComments); }

std::string WriteJson(const Json& json, int indent) {
    return json.dump(indent, ' ', false, Json::error_handler_t::replace);
}

}    // namespace engine
