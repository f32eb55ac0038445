/*
 * Shows two lists of rows from the files of an interface and fills the fields of a script from the
 * row chosen last. ShowLists offers the file names on both sides and has FillRows load the chosen
 * file of each. A click or a new selection goes to Choose, which notes the side and lets
 * FillFields offer its values to the field strip. m_isFilling keeps changes made by code from
 * counting as a choice. File choices and looks are kept in the user's registry.
 */
#include "apps/display/interface_bar.h"

#include <QAbstractItemView>
#include <QButtonGroup>
#include <QPushButton>
#include <algorithm>
#include <utility>

#include "apps/display/console_commands.h"
#include "libs/commondlg/icons.h"
#include "libs/datafile/registry_key.h"
#include "platform/base/text.h"
#include "platform/window/command_button.h"
#include "platform/window/controls.h"
#include "platform/window/layout.h"

namespace display {

using platform::EqualNoCase;
using platform::FromQt;
using platform::Make;
using platform::ToQt;

namespace {

constexpr int kRest = 1000;  // milliseconds without a move of the pointer, until nobody is about to click

// These arrays are indexed by side, 0 for left and 1 for right. The texts are names under which
// settings are stored, so changing one loses what users had chosen.
constexpr const char* kStoredChoices[] = {"Interface Left Selection", "Interface Right Selection"};
constexpr const char* kStoredLooks[] = {"Interface Left Details", "Interface Right Details"};
constexpr const char* kSections[] = {"Interface Left", "Interface Right"};

CLxRegistryKey LastChoices() {
    CLxRegistryKey key;
    key.CreateUserRegistryKey("Sign Control", "Previous Selection");
    return key;
}

}  // namespace

// The field strip reports its changes to the commands, so that Accept becomes possible or not as
// values are typed. The commands are held by reference and must outlive the bar.
InterfaceBar::InterfaceBar(platform::Commands& commands)
    : m_fields(new CLxDsplyFieldCtrl([&commands] { commands.Update(); })) {
    auto* lists = platform::Row({});
    for (int side : {0, 1}) lists->addLayout(MakeSide(side), 1);
    platform::KeepRoom(*m_fields);
    auto* accept = Make<QPushButton>(kAcceptFields, "Accept");
    // Clicking Accept leaves the focus in the field where the operator is typing.
    accept->setFocusPolicy(Qt::NoFocus);
    platform::BindToCommand(*accept, commands, kAcceptFields);
    auto* column = platform::Column({{lists, 1}, platform::Row({{m_fields, 1}, accept})});
    column->setContentsMargins(0, 0, 0, 0);
    setLayout(column);
}

QLayout* InterfaceBar::MakeSide(int number) {
    Side& side = m_sides[static_cast<size_t>(number)];
    // The stored look is read before the buttons are made, because they take their checked state
    // from it. The list itself is not made here: its columns are known only once FillRows has a
    // file.
    LastChoices().GetRegistryDword(kStoredLooks[number], side.showsDetails);
    side.caption = Make<QLabel>(kFirstCaption + number);
    side.files = Make<QComboBox>(kFirstFiles + number);
    side.files->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);  // however long the names are
    side.files->setMinimumContentsLength(8);
    side.caption->setBuddy(side.files);
    // activated comes only from the user, so filling the box in ShowLists neither overwrites the
    // stored choice nor changes the chosen side.
    connect(side.files, &QComboBox::activated, this, [this, number, files = side.files] {
        LastChoices().SetRegistryString(kStoredChoices[number], FromQt(files->currentText()));
        FillRows(number);
        Choose(number);
    });
    QToolButton* looks[] = {MakeLookButton(number, false), MakeLookButton(number, true)};
    auto* oneOf = new QButtonGroup(this);
    for (QToolButton* look : looks) oneOf->addButton(look);
    return side.column = platform::Column({platform::Row({side.caption, {side.files, 1}, looks[0], looks[1]})});
}

QToolButton* InterfaceBar::MakeLookButton(int number, bool isDetails) {
    Side& side = m_sides[static_cast<size_t>(number)];
    // With 8 added for the right side, the buttons are 1077 and 1078 on the left, 1085 and 1086 on
    // the right.
    auto* button = Make<QToolButton>((isDetails ? kFirstDetails : kFirstNames) + 8 * number);
    button->setIcon(IconOf(isDetails ? FileIcon::Details : FileIcon::List));
    button->setToolTip(ToQt(isDetails ? "Details" : "Icon View"));
    button->setAutoRaise(true);
    button->setCheckable(true);
    button->setChecked(isDetails == side.showsDetails);
    // The reference to the side stays good because m_sides is an array inside the bar and never
    // moves.
    connect(button, &QToolButton::clicked, this, [=, this, &side] {
        side.showsDetails = isDetails;
        LastChoices().SetRegistryDword(kStoredLooks[number], isDetails);
        FillRows(number);
    });
    return button;
}

bool InterfaceBar::IsInUse() {
    // The pointer is compared with where it was at the previous call, and noted even when a box is
    // open. Called again by the timer, this tells whether it has rested in between.
    const QPoint former = std::exchange(m_pointer, QCursor::pos());
    const auto isOpen = [](const Side& side) { return side.files->view()->isVisible(); };
    return std::ranges::any_of(m_sides, isOpen) || (underMouse() && m_pointer != former);
}

// The name is taken by value for a reason: the timer passes m_interface itself, and through a
// reference the exchange below would empty it before assigning it.
void InterfaceBar::ShowLists(std::string interface) {
    // Only new lists for the interface already shown are put off; another interface appears at
    // once. The timer calls this method again, so the wait goes on for as long as the bar is in
    // use.
    if (interface == m_interface && m_sides[0].rows && IsInUse()) return m_late.StartOnce(kRest);
    m_late.Stop();
    const std::string former = std::exchange(m_interface, interface);
    const CLxFileInterface definition(interface);
    const std::string captions[] = {definition.GetComboBox1Label(), definition.GetComboBox2Label()};
    const auto names = CLxFileInterfaceSel::GetListNames(interface);
    for (int i = 0; i < 2; ++i) {
        Side& side = m_sides[static_cast<size_t>(i)];
        side.caption->setText(ToQt(captions[i]));
        // The choice is noted before the box is cleared. If the interface is the same, the next
        // line reads it straight back, so a file keeps its selection by name even when new names
        // move it.
        side.shown[former] = FromQt(side.files->currentText());
        std::string chosen = side.shown[interface];
        // The registry helps only where this interface has not been shown with a file since the
        // bar was made.
        if (chosen.empty()) LastChoices().GetRegistryString(kStoredChoices[i], chosen);
        side.files->clear();
        for (const std::string& name : names) side.files->addItem(ToQt(name));
        // findText ignores case and gives -1 for a name that is gone; the first file is then
        // taken.
        side.files->setCurrentIndex(std::max(0, side.files->findText(ToQt(chosen), Qt::MatchFixedString)));
        FillRows(i);
    }
}

// A list has its columns for good; another file may have others. The row that was selected stays so, and fields keep
// what was typed: the source may send new lists at any moment.
void InterfaceBar::FillRows(int number) {
    Side& side = m_sides[static_cast<size_t>(number)];
    const CLxFileInterfaceSel file(m_interface, FromQt(side.files->currentText()));
    std::vector<std::string> titles;
    for (int i = 0; i < file.GetNumFieldNames(); ++i) titles.push_back(file.GetFieldName(i));
    if (titles.empty()) titles.emplace_back();  // no file yet
    // With equal titles the list is kept, and with it its selection and columns. Otherwise it is
    // made anew and connected again.
    if (!side.rows || titles != side.titles) {
        delete side.pages;
        side.titles = titles;
        side.rows = new platform::List<CSelection>(kFirstRows + number, platform::TextColumns<CSelection>(titles));
        side.rows->setSelectionMode(QAbstractItemView::SingleSelection);
        side.rows->RememberColumns(kSections[number]);
        side.pages = new platform::ListPages(side.rows);
        side.column->addWidget(side.pages, 1);
        platform::LeadTabKeyThrough(*side.pages, *side.files);
        const auto choose = [=, this] {
            if (!m_isFilling) Choose(number);
        };
        connect(side.rows->selectionModel(), &QItemSelectionModel::selectionChanged, this, choose);
        // Pressing a row that is already selected changes no selection, yet it must make this side
        // the chosen one after a click in the other list.
        connect(side.rows, &QAbstractItemView::pressed, this, choose);  // also what is selected already
    }
    std::vector<CSelection> rows;
    for (int i = 0; i < file.GetNumSelections(); ++i) rows.push_back(*file.GetSelectionPtr(i));
    // A copy, since the row that Selected() points to is replaced by SetRows.
    const CSelection selected = side.rows->Selected() ? *side.rows->Selected() : CSelection();
    // Without this, rows arriving from the source would look like a click, switch the chosen side
    // and overwrite fields.
    m_isFilling = true;
    side.rows->SetRows(std::move(rows));
    // Where the list could not keep the selection by itself, the row is looked for by all its
    // cells; of equal rows the first is taken.
    if (!selected.empty() && !side.rows->Selected()) {  // several begin alike
        const auto same = std::ranges::find(side.rows->Rows(), selected);
        if (same != side.rows->Rows().end()) side.rows->SelectRow(static_cast<int>(same - side.rows->Rows().begin()));
    }
    m_isFilling = false;
    side.pages->Show(side.showsDetails ? platform::ListLook::Details : platform::ListLook::Names);
}

void InterfaceBar::Choose(int side) {
    m_chosen = side;
    FillFields();
}

void InterfaceBar::AskForFields(const std::vector<std::string>& fields, const std::vector<std::string>& values) {
    m_fields->CreateFields(CLxFileInterface(m_interface), fields, values);
    FillFields();
}

// The name of the file may be a value, too: that of a team. Hidden fields belong to another page, which has other
// lists.
void InterfaceBar::FillFields() {
    if (!m_fields->HasFields() || m_fields->isHidden()) return;
    const Side& side = m_sides[static_cast<size_t>(m_chosen)];
    const std::string fileField = CLxFileInterface(m_interface).GetComboBoxField();
    m_fields->Fill([&](const std::string& field) -> std::optional<std::string> {
        // The file is asked first, so it wins over a column of the same title. A field that
        // neither knows gets no value, and without a selected row only the file can answer.
        if (EqualNoCase(platform::Trim(fileField), field)) return FromQt(side.files->currentText());
        const CSelection* row = side.rows->Selected();
        for (size_t i = 0; row && i < side.titles.size(); ++i)  // sources pad their titles
            if (EqualNoCase(platform::Trim(side.titles[i]), field)) return (*row)[i];
        return std::nullopt;
    });
}

}  // namespace display
