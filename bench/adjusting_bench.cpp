// How soon a person sees what a slider does to a photograph of 40 megapixels, in the window in which it becomes a
// frame: until the frame is on show, beside one conversion of the same picture.
#include <QApplication>
#include <QSlider>
#include <cstdio>
#include <cstdlib>

#include "bench/timing.h"
#include "libs/commondlg/pictures/pictures.h"
#include "platform/testing/test_root.h"
#include "platform/window/dialog.h"
#include "platform/window/program.h"

namespace {

constexpr int kSteps = 60;

std::shared_ptr<const platform::Bitmap> Photo() {
    auto picture = std::make_shared<platform::Bitmap>(8000, 5000, 24);
    for (size_t i = 0; i < picture->Size(); ++i)
        picture->Data()[i] = static_cast<uint8_t>(i % 24000 / 100 + (i * 7919 >> 8) % 16);
    return picture;
}

void Measure(const SignSize& sign, const std::shared_ptr<const platform::Bitmap>& photo) {
    CaptureChoice choice(sign);
    platform::Dialog window(1, "Adjusting");
    auto* preview = new FramePreview(choice);
    window.SetContents(
        platform::Row({{platform::Column({{new SourceView(choice), 2}, {preview, 1}}), 1}, new CapturePanel(choice)}));
    window.resize(1600, 1000);
    window.show();
    choice.SetPicture(photo);
    CaptureSettings whole = choice.Settings();
    whole.area.width = whole.area.height = 100;
    whole.area.mode = SizeMode::Percent;
    choice.Set(whole);
    const auto follow = [&] {
        do QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        while (!preview->IsCurrent());
    };
    follow();

    auto* brightness = window.Control<QSlider>(1000);
    const double step = Seconds([&] {
                            for (int i = 0; i < kSteps; ++i) {
                                brightness->setValue(30 + i);
                                follow();
                            }
                        }) /
                        kSteps;
    const double conversion = Seconds([&] {
        FrameMaker maker(sign);
        maker.SetPicture(photo);
        maker.Make(whole);
    });
    std::printf("%4u x %-4u  %5.1f ms a step, %.2f conversions\n", sign.rows, sign.columns, step * 1000,
                step / conversion);
}

}  // namespace

int main(int argc, char** argv) {
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    const platform::TestRoot computer;
    const platform::Program program(argc, argv, "Benchmark", "Benchmark");
    const auto photo = Photo();
    for (const SignSize& sign : {SignSize{16, 96, LX_RGB16M}, {80, 160, LX_RGB16M}, {512, 1024, LX_RGB16M}})
        Measure(sign, photo);
}
