// Feeds bytes to what reads, edits and saves small files: calibration, scripts, display pages, interfaces, templates,
// download lists, and settings as text.
#include <algorithm>
#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/calibration_edit.h"
#include "libs/datafile/display_page.h"
#include "libs/datafile/download_list.h"
#include "libs/datafile/input_template.h"
#include "libs/datafile/interface_file.h"
#include "libs/datafile/registry.h"
#include "libs/datafile/script_file.h"
#include "platform/store/settings.h"
#include "platform/testing/test_root.h"

namespace {

// Most of the functions below find the input at the first path. Display pages are opened by name,
// and "x" stands for the second.
constexpr char kPath[] = "C:\\x", kPagePath[] = "C:\\x.dcp";
constexpr size_t kLargeData = 1 << 20;  // would only take time

// Aborting is what the fuzzer notices as a failure, and unlike assert it also works in builds with
// NDEBUG.
void Check(bool holds) {
    if (!holds) std::abort();
}

void EditCalibration() {
    CLxFileCalibrationEx file(0, 0);
    // Opening has to succeed whatever the bytes are; only reading them may fail.
    Check(file.Open(kPath, LxOpenEdit));
    if (!file.ReadFile() || file.GetDataSize() > kLargeData) return;
    const int columns = static_cast<int>(file.GetCols()), rows = static_cast<int>(file.GetRows());
    // The second area sticks out of the data on all sides.
    const platform::Rect whole{0, 0, columns, rows}, beyond{-1, -1, columns + 2, rows + 2};

    // With an empty buffer the call gives the size that is needed; with a buffer of that size,
    // reading and writing must handle exactly as many bytes.
    std::vector<std::byte> module(file.GetModuleData(whole, {}));
    Check(file.GetModuleData(whole, module) == static_cast<int>(module.size()));
    Check(file.SetModuleData(whole, module) == static_cast<int>(module.size()));
    // A size is given even for the area that sticks out, yet reading it must fail with -1 although
    // the buffer is large enough.
    module.resize(file.GetModuleData(beyond, {}));
    Check(file.GetModuleData(beyond, module) == -1);
    PixelCorrection value;
    // Any result will do here; the calls only have to survive an area beyond the edges.
    file.GetAreaAvgCalData(beyond, value);
    file.OffsetAreaCalData(beyond, value);
    if (!file.WriteFile()) return;

    const auto data = file.GetPtrToFileData();
    // A copy, because the next ReadFile loads the object's data again and would leave nothing to
    // compare with.
    const std::vector<std::byte> written(data.begin(), data.end());
    Check(file.ReadFile() && std::ranges::equal(file.GetPtrToFileData(), written));
}

void EditScript() {
    CLxFileScript file;
    Check(file.Open(kPath, false));
    const int count = file.ReadScriptFile();
    for (int line = 0; line < count; ++line) {
        // Tokens belong to the line parsed last, so each line is parsed before its tokens are
        // fetched.
        Check(file.ParseLine(line));
        std::string token;
        for (int i = 0; i < file.GetTokenCount(); ++i) Check(file.GetToken(i, token));
    }
    // Writing must keep the number of lines. This is checked even where the count is zero and the
    // loop did nothing.
    Check(file.WriteScriptFile() && file.ReadScriptFile() == count);
}

std::string Stored(const char* path) {
    std::string bytes;
    Check(platform::ReadWhole(path, bytes) == 0);
    return bytes;
}

// What is saved without a change reads the same, and stays as it is from then on.
void EditTemplate() {
    CLxFileInputTemplate file(kPath);
    // Goes one field beyond either end, as numbers out of range must do no harm.
    for (int n = -1; n <= file.GetNumFields(); ++n) file.GetFieldItemNumber(n, 1);
    // Zero means success; a template that cannot be saved ends the round here.
    if (file.WriteTemplateData()) return;
    const std::string written = Stored(kPath);
    // A second object, so that the fields and description compared come from the saved file and
    // not from memory.
    CLxFileInputTemplate again(kPath);
    Check(again.GetNumFields() == file.GetNumFields() && again.GetTemplateDesc() == file.GetTemplateDesc());
    Check(again.WriteTemplateData() == 0 && Stored(kPath) == written);
}

void EditPage() {
    CLxFileDCPage page("x");
    page.ReadPageData();
    for (int n : {0, CLxFileDCPage::kCells - 1}) page.ReadCell(n);  // each reads the whole file
    // The first round may still change the bytes, so they are compared only from here on: reading
    // and writing the cell once more must leave the file identical.
    if (!page.WritePageData() || !page.ReadCell(0) || !page.WriteCell(0)) return;
    const std::string written = Stored(kPagePath);
    Check(page.ReadCell(0) && page.WriteCell(0) && Stored(kPagePath) == written);
}

void ReadInterface() {
    const CLxFileInterface file(kPath);
    // Formats and parameters are asked for beyond their ends too, and the number of parameters
    // even for formats that do not exist.
    for (int format = -1; format <= file.GetNumFormats(); ++format)
        for (int param = 0; param <= file.GetNumParams(format); ++param) file.GetFormatParam(format, param);
}

void EditDownloadList(std::string_view bytes) {
    const auto list = ReadDownloadList(bytes);
    // Only has to come through; the second list is not compared with the first.
    if (list) ReadDownloadList(WriteDownloadList(*list));
}

void EditSettings(std::string_view bytes) {
    constexpr platform::Hive kHive = platform::Hive::User;
    if (!bytes.starts_with("REGEDIT4")) return;
    // Removes what an earlier input left, so that a result depends on this input alone.
    Check(platform::ReplaceSettings(kHive, "Fuzz", {}) == 0);
    if (platform::ImportSettings(kHive, "Fuzz", bytes)) return;
    const auto exported = platform::ExportSettings(kHive, "Fuzz");
    // Whatever is exported must be accepted again, and importing it over itself must not change
    // the next export. An empty export is not imported.
    Check(exported && (exported->empty() || platform::ImportSettings(kHive, "Fuzz", *exported) == 0));
    Check(platform::ExportSettings(kHive, "Fuzz") == exported);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // Made once and kept for all inputs, like the file locations, which refer to it.
    static platform::TestRoot root;
    static const bool isSetUp = CLxRegistry::SetFileLocations("C:", "C:");
    Check(isSetUp);
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    // The file is written again before each function, since the one before may have saved its own
    // version over the input.
    for (auto edit : {EditCalibration, EditScript, EditTemplate, EditPage, ReadInterface}) {
        Check(platform::WriteWhole(edit == EditPage ? kPagePath : kPath, bytes) == 0);
        edit();
    }
    EditDownloadList(bytes);
    EditSettings(bytes);
    return 0;
}
