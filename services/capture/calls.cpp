/*
 * Registers a function for each call that clients make. Status calls name a file and are led to
 * its capture by a lookup; the others are answered with fixed texts, without regard to the
 * captures.
 */
#include "services/capture/calls.h"

#include <algorithm>

namespace captureservice {

using namespace captureclient;

void AnswerCaptureCalls(platform::CallServer& server, const Captures& captures) {
    // Compares the path exactly, case included. The pointer leads into the list itself, so the
    // list must outlive the server's calls.
    const auto find = [&captures](Text file) {
        const auto found =
            std::ranges::find_if(captures, [&](const auto& capture) { return capture.GetCapturePath() == file; });
        return found == captures.end() ? nullptr : &*found;
    };
    server.Answer(lxcrtdPing, [] {});
    server.Answer(lxcrtdGetInputStatus, find,
                  [](const CLxCRtdCommThread& capture, OutText status) { status = capture.InputStatus(); });
    server.Answer(lxcrtdGetOutputStatus, find,
                  [](const CLxCRtdCommThread& capture, Texts& statuses) { statuses = capture.OutputStatuses(); });

    server.Answer(lxcrtdHello, [](OutText greeting) { greeting = "Hello from LxCRtd service."; });
    server.Answer(lxcrtdGetTestStrings, [](Texts& strings) {
        // Texts of growing length: the first is "1" and 25 times A, the last "7" and 31 times G.
        for (size_t i = 0; i < 7; ++i)
            strings.push_back(std::to_string(i + 1) + std::string(25 + i, static_cast<char>('A' + i)));
    });
    server.Answer(lxcrtdGetSignTestStatus, [](Text file, Texts& statuses) {
        const bool isSecond = file == "C:\\Orvid\\Test2.cpx";
        statuses = {"SS Local: OK", "SS Main: OK", isSecond ? "Error: SS Backup not available" : "SS Backup: OK"};
    });
}

}  // namespace captureservice
