// Feeds bytes to what reads, edits and saves calibration and script files.
#include <algorithm>
#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/calibration_edit.h"
#include "libs/datafile/script_file.h"
#include "platform/testing/test_root.h"

namespace {

constexpr char kPath[] = "C:\\x";
constexpr size_t kLargeData = 1 << 20;  // would only take time

void Check(bool holds) {
    if (!holds) std::abort();
}

void EditCalibration() {
    CLxFileCalibrationEx file(0, 0);
    Check(file.Open(kPath, LxOpenEdit));
    if (!file.ReadFile() || file.GetDataSize() > kLargeData) return;
    const int columns = static_cast<int>(file.GetCols()), rows = static_cast<int>(file.GetRows());
    const platform::Rect whole{0, 0, columns, rows}, beyond{-1, -1, columns + 2, rows + 2};

    std::vector<std::byte> module(file.GetModuleData(whole, {}));
    Check(file.GetModuleData(whole, module) == static_cast<int>(module.size()));
    Check(file.SetModuleData(whole, module) == static_cast<int>(module.size()));
    module.resize(file.GetModuleData(beyond, {}));
    Check(file.GetModuleData(beyond, module) == -1);
    PixelCorrection value;
    file.GetAreaAvgCalData(beyond, value);
    file.OffsetAreaCalData(beyond, value);
    if (!file.WriteFile()) return;

    const auto data = file.GetPtrToFileData();
    const std::vector<std::byte> written(data.begin(), data.end());
    Check(file.ReadFile() && std::ranges::equal(file.GetPtrToFileData(), written));
}

void EditScript() {
    CLxFileScript file;
    Check(file.Open(kPath, false));
    const int count = file.ReadScriptFile();
    for (int line = 0; line < count; ++line) {
        Check(file.ParseLine(line));
        std::string token;
        for (int i = 0; i < file.GetTokenCount(); ++i) Check(file.GetToken(i, token));
    }
    Check(file.WriteScriptFile() && file.ReadScriptFile() == count);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static platform::TestRoot root;
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    for (auto edit : {EditCalibration, EditScript}) {
        Check(platform::WriteWhole(kPath, bytes) == 0);
        edit();
    }
    return 0;
}
