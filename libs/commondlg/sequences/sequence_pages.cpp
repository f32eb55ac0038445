/*
 * Builds the pages around one ShownSequence and moves values between it and the fields. Enter()
 * fills a page from the shared properties, and bound fields go back into them when the page is
 * left. Accept() then has the sequence stored. What a person may change is enabled only while a
 * sequence is there and may be written.
 */
#include "libs/commondlg/sequences/sequence_pages.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <algorithm>

#include "libs/bulbview/bulb_view.h"
#include "libs/commondlg/fields.h"
#include "platform/base/text.h"

using platform::Format;
using platform::Make;
using platform::ToQt;

namespace {

// Widgets are made and found again by these numbers. The tests use them as well, so a change has
// to be made in both places.
enum Control {
    kFile = 1251,
    kSize = 1252,
    kColor = 1253,
    kFrames = 1254,
    kPreviewOnly = 1255,
    kDuration = 1256,
    kPixels = 1257,
    kCompression = 1258,
    kKeywords = 1259,
    kNotes = 1260,
    kFrame = 1261,
    kFrameCount = 1263,
    kPicture = 1264,
};

// In the order of the names in the list, None, Low and Medium, because the chosen row is the index
// here.
constexpr int32_t kCompressions[] = {LX_COMPRESS_OFF, LX_COMPRESS_LOSSLESS, LX_COMPRESS_LOSSY};

QLabel* MakeFact(int number) {
    auto* label = Make<QLabel>(number);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    return label;
}

}  // namespace

CLxCmnPPFileInfo::CLxCmnPPFileInfo(ShownSequence& sequence) : SequencePage(182, sequence) {
    auto* file = Make<QLineEdit>(kFile);
    file->setReadOnly(true);
    // The path can be clicked, selected and copied, but Tab passes it by.
    file->setFocusPolicy(Qt::ClickFocus);
    SetContents(platform::Column({
        platform::Form({
            {"File Name:", file},
            {"Frame Size:", MakeFact(kSize)},
            {"Color Technology:", MakeFact(kColor)},
            {"Pixel Technology:", MakeFact(kPixels)},
            {"Duration:", MakeFact(kDuration)},
            {"Frames:", MakeFact(kFrames)},
        }),
        Make<QLabel>(kPreviewOnly, "Preview Only Sequence"),
        platform::Stretch(),
    }));
}

void CLxCmnPPFileInfo::Enter() {
    const CLxCmnSeqFileProperties& file = m_sequence.properties;
    const bool isThere = m_sequence.IsThere();
    // Facts stay blank when the sequence could not be read. The path is set without this, so one
    // still sees which file was meant.
    auto show = [&](int number, std::string_view text) {
        Control<QLabel>(number)->setText(isThere ? ToQt(text) : QString());
    };
    Control<QLineEdit>(kFile)->setText(ToQt(file.path));
    Control<QLineEdit>(kFile)->setToolTip(ToQt(file.path));
    show(kSize, Format("%d x %d", file.rows, file.columns));
    show(kColor, kSignColorNames[static_cast<size_t>(file.color)]);
    show(kPixels, kPixelTechNames[static_cast<size_t>(file.pixelTech)]);
    show(kFrames, std::to_string(file.frameCount));
    // In milliseconds: 7000 becomes "7.00 Seconds". The field is blank until the time is known.
    const auto playTime = m_sequence.PlayTime();
    show(kDuration, playTime ? Format("%4.2f Seconds", static_cast<double>(*playTime) * 0.001) : std::string());
    Control<QLabel>(kPreviewOnly)->setVisible(isThere && file.isPreviewOnly);
}

CLxCmnPPThumbnail::CLxCmnPPThumbnail(ShownSequence& sequence) : SequencePage(185, sequence), m_view(new BulbView) {
    m_view->setMinimumSize(320, 176);
    platform::SetNumber(*m_view, kPicture);
    auto* frame = Make<platform::SpinBox>(kFrame);
    SetContents(platform::Column({
        platform::Row({platform::Form({{"&Frame:", frame}}), new QLabel(ToQt("of")), Make<QLabel>(kFrameCount),
                       platform::Stretch()}),
        {m_view, 1},
    }));
    // This wide range is for the start only; Enter() narrows it to the frames of the sequence
    // shown.
    Bind(kFrame, m_sequence.properties.thumbnailFrame, 1, CLxSequenceFile::kMaxFrames);
    // Turning the number shows that frame at once, while thumbnailFrame keeps its value until the
    // page is left.
    connect(frame, &QSpinBox::valueChanged, this, [this](int number) {
        if (m_sequence.IsThere()) m_sequence.ShowPicture(number);
    });
}

void CLxCmnPPThumbnail::Enter() {
    // A sequence without frames counts as one, so that the range from 1 to count is never upside
    // down.
    const int count = std::max(1, m_sequence.properties.frameCount);
    auto* frame = Control<platform::SpinBox>(kFrame);
    {
        // Going from a sequence of 4 frames to one of 2 would clip a value of 4 to 2 and ask for
        // that picture, though nobody chose it. The limits come before the value, or the former
        // range could clip the new number.
        const QSignalBlocker quiet(frame);
        SetLimits(*frame, 1, count);
        ShowData();
    }
    frame->setEnabled(m_sequence.IsThere() && !m_sequence.IsReadOnly());
    Control<QLabel>(kFrameCount)->setText(QString::number(count));
    ShowPicture();
}

void CLxCmnPPThumbnail::ShowPicture() {
    const CLxCmnSeqFileProperties& file = m_sequence.properties;
    m_view->SetSign(static_cast<uint32_t>(file.rows), static_cast<uint32_t>(file.columns), file.color);
    m_view->ShowWhole();
    // A frame that includes others has no bulbs of its own and gets the text. Without a sequence
    // there is neither.
    if (m_sequence.IsThere() && !m_view->Show(m_sequence.Picture())) m_view->ShowText("Non Graphic Frame");
}

CLxCmnPPAdvanced::CLxCmnPPAdvanced(ShownSequence& sequence) : SequencePage(183, sequence) {
    auto* compression = Make<QComboBox>(kCompression);
    for (const char* name : {"None", "Low", "Medium"}) compression->addItem(ToQt(name));
    auto* notes = Make<QPlainTextEdit>(kNotes);
    // Tab goes on to the next field instead of entering a tab into the notes.
    notes->setTabChangesFocus(true);
    SetContents(platform::Column({platform::Form({
        {"&Compression:", compression},
        {"&Keywords:", Make<QLineEdit>(kKeywords)},
        {"&Notes:", notes},
    })}));
    // Bound to the row and not to the stored level, since a file may hold a level without a row.
    // Enter() and Leave() translate between the two.
    Bind(kCompression, m_compression);
    Bind(kKeywords, m_sequence.properties.keywords, kLongestFileText);
    Bind(kNotes, m_sequence.properties.comments, kLongestFileText);
}

void CLxCmnPPAdvanced::Enter() {
    const auto* known = std::ranges::find(kCompressions, m_sequence.properties.compression);
    // LX_COMPRESS_LOSSY stands at index 2 and so selects "Medium"; an unknown level shows row 0.
    m_compression = known == std::end(kCompressions) ? 0 : static_cast<int>(known - kCompressions);
    ShowData();
    for (int number : {kCompression, kKeywords, kNotes})
        Control<QWidget>(number)->setEnabled(m_sequence.IsThere() && !m_sequence.IsReadOnly());
}

// A level that the list does not have stays as it is until the person chooses one.
bool CLxCmnPPAdvanced::Leave() {
    // Noted before SaveData() overwrites it. Only a row that differs is translated, so going from
    // row 0 to 1 stores LX_COMPRESS_LOSSLESS, while an untouched row 0 leaves an unknown level
    // alone.
    const int former = m_compression;
    if (!SaveData()) return false;
    if (m_compression != former) m_sequence.properties.compression = kCompressions[m_compression];
    return true;
}

void CLxCmnPPAdvanced::Accept() {
    // Save() formats the keywords before it returns, even though the file is stored later, so the
    // field can be filled again right away.
    SequencePage::Accept();
    ShowData();  // keywords have got their form
}
