// Where the time of a process goes.
#pragma once

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>

// Seconds that threads have run, by their names without numbers; those that are over, together, as "ended".
inline std::map<std::string, double> ProcessorSeconds(const std::string& process = "self") {
    std::map<std::string, double> seconds;
    for (const auto& thread : std::filesystem::directory_iterator("/proc/" + process + "/task")) {
        std::string name;
        double nanoseconds = 0;
        std::getline(std::ifstream(thread.path() / "comm"), name);
        std::ifstream(thread.path() / "schedstat") >> nanoseconds;
        seconds[name.substr(0, name.find('_'))] += nanoseconds / 1e9;
    }
    double running = 0;
    for (const auto& [name, its] : seconds) running += its;
    clockid_t clock = CLOCK_PROCESS_CPUTIME_ID;
    if (process != "self") clock_getcpuclockid(std::stoi(process), &clock);
    timespec all{};
    clock_gettime(clock, &all);
    seconds["ended"] =
        std::max(0.0, static_cast<double>(all.tv_sec) + static_cast<double>(all.tv_nsec) / 1e9 - running);
    return seconds;
}
