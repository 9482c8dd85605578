#include "StringTable.h"

#include "ByteWriter.h"

namespace builder {

std::string StringTable::Write() const {
    ByteWriter table;
    table.WriteCount<std::int32_t>(Texts().size());
    // Offsets are relative to the start of the list of offsets. A text ends where the next one starts.
    std::size_t place = 4 * Texts().size();
    for (const std::string& text : Texts()) {
        table.WriteCount<std::int32_t>(place);
        place += text.size();
    }
    for (const std::string& text : Texts()) table.WriteBytes(text);
    return table.Bytes();
}

}    // namespace builder
