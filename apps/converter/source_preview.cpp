/*
 * Shows one file at a time and reads it in the background. Show asks for the opened file together
 * with its first frame, the number field asks for others through LoadFrame, and both answers end
 * in Take, which picks the view. m_path and m_source tell whether an answer is still wanted:
 * Forget clears both, so late ones are dropped. BeginFrames does the same before a conversion
 * sends its own frames.
 */
#include "apps/converter/source_preview.h"

#include <QLabel>
#include <QSignalBlocker>
#include <QStackedWidget>
#include <algorithm>
#include <tuple>
#include <utility>

#include "libs/commondlg/fields.h"
#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/layout.h"
#include "platform/window/spin_box.h"

namespace converter {

using namespace platform;

SourcePreview::SourcePreview(CaptureChoice& choice, std::function<void()> hasPicture)
    : m_choice(choice),
      m_hasPicture(std::move(hasPicture)),
      m_views(new QStackedWidget),
      m_picture(new FramePreview(choice)),
      m_bulbs(new BulbView) {
    m_bulbs->ShowWhole();
    m_views->addWidget(m_picture);
    m_views->addWidget(m_bulbs);
    auto* frame = NumberField(kFrame);
    connect(frame, &QSpinBox::valueChanged, this, [this](int number) { LoadFrame(number); });
    auto* label = Make<QLabel>(kFrameLabel, "&Frame:");
    label->setBuddy(frame);
    auto* column = Column({{m_views, 1}, Row({label, frame, Stretch()})});
    column->setContentsMargins(0, 0, 0, 0);
    setLayout(column);
}

bool SourcePreview::Show(const std::string& path, const SignSize& sign) {
    const auto key = [](const SignSize& of) { return std::tuple(of.rows, of.columns, of.color); };
    const bool isSameSign = key(sign) == key(m_choice.Sign());
    if (path == m_path && isSameSign) return false;
    // Must come before the new path is stored, as it clears it. Until the answer arrives,
    // LoadFrame finds no source and does nothing.
    Forget();
    m_path = path;
    if (!isSameSign) m_choice.SetSign(sign);

    struct Opened {
        std::shared_ptr<ShownSource> source;
        ShownSource::Frame frame;
    };
    // Works on copies and touches no member, since it runs beside the window.
    const auto open = [path, sign] {
        Opened opened;
        // The problem goes into the text of the frame, so a file that cannot be opened is shown by
        // Take like a frame with a text.
        opened.source = ShownSource::Open(path, opened.frame.text);
        if (opened.source) opened.frame = opened.source->LoadFrame(1, sign);
        return opened;
    };
    m_reading.Ask(open, [this, path](const Opened& opened) {
        if (path != m_path) return;
        m_source = opened.source;
        // A picture counts 0 here, which disables the field and leaves its range at 1 to 1; a film
        // of 40 frames gets 1 to 40.
        const int count = m_source && !m_source->IsPicture() ? m_source->GetFrameCount() : 0;
        auto* number = Control<SpinBox>(*this, kFrame);
        // Otherwise setting the range or value could call LoadFrame for the frame that has just
        // come with the file.
        const QSignalBlocker quiet(number);
        number->setRange(1, std::max(count, 1));
        number->setValue(1);
        number->setEnabled(count > 0);
        Control<QLabel>(*this, kFrameLabel)->setText(ToQt(count ? Format("&Frame: (of %d)", count) : "&Frame:"));
        Take(opened.frame);
    });
    return true;
}

void SourcePreview::Forget() {
    m_path.clear();
    m_source = nullptr;
}

void SourcePreview::LoadFrame(int number) {
    if (!m_source) return;
    // The copied pointer keeps the source alive while it is read, even if Forget drops it
    // meanwhile.
    m_reading.Ask([source = m_source, sign = m_choice.Sign(), number] { return source->LoadFrame(number, sign); },
                  [this, source = m_source](const ShownSource::Frame& frame) {
                      if (source == m_source) Take(frame);
                  });
}

void SourcePreview::Take(const ShownSource::Frame& frame) {
    // Also called without a picture, so that the choice does not keep that of the file before.
    m_choice.SetPicture(frame.picture, CaptureChoice::Area::Stays);
    if (frame.picture) {
        m_hasPicture();
        return m_views->setCurrentWidget(m_picture);
    }
    const SignSize& sign = m_choice.Sign();
    m_bulbs->SetSign(sign.rows, sign.columns, sign.color);
    frame.text.empty() ? static_cast<void>(m_bulbs->Show(frame.bulbs)) : m_bulbs->ShowText(frame.text);
    m_views->setCurrentWidget(m_bulbs);
}

void SourcePreview::BeginFrames(const SignSize& sign) {
    // Answers still on their way are dropped and cannot cover the frames of the conversion.
    Forget();
    Control<QWidget>(*this, kFrame)->setEnabled(false);
    m_bulbs->SetSign(sign.rows, sign.columns, sign.color);
    m_views->setCurrentWidget(m_bulbs);
}

}  // namespace converter
