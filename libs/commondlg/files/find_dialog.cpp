#include "libs/commondlg/files/find_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QContextMenuEvent>
#include <QDateEdit>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <array>
#include <tuple>

#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/fields.h"
#include "libs/commondlg/files/file_branches.h"
#include "libs/commondlg/files/file_commands.h"
#include "libs/commondlg/files/file_kinds.h"
#include "libs/commondlg/files/file_programs.h"
#include "libs/commondlg/files/search_root_dialog.h"
#include "libs/commondlg/icons.h"
#include "libs/commondlg/pane_menu.h"
#include "libs/commondlg/signs/sign_controls.h"
#include "libs/datafile/file_names.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/window/printing.h"

using platform::Column;
using platform::FromQt;
using platform::Make;
using platform::Row;
using platform::SpinBox;
using platform::Stretch;
using platform::ToQt;

namespace {

enum Control {
    kResults = 1004,
    kFind = 1072,
    kNew = 1083,
    kPrevious = 1084,

    kKeywords = 1201,
    kPattern,
    kTypes,
    kLookIn,
    kBrowse,
    kAllKeywords,
    kAnyKeyword,

    kBySign = 1210,
    kRows,
    kColumns,
    kColorBox,
    kPixels,

    kSize = 1220,
    kKilobytes,
    kAllFiles,
    kByDate,
    kBetween,
    kFirstDay,
    kLastDay,
    kInMonths,
    kMonths,
    kInDays,
    kDays,
};

enum Command { kOpenFound = 32790, kDeleteFound, kPrintFound, kPrintAll };

constexpr std::array<const char*, 16> kColors = {"Monochrome",
                                                 "Quad Color 16 Shades",
                                                 "Tri Color (RG LED)",
                                                 "Quad Color 256 Shades",
                                                 "Monochrome 4 Shades",
                                                 "Quad Color 65535 Shades",
                                                 "Monochrome 16 Shades",
                                                 "Tri Color (RG LED) 256 Shades",
                                                 "Quad Color 16 Million Shades",
                                                 "RGB LED 64 Shades",
                                                 "RGB LED 4096 Shades",
                                                 "RGB LED 16,777,216 Shades",
                                                 "Monochrome 64 Shades",
                                                 "RGB LED 32,768 Shades (DIB)",
                                                 "RGB LED 16 Million Shades (DIB)",
                                                 ""};
constexpr size_t kMostNamed = 10;  // of files in one message

QDateEdit* MakeDay(int number, const QDate& day) {
    auto* edit = Make<QDateEdit>(number);
    edit->setCalendarPopup(true);
    edit->setDisplayFormat(QStringLiteral("MM/dd/yyyy"));
    edit->setDate(day);
    return edit;
}

std::tm DayOf(const QDateEdit& edit) {
    std::tm day = {};
    day.tm_year = edit.date().year() - 1900;
    day.tm_mon = edit.date().month() - 1;
    day.tm_mday = edit.date().day();
    return day;
}

}  // namespace

CLxCmnDlgFind::CLxCmnDlgFind(QWidget* parent)
    : CLxCmnDlgTabbed(157, "Find Files", parent, Choice::Tabs),
      m_commands(*this),
      m_files(new platform::List<FoundFile>(
          kResults, {{"Name", &FoundFile::name},
                     {"In Folder", &FoundFile::path},
                     {"Size", &FoundFile::Kilobytes, &FoundFile::SizeText},
                     {"Type", &FoundFile::Type},
                     {"Modified", &FoundFile::writeTime, &FoundFile::ModifiedText, Qt::AlignLeft}})) {
    AddPage("Name", MakeNamePage());
    AddPage("Sign", MakeSignPage());
    AddPage("Size", MakeSizePage());
    m_files->SetLook([](const FoundFile& file, int column) {
        const std::string_view extension = platform::ExtensionOf(file.path);
        return column ? platform::CellLook()
                      : platform::CellLook{.icon = IconOfKind(extension.substr(extension.empty() ? 0 : 1))};
    });
    m_files->setSelectionMode(QAbstractItemView::SingleSelection);
    m_files->TurnOrderWithEachClick();
    m_files->sortByColumn(0, Qt::AscendingOrder);
    SetContents(Column({
                    PageArea(),
                    Row({new QLabel(ToQt("Search:")), Make<QRadioButton>(kNew, "New"),
                         Make<QRadioButton>(kPrevious, "Previous"), Stretch()}),
                    {m_files, 1},
                }),
                {{kFind, "Find"}, platform::kCancel});

    BindChoice({kAllKeywords, kAnyKeyword}, m_keywordChoice);
    BindChoice({kAllFiles, kByDate}, m_dateFilter);
    BindChoice({kBetween, kInMonths, kInDays}, m_dateChoice);
    BindChoice({kNew, kPrevious}, m_scope);
    RoundWhenLeft(*this, kRows, kColumns);
    Check([this] {
        if (!Control<QCheckBox>(kBySign)->isChecked()) return true;
        const SignFolder sign = Sign();
        for (const auto& [box, value, low, high] : {std::tuple(kRows, sign.rows, kLeastRows, kMostRows),
                                                    std::tuple(kColumns, sign.columns, kLeastColumns, kMostColumns)})
            if (value < low || value > high)
                return Refuse(box, platform::Format("Enter a whole number from %d to %d.", low, high));
        const auto faults = SizeFaults(sign.rows, sign.columns, 8);
        if (!faults.empty()) return Refuse(kRows, faults[0]);
        return CLxFiles::IsColorAndPixelTechValid(sign.color, sign.pixelTech) ||
               Refuse(kPixels, "Color and pixel technology are invalid.");
    });
    EnableWith(kBySign, {kRows, kColumns, kColorBox, kPixels});
    EnableWith(kByDate, {kBetween, kInMonths, kInDays});
    EnableWith(kBetween, {kFirstDay, kLastDay});
    EnableWith(kInMonths, {kMonths});
    EnableWith(kInDays, {kDays});
    OnClick(kFind, [this] { Find(); });
    OnClick(kBrowse, [this] { Browse(); });
    connect(m_files, &QAbstractItemView::doubleClicked, this, [this] { m_commands.Run(kOpenFound); });
    connect(m_files->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { SelectionChanged(); });
    Control<SpinBox>(kRows)->setValue(kLeastRows);
    Control<SpinBox>(kColumns)->setValue(kLeastColumns);
    AddCommands();
    ShowPlace();
    resize(880, 600);
    RememberPlace(platform::Restore::PlaceAndSize);
}

QLayout* CLxCmnDlgFind::MakeNamePage() {
    auto* keywords = Make<QLineEdit>(kKeywords);
    keywords->setMaxLength(kLongestFileText);
    auto* types = Make<QComboBox>(kTypes);
    for (const FileKind& kind : KindsOf(LX_FILE_ANY))
        types->addItem(IconOfKind(kind.extension), ToQt(kind.title), ToQt(kind.extension));
    connect(types, &QComboBox::activated, this, [this] { Control<QLineEdit>(kPattern)->clear(); });
    auto* lookIn = Make<QLineEdit>(kLookIn);
    lookIn->setReadOnly(true);
    auto* browse = Make<QPushButton>(kBrowse, "...");
    browse->setAccessibleName(ToQt("Select Directory To Search"));
    browse->setAutoDefault(false);
    return Column({
        platform::Form({
            {"&File Name:", Make<QLineEdit>(kPattern)},
            {"File &Types:", types},
            {"&Keywords:", keywords},
            {"Combine Keywords with",
             Row({Make<QRadioButton>(kAllKeywords, "&and"), Make<QRadioButton>(kAnyKeyword, "&or"), Stretch()})},
            {"Look in:", Row({lookIn, browse})},
        }),
        Stretch(),
    });
}

QLayout* CLxCmnDlgFind::MakeSignPage() {
    return Column({
        Make<QCheckBox>(kBySign, "&Enable Sign Searching"),
        platform::Form({
            {"&Rows:", MakeRowsBox(kRows)},
            {"&Cols:", MakeColumnsBox(kColumns)},
            {"C&olor Technology:", MakeChoice(kColorBox, kColors)},
            {"&Pixel Technology:", MakePixelBox(kPixels)},
        }),
        Stretch(),
    });
}

QLayout* CLxCmnDlgFind::MakeSizePage() {
    auto* size = Make<QComboBox>(kSize);
    for (const char* name : {"any", "at least", "at most"}) size->addItem(ToQt(name));
    auto* kilobytes = CountBox(kKilobytes, 0, 32767);
    kilobytes->setEnabled(false);
    connect(size, &QComboBox::currentIndexChanged, kilobytes, [=](int row) { kilobytes->setEnabled(row > 0); });
    const QDate today = QDate::currentDate();
    return Column({
        platform::Form({{"Si&ze is", Row({size, kilobytes, new QLabel(ToQt("KB")), Stretch()})}}),
        Make<QRadioButton>(kAllFiles, "&All Files"),
        Make<QRadioButton>(kByDate, "&Files created or modified"),
        Row({Make<QRadioButton>(kBetween, "&between"), MakeDay(kFirstDay, today.addDays(-90)), new QLabel(ToQt("and")),
             MakeDay(kLastDay, today), Stretch()}),
        Row({Make<QRadioButton>(kInMonths, "&during the previous"), CountBox(kMonths, 1, 999),
             new QLabel(ToQt("month(s).")), Stretch()}),
        Row({Make<QRadioButton>(kInDays, "d&uring the previous"), CountBox(kDays, 1, 999), new QLabel(ToQt("day(s).")),
             Stretch()}),
        Stretch(),
    });
}

void CLxCmnDlgFind::SetFileType(std::string_view extension) {
    auto* types = Control<QComboBox>(kTypes);
    types->setCurrentIndex(types->findData(ToQt(extension)));
}

void CLxCmnDlgFind::SetSearchPath(std::string_view folder) {
    m_place = FilePlace::Parse(folder);
    ShowPlace();
}

void CLxCmnDlgFind::ShowPlace() {
    const std::string folder = m_place.server.empty() ? "File Servers" : m_place.Folder();
    Control<QLineEdit>(kLookIn)->setText(ToQt(folder + "\\"));
}

void CLxCmnDlgFind::Browse() {
    CLxCmnDlgFindTree dialog(this);
    dialog.m_place = m_place;
    if (dialog.exec() != Accepted) return;
    m_place = dialog.m_place;
    ShowPlace();
}

std::string CLxCmnDlgFind::FileType() const {
    return FromQt(Control<QComboBox>(kTypes)->currentData().toString());
}

SignFolder CLxCmnDlgFind::Sign() const {
    return {Control<SpinBox>(kRows)->value(), Control<SpinBox>(kColumns)->value(),
            ToSignColor(Control<QComboBox>(kColorBox)->currentIndex()),
            ToPixelTech(Control<QComboBox>(kPixels)->currentIndex() + 1), FileType() == "SPX"};
}

FindCriteria CLxCmnDlgFind::Criteria() const {
    FindCriteria criteria{
        .pattern = FromQt(Control<QLineEdit>(kPattern)->text().trimmed()),
        .extension = FileType(),
        .keywords = FromQt(Control<QLineEdit>(kKeywords)->text()),
        .needsAllKeywords = m_keywordChoice == 0,
        .size = static_cast<FindCriteria::Size>(Control<QComboBox>(kSize)->currentIndex()),
        .kilobytes = Control<SpinBox>(kKilobytes)->value(),
        .firstDay = DayOf(*Control<QDateEdit>(kFirstDay)),
        .lastDay = DayOf(*Control<QDateEdit>(kLastDay)),
    };
    if (m_dateFilter) {
        constexpr FindCriteria::Date kDates[] = {FindCriteria::Between, FindCriteria::LastMonths,
                                                 FindCriteria::LastDays};
        criteria.date = kDates[m_dateChoice];
        criteria.count = Control<SpinBox>(m_dateChoice == 1 ? kMonths : kDays)->value();
    }
    if (Control<QCheckBox>(kBySign)->isChecked()) criteria.signType = Sign().Type();
    return criteria;
}

void CLxCmnDlgFind::Find() {
    if (!SaveData()) return;
    const FindCriteria criteria = Criteria();
    if (m_scope == 1) {
        const auto narrowed = platform::RunWithProgress(
            this, "Find Files", [=, files = m_files->Rows(), place = m_place](platform::Progress&) {
                return Narrow(files, place, criteria);
            });
        if (narrowed) Show(*narrowed);
        return;
    }
    std::vector<FilePlace> places;
    if (m_place.server.empty()) {
        for (const std::string& server : LocalServers()) places.push_back({.server = server});
    } else {
        places.push_back(m_place);
    }
    const FileSearch search;
    platform::RunWithProgress(this, "Find Files", [=](platform::Progress& progress) {
        search.Run(places, criteria, progress);
        return true;
    });
    Show(search.Found());
}

void CLxCmnDlgFind::Show(FoundFiles found) {
    m_files->SetRows(std::move(found.files), &FoundFile::path);
    if (found.unreadable.empty()) return;
    std::string text = "Error opening Sequence: ";
    for (size_t i = 0; i < std::min(found.unreadable.size(), kMostNamed); ++i) text += "\n" + found.unreadable[i];
    if (found.unreadable.size() > kMostNamed)
        text += platform::Format("\nand %zu others", found.unreadable.size() - kMostNamed);
    platform::Ask({text, "", platform::PromptIcon::Error});
}

void CLxCmnDlgFind::AddCommands() {
    const auto isThere = platform::EnabledIf([this] { return m_files->Selected() != nullptr; });
    const auto hasKind = [this](auto isRight) {
        return platform::EnabledIf([this, isRight] {
            return m_files->Selected() && isRight(FilePlace::Parse(m_files->Selected()->path).extension);
        });
    };
    const auto open = [this] {
        m_path = m_files->Selected()->path;
        QDialog::accept();
    };
    m_commands.Add({
        {kOpenFound, "&Open", "Return", "", open, isThere},
        {kFileProperties, "P&roperties", "", "", [this] { ShowProperties(); },
         hasKind([](const std::string& extension) { return extension == "SQX"; })},
        {kDeleteFound, "&Delete", "", "", [this] { Delete(); }, isThere},
        {kPrintFound, "&Print...", "", "", [this] { PrintFile(this, m_files->Selected()->path); },
         hasKind(IsPrintable)},
        {kPrintAll, "Print &File List", "", "", [this] { PrintList(); }, isThere},
    });
    m_commands.AddTo(*m_files, {kOpenFound});
    KeepKeysInside(*m_files);
    m_files->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_files, &QWidget::customContextMenuRequested, this, [this](const QPoint& point) {
        if (!m_files->indexAt(point).isValid()) return;
        QMenu menu;
        m_commands.AddTo(menu, {kFileProperties, 0, kDeleteFound, 0, kPrintFound, kPrintAll});
        menu.exec(m_files->viewport()->mapToGlobal(point));
    });
}

void CLxCmnDlgFind::Delete() {
    const std::string path = m_files->Selected()->path;
    DeleteFiles(this, {path});
    if (platform::ReadInTime(path, [path] { return !platform::MayExist(path); })) m_files->RemoveSelected();
}

void CLxCmnDlgFind::PrintList() {
    std::vector<std::string> lines = {"Results of file search ", ""};
    for (const FoundFile& file : m_files->Rows()) lines.push_back(file.path);
    platform::Print(this, platform::TextPages("LxFileManager", lines));
}

void CLxCmnDlgFind::ShowProperties() {
    if (!m_properties) m_properties = new CLxCmnDlgFileProp(this);
    m_properties->ShowFileProperties(m_files->Selected()->path);
}

// Asks what is to become of changed properties.
void CLxCmnDlgFind::done(int result) {
    if (m_properties && m_properties->isVisible()) m_properties->close();
    CLxCmnDlgTabbed::done(result);
}

void CLxCmnDlgFind::SelectionChanged() {
    const FoundFile* file = m_files->Selected();
    if (m_properties && m_properties->isVisible() && file && FilePlace::Parse(file->path).extension == "SQX")
        m_properties->ShowFileProperties(file->path);
}
