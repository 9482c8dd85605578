// The formats that installed clients read, byte for byte: a change here breaks every player's next start.

#include <brotli/decode.h>
#include <gtest/gtest.h>

#include "engine/base/ByteReader.h"
#include "formats/ConfigurationPack.h"
#include "formats/Packs.h"
#include "formats/SceneFile.h"

using namespace builder;

namespace {

// Gives two lower-case digits per byte in the order of the file, so the 32-bit number 14 appears
// as 0e000000.
std::string Hex(std::string_view bytes) {
    std::string text;
    for (const unsigned char byte : bytes) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

// Joins the fields, so that a test can list them one by one.
std::string Bytes(std::initializer_list<const char*> fields) {
    std::string all;
    for (const char* field : fields) all += field;
    return all;
}

// Splits a container into its sections. It begins with a 32-bit count and a pair of offset and
// size for each section; offsets count from the end of this table, so with 2 sections an offset of
// 0 means byte 4 + 8 * 2 = 20.
std::vector<std::string> Sections(std::string_view bytes) {
    engine::ByteReader reader(bytes);
    const auto count = reader.Read<std::int32_t>();
    std::vector<std::string> sections;
    for (int i = 0; i < count; ++i) {
        const auto offset = reader.Read<std::int32_t>();
        const auto size = reader.Read<std::int32_t>();
        // Copied, because callers pass a temporary that is gone when the sections are compared.
        sections.emplace_back(reader.Part(4 + 8 * count + offset, size));
    }
    EXPECT_TRUE(reader.IsGood());
    return sections;
}

}    // namespace

TEST(Formats, APackTellsItsSizesAndHoldsABrotliBody) {
    const std::string body(1000, 'x');
    const std::string pack = WritePack(body);
    engine::ByteReader reader(pack);
    // The header has three 32-bit numbers: the size of the whole pack with these 12 bytes, 1 for a
    // Brotli body or 0 for a plain one, and the size of the unpacked body.
    EXPECT_EQ(reader.Read<std::int32_t>(), static_cast<int>(pack.size()));
    EXPECT_EQ(reader.Read<std::int32_t>(), 1);
    EXPECT_EQ(reader.Read<std::int32_t>(), 1000);

    // Twice as large as the body, so that output which is too long shows up in `size`.
    std::string back(2000, '\0');
    std::size_t size = back.size();
    ASSERT_EQ(BrotliDecoderDecompress(pack.size() - 12, reinterpret_cast<const std::uint8_t*>(pack.data()) + 12, &size,
                                      reinterpret_cast<std::uint8_t*>(back.data())),
              BROTLI_DECODER_RESULT_SUCCESS);
    EXPECT_EQ(back.substr(0, size), body);

    EXPECT_EQ(Hex(WritePack("ab", false)),
              "0e000000"
              "00000000"
              "02000000"
              "6162");
    EXPECT_THROW(WritePack(std::string(104857600, ' '), false), std::length_error);
}

TEST(Formats, PacksOfFilesDifferInTheLengthOfNames) {
    const std::vector<PackedFile> files = {{"a/b", "XY"}, {"c", "Z"}};
    // A bundle's entry has the name with a 16-bit length, then offset and size of its body, the
    // offset counted from the end of the table. Here the entries take 2 + 3 + 8 = 13 and 2 + 1 + 8
    // = 11 bytes, together 24, or 18 in hex.
    EXPECT_EQ(Hex(JoinBundles(files)), Bytes({"18000000",                                  // the table
                                              "0300", "612f62", "00000000", "02000000",    //
                                              "0100", "63", "02000000", "01000000",        //
                                              "58595a"}));
    // Scripts have 32-bit lengths instead, which adds 2 bytes per entry: 15 + 13 = 28, or 1c in
    // hex.
    EXPECT_EQ(Hex(JoinScripts(files)), Bytes({"1c000000",                                      //
                                              "03000000", "612f62", "00000000", "02000000",    //
                                              "01000000", "63", "02000000", "01000000",        //
                                              "58595a"}));
    // This one carries the 12-byte header of a plain pack and has numbers in place of names: 4 + 2
    // * 12 + 3 = 31 bytes of body and 43 in all.
    EXPECT_EQ(Hex(WriteSmallPicturesPack({{7, "XY"}, {9, "Z"}})), Bytes({"2b000000", "00000000", "1f000000",    //
                                                                         "02000000",                            //
                                                                         "07000000", "00000000", "02000000",    //
                                                                         "09000000", "02000000", "01000000",    //
                                                                         "58595a"}));
    // A signed 16-bit length ends at 32767.
    EXPECT_THROW(JoinBundles({{std::string(40000, 'n'), ""}}), std::length_error);
}

TEST(Formats, StringsAreFoundByNumber) {
    StringTable strings;
    EXPECT_EQ(strings.IdOf("ab"), 0);
    EXPECT_EQ(strings.IdOf("岛"), 1);
    EXPECT_EQ(strings.IdOf("ab"), 0);
    EXPECT_EQ(strings.IdOf(""), -1);
    // After the count comes the start of each string, counted from behind the count: two starts
    // take 8 bytes, so the first string lies at 8 and the second at 8 + 2 = 10. The second has one
    // character but three bytes.
    EXPECT_EQ(Hex(strings.Write()), Bytes({"02000000", "08000000", "0a000000", "6162", "e5b29b"}));
}

TEST(Formats, TheConfigurationHasItsFourteenTablesInOrder) {
    ConfigurationPack pack;
    // Taking these numbers first makes the expected bytes readable: n appears as 00000000 and m as
    // 01000000 where a table stores string numbers, while other fields hold the text itself behind
    // a 16-bit length.
    for (const char* text : {"n", "m"}) pack.strings.IdOf(text);    // 0 and 1
    pack.bundles = {{.name = "n", .md5 = "m", .size = 5, .assetCount = 2, .needs = {"x"}}};
    pack.scriptPacks = {{.name = "n", .md5 = "m", .size = 5, .scriptCount = 2, .bodySize = 9}};
    pack.bundlePacks = {{.name = "p", .md5 = "q", .size = 5, .bundles = {"b", "c"}}};
    pack.assets = {{.guid = "n", .bundle = "m", .name = "n"}};
    pack.downloads[0].normal = {{"n", 3}, {"m", 2}};
    pack.downloads[1].lowMemory = {{"m", 4}};
    pack.renamings = {{"a", "b"}};
    pack.profileRenamings = {{"a", "c"}};
    pack.aliasAtlases = {{.name = "n", .bundle = "m", .sprites = {{"n", "m"}}}};
    pack.preloads[0].normal = {{.bundle = "n", .asset = "m", .level = 2, .type = 3, .sex = 1}};
    pack.smallPicturePacks = {{.name = "l", .md5 = "q", .size = 1}};
    pack.walkGrids = {{.sceneId = 101, .width = 3, .height = 2, .cells = {1, 1, 0, 0, 0, 5}}};

    const std::vector<std::string> sections = Sections(pack.Write());
    // Sections 0 to 11 in order. A table of downloads starts with the counts of its normal and
    // low-memory lists, and the pairs of bundle and level follow. In the renamings, a pair of
    // openprofile markers separates the common names from the profile renamings.
    const std::vector<std::string> expected = {
        Bytes({"02000000", "08000000", "09000000", "6e", "6d"}),
        Bytes({"01000000", "00000000", "01000000", "05000000", "02000000", "01000000", "0100", "78"}),
        Bytes({"01000000", "00000000", "01000000", "05000000", "02000000", "09000000"}),
        Bytes({"01000000", "0100", "70", "0100", "71", "05000000", "02000000", "0100", "62", "0100", "63"}),
        Bytes({"01000000", "00000000", "01000000", "00000000"}),
        Bytes({"02000000", "00000000", "01000000", "02000000", "00000000", "03000000"}),    // sorted by level
        Bytes({"00000000", "01000000", "01000000", "04000000"}),
        Hex(std::string("\1\0a\1\0b\x13\0----openprofile----\x13\0----openprofile----\1\0a\1\0c", 54)),
        Bytes({"00000000", "01000000", "01000000", "00000000", "01000000"}),
        Bytes({"01000000", "00000000", "00000000", "01000000", "0200", "0300", "ffff", "0100"}),
        Bytes({"00000000", "00000000"}),
        Bytes({"01000000", "0100", "6c", "0100", "71", "01000000", "00000000"}),
    };
    ASSERT_EQ(sections.size(), 14u);
    for (std::size_t i = 0; i < expected.size(); ++i) EXPECT_EQ(Hex(sections[i]), expected[i]) << "section " << i;

    const std::vector<std::string> grids = Sections(sections[13]);
    ASSERT_EQ(grids.size(), 2u);
    EXPECT_EQ(Hex(grids[0]), Bytes({"0100", "1200", "65000000", "00000000", "0300", "0200", "03000000", "0000"}));
    // Cells are stored as runs of a length and a value: 1, 1, 0, 0, 0, 5 becomes two of 1, three
    // of 0 and one of 5, and the lengths add up to 3 * 2.
    EXPECT_EQ(Hex(grids[1]), Bytes({"01000000", "03000000", "02000000", "01", "03000000", "00", "01000000", "05"}));
}

TEST(Formats, MaterialsShareTheirValues) {
    StringTable strings;
    MaterialTable materials(strings);
    materials.AddShader("Map/Lit", {.floats = {{"_G", 1.0f}}});
    const MaterialTable::Material roof = {.shader = "Map/Lit",
                                          .renderQueue = 2450,
                                          .keywords = {"A", "B"},
                                          .properties = {.colors = {{"_C", {1, 0, 0, 1}}}},
                                          .textures = {{.property = "_T", .guidId = 7}}};
    EXPECT_EQ(materials.Add(roof), 1);
    // An equal material gets a number of its own, though its record refers to the same values;
    // numbers begin at 1.
    EXPECT_EQ(materials.Add(roof), 2);
    EXPECT_THROW(materials.Add({.shader = "Map/Other"}), std::invalid_argument);
    materials.Name("roof.mat", 2);

    const std::vector<std::string> sections = Sections(materials.Write());
    // Record 0 exists too, with the same bytes, so two materials make three records. The queue
    // 2450 is 0992 in hex and is stored as 9209.
    const std::string record = Bytes({"0000", "0100", "0000", "9209", "01", "0000"});
    const std::vector<std::string> expected = {
        Bytes({"03000000", "0200", "5f47", "00000000", "0200", "5f43", "01000000", "0200", "5f54", "02000000"}),
        Bytes({"01000000", "0000803f", "00000000", "00000000", "0000803f"}),
        Bytes({"02000000", "0100", "0000", "00", "0000803f", "0100", "0100", "01", "00000000"}),
        Bytes({"01000000", "0200", "07000000", "ffffffff"}),
        Bytes({"01000000", "0300", "412042"}),
        Bytes({"01000000", "0700", "4d61702f4c6974", "0000"}),
        "03000000" + record + record + record,
        Bytes({"01000000", "03000000", "02000000"}),
    };
    ASSERT_EQ(sections.size(), 8u);
    for (std::size_t i = 0; i < expected.size(); ++i) EXPECT_EQ(Hex(sections[i]), expected[i]) << "section " << i;
}

TEST(Formats, AMapHasElevenSectionsWithPackedRecords) {
    StringTable strings;
    SceneFile map;
    map.name = "isle_main";
    SceneFile::Renderer house;
    house.layer = 8;
    house.position = {1, 2, 3};
    house.link = 1;
    house.mesh = 4;
    house.material = 5;
    house.hasCollider = true;
    map.renderers = {house, house};
    map.effects.resize(1);
    map.cameras.resize(1);
    map.lights.resize(1);
    map.reflectionProbes.resize(1);
    map.empties.resize(2);
    map.links = {{"house", 1}};
    map.lightmaps = {{3, 4}};

    const std::vector<std::string> sections = Sections(map.Write(strings));
    ASSERT_EQ(sections.size(), 11u);
    // The two renderers take a 32-bit count and 31 bytes each, the two empties a 16-bit count and
    // 15 bytes each. The size of section 0 is left open here, because its pools are checked below.
    const std::vector<std::size_t> sizes = {sections[0].size(), 31,   23 + 8, 4 + 2 * 31, 4 + 24, 4 + 57, 4 + 30, 4 + 35, 35,
                                            2 + 2 * 15,         2 + 6};
    for (std::size_t i = 0; i < sizes.size(); ++i) EXPECT_EQ(sections[i].size(), sizes[i]) << "section " << i;

    engine::ByteReader pools(sections[0]);
    const int triples = pools.Read<std::int16_t>();
    const std::string_view places = pools.ReadBytes(12 * triples);
    const int quadruples = pools.Read<std::int16_t>();
    EXPECT_EQ(pools.Remaining(), 16u * quadruples);

    // Skips the count and the first renderer, which is equal, to show that the second begins right
    // behind it without padding.
    engine::ByteReader record(std::string_view(sections[3]).substr(4 + 31));
    EXPECT_EQ(record.Read<std::int32_t>(), -1);
    EXPECT_EQ(record.Read<std::uint8_t>(), 8);
    // The record holds the index of a triple in the pool and not the position itself.
    const auto position = record.Read<std::int16_t>();
    EXPECT_EQ(Hex(places.substr(12 * position, 12)), Bytes({"0000803f", "00000040", "00004040"}));
    record.ReadBytes(4);
    EXPECT_EQ(record.Read<std::int16_t>(), 1);
    EXPECT_EQ(record.Read<std::int16_t>(), -1);
    EXPECT_EQ(Hex(record.ReadBytes(7)), Bytes({"0a", "00", "0400", "0500", "ff"}));
    record.ReadBytes(2);
    EXPECT_EQ(Hex(record.ReadBytes(7)), Bytes({"00", "00", "01000000", "01"}));
}
