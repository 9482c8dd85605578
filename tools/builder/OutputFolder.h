#pragma once

#include <fstream>
#include <set>

#include "engine/base/Files.h"

namespace builder {

/// The folder that a build writes. Files whose content is the same are not written again. Files of earlier builds that this one
/// does not write are removed, even if such a build was killed. All other files stay. A second build waits until this object is
/// destroyed before it writes to the same folder.
class OutputFolder {
public:
    explicit OutputFolder(engine::Path folder);
    OutputFolder(const OutputFolder&) = delete;
    ~OutputFolder();

    /// Throws a `ContentError` for a name that leads out of the folder: names come from the sources.
    void Write(const std::string& name, std::string_view content);
    void Finish();

private:
    void Replace(const engine::Path& path, std::string_view content);

    engine::Path folder;
    int lock;
    std::set<std::string> written;
    std::ofstream list;    // gets each name before its file is written
};

}    // namespace builder
