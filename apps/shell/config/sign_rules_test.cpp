// The rules by which the parts of a sign's configuration fit each other.
#include <gmock/gmock.h>

#include "apps/shell/config/download_files.h"
#include "apps/shell/config/output_pieces.h"
#include "apps/shell/config/sign_check.h"
#include "apps/shell/config/sign_windows.h"
#include "libs/commondlg/signs/window_places.h"
#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"

namespace shell {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// A Mavec name ends in the number of the card. A Tolan name has the card before the underscore and
// the channel, counted from 0, behind it.
constexpr char kMavec[] = "\\\\.\\Mavec_0", kTolan[] = "\\\\.\\Tolan0_0", kSepra[] = "\\\\.\\Sepra_0";

// Whatever is not named here keeps its default, such as the first output and the orientation.
SignSettings Sign(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color, const char* device, uint32_t dodeType) {
    return {.rows = rows, .columns = columns, .color = color, .device = device, .dodeType = dodeType};
}

TEST(SignRules, SizesAreThoseThatSignsHave) {
    // Each typed number is tried as rows and as columns. Halfway values go up: 12 lies between 8
    // and 16 rows and gives 16, while 11 gives 8. For columns the step is 16, so 20 gives 16 and
    // 24 gives 32. The last number would be negative as an int and shows that the limit is applied
    // before the cast.
    const struct {
        uint32_t typed, rows, columns;
    } kCases[] = {{0, 7, 16},         {7, 7, 16},           {11, 8, 16},
                  {12, 16, 16},       {20, 24, 16},         {24, 24, 32},
                  {3000, 2048, 3008}, {20000, 2048, 16384}, {0xFFFFFFFF, 2048, 16384}};
    for (const auto& [typed, rows, columns] : kCases) {
        SignSettings sign{.rows = typed, .columns = typed};
        FitSize(sign);
        EXPECT_EQ(sign.rows, rows) << typed;
        EXPECT_EQ(sign.columns, columns) << typed;
    }
}

TEST(SignRules, OutputsFollowTheDevice) {
    // All cases start from protocol 2 and four outputs in a quad. Tolan0_2 begins at output 3,
    // which leaves room for outputs 3 and 4 only. Without a device the settings stay as they were.
    const struct {
        const char* device;
        uint32_t outputs, first, dodeType;
    } kCases[] = {{kSepra, 0, 1, 1}, {kMavec, 1, 1, 2}, {kTolan, 4, 1, 3}, {"\\\\.\\Tolan0_2", 2, 3, 3}, {"", 4, 1, 2}};
    for (const auto& [device, outputs, first, dodeType] : kCases) {
        SCOPED_TRACE(device);
        SignSettings sign{.device = device, .dodeType = 2, .outputCount = 4, .orientation = LX_OUTPUTS_QUAD};
        FitDevice(sign);
        EXPECT_EQ(sign.outputCount, outputs);
        EXPECT_EQ(sign.firstOutput, first);
        EXPECT_EQ(sign.dodeType, dodeType);
        // A quad survives only with all four outputs.
        EXPECT_EQ(sign.orientation, outputs == 4 ? LX_OUTPUTS_QUAD : LX_OUTPUTS_VERTICAL);
    }
}

TEST(SignRules, ProtocolsFollowTheCard) {
    // The Sepra card forces protocol 1 in spite of the 3 given here. The Mavec card accepts each
    // protocol, so FitDevice leaves the 1 alone, and it is FitProtocol that raises it to 3 for
    // this colour.
    SignSettings sign = Sign(32, 96, LX_RGB16M, kSepra, 3);
    FitDevice(sign);
    EXPECT_EQ(sign.dodeType, 1u);
    sign.device = kMavec;
    FitDevice(sign);
    FitProtocol(sign);
    EXPECT_EQ(sign.dodeType, 3u);
}

TEST(SignRules, DownloadFilesAreProposedAndChecked) {
    platform::TestRoot root;
    platform::MakeFolder("C:\\Orvid");
    const char tooLarge[] = "This sign is too large for the DODE1 or DODE2 sign protocol.";
    // Sizes decide as well as colours: 80, 300 and 2000 columns of the same single-colour sign
    // lead to three different files. With 256 rows the widest one gets no file but a fault. The
    // Sepra sign has neither a file nor a fault.
    const struct {
        SignSettings sign;
        const char* file;
        const char* fault;
        uint32_t sectionRows, sectionColumns;
    } kCases[] = {
        {Sign(16, 80, LX_MONO1, kMavec, 1), "C256P1a.mav", "", 128, 256},
        {Sign(16, 300, LX_MONO1, kMavec, 2), "C512P1a.mav", "", 64, 512},
        {Sign(16, 2000, LX_MONO1, kMavec, 2), "R128P1a.mav", "", 128, 256},
        {Sign(256, 2000, LX_MONO1, kMavec, 2), "", tooLarge, 128, 256},
        {Sign(64, 256, LX_QUAD64K, kMavec, 3), "QUADP4a.mav", "", 128, 64},
        {Sign(64, 256, LX_RGB64, kMavec, 3), "RGBP6O24a.mav", "", 64, 256},
        {Sign(64, 256, LX_RGB32KB, kMavec, 3), "RGBB16O24a.mav", "", 64, 256},
        {Sign(64, 256, LX_TRI256, kMavec, 3), "RGP8a.mav", "", 128, 128},
        {Sign(64, 256, LX_RGB16M, kTolan, 3), "RGB.tol", "", 64, 256},
        {Sign(64, 256, LX_MONO4, kSepra, 1), "", "", 32, 256},
    };
    for (const auto& [sign, file, fault, sectionRows, sectionColumns] : kCases) {
        SCOPED_TRACE(testing::Message() << sign.device << " " << sign.color << " " << sign.columns);
        const ProposedFile proposed = ProposeDownloadFile(sign);
        EXPECT_EQ(proposed.name, file);
        EXPECT_EQ(proposed.fault, fault);
        // The sign is const in the table, so a copy takes the proposed file before its section is
        // asked for.
        SignSettings loading = sign;
        loading.epldFile = proposed.name;
        EXPECT_EQ(SectionOf(loading).rows, sectionRows);
        EXPECT_EQ(SectionOf(loading).columns, sectionColumns);
        // Without a name there is no file to look for, but the section has been checked by then.
        if (proposed.name.empty()) continue;
        // The same name is checked before and after the file is written, so the file alone makes
        // the difference. One line of content is enough.
        EXPECT_EQ(DownloadFileFault(loading, "C:\\Orvid"), "The EPLD download file does not exist.");
        platform::WriteWhole("C:\\Orvid\\" + proposed.name, ":00000001FF\n");
        EXPECT_EQ(DownloadFileFault(loading, "C:\\Orvid"), "");
        EXPECT_THAT(DownloadFiles(loading, "C:\\Orvid"), testing::Contains(proposed.name));
    }

    const char wrongPlanes[] = "The number of pages in the download file name is not valid for the sign type.";
    const char wrongPrefix[] = "The EPLD download file name prefix is not valid for the sign type.";
    // None of these files is in the folder, and yet the fault concerns the name. The name is
    // therefore judged before the file is looked for.
    const struct {
        SignSettings sign;
        const char* file;
        const char* fault;
    } kWrong[] = {
        {Sign(16, 80, LX_MONO1, kMavec, 1), "C256P2a.mav", wrongPlanes},
        {Sign(16, 80, LX_MONO1, kMavec, 1), "MONOP1a.mav", wrongPrefix},
        {Sign(16, 80, LX_MONO1, kMavec, 1), "CUSTOMP1.MAV", "This EPLD download file is not valid for the sign type."},
        {Sign(64, 256, LX_TRI3, kMavec, 3), "RGBP2a.mav", wrongPrefix},
        {Sign(64, 256, LX_RGB32KB, kMavec, 3), "RGBP16a.mav", wrongPlanes},
    };
    // Taken by value, because the loop sets the file of a const table entry.
    for (auto [sign, file, fault] : kWrong) {
        sign.epldFile = file;
        EXPECT_EQ(DownloadFileFault(sign, "C:\\Orvid"), fault) << file;
    }
}

TEST(SignRules, OutputsShareTheSign) {
    struct Size {
        uint32_t rows, columns;
        bool operator==(const Size&) const = default;
    };
    // The first case ignores the chosen 16 x 16, since a single output has to cover the whole
    // sign. Otherwise the last output takes what the others leave: 112 rows give 64 and 48, and 40
    // rows on four outputs give 8, 8, 8 and 16. With 24 rows nothing is left for the fourth. In
    // the quad the chosen 32 rows hold for the upper pair, the lower pair gets 48, and the columns
    // not yet chosen become 80 each.
    const struct {
        uint32_t rows, columns, outputs;
        tag_LX_OUTPUT_ORIENTATION orientation;
        std::vector<Size> chosen, expected;
    } kCases[] = {
        {64, 320, 1, LX_OUTPUTS_VERTICAL, {{16, 16}}, {{64, 320}}},
        {112, 160, 2, LX_OUTPUTS_VERTICAL, {}, {{64, 160}, {48, 160}}},
        {64, 208, 2, LX_OUTPUTS_HORIZONTAL, {}, {{64, 112}, {64, 96}}},
        {24, 80, 4, LX_OUTPUTS_VERTICAL, {}, {{8, 80}, {8, 80}, {8, 80}, {0, 80}}},  // too small
        {40, 80, 4, LX_OUTPUTS_VERTICAL, {}, {{8, 80}, {8, 80}, {8, 80}, {16, 80}}},
        {64, 80, 3, LX_OUTPUTS_VERTICAL, {}, {{24, 80}, {24, 80}, {16, 80}}},
        {64, 80, 2, LX_OUTPUTS_VERTICAL, {{96, 80}}, {{32, 80}, {32, 80}}},  // the sign has shrunk
        {80, 160, 4, LX_OUTPUTS_QUAD, {{32, 0}}, {{32, 80}, {32, 80}, {48, 80}, {48, 80}}},
    };
    for (const auto& [rows, columns, outputs, orientation, chosen, expected] : kCases) {
        SCOPED_TRACE(testing::Message() << rows << " x " << columns << " on " << outputs);
        SignDraft sign{"North", Sign(rows, columns, LX_MONO1, kTolan, 3), {}};
        sign.settings.outputCount = outputs;
        sign.settings.orientation = orientation;
        // Outputs beyond the chosen ones keep sizes of 0, which means that nobody has chosen them.
        for (size_t i = 0; i < chosen.size(); ++i)
            sign.outputs[i] = {.rows = chosen[i].rows, .columns = chosen[i].columns, .pieces = {}};
        const auto free = FitOutputs(sign);
        std::vector<Size> sizes;
        for (size_t i = 0; i < expected.size(); ++i) sizes.push_back({sign.outputs[i].rows, sign.outputs[i].columns});
        EXPECT_EQ(sizes, expected);
        // The rows of the first output can be chosen only where outputs share the rows, that is
        // with more than one output and not side by side.
        EXPECT_EQ(free[0].rows, outputs > 1 && orientation != LX_OUTPUTS_HORIZONTAL);
        // The size of the last output follows from the others, so neither of its numbers is free.
        // With one output the first is also the last.
        EXPECT_FALSE(free[expected.size() - 1].rows || free[expected.size() - 1].columns);
    }
}

TEST(SignRules, OutputsAreCutIntoPieces) {
    const auto cut = [](uint32_t rows, uint32_t columns, const PieceSizes& sizes) {
        OutputDraft output{.rows = rows, .columns = columns, .pieces = {}};
        CutOutput(output, sizes);
        // The lists have a fixed length and end at the first 0, so only the numbers before it are
        // compared.
        const auto used = [](const auto& list) { return std::vector(list.begin(), std::ranges::find(list, 0u)); };
        return std::vector{used(output.pieces.rowList), used(output.pieces.columnList), used(*output.pieces.sections)};
    };
    using List = std::vector<uint32_t>;
    // The 1000 columns need four sections of at most 304. They come out nearly even, as three of
    // 256 and one of 232, and not as three full ones with a remainder of 88.
    EXPECT_THAT(cut(80, 1000, {304, 32, 512}), ElementsAre(List{32, 32, 16}, List{512, 488}, List{256, 256, 256, 232}));
    // An output without columns yet still gets its rows cut, but no columns or sections.
    EXPECT_THAT(cut(64, 0, {304, 32, 64}), ElementsAre(List{32, 32}, IsEmpty(), IsEmpty()));
    // Sizes of 0 set no limit: rows and columns stay whole, and there are no sections.
    EXPECT_THAT(cut(64, 64, {0, 0, 0}), ElementsAre(List{64}, List{64}, IsEmpty()));

    // Blanks separate numbers as well as commas do, so the last list counts as four numbers. 7 is
    // allowed although it is no multiple of 8, while 12 is not.
    const struct {
        const char* list;
        const char* fault;
    } kLists[] = {{"16, 16,7", ""},
                  {"", ""},
                  {"16, 12", "The value 12 is not on a 8 boundary!"},
                  {"4096", "Enter a whole number from 0 to 2048."},
                  {"16, x", "Enter numbers with commas between them."},
                  {"8 8 8 8", "Enter no more than 3 numbers."}};
    for (const auto& [list, fault] : kLists) EXPECT_EQ(ListFault(list, 3, kRowPieces), fault) << list;
}

TEST(SignRules, PiecesFollowTheSignUnlessSomebodyHasCutThem) {
    platform::TestRoot root;
    // The first are the pieces that would be proposed for 16 x 256, the second have their rows cut
    // differently, and the third stand for nothing stored at all.
    const SignOutputSettings usual{{16}, {256}, std::array<uint32_t, 16>{}}, byHand{{8, 8}, {256}, {}}, none;
    const struct {
        // In the second case only the rows were changed, so they stay at 8 and 8 while the columns
        // still follow the sign from 256 to 512. Where nothing was stored, nothing is found
        // afterwards either.
        SignOutputSettings stored, expected;
    } kCases[] = {{usual, {{64}, {512}, std::array<uint32_t, 16>{}}}, {byHand, {{8, 8}, {512}, {}}}, {none, none}};
    for (const auto& [stored, expected] : kCases) {
        SignSettings settings = Sign(16, 256, LX_MONO1, kMavec, 1);
        settings.epldFile = ProposeDownloadFile(settings).name;
        // Clears what the case before has left, since all of them use the same sign.
        platform::ReplaceSettings(platform::Hive::Machine, CLxRegistry::BuildRegistryKey("Signs", "North"), {});
        CLxRegistry::SetSignConfig("North", settings);
        if (stored != none) CLxRegistry::SetSignOutput("North", 1, stored);
        // Goes through the same two steps as SignPage::Accept, on its own copy of the draft.
        const auto agree = [](SignDraft sign) {
            ProposePieces(sign);
            EXPECT_TRUE(StoreOutput(sign, 0));
        };
        // An unchanged stamp shows that proposing and storing wrote nothing, even if the values
        // would have been the same.
        const uint64_t stamp = platform::SettingsStamp(platform::Hive::Machine);
        agree(ReadSign("North"));
        EXPECT_EQ(platform::SettingsStamp(platform::Hive::Machine), stamp) << "whoever only looks changes nothing";

        SignDraft larger = ReadSign("North");
        larger.settings.rows = 64;
        larger.settings.columns = 512;
        // The file has to be proposed again for the new size before the pieces are, as a sign of
        // 512 columns may need another one.
        larger.settings.epldFile = ProposeDownloadFile(larger.settings).name;
        agree(larger);
        SignOutputSettings found;
        CLxRegistry::GetSignOutput("North", 1, found);
        EXPECT_EQ(found.rowList, expected.rowList);
        EXPECT_EQ(found.columnList, expected.columnList);
    }
}

TEST(SignRules, SignsThatWouldNotLightAreTold) {
    platform::TestRoot root;
    // Starting at output 2 with two outputs, South occupies channels 1 and 2 of card 1. That is
    // why a sign on Tolan1_2 clashes with it although South is named after channel 1.
    CLxRegistry::SetSignConfig("South", {.device = "\\\\.\\Tolan1_1", .outputCount = 2, .firstOutput = 2});
    // One covers all 16 rows of the sign, the other only 8 of them.
    const SignOutputSettings whole{{16}, {80}, {}}, tooFew{{8}, {80}, {}};
    // No download file is written, so the Tolan sign fails for want of one. The pieces that are
    // too few pass without a card, since then nothing is checked. Empty pieces pass under protocol
    // 3. Mavec_7 and Mavec_8 lie on either side of the limit of eight cards, which count from 0.
    const struct {
        const char* device;
        uint32_t rows, columns;
        tag_LX_SIGN_COLOR color;
        SignOutputSettings pieces;
        const char* fault;
    } kCases[] = {
        {kMavec, 16, 80, LX_RGB16M, whole, ""},
        {kMavec, 16, 80, LX_RGB16M, {}, ""},
        {kTolan, 16, 80, LX_RGB16M, whole, "does not exist"},
        {"\\\\.\\Tolan1_2", 16, 80, LX_RGB16M, whole, "\"South\" is on that output of the card"},
        {"", 16, 80, LX_RGB16M, tooFew, ""},
        {kMavec, 16, 80, LX_RGB16M, tooFew, "pieces of Output1 do not make up its part"},
        {"\\\\.\\Mavec_7", 16, 80, LX_RGB16M, whole, ""},
        {"\\\\.\\Mavec_8", 16, 80, LX_RGB16M, whole, "first 8 Mavec cards"},
        {kMavec, 512, 512, LX_RGB16M, {{512}, {512}, {}}, "too large for its card"},
    };
    for (const auto& [device, rows, columns, color, pieces, fault] : kCases) {
        SignDraft sign{"North", Sign(rows, columns, color, device, 3), {}};
        sign.settings.epldFile = ProposeDownloadFile(sign.settings).name;
        // An empty `proposed` marks the pieces as changed by somebody. Otherwise ProposePieces
        // could replace them and the faulty ones would not reach the check.
        sign.outputs[0] = {.rows = rows, .columns = columns, .pieces = pieces, .proposed = {}};
        const std::string found = LightFault(sign, "C:\\Orvid");
        // Each text contains the empty one, so this line alone would accept a fault where none is
        // expected. The next line rules that out.
        EXPECT_THAT(found, testing::HasSubstr(fault)) << device;
        EXPECT_EQ(found.empty(), *fault == 0) << device;
    }
}

TEST(SignRules, SectionsThatWereNeverStoredAreProposed) {
    platform::TestRoot root;
    CLxRegistry::SetSignConfig("North", Sign(64, 704, LX_RGB16M, kTolan, 3));
    // The empty last value means that no sections were stored, as opposed to a list of zeros.
    CLxRegistry::SetSignOutput("North", 1, {{64}, {704}, {}});
    SignDraft sign = ReadSign("North");
    CompletePieces(sign, 0);
    // A third of 704 is a little under 235, so two sections of 240 are followed by the remaining
    // 224.
    EXPECT_EQ(sign.outputs[0].pieces.sections, (std::array<uint32_t, 16>{240, 240, 224}));
}

TEST(SignRules, WindowsStandWhereTheCardCanPutThem) {
    platform::TestRoot root;
    // The source for the window has 32 rows and 80 columns, and its colour is left at the default.
    CLxRegistry::SetSignConfig("South", {.rows = 32, .columns = 80});
    const SignSettings quad{.rows = 64, .columns = 160, .color = LX_QUAD16};
    const WindowRange range = RangeOfWindow(quad, "South");
    // From row -29 the 32 rows of South reach down to row 2, so its last two rows are still seen
    // on the sign.
    EXPECT_EQ(range.leastRow, -29);
    EXPECT_EQ(range.leastColumn, -72);
    // Without a source there is nothing that could reach in from the left, so the window starts at
    // column 1.
    EXPECT_EQ(RangeOfWindow(quad, "").leastColumn, 1);
    // Quad signs take odd rows only, so 4 becomes 5, while a single-colour sign keeps it.
    EXPECT_EQ(NearestWindowRow(LX_QUAD16, 4), 5);
    EXPECT_EQ(NearestWindowRow(LX_MONO1, 4), 4);
    // Columns count from 1 in steps of 8, giving 1, 9, 17 and so on. 5 lies halfway and goes up to
    // 9, and the rule goes on below 1, where -72 becomes -71.
    for (const auto& [typed, column] : {std::pair(4, 1), {5, 9}, {9, 9}, {12, 9}, {13, 17}, {-72, -71}})
        EXPECT_EQ(NearestWindowColumn(typed), column) << typed;
    EXPECT_EQ(NextWindowPlace(9, 8), 17);
    EXPECT_EQ(NextWindowPlace(17, -8), 9);
    // On a quad sign a step of 1 moves by two rows. A step of 8 goes from 5 to 9, the next place
    // of the grid, and not to 13. Steps beyond 63 or -29 leave the row where it is.
    const struct {
        tag_LX_SIGN_COLOR color;
        int row, step, next;
    } rows[] = {{LX_QUAD16, 5, 1, 7},   {LX_QUAD16, 5, -1, 3},     {LX_QUAD16, 5, 8, 9},
                {LX_QUAD16, 63, 1, 63}, {LX_QUAD16, -29, -1, -29}, {LX_MONO1, 5, 1, 6}};
    for (const auto& [color, row, step, next] : rows) EXPECT_EQ(NextWindowRow(color, range, row, step), next) << row;
    // 153 is the last column from which eight more fit into 160, so the step of 32 from 145 stops
    // there.
    for (const auto& [column, step, next] : {std::tuple(145, 8, 153), {153, 8, 153}, {145, 32, 153}, {-71, -8, -71}})
        EXPECT_EQ(NextWindowColumn(range, column, step), next) << column;
    EXPECT_EQ(WindowFault({"South", 4, 9, true}, quad),
              "For Quad color signs, window row position must be on odd boundary.");
    EXPECT_EQ(WindowFault({"South", 5, 10, true}, quad),
              "Window column position must be on a boundary of 8. (1 based).");
    // Places left of the sign and above it are valid as long as they lie on the grid.
    EXPECT_EQ(WindowFault({"South", -29, -71, true}, quad), "");

    CLxRegistry::SetSignConfig("East", {.color = LX_RGB64});
    CLxRegistry::SetSignConfig("West", {.color = LX_MONO64});
    // The names come in alphabetical order, although South was stored before East.
    EXPECT_THAT(WindowSources({"North", {.color = LX_RGB64}, {}}), ElementsAre("East", "South", "West"));
    // A sign with four levels of one colour does not get the sources of 64 levels.
    EXPECT_THAT(WindowSources({"north", {.color = LX_MONO4}, {}}), ElementsAre("South"));
    CLxRegistry::SetSignConfig("Hall", {.color = LX_RGB16MB});
    EXPECT_THAT(WindowSources({"North", {.color = LX_RGB16MB}, {}}), ElementsAre("Hall")) << "no others are seen on it";
    // South, stored without a colour, is offered here but not for the sign before, and Hall is the
    // reverse.
    EXPECT_THAT(WindowSources({"North", {.color = LX_RGB16M}, {}}), ElementsAre("South"));
}

}  // namespace
}  // namespace shell
