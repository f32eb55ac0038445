#include "apps/mirror/preferences.h"

#include <QCheckBox>
#include <QColorDialog>
#include <QFontDatabase>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>

#include "apps/mirror/view_look.h"
#include "libs/commondlg/warn.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/slow_folders.h"
#include "platform/window/printing.h"
#include "platform/window/program.h"
#include "platform/window/property_sheet.h"
#include "platform/window/stored_color.h"

namespace mirror {

using namespace platform;

namespace {

constexpr char kSettings[] = "Settings";

constexpr std::pair<const char*, bool Preferences::*> kEntries[] = {
    {"Hide_On_Min", &Preferences::hidesWhenMinimized},
    {"Log_To_File", &Preferences::keepsLogFile},
    {"Animate_Icon", &Preferences::animatesIcon},
    {"Use_FAT_Tolerance", &Preferences::usesFatTolerance},
};

class GeneralPage : public Page {
public:
    explicit GeneralPage(Preferences& preferences) : Page(1001) {
        SetContents(Column({Make<QCheckBox>(1030, "&Hide When Minimized"), Make<QCheckBox>(1029, "&Keep Log File"),
                            Make<QCheckBox>(1058, "&Animate Task Bar Icon When Running"),
                            Make<QCheckBox>(1059, "&Use FAT file system tolerance"),
                            Make<QLabel>(1060, "( recommended  when using both FAT and NTFS drives )"), Stretch()}));
        Bind(1030, preferences.hidesWhenMinimized);
        Bind(1029, preferences.keepsLogFile);
        Bind(1058, preferences.animatesIcon);
        Bind(1059, preferences.usesFatTolerance);
    }
};

class FormatPage : public Page {
public:
    FormatPage() : Page(1002) {
        auto* categories = Make<QComboBox>(1071);
        categories->addItems({QStringLiteral("Mirror Window"), QStringLiteral("Output Window")});
        auto* faces = Make<QComboBox>(1080);
        faces->addItems({QStringLiteral("<Default>"), QStringLiteral("Courier"), QStringLiteral("Courier New"),
                         QStringLiteral("Lucida Console")});
        auto* sample = Make<QLabel>(1078, "Sample Text");
        sample->setAlignment(Qt::AlignCenter);
        sample->setAutoFillBackground(true);
        sample->setBackgroundRole(QPalette::Base);
        sample->setForegroundRole(QPalette::Text);
        sample->setMinimumHeight(3 * sample->fontMetrics().height());
        SetContents(Column({Form({{"&Category:", categories}}),
                            Group("Color", Row({Make<QPushButton>(1075, "Back&ground..."),
                                                Make<QPushButton>(1076, "Fo&reground..."), Stretch()})),
                            Form({{"&Font Name:", faces}, {"&Size:", Make<QComboBox>(1081)}}),
                            Make<QCheckBox>(1082, "&Bold"), Group("Sample", Row({{sample, 1}})), Stretch()}));
        connect(categories, &QComboBox::activated, this, [this](int index) { Load(index); });
        connect(faces, &QComboBox::activated, this, [this] {
            m_look.face = FromQt(Control<QComboBox>(1080)->currentText());
            ListSizes();
            Control<QComboBox>(1081)->setCurrentIndex(0);
            Save();
        });
        connect(Control<QComboBox>(1081), &QComboBox::activated, this, [this] { Save(); });
        connect(Control<QCheckBox>(1082), &QCheckBox::clicked, this, [this] { Save(); });
        OnClick(1075, [this] { ChooseColor(m_look.background); });
        OnClick(1076, [this] { ChooseColor(m_look.foreground); });
        Load(0);
    }

private:
    void Load(int category) {
        m_look.prefix = category == 0 ? kListLook : kLogLook;
        m_look.Load();
        Control<QComboBox>(1080)->setCurrentText(ToQt(m_look.face));
        ListSizes();
        Control<QComboBox>(1081)->setCurrentText(QString::number(std::lround(std::abs(m_look.height) * 72.0 / 96)));
        Control<QCheckBox>(1082)->setChecked(m_look.isBold && !m_look.IsPreset());
        m_look.ApplyTo(*Control<QLabel>(1078));
    }
    void ListSizes() {
        auto* sizes = Control<QComboBox>(1081);
        sizes->clear();
        if (!m_look.IsPreset()) {
            const char* all = EqualNoCase(m_look.face, "Courier") ? "10 12 15" : "8 9 10 11 12 14 16 18 20";
            for (const std::string_view size : Split(all, " ")) sizes->addItem(ToQt(size));
        }
        sizes->setEnabled(!m_look.IsPreset());
        Control<QCheckBox>(1082)->setEnabled(!m_look.IsPreset());
    }
    void Save() {
        const int size = Control<QComboBox>(1081)->currentText().toInt();
        m_look.height = size ? -static_cast<int>(std::lround(size * 96 / 72.0)) : -11;
        m_look.isBold = Control<QCheckBox>(1082)->isChecked();
        m_look.Save();
        m_look.ApplyTo(*Control<QLabel>(1078));
    }
    void ChooseColor(int& value) {
        const QColor color = QColorDialog::getColor(FromStoredColor(static_cast<uint32_t>(value)), this);
        if (!color.isValid()) return;
        value = static_cast<int>(ToStoredColor(color));
        Save();
    }

    ViewLook m_look{kListLook};
};

}  // namespace

void Preferences::Load() {
    for (const auto& [name, value] : kEntries) this->*value = Profile().GetNumber(kSettings, name, this->*value) != 0;
}

void Preferences::Save() const {
    for (const auto& [name, value] : kEntries) Profile().SetNumber(kSettings, name, this->*value);
}

bool EditPreferences(Preferences& preferences, QWidget* parent) {
    PropertySheet sheet(220, "Preferences", parent);
    sheet.AddPage("General", [&] { return new GeneralPage(preferences); });
    sheet.AddPage("Format", [] { return new FormatPage; });
    return sheet.exec() == QDialog::Accepted;
}

void ShowLogFile(const std::string& path, QWidget* parent) {
    const auto read = ReadInTime(path, [path] {
        std::string text;
        return ReadWhole(path, text) == 0 ? std::optional(text) : std::nullopt;
    });
    const std::string text = read.value_or("");
    if (!path.empty() && !read) Warn("Error opening log file file\n" + path + "!", "Error");
    Dialog dialog(221, "Log File : " + path, parent);
    auto* view = Make<QPlainTextEdit>(1033);
    view->setReadOnly(true);
    view->setLineWrapMode(QPlainTextEdit::NoWrap);
    view->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    view->setPlainText(ToQt(text));
    dialog.SetContents(Column({{view, 1}}), {{1057, "&Print"}, {2, "&Close"}});
    dialog.OnClick(1057, [&] {
        std::vector<std::string> lines = {path, "", ""};
        for (const std::string_view line : SplitLines(text)) lines.emplace_back(line.substr(0, 500));
        Print(&dialog, TextPages(path, lines));
    });
    dialog.resize(view->fontMetrics().averageCharWidth() * 110, view->fontMetrics().height() * 30);
    dialog.exec();
}

}  // namespace mirror
