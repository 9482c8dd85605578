#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "scene/ways/GridFindWay.h"
#include "support/PackWriter.h"

namespace client {

/// A map drawn with letters, one string for each row. The first row has y = 0.
struct Drawing {
    std::vector<std::string> rows;

    int Width() const { return static_cast<int>(rows.at(0).size()); }
    int Height() const { return static_cast<int>(rows.size()); }
    /// One byte for each cell, row by row.
    std::string Cells() const {
        const std::string letters = "#.soW=rctbhTFw";    // in the order of `GridCellType`
        std::string cells;
        for (const std::string& row : rows)
            for (const char letter : row) cells += static_cast<char>(letter == '?' ? 200 : letters.find(letter));
        return cells;
    }
};

/// The table of maps, as stored in the configuration pack.
class MapTable {
public:
    static constexpr int stride = 20;    // two bytes more than the known fields

    void Add(int sceneId, int width, int height, const std::string& cells) {
        const auto valued = static_cast<int>(cells.size() - std::count(cells.begin(), cells.end(), '\0'));
        AddRecord(sceneId, width, height, valued, maskCount);
        AddMask(cells);
    }
    void AddRecord(int sceneId, int width, int height, int valued, int mask) {
        if (sceneCount++ > 0) scenes += "xx";
        scenes += packs::Int32(sceneId) + "none" + packs::Int16(width) + packs::Int16(height) + packs::Int32(valued) +
                  packs::Int16(mask);
    }
    void AddMask(const std::string& cells) {
        std::string runs;
        int count = 0;
        for (std::size_t start = 0, end; start < cells.size(); start = end, ++count) {
            end = std::min(cells.find_first_not_of(cells[start], start), cells.size());
            runs += packs::Int32(static_cast<std::int64_t>(end - start)) + cells[start];
        }
        masks += packs::Int32(count) + runs;
        ++maskCount;
    }
    std::string Section() const {
        return packs::ConfigurationBody(
            {packs::Int16(sceneCount) + packs::Int16(stride) + scenes, packs::Int32(maskCount) + masks});
    }

private:
    std::string scenes, masks;
    int sceneCount = 0, maskCount = 0;
};

}    // namespace client
