#include "services/sign/sign.h"

#include "services/sign/sign_testing.h"

namespace {

TEST(Sign, NotesWhatItIsAskedToPlay) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main", {.hasCard = true});
    SaveSequence("C:\\Intro.SQX", computer.ConfigOf("Main"), 2);
    CSign& sign = computer.StartSign("Main");
    EXPECT_TRUE(sign.PlaySequence("C:\\Intro.SQX", 0, 3, Store::Yes));
    EXPECT_EQ(sign.State().request.code, uint32_t{LX_PLAY_CONTINUOUS});
    EXPECT_TRUE(sign.loaderWake.IsSet());
}

}  // namespace
