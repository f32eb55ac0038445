/*
 * Stores settings in the registry of a simulated computer and checks what ReadSignConfig makes of
 * them. One test goes through values at and beyond the limits, the other through the lists of
 * rows, columns and sections that each output has under names of its own.
 */
#include "services/sign/sign_config.h"

#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

TEST(SignConfig, TakesOnlyWhatASignCanBe) {
    SignComputer computer;
    // Nothing is stored under this name, so the presets come out.
    const SignConfig preset = ReadSignConfig("None");
    EXPECT_EQ(preset.rows, 64u);
    EXPECT_EQ(preset.columns, 128u);
    EXPECT_EQ(preset.maxFrameRate, 30u);
    EXPECT_TRUE(preset.runsCommands);

    const struct {
        const char* name;
        uint32_t stored;
        // Null for the gamma case, since a pointer to member can't name one element of an array;
        // the check then reads gammas[3].
        uint32_t SignConfig::*value;
        uint32_t read;
    } cases[] = {
        {"Rows", 0, &SignConfig::rows, 1},
        {"Rows", 7, &SignConfig::rows, 7},
        {"Rows", 4'000'000'000, &SignConfig::rows, 2048},
        {"Cols", 80, &SignConfig::columns, 80},
        {"Cols", 88, &SignConfig::columns, 96},
        {"Cols", 0xFFFFFFFF, &SignConfig::columns, 16384},
        {"Outputs", 0, &SignConfig::outputCount, 1},
        {"Outputs", 5, &SignConfig::outputCount, 4},
        {"Buffer_Frames", 3, &SignConfig::bufferFrames, 8},
        {"Buffer_Frames", 0xFFFFFFFF, &SignConfig::bufferFrames, 5000},
        {"MaxFrameRate", 0, &SignConfig::maxFrameRate, 30},
        {"MaxFrameRate", 5000, &SignConfig::maxFrameRate, 1000},
        {"RTDDimmingInput", 16, &SignConfig::rtdDimmingInput, 16},
        {"DimmingGammaNight", 28, nullptr, 28},
    };
    auto key = SuiteKey("Signs\\Main");
    for (const auto& one : cases) {
        // Values stay stored from case to case, which does no harm because each case looks only at
        // its own.
        key.SetNumber(one.name, one.stored);
        const SignConfig config = ReadSignConfig("Main");
        EXPECT_EQ(one.value ? config.*one.value : config.gammas[3], one.read) << one.name << " " << one.stored;
    }

    // Packed pixels have no words to fill.
    key.SetNumber("Cols", 88);
    key.SetNumber("Color_Tech", LX_RGB32KB);
    // The same 88 gave 96 above, where the color was not packed.
    EXPECT_EQ(ReadSignConfig("Main").columns, 88u);
    EXPECT_EQ(ReadSignConfig("Main").BitsPerBulb(), 16u);
}

TEST(SignConfig, EachOutputHasItsLists) {
    SignComputer computer;
    auto key = SuiteKey("Signs\\Main");
    key.SetNumber("Outputs", 3);
    key.SetText("RowList", "8, 8");
    key.SetText("ColList", "48 32");
    key.SetText("RowList2", "16");
    key.SetText("ColList2", "16,16");
    key.SetText("Section2", "1, 2");
    const auto outputs = ReadSignConfig("Main").outputs;
    // The first three entries are enough to show where a list ends and the zeros begin.
    auto begin = [](const auto& list) { return std::vector<uint32_t>(list.begin(), list.begin() + 3); };
    using Numbers = std::vector<uint32_t>;
    EXPECT_EQ(begin(outputs[0].rowList), (Numbers{8, 8, 0}));
    EXPECT_EQ(begin(outputs[0].columnList), (Numbers{48, 32, 0}));
    // Without a section list there is one section of 48 + 32 = 80 columns.
    EXPECT_EQ(begin(outputs[0].sections), (Numbers{80, 0, 0}));
    EXPECT_EQ(begin(outputs[1].rowList), (Numbers{16, 0, 0}));
    EXPECT_EQ(begin(outputs[1].columnList), (Numbers{16, 16, 0}));
    EXPECT_EQ(begin(outputs[1].sections), (Numbers{1, 2, 0}));
    // This output has no lists at all, so its single section is 0 wide.
    EXPECT_EQ(begin(outputs[2].sections), (Numbers{0, 0, 0}));
}

}  // namespace

}  // namespace signservice
