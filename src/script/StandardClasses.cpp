#include "script/StandardClasses.h"

#include <algorithm>

#include "engine/base/ItemAt.h"
#include "engine/base/MemoryUse.h"
#include "engine/object/Describe.h"
#include "engine/ui/graphics/Sprite.h"

namespace client {
namespace {

// Empty types, under which static functions are described.
struct ScriptLog {};
struct GarbageCollector {};

struct Uri {
    std::string text;

    /// The part between `from` and the next of `ends`. Empty if the text does not contain `from`.
    std::string Part(std::string_view from, std::string_view ends) const {
        const std::size_t start = text.find(from);
        if (start == std::string::npos) return "";
        const std::size_t first = start + from.size();
        return text.substr(first, text.find_first_of(ends, first) - first);
    }
    std::string Path() const {
        const std::size_t host = text.find("://");
        const std::size_t start = text.find('/', host == std::string::npos ? 0 : host + 3);
        return start == std::string::npos ? "/" : text.substr(start, text.find_first_of("?#", start) - start);
    }
};

template <class T>
void DescribeList(const char* name) {
    using List = ScriptList<T>;
    Description<List>(name)
        .Constructor([] { return std::make_shared<List>(); })
        .Property("Count", [](List& self) { return static_cast<int>(self.items.size()); })
        .Method("Add", [](List& self, const T& item) { self.items.push_back(item); })
        .Method("Get", [](List& self, int index) { return ItemAt(self.items, index); })
        .Method("Set", [](List& self, int index, const T& item) { ItemAt(self.items, index) = item; })
        .Method(
            "Contains",
            [](List& self, const T& item) { return std::find(self.items.begin(), self.items.end(), item) != self.items.end(); })
        .Method("RemoveAt",
                [](List& self, int index) {
                    CheckIndex(index, self.items.size());
                    self.items.erase(self.items.begin() + index);
                })
        .Method("Clear", [](List& self) { self.items.clear(); });
}

}    // namespace

void DescribeStandardClasses() {
    Description<ScriptLog>("ScriptLog")
        .StaticOnly()
        .Static("Info", [](std::string_view text) { Log::Info(text); })
        .Static("Warning", [](std::string_view text) { Log::Warning(text); })
        .Static("Error", [](std::string_view text) { Log::Error(text); });
    Description<GarbageCollector>("Std.GarbageCollector").StaticOnly().Static("GetTotalMemory", [] {
        return static_cast<double>(MemoryUse::Read().inUse);
    });
    Description<Uri>("Std.Uri")
        .Constructor([](std::string text) { return Uri{std::move(text)}; })
        .Property(
            "Scheme",
            [](Uri& self) { return self.text.substr(0, self.text.find(':') == std::string::npos ? 0 : self.text.find(':')); })
        .Property("Host", [](Uri& self) { return self.Part("://", ":/?#"); })
        .Property("AbsolutePath", &Uri::Path)
        .Property("Query", [](Uri& self) { return self.Part("?", "#"); })
        .Operator("__tostring", [](const Uri& self) { return self.text; });
    DescribeList<std::string>("Std.Collections.Generic.List_string");
    DescribeList<Ref<Sprite>>("Std.Collections.Generic.List_Engine_Sprite");
}

}    // namespace client
