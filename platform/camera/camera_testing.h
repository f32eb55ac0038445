// A film in the place of a camera, for tests. It plays again and again.
#pragma once

#include <filesystem>
#include <fstream>
#include <string>
#include <utility>

#include "platform/camera/camera.h"

namespace platform {

class TestCamera {
public:
    TestCamera(const std::filesystem::path& folder, const std::string& film) : m_path(folder / "camera.avi") {
        std::ofstream(m_path, std::ios::binary) << film;
        m_former = SetCameraInput({"avi", m_path.string()});
    }
    ~TestCamera() { SetCameraInput(std::move(m_former)); }
    TestCamera(const TestCamera&) = delete;
    TestCamera& operator=(const TestCamera&) = delete;

    void TakeAway() { std::filesystem::resize_file(m_path, 0); }

private:
    std::filesystem::path m_path;
    CameraInput m_former;
};

}  // namespace platform
