#include "apps/mirror/properties.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>
#include <QRegularExpressionValidator>
#include <QTreeWidget>

#include "libs/commondlg/warn.h"
#include "libs/mirror/keys.h"
#include "platform/base/text.h"
#include "platform/link/machines.h"
#include "platform/window/path_edit.h"
#include "platform/window/posted_calls.h"
#include "platform/window/prompts.h"
#include "platform/window/property_sheet.h"

namespace mirror {

using namespace platform;

namespace {

constexpr size_t kLongestName = 30, kLongestText = 259, kMostValueNames = 20;

using Flags = std::pair<int, MirrorFlags>;  // a check box and what it stands for

// Pages of one mirror, with check boxes for some of its flags.
class MirrorPage : public Page {
public:
    MirrorPage(int number, CLxMirrorDef& mirror) : Page(number), m_mirror(mirror) {}

    void Enter() override {
        for (const auto& [box, flag] : m_flags) Control<QCheckBox>(box)->setChecked(m_mirror.Has(flag));
        Page::Enter();
    }
    bool Leave() override {
        if (!Page::Leave()) return false;
        for (const auto& [box, flag] : m_flags) m_mirror.Set(flag, Control<QCheckBox>(box)->isChecked());
        return true;
    }

protected:
    CLxMirrorDef& m_mirror;
    std::vector<Flags> m_flags;
};

LayoutItem WithButton(QLineEdit* field, int button) {
    field->setMinimumWidth(field->fontMetrics().averageCharWidth() * 50);
    return Row({{field, 1}, Make<QPushButton>(button, "...")});
}

class PathsPage : public MirrorPage {
public:
    explicit PathsPage(CLxMirrorDef& mirror) : MirrorPage(136, mirror) {
        SetContents(Column({Form({{"&Source Path:", WithButton(Make<PathEdit>(1001), 1002)},
                                  {"&Destination Path:", WithButton(Make<PathEdit>(1003), 1004)}}),
                            Stretch()}));
        Bind(1001, mirror.source, kLongestText);
        Bind(1003, mirror.destination, kLongestText);
        OnClick(1002, [this] { BrowseForFolder(*Control<QLineEdit>(1001), "Select Source Path"); });
        OnClick(1004, [this] { BrowseForFolder(*Control<QLineEdit>(1003), "Select Destination Path"); });
    }
};

class FilesPage : public MirrorPage {
public:
    explicit FilesPage(CLxMirrorDef& mirror) : MirrorPage(138, mirror) {
        auto* hint = Make<QLabel>(1013,
                                  "Type in the extensions of the file types that you wish to mirror.  For multiple "
                                  "file types, use a semicolon to seperate each extension.");
        hint->setWordWrap(true);
        auto* field = Make<QLineEdit>(1010);
        field->setValidator(new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[^.*]*")), field));
        field->setMaxLength(kLongestText);
        SetContents(Column({Form({{"&File Extentions:", field}}), hint, Form({{"Filter:", Make<QListWidget>(1011)}}),
                            Make<QCheckBox>(1012, "&Mirror All File Types")}));
        EnableWithout(1012, {1010});
        connect(field, &QLineEdit::textChanged, this, [this] { ShowFilter(); });
        connect(Control<QCheckBox>(1012), &QCheckBox::toggled, this, [this] { ShowFilter(); });
    }

    void Enter() override {
        const bool isAll = m_mirror.extensions == "*";
        Control<QCheckBox>(1012)->setChecked(isAll);
        Control<QLineEdit>(1010)->setText(isAll ? QString() : ToQt(m_mirror.extensions));
        ShowFilter();
    }
    bool Leave() override {
        m_mirror.extensions = IsAll() ? "*" : FromQt(Control<QLineEdit>(1010)->text());
        return true;
    }

private:
    bool IsAll() const { return Control<QCheckBox>(1012)->isChecked(); }
    void ShowFilter() {
        auto* filter = Control<QListWidget>(1011);
        filter->clear();
        if (IsAll()) return filter->addItem(QStringLiteral("*.*"));
        const std::string text = FromQt(Control<QLineEdit>(1010)->text());
        for (const std::string_view extension : Split(text, ";, "))
            filter->addItem(ToQt("*." + std::string(extension)));
    }
};

class OptionsPage : public MirrorPage {
public:
    explicit OptionsPage(CLxMirrorDef& mirror) : MirrorPage(137, mirror) {
        SetContents(
            Column({Group("General", Column({Make<QCheckBox>(1020, "&Enabled"), Make<QCheckBox>(1021, "&Bidirectional"),
                                             Make<QCheckBox>(1022, "&Recursive  ( Mirror Subdirectories )")})),
                    Group("File Actions", Column({Make<QCheckBox>(1023, "&Copy Files To Destination"),
                                                  Make<QCheckBox>(1024, "&Delete Files From Destination"),
                                                  Make<QCheckBox>(1025, "Delete Read-Only Files")})),
                    Stretch()}));
        m_flags = {{1020, MIRROR_ENABLED}, {1021, MIRROR_BIDIRECTIONAL}, {1022, MIRROR_RECURSIVE},
                   {1023, MIRROR_COPY},    {1024, MIRROR_DELETE},        {1025, MIRROR_DELETE_READONLY}};
        EnableWith(1024, {1025});
    }
};

class RegOptionsPage : public MirrorPage {
public:
    explicit RegOptionsPage(CLxMirrorDef& mirror) : MirrorPage(192, mirror) {
        SetContents(Column({Group("General", Column({Make<QCheckBox>(1020, "&Enabled"),
                                                     Make<QCheckBox>(1022, "&Recursive  ( Mirror Subkeys )")})),
                            Stretch()}));
        m_flags = {{1020, MIRROR_ENABLED}, {1022, MIRROR_RECURSIVE}};
    }
};

class MachinesPage : public MirrorPage {
public:
    explicit MachinesPage(CLxMirrorDef& mirror) : MirrorPage(190, mirror) {
        auto* destination = Make<QComboBox>(1031);
        TakeTyped(*destination);
        destination->addItem(QStringLiteral("LOCAL"));
        for (const std::string& machine : KnownMachines()) destination->addItem(ToQt(machine));
        SetContents(Column(
            {Form({{"&Source Machine:", Make<QLineEdit>(1030)}, {"&Destination Machine:", destination}}), Stretch()}));
    }
    void Enter() override {
        Control<QLineEdit>(1030)->setText(ToQt(MachineName(m_mirror.sourceMachine)));
        Control<QComboBox>(1031)->setEditText(ToQt(MachineName(m_mirror.destinationMachine)));
    }
    bool Leave() override {
        const auto stored = [](const QString& text) {
            const std::string name = FromQt(text).substr(0, kLongestText);
            return IsLocalMachine(name) ? std::string(".") : name;
        };
        m_mirror.sourceMachine = stored(Control<QLineEdit>(1030)->text());
        m_mirror.destinationMachine = stored(Control<QComboBox>(1031)->currentText());
        return true;
    }
};

class KeysPage : public MirrorPage {
public:
    explicit KeysPage(CLxMirrorDef& mirror) : MirrorPage(191, mirror) {
        const auto side = [&](const char* title, int first) {
            return Group(title, Form({{"Root Key:", Make<QComboBox>(first)},
                                      {"Key:", WithButton(Make<QLineEdit>(first + 1), first + 2)}}));
        };
        SetContents(Column({side("Source", 1040), side("Destination", 1050), Stretch()}));
        Bind(1041, mirror.source, kLongestText);
        Bind(1051, mirror.destination, kLongestText);
        OnClick(1042, [this] { Choose(1040, m_mirror.sourceMachine); });
        OnClick(1052, [this] { Choose(1050, m_mirror.destinationMachine); });
    }
    void Enter() override {
        ShowRoots(1040, m_mirror.sourceMachine, m_mirror.sourceRoot);
        ShowRoots(1050, m_mirror.destinationMachine, m_mirror.destinationRoot);
        MirrorPage::Enter();
    }
    bool Leave() override {
        m_mirror.sourceRoot = RootOf(1040);
        m_mirror.destinationRoot = RootOf(1050);
        return MirrorPage::Leave();
    }

private:
    RootKey RootOf(int box) const { return RootKeyOf(FromQt(Control<QComboBox>(box)->currentText())); }
    void ShowRoots(int number, const std::string& machine, RootKey root) {
        auto* box = Control<QComboBox>(number);
        box->clear();
        for (const std::string& name : RootKeyNames(machine)) box->addItem(ToQt(name));
        box->setCurrentText(ToQt(RootKeyName(root)));
    }
    void Choose(int first, const std::string& machine) {
        auto* path = Control<QLineEdit>(first + 1);
        Key key{machine, RootOf(first), FromQt(path->text())};
        if (!SelectKey(key, this)) return;
        Control<QComboBox>(first)->setCurrentText(ToQt(RootKeyName(key.root)));
        path->setText(ToQt(key.path));
    }
};

class ValuesPage : public MirrorPage {
public:
    explicit ValuesPage(CLxMirrorDef& mirror) : MirrorPage(199, mirror) {
        auto* hint = Make<QLabel>(1066,
                                  "Select the types of values that you wish to Mirror.  A combination of general "
                                  "registry types and specific named values will produce the Mirror filter.");
        hint->setWordWrap(true);
        m_known = Make<QListWidget>(1060);
        m_chosen = Make<QListWidget>(1061);
        m_choose = Make<QPushButton>(1062, "-->");
        m_drop = Make<QPushButton>(1063, "<--");
        SetContents(
            Column({Row({Column({Make<QLabel>(1067, "Registry Values:"), m_known}),
                         Column({Stretch(), m_choose, m_drop, Stretch()}),
                         Column({Make<QLabel>(1068, "Value Names to Mirror:"), m_chosen})}),
                    Make<QCheckBox>(1070, "Mirror &String Values"), Make<QCheckBox>(1071, "Mirror &DWORD Values"),
                    Make<QCheckBox>(1072, "Mirror &Binary Data"), hint}));
        m_flags = {{1070, MIRROR_REG_STRINGS}, {1071, MIRROR_REG_DWORDS}, {1072, MIRROR_REG_BINARY}};
        for (auto [list, other] : {std::pair(m_known, m_chosen), std::pair(m_chosen, m_known)}) {
            list->setSelectionMode(QAbstractItemView::ExtendedSelection);
            connect(list, &QListWidget::itemSelectionChanged, this, [this, list = list, other = other] {
                if (!list->selectedItems().isEmpty()) other->clearSelection();
                m_choose->setEnabled(!m_known->selectedItems().isEmpty());
                m_drop->setEnabled(!m_chosen->selectedItems().isEmpty());
            });
        }
        OnClick(1062, [this] { Choose(); });
        OnClick(1063, [this] { Move(*m_chosen, *m_known); });
    }
    void Enter() override {
        MirrorPage::Enter();
        m_known->clear();
        m_chosen->clear();
        KeyContents contents;
        const bool isOpen = ReadKey({{}, m_mirror.sourceRoot, m_mirror.source}, contents) == 0;
        const auto isChosen = [&](const std::string& name) {
            return std::ranges::any_of(m_mirror.valueNames, [&](const auto& one) { return EqualNoCase(one, name); });
        };
        for (const Setting& value : contents.values)
            if (value.type == SettingType::Text || value.type == SettingType::Number ||
                value.type == SettingType::Binary)
                (isChosen(value.name) ? m_chosen : m_known)->addItem(ToQt(value.name));
        // Nobody can tell what a key holds that cannot be opened.
        if (!isOpen)
            for (const std::string& name : m_mirror.valueNames) m_chosen->addItem(ToQt(name));
        m_choose->setEnabled(false);
        m_drop->setEnabled(false);
    }
    bool Leave() override {
        m_mirror.valueNames.clear();
        for (int row = 0; row < m_chosen->count(); ++row)
            m_mirror.valueNames.push_back(FromQt(m_chosen->item(row)->text()));
        return MirrorPage::Leave();
    }

private:
    void Choose() {
        if (static_cast<size_t>(m_chosen->count() + m_known->selectedItems().size()) <= kMostValueNames)
            return Move(*m_known, *m_chosen);
        Warn(Format("The number of selected value names cannot exceed %d!", static_cast<int>(kMostValueNames)));
        m_known->clearSelection();
    }
    void Move(QListWidget& from, QListWidget& to) {
        for (int row = from.count() - 1; row >= 0; --row)
            if (from.item(row)->isSelected()) to.addItem(from.takeItem(row));
    }

    QListWidget *m_known, *m_chosen;
    QPushButton *m_choose, *m_drop;
};

// A tree of keys, each read when it is opened.
class SelectKeyDialog : public Dialog {
public:
    SelectKeyDialog(Key& key, QWidget* parent)
        : Dialog(196, "Select Key - " + MachineName(key.machine), parent), m_key(key) {
        auto* roots = Make<QComboBox>(1080);
        for (const std::string& name : RootKeyNames(key.machine)) roots->addItem(ToQt(name));
        roots->setCurrentText(ToQt(RootKeyName(key.root)));
        m_tree = Make<QTreeWidget>(1081);
        m_tree->setHeaderHidden(true);
        SetContents(Column({Form({{"Root Key:", roots}}), {m_tree, 1}, Make<QLineEdit>(1082)}));
        Bind(1082, key.path, kLongestText);
        connect(roots, &QComboBox::currentTextChanged, this, [this](const QString& name) {
            m_key.root = RootKeyOf(FromQt(name));
            Fill();
        });
        connect(m_tree, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem* item) { Open(*item); });
        connect(m_tree, &QTreeWidget::currentItemChanged, this, [this](QTreeWidgetItem* item) {
            if (item) Control<QLineEdit>(1082)->setText(ToQt(PathOf(*item)));
        });
        Fill();
    }

private:
    static std::string PathOf(const QTreeWidgetItem& item) {
        const std::string name = FromQt(item.text(0));
        return item.parent() ? PathOf(*item.parent()) + "\\" + name : name;
    }
    void Fill() {
        m_topic.Change();
        m_tree->clear();
        Open(*m_tree->invisibleRootItem());
    }
    // Another computer may take long to answer.
    void Open(QTreeWidgetItem& item) {
        const bool isRoot = &item == m_tree->invisibleRootItem();
        const Key key{m_key.machine, m_key.root, isRoot ? "" : PathOf(item)};
        struct Answer {
            KeyContents contents;
            Error error;
        };
        const auto read = [key] {
            Answer answer;
            answer.error = ReadKey(key, answer.contents);
            return answer;
        };
        const QPersistentModelIndex place = m_tree->indexFromItem(&item);
        InBackground(m_topic, read, [this, place, isRoot](const Answer& answer) {
            QTreeWidgetItem* parent = isRoot ? m_tree->invisibleRootItem() : m_tree->itemFromIndex(place);
            if (!parent) return;
            if (answer.error && isRoot && !IsLocalMachine(m_key.machine))
                Warn(Format("Error connecting to registry on %s!\n", m_key.machine.c_str()));
            qDeleteAll(parent->takeChildren());
            for (const std::string& name : answer.contents.subKeys)
                (new QTreeWidgetItem(parent, {ToQt(name)}))->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
            if (answer.contents.subKeys.empty()) parent->setChildIndicatorPolicy(QTreeWidgetItem::DontShowIndicator);
        });
    }

    Topic m_topic{this};
    Key& m_key;
    QTreeWidget* m_tree;
};

}  // namespace

std::vector<std::string> RootKeyNames(const std::string& machine) {
    std::vector<std::string> names = {"HKEY_CURRENT_CONFIG", "HKEY_DYN_DATA", "HKEY_LOCAL_MACHINE", "HKEY_USERS"};
    if (IsLocalMachine(machine)) names.insert(names.begin(), {"HKEY_CLASSES_ROOT", "HKEY_CURRENT_USER"});
    std::ranges::sort(names);
    return names;
}

bool SelectKey(Key& key, QWidget* parent) {
    Key chosen = key;
    SelectKeyDialog dialog(chosen, parent);
    if (dialog.exec() != QDialog::Accepted) return false;
    key = chosen;
    return true;
}

bool AskForMirror(std::string& name, MirrorType& type, QWidget* parent) {
    Dialog dialog(219, "Add Mirror", parent);
    dialog.SetContents(
        Column({Form({{"&Mirror Name:", Make<QLineEdit>(1001)}}),
                Group("Mirror Type", Column({Make<QRadioButton>(1002, "&Disk  ( files and directories )"),
                                             Make<QRadioButton>(1003, "&Registry  ( registry keys and values )")}))}));
    dialog.Bind(1001, name, kLongestName);
    dialog.BindChoice({1002, 1003}, type);
    dialog.Check([&] {
        const bool isNamed = !dialog.Control<QLineEdit>(1001)->text().trimmed().isEmpty();
        return isNamed || dialog.Refuse(1001, kNoMirrorName);
    });
    if (dialog.exec() != QDialog::Accepted) return false;
    name = Trim(name);
    return true;
}

bool EditMirror(CLxMirrorDef& mirror, QWidget* parent) {
    const bool isDisk = mirror.type == MirrorType::Disk;
    CLxMirrorDef edited = mirror;
    PropertySheet sheet(
        218, Format("Properties for  \"%s\"  Type : %s", mirror.name.c_str(), isDisk ? "DISK" : "REGISTRY"), parent);
    if (isDisk) {
        sheet.AddPage("Paths", [&] { return new PathsPage(edited); });
        sheet.AddPage("Files", [&] { return new FilesPage(edited); });
        sheet.AddPage("Options", [&] { return new OptionsPage(edited); });
    } else {
        sheet.AddPage("Machines", [&] { return new MachinesPage(edited); });
        sheet.AddPage("Keys", [&] { return new KeysPage(edited); });
        sheet.AddPage("Values", [&] { return new ValuesPage(edited); });
        sheet.AddPage("Options", [&] { return new RegOptionsPage(edited); });
    }
    if (sheet.exec() != QDialog::Accepted) return false;
    mirror = edited;
    return true;
}

}  // namespace mirror
