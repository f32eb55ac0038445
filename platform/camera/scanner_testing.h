// A scanner without its hardware, for tests: it has a pattern of colours under its glass.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include <unistd.h>

namespace platform {

// While it exists, it is the only scanner of this process; afterwards there is none.
class TestScanner {
public:
    enum Kind { Working, Absent };

    // `options` are lines of its configuration: "three-pass true\n".
    explicit TestScanner(const std::string& options = {}, Kind kind = Working) {
        std::filesystem::create_directory(Folder());
        std::ofstream(Folder() / "dll.conf") << (kind == Working ? "test\n" : "");
        std::ofstream(Folder() / "test.conf") << "number_of_devices 1\ntest-picture \"Color pattern\"\n" << options;
        setenv("SANE_CONFIG_DIR", Folder().c_str(), 1);
    }
    ~TestScanner() { std::filesystem::remove_all(Folder()); }
    TestScanner(const TestScanner&) = delete;
    TestScanner& operator=(const TestScanner&) = delete;

private:
    // The same one as long as the process runs: the library looks only once where it is.
    static std::filesystem::path Folder() {
        return std::filesystem::temp_directory_path() / ("orvid-scanner-" + std::to_string(getpid()));
    }
};

}  // namespace platform
