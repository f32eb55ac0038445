/*
 * Lets the user step through a film and choose the stretch of frames to convert, with options for
 * its sound. SetFilm has to come first, as it sets the limits that typed numbers are checked
 * against. A change of either end goes through LeaveFrom or LeaveTo, which keep m_from and m_to
 * within the film and adjust the frame field; that field in turn calls the function given to the
 * constructor, so the picture on show follows.
 */
#include "apps/designer/import/film_panel.h"

#include <QCheckBox>
#include <algorithm>
#include <utility>

#include "libs/commondlg/fields.h"
#include "libs/commondlg/warn.h"
#include "platform/base/text.h"
#include "platform/window/layout.h"
#include "platform/window/posted_calls.h"

namespace designer {

using namespace platform;

FilmPanel::FilmPanel(std::function<void(uint32_t)> show) : m_show(std::move(show)) {
    auto *frame = NumberField(kFrame), *from = NumberField(kFrom), *to = NumberField(kTo);
    auto* sound = Make<QCheckBox>(kSaveSound, "Save AVI Audio to WAV File When Done");
    auto* transmit = Make<QCheckBox>(kAddTransmitFrame, "Add TXD Frame with Saved WAV for Chimewave");
    transmit->setEnabled(false);
    auto* rows = Column({Row({LabelOf("&Frame:", frame), frame, new QLabel(ToQt("of")), Make<QLabel>(kLastFrame),
                              Stretch(), LabelOf("Convert Fra&mes:", from), from, LabelOf("to", to), to}),
                         sound, transmit});
    rows->setContentsMargins(0, 0, 0, 0);
    setLayout(rows);

    connect(frame, &QSpinBox::valueChanged, this, [this](int value) { m_show(static_cast<uint32_t>(value)); });
    connect(from, &QSpinBox::valueChanged, this, [this] { LeaveFrom(); });
    connect(to, &QSpinBox::valueChanged, this, [this] { LeaveTo(); });
    // The transmit frame needs the saved sound, so switching the sound off clears this choice as
    // well as disabling it.
    connect(sound, &QCheckBox::toggled, this, [transmit](bool isOn) {
        transmit->setEnabled(isOn);
        if (!isOn) transmit->setChecked(false);
    });
}

void FilmPanel::SetFilm(const ImportSource& film) {
    // Set before the fields are touched, so that a handler called by them compares with the new
    // film and not the former one.
    m_first = m_from = film.First();
    m_last = m_to = film.Last();
    const int first = static_cast<int>(m_first), last = static_cast<int>(m_last);
    for (const int number : {kFrame, kFrom, kTo}) {
        auto* field = Control<SpinBox>(*this, number);
        field->SetStepRange(first, last);
        ShowValue(*field, number == kTo ? last : first);
    }
    // Only this field gets its hard range here. The two ends are checked in LeaveFrom and LeaveTo,
    // which answer a bad number with a message.
    Control<SpinBox>(*this, kFrame)->setRange(first, last);
    Control<QLabel>(*this, kLastFrame)->setText(QString::number(last));
    Control<QCheckBox>(*this, kSaveSound)->setChecked(false);
}

// The messages come when the field has lost the focus, or they would come again and again.
void FilmPanel::LeaveFrom() {
    auto* field = Control<SpinBox>(*this, kFrom);
    const int typed = field->value();
    if (typed < static_cast<int>(m_first) || typed > static_cast<int>(m_last)) {
        // Back to the last number that was accepted: with a film of 0 to 99 and a start of 10,
        // typing 150 shows 10 again and m_from stays.
        ShowValue(*field, static_cast<int>(m_from));
        Post{this}([] { Warn("Number must be between first frame and last frame"); });
        return;
    }
    m_from = static_cast<uint32_t>(typed);
    auto* frame = Control<SpinBox>(*this, kFrame);
    // A frame before the new start moves up to it, and the change of value shows that frame.
    if (frame->value() < typed) frame->setValue(typed);
}

void FilmPanel::LeaveTo() {
    auto* field = Control<SpinBox>(*this, kTo);
    const int typed = field->value();
    if (typed < static_cast<int>(m_first) || typed > static_cast<int>(m_last)) {
        // Unlike the start, a bad end falls back to the film's last frame, and the method goes on;
        // m_to is read from the corrected field below.
        ShowValue(*field, static_cast<int>(m_last));
        Post{this}([] { Warn("Number must be less than number of frames."); });
    }
    m_to = static_cast<uint32_t>(field->value());
    // Narrowing the range also moves the frame on show: with a start of 10, a new end of 50 brings
    // frame 80 down to 50. If the end is before the start, the start is the limit.
    Control<SpinBox>(*this, kFrame)->setRange(static_cast<int>(m_first), static_cast<int>(std::max(m_from, m_to)));
}

bool FilmPanel::SavesSound() const {
    return Control<QCheckBox>(*this, kSaveSound)->isChecked();
}

bool FilmPanel::AddsTransmitFrame() const {
    return Control<QCheckBox>(*this, kAddTransmitFrame)->isChecked();
}

void FilmPanel::LeaveOutTransmitFrame() {
    Control<QCheckBox>(*this, kAddTransmitFrame)->setChecked(false);
}

}  // namespace designer
