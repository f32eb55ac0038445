#include "apps/display/interface_bar.h"

#include <algorithm>

#include "apps/display/command_button.h"
#include "libs/datafile/registry_key.h"
#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/layout.h"

namespace display {

using platform::EqualNoCase;
using platform::FromQt;
using platform::Make;
using platform::ToQt;

namespace {

constexpr const char* kStoredChoices[] = {"Interface Left Selection", "Interface Right Selection"};
constexpr const char* kSections[] = {"Interface Left", "Interface Right"};

std::string LastChoice(int side) {
    CLxRegistryKey key;
    std::string choice;
    if (key.OpenUserRegistryKey("Sign Control", "Previous Selection"))
        key.GetRegistryString(kStoredChoices[side], choice);
    return choice;
}

void KeepChoice(int side, const std::string& choice) {
    CLxRegistryKey key;
    if (key.CreateUserRegistryKey("Sign Control", "Previous Selection"))
        key.SetRegistryString(kStoredChoices[side], choice);
}

}  // namespace

InterfaceBar::InterfaceBar(platform::Commands& commands)
    : m_fields(new CLxDsplyFieldCtrl([&commands] { commands.Update(); })) {
    auto* lists = platform::Row({});
    for (int i = 0; i < 2; ++i) {
        Side& side = m_sides[static_cast<size_t>(i)];
        side.caption = Make<QLabel>(kFirstCaption + i);
        side.files = Make<QComboBox>(kFirstFiles + i);
        side.caption->setBuddy(side.files);
        side.column = platform::Column({platform::Row({side.caption, {side.files, 1}})});
        lists->addLayout(side.column, 1);
        connect(side.files, &QComboBox::activated, this, [this, i] {
            KeepChoice(i, FromQt(m_sides[static_cast<size_t>(i)].files->currentText()));
            FillRows(i);
            Choose(i);
        });
    }
    auto* accept = Make<QPushButton>(kAccept, "Accept");
    accept->setFocusPolicy(Qt::NoFocus);
    BindToCommand(*accept, commands, kAccept);
    auto* column = platform::Column({{lists, 1}, platform::Row({{m_fields, 1}, accept})});
    column->setContentsMargins(0, 0, 0, 0);
    setLayout(column);
}

void InterfaceBar::ShowLists(const std::string& interface) {
    m_interface = interface;
    const CLxFileInterface definition(interface);
    const std::string captions[] = {definition.GetComboBox1Label(), definition.GetComboBox2Label()};
    const auto names = CLxFileInterfaceSel::GetListNames(interface);
    for (int i = 0; i < 2; ++i) {
        Side& side = m_sides[static_cast<size_t>(i)];
        side.caption->setText(ToQt(captions[i]));
        const std::string chosen =
            side.files->currentText().isEmpty() ? LastChoice(i) : FromQt(side.files->currentText());
        side.files->clear();
        for (const std::string& name : names) side.files->addItem(ToQt(name));
        side.files->setCurrentIndex(std::max(0, side.files->findText(ToQt(chosen), Qt::MatchFixedString)));
        FillRows(i);
    }
}

// A list has its columns for good; another file may have others.
void InterfaceBar::FillRows(int number) {
    Side& side = m_sides[static_cast<size_t>(number)];
    const CLxFileInterfaceSel file(m_interface, FromQt(side.files->currentText()));
    std::vector<std::string> titles;
    for (int i = 0; i < file.GetNumFieldNames(); ++i) titles.push_back(file.GetFieldName(i));
    if (titles.empty()) titles.emplace_back();  // no file yet
    if (!side.rows || titles != side.titles) {
        delete side.rows;
        side.titles = titles;
        side.rows = new platform::List<CSelection>(kFirstRows + number, platform::TextColumns<CSelection>(titles));
        side.rows->setSelectionMode(QAbstractItemView::SingleSelection);
        side.rows->RememberColumns(kSections[number]);
        side.column->addWidget(side.rows, 1);
        connect(side.rows->selectionModel(), &QItemSelectionModel::selectionChanged, this,
                [=, this] { Choose(number); });
    }
    std::vector<CSelection> rows;
    for (int i = 0; i < file.GetNumSelections(); ++i) rows.push_back(*file.GetSelectionPtr(i));
    side.rows->SetRows(std::move(rows));
}

void InterfaceBar::Choose(int side) {
    m_chosen = side;
    FillFields();
}

void InterfaceBar::AskForFields(const std::vector<std::string>& fields, const std::vector<std::string>& values) {
    m_fields->CreateFields(CLxFileInterface(m_interface), fields, values);
    FillFields();
}

// The name of the file may be a value, too: that of a team.
void InterfaceBar::FillFields() {
    if (!m_fields->HasFields()) return;
    const Side& side = m_sides[static_cast<size_t>(m_chosen)];
    const std::string fileField = CLxFileInterface(m_interface).GetComboBoxField();
    m_fields->Fill([&](const std::string& field) -> std::optional<std::string> {
        if (EqualNoCase(field, fileField)) return FromQt(side.files->currentText());
        const CSelection* row = side.rows->Selected();
        for (size_t i = 0; row && i < side.titles.size(); ++i)
            if (EqualNoCase(side.titles[i], field)) return (*row)[i];
        return std::nullopt;
    });
}

}  // namespace display
