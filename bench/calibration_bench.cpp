// What a meter told of the largest sign that a card takes becomes corrections of its lamps. The yardstick is a bare
// reading of the same numbers. Beside it, how long a person waits for the corrections as a list and as a picture, and
// after a key.
#include <QApplication>
#include <charconv>
#include <cstdio>

#include "apps/calibration/data_dialog.h"
#include "apps/calibration/measured_lamps.h"
#include "apps/calibration/test_frame.h"
#include "apps/calibration/tool_windows.h"
#include "bench/timing.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/window/loop.h"

using namespace calibration;

namespace {

// At one reading for each place this makes 131,072 numbers, which every import below has to take
// in.
constexpr uint32_t kRows = 256, kColumns = 512;

// Readings lie between 900.0 and 1099.9, with tabs between them. Row 1, column 2 gives 900 + (31 +
// 34) % 200 and the decimal 2, so "965.2".
std::string MeasuredText() {
    std::string text;
    for (uint32_t row = 0; row < kRows; ++row) {
        for (uint32_t column = 0; column < kColumns; ++column)
            text += std::to_string(900 + (row * 31 + column * 17) % 200) + "." + std::to_string(column % 10) + "\t";
        // The tab after the last reading of a row becomes the line's end, so exactly one character
        // follows each number. ReadBare counts on that.
        text.back() = '\n';
    }
    return text;
}

double ReadBare(const std::string& path) {
    std::string text;
    platform::ReadWhole(path, text);
    double sum = 0;
    // from_chars stops at the separator and ++at steps over it. Where no number starts it leaves
    // the pointer and the 0 in value as they are, so the loop still moves on.
    for (const char *at = text.data(), *end = at + text.size(); at < end; ++at) {
        float value = 0;
        at = std::from_chars(at, end, value).ptr;
        sum += value;
    }
    return sum;
}

// The fastest of 15 runs counts, as other work of the machine can only lengthen a run. The work
// must bear repetition, since whatever it changes stays for the next run.
double Best(const auto& work) {
    double best = 1e9;
    for (int i = 0; i < 15; ++i) best = std::min(best, Seconds(work));
    return best;
}

}  // namespace

int main(int argc, char** argv) {
    // Qt picks its platform plugin while QApplication is constructed, so this has to come first.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    const platform::TestRoot root;
    const std::string path = "C:\\Measured.txt";
    const FaceOfSign face{"Main", 1, "C:\\"};
    platform::WriteWhole(path, MeasuredText());

    double sum = 0;
    // The sum outlives the runs and decides the exit code, so the compiler can't drop the parsing.
    const double bare = Best([&] { sum += ReadBare(path); });
    CLxCalDocument document;
    document.New(face, kRows, kColumns);
    // Reading the file is part of this time, as it is of the yardstick's.
    const double imported = Best([&] {
        CLxCalDataImport import([](LogType, bool, const std::string&) {});
        import.Load(path, kRows, kColumns);
        import.Adjust(document.GetData(), kImportWhite, 0.4);
    });
    const double saved = Best([&] { document.Save(face); });
    std::printf("Bare reading %.1f ms; import %.1f ms, %.2f times that; saving %.1f ms\n", bare * 1e3, imported * 1e3,
                imported / bare, saved * 1e3);

    // Construction and destruction of the dialog fall within the measured time, and processEvents
    // handles what show() has queued.
    const double listed = Best([&] {
        CDlgCalData dialog(nullptr, document, {});
        dialog.show();
        QApplication::processEvents();
    });
    const double pictured = Best([&] {
        CDlgBitmapView dialog(nullptr);
        dialog.SetBits(document);
        dialog.show();
        QApplication::processEvents();
    });
    CLxCalTestFrame frame;
    frame.SetSignConfig(kRows, kColumns, LX_RGB16MB);
    // No run moves the area back, so each one starts where the last one left it.
    const double moved = Best([&] {
        frame.MoveArea(1, 0);
        frame.Render();
        PixelCorrection value;
        document.GetAreaAverage(frame.GetArea(), value);
    });
    std::printf("A key moves the area in %.2f ms\n", moved * 1e3);
    std::printf("Listed after %.0f ms, shown as a picture after %.0f ms\n", listed * 1e3, pictured * 1e3);
    platform::FinishWork();
    return sum > 0 ? 0 : 1;
}
