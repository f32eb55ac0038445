// A computer of its own for one test: a fresh root folder, gone with its contents at the end.
#pragma once

#include <filesystem>
#include <string>

namespace platform {

class TestRoot {
public:
    TestRoot();
    ~TestRoot();
    TestRoot(const TestRoot&) = delete;
    TestRoot& operator=(const TestRoot&) = delete;

    const std::filesystem::path& Folder() const { return m_folder; }

private:
    std::filesystem::path m_folder;
    std::string m_former;  // ORVID_ROOT before
};

}  // namespace platform
