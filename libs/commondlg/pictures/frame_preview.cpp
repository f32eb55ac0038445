/*
 * Has each change of the choice made into a frame in the background and shows the results as they
 * come. m_asked numbers the requests and m_shown the last one on show; when they are equal, Bulbs
 * can hand out m_bulbs without making it again.
 */
#include "libs/commondlg/pictures/frame_preview.h"

#include <mutex>
#include <optional>

#include "platform/window/progress.h"

// Shared by the background work and Bulbs, which may run at once; hence the lock.
struct FramePreview::Maker {
    explicit Maker(const SignSize& sign) : frames(sign) {}

    std::mutex lock;
    FrameMaker frames;
    std::shared_ptr<const platform::Bitmap> picture;
};

FramePreview::FramePreview(CaptureChoice& choice, QWidget* parent) : BulbView(parent), m_choice(choice) {
    setFocusPolicy(Qt::StrongFocus);
    connect(&choice, &CaptureChoice::Changed, this, [this] { Follow(); });
    Follow();
}

std::function<std::vector<std::byte>()> FramePreview::Making() const {
    // Takes copies, so the work never reads the choice while the person changes it.
    return [maker = m_maker, picture = m_choice.Picture(), settings = m_choice.Settings()] {
        const std::lock_guard lock(maker->lock);
        if (maker->picture != picture) maker->frames.SetPicture(maker->picture = picture);
        return maker->frames.Make(settings);
    };
}

void FramePreview::Follow() {
    const SignSize& sign = m_choice.Sign();
    // Work under way keeps the old Maker alive, and its result is dropped on arrival.
    if (!m_maker || sign.rows != m_sign.rows || sign.columns != m_sign.columns || sign.color != m_sign.color) {
        m_sign = sign;
        m_maker = std::make_shared<Maker>(sign);
        SetSign(sign.rows, sign.columns, sign.color);
        ShowWhole();
    }
    if (!HasSign()) return;
    m_work.Ask(Making(), [this, asked = ++m_asked, maker = m_maker](std::vector<std::byte> bulbs) {
        if (maker != m_maker) return;  // it was for another sign
        m_shown = asked;
        m_bulbs = std::move(bulbs);
        Show(m_bulbs);
    });
}

std::vector<std::byte> FramePreview::Bulbs() {
    if (IsCurrent()) return m_bulbs;
    const auto make = [making = Making()](platform::Progress&) { return making(); };
    return platform::RunWithProgress(this, "Capture", make).value_or(std::vector<std::byte>());
}
