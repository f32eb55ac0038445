// What is proposed for a new sign, up to the lamps.
#include <algorithm>

#include <gtest/gtest.h>

#include "apps/shell/config/download_files.h"
#include "apps/shell/config/output_pieces.h"
#include "services/sign/sign_testing.h"

namespace shell {
namespace {

constexpr char kSequence[] = "C:\\Intro.SQX";

SignDraft Propose(tag_LX_SIGN_COLOR color) {
    SignDraft sign = ReadSign("Main");
    sign.settings.rows = 64;
    sign.settings.columns = 256;
    sign.settings.color = color;
    FitColor(sign.settings);
    sign.settings.device = "\\\\.\\Mavec_0";
    FitDevice(sign.settings);
    FitProtocol(sign.settings);
    sign.settings.epldFile = ProposeDownloadFile(sign.settings).name;
    ProposePieces(sign);
    return sign;
}

TEST(NewSigns, OfEveryFormatPlay) {
    for (int color = LX_MONO1; color < LX_NO_COLOR; ++color) {
        SCOPED_TRACE(kSignColorNames[static_cast<size_t>(color)]);
        signservice::SignComputer computer({.isDriven = true});
        computer.SetSign("With the card", {.hasCard = true});
        const SignDraft sign = Propose(tag_LX_SIGN_COLOR(color));
        CLxRegistry::SetSignConfig("Main", sign.settings);
        CLxRegistry::SetSignOutput("Main", 1, PiecesToStore(sign.settings, sign.outputs[0].pieces));
        platform::WriteWhole("C:\\ORVID\\" + sign.settings.epldFile, kVirtualCardProgram);
        const std::vector picture(BulbBytes(64, 256, tag_LX_SIGN_COLOR(color)), std::byte{0x55});
        signservice::SaveSequence(kSequence, computer.ConfigOf("Main"), 1, [&](int, CLxGphFrame& frame) {
            frame.GphHdr()->holdTime = 60 * kFrameTicksPerSecond;
            std::ranges::copy(picture, frame.BulbData());
        });
        computer.Service().ReadServiceSettings();
        signservice::CSign& service = computer.StartSign("Main");
        computer.Resume();
        platform::Sleep(30'000);
        EXPECT_TRUE(service.PlaySequence(kSequence, LX_PLAY_CONTINUOUS, 0, signservice::Store::No));
        platform::Sleep(10'000);
        const SignPicture shown = computer.CardOf("Main")->Picture();
        EXPECT_EQ(shown.columns, 256u);
        EXPECT_EQ(shown.bulbs, picture);
    }
}

}  // namespace
}  // namespace shell
