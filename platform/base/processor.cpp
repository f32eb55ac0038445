/*
 * Finds the clock rate in sysfs or, failing that, in /proc/cpuinfo, reading them anew at each
 * call.
 */
#include "platform/base/processor.h"

#include <fstream>
#include <string>

namespace platform {

uint32_t ProcessorMegahertz() {
    uint32_t kilohertz = 0;
    // The file counts in kilohertz: 3600000 gives 3600.
    if (std::ifstream("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq") >> kilohertz) return kilohertz / 1000;

    // Where the machine is a virtual one.
    std::ifstream processors("/proc/cpuinfo");
    for (std::string line; std::getline(processors, line);) {
        // The first such line decides; "cpu MHz : 2400.7" gives 2400, as the cast drops the
        // fraction.
        if (line.starts_with("cpu MHz")) return static_cast<uint32_t>(std::stod(line.substr(line.find(':') + 1)));
    }
    return 0;
}

}  // namespace platform
