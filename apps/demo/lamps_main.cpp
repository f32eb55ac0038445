// lamps [DEVICE]   a window with the lamps of a sign without hardware, as those see them who stand before it
//
// The monitor shows what a sign is told. Lamps that are weak or dead, and the corrections that make up for them, can be
// seen only here.
#include "driver/card/sign_view.h"
#include "libs/bulbview/bulb_view.h"
#include "platform/window/main_window.h"
#include "platform/window/program.h"
#include "platform/window/window_timer.h"

namespace {

class LampsWindow : public platform::MainWindow {
public:
    explicit LampsWindow(const std::string& device) : MainWindow("Lamps of a Sign"), m_sign(device) {
        setCentralWidget(m_view);
        m_view->SetZoom(5);
        m_view->SetGrid(true);
        resize(900, 400);
        m_timer.Start(33);
    }

private:
    void Look() {
        const auto picture = m_sign.Look();
        if (!picture) return;
        if (picture->rows != m_shown.rows || picture->columns != m_shown.columns || picture->colour != m_shown.colour) {
            m_view->SetSign(picture->rows, picture->columns, picture->colour);
            if (!CameBack()) m_view->FitWindow(BulbView::Fit::GrowOrShrink);
        }
        if (picture->bulbs != m_shown.bulbs) m_view->Show(picture->bulbs);
        m_shown = *picture;
    }

    const SignView m_sign;
    SignPicture m_shown;
    BulbView* const m_view = new BulbView;
    platform::WindowTimer m_timer{[this] { Look(); }};
};

}  // namespace

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "Lamps", "Lamps of a Sign");
    LampsWindow window(argc > 1 ? argv[1] : "\\\\.\\Mavec_0");
    window.show();
    return program.Run();
}
