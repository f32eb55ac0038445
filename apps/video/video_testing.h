// The sign service with one sign and its video unit, whose minutes pass in an instant.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/testing/video_unit.h"
#include "libs/signclient/signclient.h"
#include "platform/link/call_server.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/sign_calls.h"
#include "services/sign/sign_testing.h"

namespace video {

class VideoUnitTest : public testing::Test {
protected:
    // The sign and its port are set before the sign starts, and calls are accepted last. The
    // default port is the one where the simulated unit is.
    void StartService(const signservice::TestSign& sign, std::string_view port = "COM5") {
        CLxRegistry::SetRegistryServers("C:\\Orvid\n");  // of the service "Local"
        m_computer.SetSign("Main", sign);
        signservice::SuiteKey("Signs\\Main").SetText("RAVEX_Port", port);
        m_computer.StartSign("Main");
        m_computer.Resume();
        signservice::StartRpcServer(m_calls, m_computer.Service());
    }
    ~VideoUnitTest() override {
        // Work of the windows may still call the service, so it ends first; then calls stop, and
        // the service after them.
        platform::FinishWork();
        signservice::StopRpcServer(m_calls, m_computer.Service());
        m_computer.Service().SignalStop();
    }

    signservice::SignComputer m_computer{{.isDriven = true}};
    VirtualVideoUnit m_unit{"COM5"};
    // Declared last and so destroyed first, while the service still exists.
    platform::CallServer m_calls{signclient::kSignService};
};

}  // namespace video
