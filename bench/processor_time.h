// Where the time of a process goes.
#pragma once

#include <filesystem>
#include <fstream>
#include <map>
#include <string>

// Seconds that threads have run, by their names without numbers.
inline std::map<std::string, double> ProcessorSeconds(const std::string& process = "self") {
    std::map<std::string, double> seconds;
    for (const auto& thread : std::filesystem::directory_iterator("/proc/" + process + "/task")) {
        std::string name;
        double nanoseconds = 0;
        std::getline(std::ifstream(thread.path() / "comm"), name);
        std::ifstream(thread.path() / "schedstat") >> nanoseconds;
        seconds[name.substr(0, name.find('_'))] += nanoseconds / 1e9;
    }
    return seconds;
}
