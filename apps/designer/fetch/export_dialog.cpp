/*
 * Lets a person choose a range of frames, look at any one of them, and write the range in the
 * older format. The constructor builds the fields and ties them to m_first and m_last; accept()
 * saves them, hands a copy of its input to a job behind a progress window, and then acts on how
 * the job ended. Cancelling or failing leaves the dialog open for another try.
 */
#include "apps/designer/fetch/export_dialog.h"

#include <QLabel>
#include <algorithm>

#include "apps/designer/number_rules.h"
#include "libs/olderfile/lw_converter.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/progress.h"
#include "platform/window/short_label.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kMostFrames = 500;  // that older programs take

}  // namespace

// m_last is worked out from m_sequence, so it has to stay declared after it. With 800 frames the
// range starts as 1 to 500, with 20 as 1 to 20.
CDlgExportControl::CDlgExportControl(QWidget* parent, std::shared_ptr<CLxSequenceFile> sequence, std::string path)
    : CLxCmnDialog(5053, "Export Control", parent),
      m_sequence(std::move(sequence)),
      m_path(std::move(path)),
      m_preview(new BulbView),
      m_last(std::min(m_sequence->FrameCount(), kMostFrames)) {
    RememberPlace(Restore::PlaceAndSize);
    const int count = m_sequence->FrameCount();
    const SignSize sign = m_sequence->Sign();
    m_preview->SetSign(sign.rows, sign.columns, sign.color);
    m_preview->ShowWhole();
    m_preview->setMinimumSize(320, 120);
    auto* file = new ShortLabel;
    file->Show(ToQt(m_path));
    auto *first = NumberBox(kFirst, 1, count), *last = NumberBox(kLast, 1, count), *frame = CountBox(kFrame, 1, count);
    SetContents(Column({
                    file,
                    Row({Form({{"&From", first}}), Form({{"&to", last}}), Make<QLabel>(0, "of"),
                         Make<QLabel>(kLastFrame, std::to_string(count)), Stretch()}),
                    Row({Form({{"Fra&me on show", frame}}), Stretch()}),
                    {m_preview, 1},
                }),
                {{1, "&Convert"}, kCancel, kHelp});
    Bind(kFirst, m_first);
    Bind(kLast, m_last);
    // Each entry pairs a fault with the field that is to blame. Equal ends pass, as one frame is a
    // range; an end before the start is blamed on the To field.
    Check([=, this] {
        return AreKept(
            {
                {first->value() < 1 || first->value() > count, kFirst, "From Frame is Out of Range"},
                {last->value() > count || last->value() < first->value(), kLast, "To Frame is Out of Range"},
            },
            *this, "");
    });
    connect(frame, &QSpinBox::valueChanged, this, [this](int number) { ShowFrame(number); });
    ShowFrame(1);
}

void CDlgExportControl::ShowFrame(int number) {
    if (!m_preview->Show(m_sequence->Picture(number))) m_preview->ShowText("");
}

void CDlgExportControl::accept() {
    if (!SaveData()) return;
    // Both ends count: 1 to 500 is 500 frames and passes silently, 1 to 501 brings the message.
    // The answer is not used, so the work goes on either way.
    if (m_last - m_first + 1 > kMostFrames) Ask({"Warning Only 500 frames can be transferred to the Orvan Sequence"});

    struct Written {
        Error error;
        std::string warning;
    };
    // Everything is captured by value, the sequence as a shared pointer, because the job can
    // outlive the dialog when it is left behind. Capturing `this` would leave it with dangling
    // members.
    const auto write = [sequence = m_sequence, path = m_path, first = m_first, last = m_last](Progress& progress) {
        CLwSeq older;
        CLwSeqConverter converter(older, *sequence);
        const Error error = converter.ConvertLxFrames(
            path, first, last, [&](int made) { return progress.Report(made, last - first + 1); });
        return Written{error, converter.Warning()};
    };
    const auto written = RunWithProgress(this, "Export Control", write);
    if (!written) return reject();  // the work that was left behind has the sequence for itself
    // An aborted conversion needs no message, since the person asked for it. This test must come
    // before the general one, which would report it as a failure.
    if (written->error == kErrorOperationAborted) return;
    if (written->error) return TellFailure(m_path, written->error);
    if (!written->warning.empty()) Ask({written->warning, "", PromptIcon::Information});
    QDialog::accept();
}

}  // namespace designer
