// What it costs to watch a sign of 512 x 1024 bulbs in 16 million colours that shows 30 pictures a second: in the
// monitor and in the service that it asks, by thread. The yardstick is one copy of every picture.
#include <QEvent>
#include <QEventLoop>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "apps/viewers/monitor/main_frame.h"
#include "bench/processor_time.h"
#include "bench/timing.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/program.h"
#include "platform/window/standard_commands.h"
#include "platform/window/window_timer.h"
#include "services/sign/card/program_testing.h"
#include "services/sign/sign_testing.h"

namespace {

using namespace signservice;

constexpr int kSeconds = 5;

// Returning false passes the event on, so the view still paints while it is counted. Qt removes a
// filter from the watched object when the filter is destroyed, so one may live on the stack of
// Watch().
struct PaintCount : QObject {
    int count = 0;
    bool eventFilter(QObject*, QEvent* event) override {
        count += event->type() == QEvent::Paint;
        return false;
    }
};

// Several programs of that name may run, so the environment must also contain the value of
// ORVID_ROOT that this process has. That variable has to be set here, since the search needs a
// string. Without a match the answer is "self", which /proc resolves to the calling process.
std::string ProcessOf(const std::string& program) {
    for (const auto& process : std::filesystem::directory_iterator("/proc")) {
        std::string name, environment;
        std::getline(std::ifstream(process.path() / "comm"), name);
        if (name != program) continue;
        // The entries of environ are separated by zero bytes, not line ends, so one getline takes
        // in the variables up to the first line end within a value.
        std::getline(std::ifstream(process.path() / "environ"), environment);
        if (environment.find(std::getenv("ORVID_ROOT")) != environment.npos) return process.path().filename();
    }
    return "self";
}

// Runs the event loop while waiting. A plain sleep would keep the window from painting and its
// timers from firing, and there would be nothing to measure.
void Wait(int milliseconds) {
    QEventLoop loop;
    platform::WindowTimer end([&] { loop.quit(); });
    end.StartOnce(milliseconds);
    loop.exec();
}

void Print(const char* name, const std::map<std::string, double>& before, const std::map<std::string, double>& after,
           int pictures, double copy) {
    std::string threads;
    double all = 0;
    for (const auto& [thread, seconds] : after) {
        // A thread that began during the measurement counts from 0. One that ended meanwhile is
        // missing from the later map and is left out.
        const double used = seconds - (before.contains(thread) ? before.at(thread) : 0);
        all += used;
        // Lists threads above half a percent of a processor, which is 0.025 s in 5 s. The sum has
        // the smaller ones too, so it can exceed what is listed.
        if (used > 0.005 * kSeconds) threads += platform::Format("  %s %.3f", thread.c_str(), used / kSeconds);
    }
    std::printf("  %-8s %.3f processors, %.0f copies a picture:%s\n", name, all / kSeconds, all / pictures / copy,
                threads.c_str());
}

void Watch(const char* how, monitor::CMainFrame& window, const std::string& service) {
    PaintCount paints;
    platform::Control<BulbView>(window, monitor::CMainFrame::kSignView)->viewport()->installEventFilter(&paints);
    // Lets the window settle after a change of size or zoom. The paints of this second are then
    // dropped, so that the count covers the same time as the processor readings.
    Wait(1000);
    paints.count = 0;
    const auto monitorBefore = ProcessorSeconds(), serviceBefore = ProcessorSeconds(service);
    Wait(kSeconds * 1000);
    const auto monitorAfter = ProcessorSeconds(), serviceAfter = ProcessorSeconds(service);

    // The size of one picture: 512 * 1024 bulbs of 3 bytes, 1,572,864 bytes.
    std::vector<char> from(512 * 1024 * 3), to(from.size());
    // Lets the address escape, so that the compiler has to take the copied bytes as used.
    benchmark::DoNotOptimize(to.data());
    const double copy = BestSeconds([&] { std::memcpy(to.data(), from.data(), from.size()); });
    // A division of whole numbers: 152 paints in 5 s are printed as 30.
    std::printf("%s: %d pictures a second\n", how, paints.count / kSeconds);
    Print("monitor", monitorBefore, monitorAfter, paints.count, copy);
    Print("service", serviceBefore, serviceAfter, paints.count, copy);
}

}  // namespace

int main(int argc, char** argv) {
    // Has to come before the Program, because Qt chooses its platform when the application is
    // created. The last argument, 0, leaves a value from the environment in force.
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    platform::Program program(argc, argv, "Benchmark", "Benchmark");
    SignComputer computer;
    computer.SetSign("Main", {512, 1024, LX_RGB16M});
    SaveSequence("C:\\Film.SQX", computer.ConfigOf("Main"), 8, [](int number, CLxGphFrame& frame) {
        const auto bulbs = frame.GetBulbObj()->Content();
        // The number of the picture is a factor, so the pictures differ: byte 122 is 2 in picture
        // 1 and 6 in picture 3.
        for (size_t i = 0; i < bulbs.size(); ++i) bulbs[i] = std::byte(i * static_cast<size_t>(number) / 61);
        frame.GphHdr()->holdTime = 4;
    });
    SignServiceProgram service;
    service.Start();
    CLxCmnSS().PlaySequence(".", "Main", "C:\\Film.SQX", LX_PLAY_CONTINUOUS, 0);
    CLxRegistry::SetSignControlCurrent("Local", "Main");

    monitor::CMainFrame window;
    window.show();
    Wait(1000);
    // Two pixels for a lamp need 2048 by 1024 pixels, which fit into this size with room left for
    // the rest of the window.
    window.resize(2200, 1300);
    const std::string process = ProcessOf("LXSS");
    Watch("two pixels for a lamp", window, process);
    window.GetCommands().Run(platform::kZoomOut);
    Watch("one pixel for a lamp", window, process);
    window.hide();
    // With the window hidden, what remains is the cost of a monitor that nobody sees.
    Watch("hidden", window, process);
}
