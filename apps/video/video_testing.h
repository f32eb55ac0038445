// The tools beside a sign service that is a program of its own, and the video unit of its sign.
#pragma once

#include <QTest>
#include <string>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/testing/video_unit.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/card/program_testing.h"
#include "services/sign/sign_testing.h"

namespace video {

class VideoUnitTest : public testing::Test {
protected:
    void StartService(const signservice::TestSign& sign = {.rows = 64, .columns = 128, .color = LX_RGB16M}) {
        m_computer.SetSign("Main", sign);
        signservice::SuiteKey("Signs\\Main").SetText("RAVEX_Port", "COM5");
        m_service.Start();
    }
    ~VideoUnitTest() override { platform::FinishWork(); }

    template <class Condition>
    static void Await(const char* what, const Condition& condition) {
        ASSERT_TRUE(QTest::qWaitFor(condition, 30'000)) << what;
    }

    signservice::SignComputer m_computer;
    VirtualVideoUnit m_unit{"COM5"};
    signservice::SignServiceProgram m_service;
};

}  // namespace video
