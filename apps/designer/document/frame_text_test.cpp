/*
 * Checks the wording of transmit, command and include frames made in a real sequence file, down to
 * the blanks and tabs. The lists are read once empty and once filled, since the two end
 * differently.
 */
#include "apps/designer/document/frame_text.h"

#include "apps/designer/designer_testing.h"
#include "libs/datafile/command_frame.h"
#include "libs/datafile/include_frame.h"

namespace designer {
namespace {

TEST_F(DesignerTest, FramesWithoutPicturesAreToldInWords) {
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate(PathFor("16x80.Mono1.I"), 16, 80, LX_MONO1, LX_INCANDESCENT));
    // The array of five takes just a four-letter code with its closing zero; anything longer or
    // shorter does not compile.
    const auto add = [&](const char(&kind)[5]) { return file.Frame(file.AddFrame(FourCC(kind), -1)); };

    auto& transmit = dynamic_cast<CLxTxdFrame&>(*add("txd "));
    transmit.TxdFrame()->output = 2;
    // At 120 ticks a second, 180 are 1.500 seconds.
    transmit.TxdFrame()->holdTime = 180;
    transmit.TxdFrame()->byteCount = 20;
    std::memcpy(transmit.TxdFrame()->description, "Chime", 6);
    // Bytes 0 and 1 have no character and show as dots, then 'A' + 2 gives C; the last four of the
    // 20 make a second line with twelve blanks.
    for (uint8_t i = 0; i < 20; ++i) transmit.TxdFrame()->data[i] = static_cast<uint8_t>(i < 2 ? i : 'A' + i);
    EXPECT_EQ(TextOf(transmit),
              "Transmit Frame \nUse Frame Properties to edit.\n\n"
              "Description = Chime \nOutput = 3 \nHold Time = 1.500 \nBytes = 20 \n"
              "..CDEFGHIJKLMNOP\t00 01 43 44 45 46 47 48 \t49 4A 4B 4C 4D 4E 4F 50 \t\n"
              "QRST            \t51 52 53 54 \n");

    auto& commands = dynamic_cast<CLxCmdFrame&>(*add("cmd "));
    EXPECT_TRUE(TextOf(commands).ends_with("Commands:\n<none>"));
    commands.AddCommand("DIM 5");
    commands.AddCommand("STOP");
    EXPECT_TRUE(TextOf(commands).ends_with("Commands:\n1. DIM 5\n2. STOP\n"));

    auto& includes = dynamic_cast<CLxIncFrame&>(*add("inc "));
    EXPECT_TRUE(TextOf(includes).ends_with("Included Sequences:\n <none>"));
    includes.AddField();
    includes.SetFieldPath(0, "Logo.SQX");
    includes.EnableField(0, false);
    EXPECT_TRUE(TextOf(includes).ends_with(" \xB7 Disabled   Logo.SQX\n"));
}

}  // namespace
}  // namespace designer
