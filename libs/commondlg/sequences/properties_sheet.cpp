/*
 * Puts the three sequence pages together, as a sheet with tabs or as a pane that shows them all at
 * once. Both own a ShownSequence and give it two callbacks: one enters the pages anew when a
 * sequence has come, the other only redraws the picture. Pages put their edits into the shared
 * properties when they are left, so the pane and a visible sheet leave them before moving to
 * another path.
 */
#include "libs/commondlg/sequences/properties_sheet.h"

#include <QPushButton>
#include <algorithm>
#include <string>

#include "libs/commondlg/cmn_dialog.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

using platform::PromptAnswer;

CLxCmnPSProperties::CLxCmnPSProperties(QWidget* parent)
    : PropertySheet(184, "Properties", parent, {platform::kOk, platform::kCancel, platform::kApply}),
      m_sequence([this] { ShowSequence(); },
                 [this] {
                     // The cast holds because the pages added below are SequencePages.
                     if (ActivePage()) static_cast<SequencePage*>(ActivePage())->ShowPicture();
                 }) {
    SetHelpPage(kSharedDialogs);
    resize(480, 340);
    RememberPlace(platform::Restore::PlaceAndSize);
    AddPage("General", [this] { return new CLxCmnPPFileInfo(m_sequence); });
    AddPage("Thumbnail", [this] { return new CLxCmnPPThumbnail(m_sequence); });
    AddPage("Advanced", [this] { return new CLxCmnPPAdvanced(m_sequence); });
}

void CLxCmnPSProperties::ShowFileProperties(CLxSequenceFile& file, const CLxCmnSeqFileProperties& properties,
                                            ShownSequence::BulbsOf bulbsOf) {
    m_sequence.Show(file, properties, std::move(bulbsOf));
    // Show() reports the sequence only once its playing time is known, so the pages are filled
    // here without waiting for it.
    ShowSequence();
}

void CLxCmnPSProperties::ShowSequence() {
    const std::string name(platform::FileName(m_sequence.properties.path));
    setWindowTitle(platform::ToQt("Properties for " + name));
    if (!ActivePage()) return;
    ActivePage()->Enter();
    KeepAllValues();
    SetModified(false);
}

void CLxCmnPSProperties::reject() {
    // An enabled Apply button is the sign of changes that were not stored.
    const bool isChanged = Control<QPushButton>(platform::kApply.number)->isEnabled();
    constexpr char kQuestion[] = "Do you wish to save the changes to the file properties?";
    if (isChanged && platform::SaysYes(kQuestion, "", platform::PromptIcon::Warning)) return accept();
    PropertySheet::reject();
    m_sequence.TakeBack();
}

CLxCmnDlgFileProp::CLxCmnDlgFileProp(QWidget* parent) : CLxCmnPSProperties(parent) {
    // Goes past reject() above, so a file that could not be opened brings no question about
    // changes.
    m_sequence.OnFailure([this] { QDialog::reject(); });
}

void CLxCmnDlgFileProp::ShowFileProperties(std::string_view path) {
    // A visible sheet passes over the path it already shows, and stays where it is when a page
    // refuses to be left. A hidden one reads even the same path again.
    if (isVisible() && (platform::EqualNoCase(path, m_sequence.Path()) || !LeavePages())) return;
    m_sequence.Show(path);
    if (ActivePage()) ActivePage()->Enter();  // what was stored has got its form
}

void CLxCmnDlgFileProp::ShowSequence() {
    CLxCmnPSProperties::ShowSequence();
    // A file that could not be read comes here too and sets the title, but opens nothing.
    if (m_sequence.IsThere() && !isVisible()) show();
}

CLxCmnDlgFileSelPrev::CLxCmnDlgFileSelPrev(QWidget* parent)
    : QWidget(parent),
      m_sequence(
          [this] {
              for (SequencePage* page : m_pages) page->Enter();
          },
          [this] {
              for (SequencePage* page : m_pages) page->ShowPicture();
          }) {
    m_pages = {new CLxCmnPPThumbnail(m_sequence), new CLxCmnPPFileInfo(m_sequence), new CLxCmnPPAdvanced(m_sequence)};
    auto* column = platform::Column({{m_pages[0], 1}, m_pages[1], m_pages[2]});
    column->setContentsMargins({});
    setLayout(column);
    for (SequencePage* page : m_pages) {
        page->layout()->setContentsMargins({});
        page->Enter();
    }
}

CLxCmnDlgFileSelPrev::~CLxCmnDlgFileSelPrev() {
    // The pages are children and go only in ~QWidget, so they can still be left here.
    if (LeavePages()) m_sequence.Save();
}

bool CLxCmnDlgFileSelPrev::LeavePages() {
    return std::ranges::all_of(m_pages, [](SequencePage* page) { return page->Leave(); });
}

void CLxCmnDlgFileSelPrev::UpdateSelection(std::string_view path) {
    // The paths are compared first, so selecting the same file again neither leaves the pages nor
    // stores anything.
    if (!platform::EqualNoCase(path, m_sequence.Path()) && LeavePages()) m_sequence.Show(path);
}
