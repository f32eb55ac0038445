#include "apps/shell/config/languages_page.h"

#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <algorithm>
#include <span>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/date_locales.h"
#include "libs/datafile/registry.h"
#include "platform/window/property_sheet.h"

namespace shell {

using namespace platform;

namespace {

constexpr size_t kLongestName = 255;

// Names beside their abbreviations; English ones say which is which.
Page* MakeNamesPage(const std::string& language, std::span<std::string> names, std::span<std::string> abbreviations,
                    std::span<const std::string> english) {
    auto* page = new Page(136);
    auto* rows = Form({{"Language:", new QLabel(ToQt(language))}});
    for (int i = 0; i < std::ssize(names); ++i) {
        auto* name = Make<QLineEdit>(LanguagesPage::kFirstName + i);
        auto* abbreviation = Make<QLineEdit>(LanguagesPage::kFirstAbbreviation + i);
        rows->addRow(ToQt(english[i] + ":"), Row({{name, 2}, {abbreviation, 1}}));
    }
    page->SetContents(Column({rows, Stretch()}));
    for (int i = 0; i < std::ssize(names); ++i) {
        page->Bind(LanguagesPage::kFirstName + i, names[i], kLongestName);
        page->Bind(LanguagesPage::kFirstAbbreviation + i, abbreviations[i], kLongestName);
    }
    return page;
}

}  // namespace

LanguagesPage::LanguagesPage()
    : ConfigListPage(135),
      m_list(new List<std::string>(
          kLanguages, {{"Language", [](const std::string& name) -> const std::string& { return name; }}})) {
    SetList(*m_list,
            {{kAdd, "&Add Language", [this] { AddLanguage(); }, Qt::Key_Insert},
             {kEdit, "&Edit Language", [this] { EditLanguage(); }, Qt::Key_Return, HasRow()},
             {kDelete, "&Delete Language", [this] { DeleteLanguage(); }, Qt::Key_Delete, HasRow()}},
            [this] { ShowLanguages(); });
}

void LanguagesPage::ShowLanguages() {
    std::vector<std::string> languages;
    CLxRegistry::GetLanguageList(languages);
    ShowRows(*m_list, std::move(languages));
}

void LanguagesPage::AddLanguage() {
    std::vector<DateLanguage> offered = SystemLanguages();
    std::erase_if(offered, [this](const DateLanguage& language) {
        return std::ranges::find(m_list->Rows(), language.name) != m_list->Rows().end();
    });
    CLxCmnDialog dialog(137, "Select Language", this);
    auto* list = Make<QListWidget>(kSystemLanguages);
    for (const DateLanguage& language : offered) list->addItem(ToQt(language.name));
    connect(list, &QListWidget::itemDoubleClicked, &dialog, [&dialog] { dialog.accept(); });
    dialog.SetContents(Column({list}));
    int chosen = -1;
    dialog.Bind(kSystemLanguages, chosen);
    if (dialog.exec() != QDialog::Accepted || chosen < 0) return;
    const DateLanguage& language = offered[chosen];
    ReportWriting(CLxRegistry::SetDateLanguageConfig(language.name, language.settings), "Date Names");
    ShowLanguages();
    m_list->SelectRows([&](int row) { return m_list->Rows()[row] == language.name; });
}

void LanguagesPage::EditLanguage() {
    const std::string name = *m_list->Selected();
    const auto edit = [&](DateLanguageSettings& language) {
        DateNames& names = language.names;
        const DateNames& english = EnglishDateNames();
        PropertySheet sheet(138, "Date Language", this);
        sheet.AddPage("Month Names",
                      [&] { return MakeNamesPage(name, names.months, names.monthAbbreviations, english.months); });
        sheet.AddPage("Day of the Week Names", [&] {
            return MakeNamesPage(name, names.weekdays, names.weekdayAbbreviations, english.weekdays);
        });
        return sheet.exec() == QDialog::Accepted;
    };
    const bool isChanged = EditStored<DateLanguageSettings>(
        [&](DateLanguageSettings& language) { CLxRegistry::GetDateLanguageConfig(name, language); }, edit,
        [&](const DateLanguageSettings& language) {
            ReportWriting(CLxRegistry::SetDateLanguageConfig(name, language), "Date Names");
        });
    if (isChanged) OutdateSignService();
}

void LanguagesPage::DeleteLanguage() {
    if (!SaysYes("Are you sure you want to delete this language?", "Delete Language")) return;
    const std::string key = CLxRegistry::BuildRegistryKey("Date Names");
    ReportWriting(CLxRegistry::DeleteRegistryKey(Hive::Machine, key, *m_list->Selected()), "Date Names");
    ShowLanguages();
    OutdateSignService();
}

}  // namespace shell
