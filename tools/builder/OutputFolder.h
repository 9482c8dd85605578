#pragma once

#include <set>

#include "engine/base/Files.h"

namespace builder {

/// The folder that a build writes. Files whose content is the same are not written again. Files of the last build that this
/// one no longer writes are removed. All other files stay.
class OutputFolder {
public:
    explicit OutputFolder(engine::Path folder) : folder(std::move(folder)) {}

    /// Throws a `ContentError` for a name that leads out of the folder: names come from the sources.
    void Write(const std::string& name, std::string_view content);
    void Finish();

private:
    engine::Path folder;
    std::set<std::string> written;
};

}    // namespace builder
