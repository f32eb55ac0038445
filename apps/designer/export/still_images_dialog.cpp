/*
 * Asks which frames to export, where to and in what format, then runs the export with a progress
 * display. The type chosen decides which other controls can be used. On OK the controls are read
 * into the members, the folder is listed or created, and the names found there decide which files
 * need a question before any is written. Whatever fails or is declined on the way leaves the
 * dialog open with its settings.
 */
#include "apps/designer/export/still_images_dialog.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSlider>
#include <algorithm>
#include <utility>

#include "apps/designer/document/sequence_doc.h"
#include "apps/designer/number_rules.h"
#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/registry.h"
#include "libs/datafile/text_frame.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/window/path_edit.h"
#include "platform/window/program.h"
#include "platform/window/progress.h"
#include "platform/window/prompts.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kName = 2867, kFolder = 2868, kBrowse = 2869, kType = 2870, kFirst = 2871, kLast = 2872, kBits = 2879;
constexpr int kCompression = 2880, kCompressionLabel = 2881, kCompressionShown = 2882, kLow = 2883, kHigh = 2884;

// Numbers of the controls in one alpha group. A 0 marks what the group doesn't have: texts have no
// grey scale and no label.
struct AlphaControls {
    int opaque, transparent, grey, level, label, group;
};
constexpr AlphaControls kGraphics{2958, 2959, 2960, 2961, 2969, 2967}, kTexts{2963, 2964, 0, 2965, 0, 2968};

constexpr char kTitle[] = "Export as Still Images";
constexpr char kSection[] = "Dialogs\\Export as Still Images", kFolderEntry[] = "Image_Path";

std::string DataFolder() {
    std::string path;
    CLxRegistry::GetDataPath(path);
    return path;
}

}  // namespace

CDlgExportStillImages::CDlgExportStillImages(QWidget* parent, CLxeditDoc& document, int frame, const ServiceData& live)
    : CLxCmnDialog(5280, kTitle, parent),
      m_document(document),
      m_live(live),
      m_folder(Profile().GetText(kSection, kFolderEntry)),
      m_name(FileName(document.Path())),
      m_first(frame),
      m_last(document.FrameCount()) {
    // The folder of the last successful export comes first; this one is used when none is stored.
    if (m_folder.empty()) m_folder = DataFolder() + "\\StillImages";
    m_name.resize(m_name.size() - ExtensionOf(m_name).size());

    std::vector<std::string> types;
    // Goes through the types in their own order, because Type() takes the index of the choice as
    // an index into ImageTypes().
    for (const ImageType& type : ImageTypes()) types.push_back(Format("%s (*.%s)", type.name, type.extension));
    auto* compression = Make<QSlider>(kCompression);
    compression->setOrientation(Qt::Horizontal);
    compression->setRange(ImageKind::kLeastCompression, ImageKind::kMostCompression);
    auto* browse = Make<QPushButton>(kBrowse, "...");
    browse->setToolTip(ToQt("Choose the folder"));
    browse->setAutoDefault(false);
    browse->setFixedWidth(browse->fontMetrics().horizontalAdvance(QStringLiteral("...")) + 24);

    auto* graphics = Group(
        "Graphic Alpha Properties",
        Column({Make<QRadioButton>(kGraphics.opaque, "&Opaque"),
                Row({Make<QRadioButton>(kGraphics.transparent, "Black &Transparent"), CountBox(kGraphics.level, 0, 255),
                     Make<QLabel>(kGraphics.label, "(transparency level of non-black)"), Stretch()}),
                Make<QRadioButton>(kGraphics.grey, "&Gray Scale")}));
    auto* texts =
        Group("Text Alpha Properties", Column({Make<QRadioButton>(kTexts.opaque, "Opa&que"),
                                               Row({Make<QRadioButton>(kTexts.transparent, "Blac&k Transparent"),
                                                    CountBox(kTexts.level, 0, 255), Stretch()})}));
    // The groups get numbers so that ShowAlpha can find them again.
    SetNumber(*graphics, kGraphics.group);
    SetNumber(*texts, kTexts.group);
    QLayout* level = Row(
        {Make<QLabel>(kLow, "Low"), {compression, 1}, Make<QLabel>(kHigh, "High"), Make<QLabel>(kCompressionShown)});
    QFormLayout* form = Form({
        {"Image File &Path:", Row({{Make<PathEdit>(kFolder), 1}, browse})},
        {"&Base File Name:", Make<QLineEdit>(kName)},
        {"Image File T&ype:", MakeChoice(kType, types)},
        {"Frames &From:",
         Row({NumberBox(kFirst, 1, m_last), Make<QLabel>(0, "to"), NumberBox(kLast, 1, m_last), Stretch()})},
        {"Bits Per Pi&xel:", Make<QComboBox>(kBits)},
        {"Compression &Level:", level},
    });
    // The form makes this label itself, so it gets its number here, for ShowType to disable it
    // with the slider.
    SetNumber(*form->labelForField(level), kCompressionLabel);
    SetContents(Column({form, graphics, texts}));
    Control<QLineEdit>(kFolder)->setMinimumWidth(fontMetrics().averageCharWidth() * 45);
    Control<QLabel>(kCompressionShown)->setMinimumWidth(fontMetrics().horizontalAdvance(QStringLiteral("000")));

    Bind(kFolder, m_folder);
    Bind(kName, m_name);
    Bind(kFirst, m_first);
    Bind(kLast, m_last);
    Bind(kCompression, m_kind.compression);
    BindChoice({kGraphics.opaque, kGraphics.transparent, kGraphics.grey}, m_kind.graphics.mode);
    Bind(kGraphics.level, m_kind.graphics.level);
    BindChoice({kTexts.opaque, kTexts.transparent}, m_kind.texts.mode);
    Bind(kTexts.level, m_kind.texts.level);

    OnClick(kBrowse, [this] { BrowseForFolder(*Control<QLineEdit>(kFolder), "Select Path"); });
    connect(compression, &QSlider::valueChanged, this,
            [this](int level) { Control<QLabel>(kCompressionShown)->setNum(level); });
    // The slider reached its lowest value before the signal was connected, so the number beside it
    // has to be set once by hand.
    Control<QLabel>(kCompressionShown)->setNum(ImageKind::kLeastCompression);
    connect(Control<QComboBox>(kType), &QComboBox::currentIndexChanged, this, [this] { ShowType(); });
    // The frames chosen decide whether there are texts at all, and so whether their alpha group is
    // of use.
    for (const int box : {kFirst, kLast})
        connect(Control<SpinBox>(box), &QSpinBox::valueChanged, this, [this] { ShowAlpha(); });
    EnableWith(kGraphics.transparent, {kGraphics.level, kGraphics.label});
    EnableWith(kTexts.transparent, {kTexts.level});
    // The first type was selected before the signal was connected, so the depths still have to be
    // filled in.
    ShowType();
}

const ImageType& CDlgExportStillImages::Type() const {
    // A box without a selection has index -1, which is taken as the first type.
    return ImageTypes()[static_cast<size_t>(std::max(0, Control<QComboBox>(kType)->currentIndex()))];
}

// Fills the list of depths anew, which puts the choice back to "Closest Match". Each entry carries
// its depth as data, with 0 for the closest, and ExportFrames reads that and not the text. JPEG
// shows "8 - grayscale" and "24 - color"; a bitmap shows bare numbers.
void CDlgExportStillImages::ShowType() {
    const ImageType& type = Type();
    auto* bits = Control<QComboBox>(kBits);
    bits->clear();
    bits->addItem(QStringLiteral("Closest Match"), 0);
    for (const int depth : type.bits) {
        const bool isColor = depth == 24 && type.IsCompressed();
        bits->addItem(ToQt(std::to_string(depth) + (type.IsGrey(depth) ? " - grayscale"
                                                    : isColor          ? " - color"
                                                                       : "")),
                      depth);
    }
    for (const int control : {kCompression, kCompressionLabel, kCompressionShown, kLow, kHigh})
        FindControl(*this, control)->setEnabled(type.IsCompressed());
    ShowAlpha();
}

void CDlgExportStillImages::ShowAlpha() {
    const bool hasAlpha = Type().HasAlpha();
    Control<QWidget>(kGraphics.group)->setEnabled(hasAlpha);
    Control<QWidget>(kTexts.group)->setEnabled(hasAlpha && HasTexts());
}

// Reads the boxes themselves, since m_first and m_last don't follow them while the person is
// typing. The limits keep the loop within the document.
bool CDlgExportStillImages::HasTexts() const {
    const int last = std::min(Control<SpinBox>(kLast)->value(), m_document.FrameCount());
    for (int number = std::max(1, Control<SpinBox>(kFirst)->value()); number <= last; ++number)
        if (dynamic_cast<const CLxTextFrame*>(m_document.Frame(number))) return true;
    return false;
}

// The order matters: SaveData fills the members that IsReady checks, and IsReady sets the type and
// the taken names that ExportFrames needs. The folder is remembered only after an export that went
// through.
void CDlgExportStillImages::accept() {
    if (!SaveData() || !IsReady() || !ExportFrames()) return;
    Profile().SetText(kSection, kFolderEntry, m_folder);
    CLxCmnDialog::accept();
}

bool CDlgExportStillImages::IsReady() {
    if (m_folder.empty()) {
        Ask({"You must\tspecify a image file path!"});
        return false;
    }
    m_kind.type = &Type();
    // Such types are in the list but have no writer. They are refused before the folder is looked
    // at, so none is created for nothing.
    if (m_kind.type->format == ImageType::kNone) {
        Warn(Format("Files of the type \"%s\" cannot be written on this computer.", m_kind.type->name));
        return false;
    }
    return EnsureFolder();
}

bool CDlgExportStillImages::ExportFrames() {
    const int count = m_document.FrameCount();
    // Brings both ends into the document and into order: with 10 frames, 12 to 3 becomes 10 to 3
    // and then 3 to 10.
    m_first = std::clamp(m_first, 1, count);
    m_last = std::clamp(m_last, 1, count);
    if (m_first > m_last) std::swap(m_first, m_last);
    if (m_name.empty()) m_name = "IMAGE";
    m_kind.bits = Control<QComboBox>(kBits)->currentData().toInt();

    std::vector<StillImage> images = StillImages(m_document.File(), m_first, m_last, m_folder, m_name, *m_kind.type);
    // A full list alone doesn't mean that something is left out: with exactly 999 pictures up to
    // the last frame there is no question.
    if (images.size() == kMostImages && images.back().frame < m_last) {
        const Prompt question{
            Format("%zu pictures can be written at once, here those up to frame %d.", kMostImages, images.back().frame),
            "", PromptIcon::Warning, PromptButtons::OkCancel};
        if (Ask(question) != PromptAnswer::Ok) return false;
    }
    // The names are fixed by now, so a file that is kept leaves a gap in the numbers and the
    // others don't move up. If all are kept, nothing is written and the export still counts as
    // done.
    images = ConfirmOverwrite(std::move(images));
    // Taken once, before the writing, and used for all the pictures.
    StillServiceData live = m_live.AsItIs();
    std::string failure;
    bool isCancelled = false;
    const bool hasBegun = m_document.Read(kTitle, [&](CLxSequenceFile& file, Progress& progress) {
        failure = WriteStillImages(file, images, m_kind, live, [&](int frame) {
            // Progress counts frames and not files: of frames 5 to 8, frame 7 reports 2 of 4.
            return progress.Report(frame - m_first, m_last - m_first + 1, Format("Frame %d", frame));
        });
        // WriteStillImages returns an empty text both when all is written and when it was ended,
        // so only this tells the two apart.
        isCancelled = progress.IsCancelled();
    });
    if (!failure.empty()) Warn(failure);
    return hasBegun && !isCancelled && failure.empty();
}

bool CDlgExportStillImages::EnsureFolder() {
    // The result has two layers: without the outer value the listing was broken off, and without
    // the inner one the folder could not be read, which is taken to mean that it doesn't exist.
    const auto found = RunWithProgress(this, kTitle, [folder = m_folder](Progress& progress) {
        progress.Report(0, 0, folder);
        std::vector<FileInfo> files;
        return ReadFolder(folder, files) ? std::nullopt : std::optional(std::move(files));
    });
    // Names from an earlier try, perhaps in another folder, must not raise questions now. For a
    // folder created below, the set rightly stays empty.
    m_taken.clear();
    if (!found) return false;
    if (*found) {
        for (const FileInfo& file : **found) m_taken.insert(file.name);
        return true;
    }
    const Prompt question{Format("The directory %s\ndoes not exist. Create?", m_folder.c_str()), "",
                          PromptIcon::Question, PromptButtons::OkCancel};
    if (Ask(question) != PromptAnswer::Ok) return false;
    const Error error = MakeFolder(m_folder);
    if (error) TellFailure(m_folder, error);
    return error == 0;
}

// Before anything is written, so that nobody has to stay for the questions.
std::vector<StillImage> CDlgExportStillImages::ConfirmOverwrite(std::vector<StillImage> images) {
    // Empty while each taken file gets its own question; once an answer is given for all, it holds
    // for the files that follow.
    std::optional<bool> forAll;
    // True removes the image from the list. Names that are free stay in it without a question,
    // whatever was answered for all.
    std::erase_if(images, [&](const StillImage& image) {
        if (!m_taken.contains(std::string(FileName(image.path)))) return false;
        if (forAll) return !*forAll;
        CDlgFileExists dialog(this, Format("The file %s\nalready exists. Overwrite?", image.path.c_str()));
        const bool overwrites = dialog.exec() == QDialog::Accepted;
        if (dialog.IsForAll()) forAll = overwrites;
        return !overwrites;
    });
    return images;
}

}  // namespace designer
