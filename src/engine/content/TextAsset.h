#pragma once

#include "engine/object/ValueType.h"

namespace engine {

/// A plain text file as an asset.
class TextAsset final : public Object {
public:
    static void Describe();

    const std::string& GetText() const { return file.content; }

private:
    Bytes file;
};

}    // namespace engine
