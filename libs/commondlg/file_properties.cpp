/*
 * Shows a sequence in three pages that share one copy of its properties, m_properties, while
 * m_saved holds what was last read or saved. TakeChanges brings edits from the page in front into
 * m_properties, and Save writes them to the file if the two copies differ. Properties, running
 * time and picture are read in the background, and each answer is checked against the present file
 * before it is used, since the sheet may have moved on by then.
 */
#include "libs/commondlg/file_properties.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <algorithm>
#include <array>

#include "libs/bulbview/bulb_view.h"
#include "libs/playback/run_times.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/posted_calls.h"
#include "platform/window/spin_box.h"

using namespace platform;

namespace {

constexpr int kFrame = 1261, kPicture = 1264, kDuration = 1256;
constexpr size_t kMostLetters = 254;
// In the order of the names in MakeAdvanced, because the row in the list is the index here: row 1,
// "Low", is LX_COMPRESS_LOSSLESS.
constexpr std::array kCompressions = {LX_COMPRESS_OFF, LX_COMPRESS_LOSSLESS, LX_COMPRESS_LOSSY};

}  // namespace

CLxCmnDlgFileProp::CLxCmnDlgFileProp(QWidget* parent)
    : PropertySheet(181, "Properties", parent, {kOk, kCancel, kApply}) {
    SetHelpOffset(0x1000000);
    AddPage("General", [this] { return MakeGeneral(); });
    AddPage("Thumbnail", [this] { return MakeThumbnail(); });
    AddPage("Advanced", [this] { return MakeAdvanced(); });
    OnClick(kApply.number, [this] {
        if (TakeChanges()) Save();
    });
}

void CLxCmnDlgFileProp::ShowFileProperties(const std::string& path) {
    if (path == m_properties.path) return;
    // Must come before the path changes, as the edits belong to the former file.
    if (TakeChanges()) Save();
    // Both copies get the path, so that it does not count as a change by itself while the file is
    // still being read.
    m_properties.path = m_saved.path = path;
    InBackground(
        this, [path] { return ReadProperties(path); },
        [this, path, round = ++m_round](const std::optional<CLxCmnSeqFileProperties>& properties) {
            // Asking for one file and then another gives rounds 1 and 2. If the first answer comes
            // late, 1 no longer equals m_round, and neither its properties nor its error are
            // shown.
            if (round != m_round) return;
            if (properties) return Show(*properties);
            Ask({Format("Error opening Sequence: %s\n", path.c_str()), "", PromptIcon::Error});
            // Goes past reject, which would first ask about saving changes.
            done(Rejected);
        });
}

void CLxCmnDlgFileProp::Show(const CLxCmnSeqFileProperties& properties) {
    m_properties = m_saved = properties;
    m_compression = static_cast<int>(std::ranges::find(kCompressions, properties.compression) - kCompressions.begin());
    // A compression that is not in the array gives index 3, one past the end, and is shown as row
    // 0. TakeChanges takes care that the file's own value is not lost by this.
    if (m_compression == std::ssize(kCompressions)) m_compression = 0;
    setWindowTitle(ToQt("Properties for " + std::string(FileName(properties.path))));
    if (!isVisible()) return show();
    // An open sheet still has the former file's values in its controls. Filling them anew is no
    // edit, so the mark for changes is cleared afterwards.
    ActivePage()->Enter();
    SetModified(false);
}

bool CLxCmnDlgFileProp::TakeChanges() {
    if (!isVisible() || !ActivePage()) return true;
    if (!ActivePage()->Leave()) return false;
    // If the file has a compression that the list lacks and the row is still 0, the file's value
    // stays. Otherwise a mere OK would turn it into LX_COMPRESS_OFF.
    if (std::ranges::find(kCompressions, m_saved.compression) != kCompressions.end() || m_compression != 0)
        m_properties.compression = kCompressions[static_cast<size_t>(m_compression)];
    return true;
}

void CLxCmnDlgFileProp::Save() {
    if (m_properties == m_saved || m_properties.isReadOnly) return;
    // Done after the comparison, so a file is not written just because its keywords were untidy.
    m_properties.FormatKeyWords();
    if (const std::string failure = SaveProperties(m_properties); !failure.empty())
        Ask({failure, "", PromptIcon::Warning});
    m_saved = m_properties;
    // Fills the page again, so that keywords typed as "red,green" now read "red; green; ".
    ActivePage()->Enter();
    SetModified(false);
}

void CLxCmnDlgFileProp::accept() {
    if (!TakeChanges()) return;
    Save();
    Dialog::accept();
}

void CLxCmnDlgFileProp::reject() {
    // The result is not looked at: a page that refuses its values does not hold up closing.
    TakeChanges();
    const bool isChanged = m_properties != m_saved && !m_properties.isReadOnly;
    if (isChanged && Ask({"Do you wish to save the changes to the file properties?", "", PromptIcon::Warning,
                          PromptButtons::YesNo, PromptAnswer::Yes}) == PromptAnswer::Yes)
        Save();
    // Whatever the answer was, the copies are now equal, and the next ShowFileProperties finds
    // nothing left to save.
    m_saved = m_properties;
    Dialog::reject();
}

// --- Pages

namespace {

// Shows what the sheet has by then.
class PropertiesPage : public Page {
public:
    // The function gets the page as its argument, because the page does not exist yet when the
    // function is made.
    PropertiesPage(int number, std::function<void(Page&)> enter) : Page(number), m_enter(std::move(enter)) {}
    void Enter() override {
        Page::Enter();
        m_enter(*this);
    }

private:
    std::function<void(Page&)> m_enter;
};

void SetText(const Page& page, int number, const std::string& text) {
    // Trims the blanks that the formats put in front, so " 16 x 80" shows as "16 x 80".
    page.Control<QLabel>(number)->setText(ToQt(Trim(text)));
}

QLabel* MakeText(int number) {
    auto* text = Make<QLabel>(number);
    // Keeps a path or name with signs such as < from being read as markup.
    text->setTextFormat(Qt::PlainText);
    text->setTextInteractionFlags(Qt::TextSelectableByMouse);
    return text;
}

}  // namespace

Page* CLxCmnDlgFileProp::MakeGeneral() {
    auto* page = new PropertiesPage(182, [this](Page& shown) {
        const CLxCmnSeqFileProperties& file = m_properties;
        const auto show = [&](int number, const std::string& text) { SetText(shown, number, text); };
        show(1251, file.path);
        show(1252, Format(" %d x %d", static_cast<int>(file.rows), static_cast<int>(file.columns)));
        show(1253, kSignColorNames[static_cast<size_t>(file.color)]);
        show(1257, kPixelTechNames[static_cast<size_t>(file.pixelTech)]);
        show(1254, Format(" %d", file.frameCount));
        show(1255, file.isPreviewOnly ? "Preview Only Sequence" : "");
        // Cleared first, or the former file's duration would stand there until the new one is
        // known.
        show(kDuration, "");
        InBackground(
            &shown, [path = file.path] { return RunTimeOf(path); },
            [this, page = &shown, path = file.path](uint32_t milliseconds) {
                // The path was copied when the work began, so an answer for a former file differs
                // here and is dropped. 2000 milliseconds show as "2.00 Seconds".
                if (path == m_properties.path)
                    SetText(*page, kDuration, Format(" %4.2f Seconds", milliseconds * 0.001));
            });
    });
    QLabel* path = MakeText(1251);
    path->setWordWrap(true);
    path->setMinimumWidth(page->fontMetrics().averageCharWidth() * 50);
    page->SetContents(Column({Form({{"File:", path},
                                    {"Frame Size:", MakeText(1252)},
                                    {"Color Technology:", MakeText(1253)},
                                    {"Pixel Technology:", MakeText(1257)},
                                    {"Duration:", MakeText(kDuration)},
                                    {"Frames:", MakeText(1254)}}),
                              MakeText(1255), Stretch()}));
    return page;
}

Page* CLxCmnDlgFileProp::MakeThumbnail() {
    auto* frame = Make<SpinBox>(kFrame);
    auto* picture = new BulbView;
    SetNumber(*picture, kPicture);
    auto* page = new PropertiesPage(185, [=, this](Page& shown) {
        // With no frames the upper limit is still 1, so the range never turns upside down.
        frame->SetStepRange(1, std::max(m_properties.frameCount, 1));
        frame->setEnabled(!m_properties.isReadOnly);
        shown.Control<QLabel>(1263)->setText(ToQt(std::to_string(m_properties.frameCount)));
        picture->SetSign(m_properties.rows, m_properties.columns, m_properties.color);
        ShowPicture(m_properties.thumbnailFrame);
    });
    page->SetContents(
        Column({Row({new QLabel(ToQt("Frame")), frame, new QLabel(ToQt("of")), Make<QLabel>(1263), Stretch()}),
                {picture, 1}}));
    page->Bind(kFrame, m_properties.thumbnailFrame);
    QObject::connect(frame, &QSpinBox::valueChanged, page, [=, this](int number) {
        const int kept = std::clamp(number, 1, std::max(m_properties.frameCount, 1));
        // With 2 frames, a 9 is set back to 2. That raises this signal again, and the second call
        // shows the picture.
        if (kept != number) return frame->setValue(kept);
        ShowPicture(number);
    });
    return page;
}

void CLxCmnDlgFileProp::ShowPicture(int frame) {
    auto* view = FindControl(*this, kPicture);
    InBackground(
        view, [file = m_properties, frame] { return ReadPicture(file, frame); },
        [=, this, path = m_properties.path](const std::vector<std::byte>& bulbs) {
            // Stepping quickly from 1 to 3 starts three reads. Answers for 1 and 2 that arrive
            // after the box stands at 3 are dropped.
            const bool isWanted = path == m_properties.path && Control<SpinBox>(kFrame)->value() == frame;
            if (isWanted && !static_cast<BulbView*>(view)->Show(bulbs))
                static_cast<BulbView*>(view)->ShowText("Non Graphic Frame");
        });
}

Page* CLxCmnDlgFileProp::MakeAdvanced() {
    auto* compression = Make<QComboBox>(1258);
    for (const char* name : {"None", "Low", "Medium"}) compression->addItem(ToQt(name));
    auto* page = new PropertiesPage(183, [this](Page& shown) {
        for (int number : {1258, 1259, 1260}) shown.Control<QWidget>(number)->setEnabled(!m_properties.isReadOnly);
    });
    auto* notes = Make<QPlainTextEdit>(1260);
    // Tab goes on to the next control instead of into the text.
    notes->setTabChangesFocus(true);
    page->SetContents(
        Form({{"File &Compression:", compression}, {"&Keywords:", Make<QLineEdit>(1259)}, {"&Notes:", notes}}));
    // Binds the row, not the compression itself; Show and TakeChanges translate between them.
    page->Bind(1258, m_compression);
    page->Bind(1259, m_properties.keywords, kMostLetters);
    page->Bind(1260, m_properties.comments, kMostLetters);
    return page;
}
