// What the main function of a program with windows makes first:
//
//     int main(int argc, char** argv) {
//         platform::Program program(argc, argv, "LXSCHED", "Orvid Schedule Editor");
//         ScheduleWindow window;
//         window.show();
//         return window.OpenGivenFiles() ? program.Run() : 1;
//     }
#pragma once

#include <QApplication>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/store/settings.h"
#include "platform/time/end_signals.h"

namespace platform {

class Program {
public:
    // `name` is where its settings per user lie, `title` the caption of its messages.
    Program(int& argc, char** argv, std::string_view name, std::string_view title);
    ~Program();
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    // That it was started with, as paths of the suite; what begins with "-" is none.
    static std::vector<std::string> Files();
    static bool IsToPrint();  // these files, and end: "LXEDIT -print Intro.SQX"

    int Run();

    // The person was asked about changes while it could still go on, and has no time to answer now.
    static bool IsSessionOver();

private:
    void EndAtSignals();

    EndSignals m_signals;
    QApplication m_application;
    bool m_isToEnd = false;
    int m_result = 0;
    int64_t m_endOfCalls = 0;  // until then services may take what the windows told them last
};

// Of the program that runs; a library's dialogs keep their settings there, too.
ProgramSettings Profile();
std::string ProgramTitle();

}  // namespace platform
