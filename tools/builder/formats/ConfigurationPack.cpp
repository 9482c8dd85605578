/*
 * Writes the client's configuration as one binary file of numbered sections. Each helper turns one
 * kind of table into bytes, and Write puts them in their fixed order and joins them. Many texts
 * are stored as ids from the shared string table, which therefore has to be complete before it is
 * written, while others stand in their section with a 16-bit length. Counts and sizes that don't
 * fit their field throw a std::length_error.
 */
#include "ConfigurationPack.h"

#include <algorithm>

#include "ByteWriter.h"

namespace builder {
namespace {

// Writes both counts first, then all normal entries, then those for low memory, so a reader can
// tell where the second list starts.
template <class Entry>
std::string WritePlan(const ConfigurationPack::Plan<Entry>& plan, const auto& writeEntry) {
    ByteWriter writer;
    writer.WriteCount<std::int32_t>(plan.normal.size());
    writer.WriteCount<std::int32_t>(plan.lowMemory.size());
    // The loop sorts copies and leaves the plan as it was. The sort is stable: entries of the same
    // level keep their given order, so levels 5, 1, 5 become 1, 5, 5 with the first 5 still ahead.
    for (std::vector<Entry> entries : {plan.normal, plan.lowMemory}) {
        std::stable_sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.level < b.level; });
        for (const Entry& entry : entries) writeEntry(writer, entry);
    }
    return writer.Bytes();
}

// Serves both the bundle packs and the small picture packs, so a change of the layout affects two
// sections.
std::string WriteBundlePacks(const std::vector<ConfigurationPack::BundlePack>& packs) {
    ByteWriter writer;
    writer.WriteCount<std::int32_t>(packs.size());
    for (const auto& pack : packs) {
        writer.WriteText<std::int16_t>(pack.name);
        writer.WriteText<std::int16_t>(pack.md5);
        writer.WriteCount<std::int32_t>(pack.size);
        writer.WriteCount<std::int32_t>(pack.bundles.size());
        for (const std::string& bundle : pack.bundles) writer.WriteText<std::int16_t>(bundle);
    }
    return writer.Bytes();
}

// Has no count: the pairs run to the end of the section, whose size is in the file's table.
std::string WriteRenamings(const std::vector<ConfigurationPack::Renaming>& normal,
                           const std::vector<ConfigurationPack::Renaming>& forProfiling) {
    ByteWriter writer;
    const auto write = [&](const ConfigurationPack::Renaming& renaming) {
        writer.WriteText<std::int16_t>(renaming.name);
        writer.WriteText<std::int16_t>(renaming.replacement);
    };
    std::for_each(normal.begin(), normal.end(), write);
    // This pair separates the two lists. It is left out if there are no renamings for profiling.
    if (!forProfiling.empty()) write({"----openprofile----", "----openprofile----"});
    std::for_each(forProfiling.begin(), forProfiling.end(), write);
    return writer.Bytes();
}

// Writes an inner file of two sections: a record of fixed size for each scene, and the run-length
// coded cells to which the records refer by number.
std::string WriteWalkGrids(const std::vector<ConfigurationPack::WalkGrid>& grids) {
    // The size of a scene record: 4 + 4 + 2 + 2 + 4 + 2 bytes for the fields written in the loop.
    // It has to change together with them.
    constexpr std::uint16_t stride = 18;
    ByteWriter scenes;
    scenes.WriteCount<std::int16_t>(grids.size());
    scenes.Write(stride);
    Pool<std::string> masks;
    for (const auto& grid : grids) {
        ByteWriter runs;
        std::int32_t runCount = 0;
        // Each turn takes one run of equal cells. The cells 0 0 0 1 1 give the runs (3, 0) and (2,
        // 1), and a runCount of 2.
        for (std::size_t start = 0, end; start < grid.cells.size(); start = end, ++runCount) {
            // For the last run the search finds nothing and returns npos, which min limits to the
            // number of cells.
            end = std::min(grid.cells.find_first_not_of(grid.cells[start], start), grid.cells.size());
            runs.WriteCount<std::int32_t>(end - start);
            runs.Write(grid.cells[start]);
        }
        ByteWriter mask;
        // The number of runs comes first, because the masks have no other length. With 5 bytes for
        // each run, the two runs above take 4 + 10 bytes.
        mask.Write(runCount);
        mask.WriteBytes(runs.Bytes());

        scenes.Write<std::int32_t>(grid.sceneId);
        scenes.Write<std::int32_t>(0);    // not read
        scenes.WriteCount<std::int16_t>(grid.width);
        scenes.WriteCount<std::int16_t>(grid.height);
        // Path finding keeps a record for every cell that is not blocked for good.
        scenes.WriteCount<std::int32_t>(grid.cells.size() - std::count(grid.cells.begin(), grid.cells.end(), '\0'));
        scenes.WriteCount<std::int16_t>(masks.Add(mask.Bytes()));
    }
    ByteWriter pool;
    pool.WriteCount<std::int32_t>(masks.Items().size());
    // The masks follow each other without offsets, so a reader has to go through them in order to
    // reach a given number.
    for (const std::string& mask : masks.Items()) pool.WriteBytes(mask);
    return JoinSections({scenes.Bytes(), pool.Bytes()});
}

}    // namespace

std::string ConfigurationPack::Write() {
    // Adds the text to the string table if needed and writes its id, so it may only be used before
    // strings.Write().
    const auto writeId = [this](ByteWriter& writer, const std::string& text) { writer.Write<std::int32_t>(strings.IdOf(text)); };

    ByteWriter bundleTable;
    bundleTable.WriteCount<std::int32_t>(bundles.size());
    for (const Bundle& bundle : bundles) {
        writeId(bundleTable, bundle.name);
        writeId(bundleTable, bundle.md5);
        bundleTable.WriteCount<std::int32_t>(bundle.size);
        bundleTable.WriteCount<std::int32_t>(bundle.assetCount);
        bundleTable.WriteCount<std::int32_t>(bundle.needs.size());
        // Needed bundles are written as text, unlike the bundle's own name, which is an id.
        for (const std::string& need : bundle.needs) bundleTable.WriteText<std::int16_t>(need);
    }

    ByteWriter scriptTable;
    scriptTable.WriteCount<std::int32_t>(scriptPacks.size());
    for (const ScriptPack& pack : scriptPacks) {
        writeId(scriptTable, pack.name);
        writeId(scriptTable, pack.md5);
        scriptTable.WriteCount<std::int32_t>(pack.size);
        scriptTable.WriteCount<std::int32_t>(pack.scriptCount);
        scriptTable.WriteCount<std::int32_t>(pack.bodySize);
    }

    ByteWriter assetTable;
    assetTable.WriteCount<std::int32_t>(assets.size());
    for (const Asset& asset : assets) {
        writeId(assetTable, asset.guid);
        writeId(assetTable, asset.bundle);
        writeId(assetTable, asset.name);
    }

    const auto writeDownload = [&](ByteWriter& writer, const Download& entry) {
        writeId(writer, entry.bundle);
        writer.Write<std::int32_t>(entry.level);
    };
    // An entry takes 16 bytes: two ids of 4 bytes and four values of 2. The level is 16 bits wide
    // here but 32 in a download.
    const auto writePreload = [&](ByteWriter& writer, const Preload& entry) {
        writeId(writer, entry.bundle);
        writeId(writer, entry.asset);
        for (const int value : {entry.level, entry.type, entry.profession, entry.sex}) writer.WriteCount<std::int16_t>(value);
    };

    // Has no count of atlases, so the table ends with its section; only the sprites of each atlas
    // are counted.
    ByteWriter aliasTable;
    for (const AliasAtlas& atlas : aliasAtlases) {
        writeId(aliasTable, atlas.name);
        writeId(aliasTable, atlas.bundle);
        aliasTable.WriteCount<std::int32_t>(atlas.sprites.size());
        for (const auto& [sprite, alias] : atlas.sprites) {
            writeId(aliasTable, sprite);
            writeId(aliasTable, alias);
        }
    }

    // The position in this list is the section's number in the file, so reordering or inserting
    // one shifts what a reader finds. The empty first entry keeps the place of the string table.
    std::vector<std::string> sections = {"",
                                         bundleTable.Bytes(),
                                         scriptTable.Bytes(),
                                         WriteBundlePacks(bundlePacks),
                                         assetTable.Bytes(),
                                         WritePlan(downloads[0], writeDownload),
                                         WritePlan(downloads[1], writeDownload),
                                         WriteRenamings(renamings, profileRenamings),
                                         aliasTable.Bytes(),
                                         WritePlan(preloads[0], writePreload),
                                         WritePlan(preloads[1], writePreload),
                                         WriteBundlePacks(smallPicturePacks),
                                         materials.Write(),
                                         WriteWalkGrids(walkGrids)};
    sections[0] = strings.Write();    // written last, because the other sections add strings
    // With 14 sections the table in front takes 4 + 14 * 8 = 116 bytes, and the string table after
    // it has offset 0.
    return JoinSections(sections);
}

}    // namespace builder
