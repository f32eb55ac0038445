/*
 * Shows the mirrors of a document as a tree and writes edits back into it. Each row carries its
 * kind, and each top row the name of its mirror, so an edited row leads to the definition and the
 * member to change. A change marks the document at once and reaches the host by a posted call,
 * since refilling the tree deletes the rows. The context menu uses the same path, or hands
 * reflection and properties to the host.
 */
#include "apps/mirror/mirror_tree.h"

#include <QContextMenuEvent>
#include <QLineEdit>
#include <QMenu>
#include <QScrollBar>
#include <QStyledItemDelegate>

#include "apps/mirror/properties.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/desktop.h"
#include "platform/window/posted_calls.h"

namespace mirror {

using platform::Format;
using platform::ToQt;

namespace {

constexpr int kTreeNumber = 1068;

// The kind decides whether a row can be edited, which editor it gets and where Change stores its
// text. Label is 0, which is also what a row without this data gives.
enum class Kind { Label, Mirror, Source, Destination, Machine, SourceRoot, DestinationRoot, Filter, Flag };
constexpr int kKind = Qt::UserRole, kFlag = Qt::UserRole + 1, kName = Qt::UserRole + 2;

Kind KindOf(const QModelIndex& index) {
    return static_cast<Kind>(index.data(kKind).toInt());
}
Kind KindOf(const QTreeWidgetItem& item) {
    return static_cast<Kind>(item.data(0, kKind).toInt());
}

// Labels and flags cannot be typed over; a flag changes through its check box.
QTreeWidgetItem* Add(QTreeWidgetItem& parent, const std::string& text, Kind kind = Kind::Label) {
    auto* item = new QTreeWidgetItem(&parent, {ToQt(text)});
    item->setData(0, kKind, static_cast<int>(kind));
    if (kind != Kind::Label && kind != Kind::Flag) item->setFlags(item->flags() | Qt::ItemIsEditable);
    return item;
}

// The flag is kept in the row, so Change can set it without knowing the text.
QTreeWidgetItem* AddFlag(QTreeWidgetItem& parent, const CLxMirrorDef& mirror, const char* text, MirrorFlags flag) {
    QTreeWidgetItem* item = Add(parent, text, Kind::Flag);
    item->setData(0, kFlag, static_cast<uint>(flag));
    item->setCheckState(0, mirror.Has(flag) ? Qt::Checked : Qt::Unchecked);
    return item;
}

// The source machine and the value names are plain labels, so they cannot be edited in the tree;
// the destination machine can.
void AddKeys(QTreeWidgetItem& item, const CLxMirrorDef& mirror) {
    QTreeWidgetItem* source = Add(item, "Source:");
    Add(*Add(*source, "Machine:"), MachineName(mirror.sourceMachine));
    Add(*Add(*source, "Root Key:"), RootKeyName(mirror.sourceRoot), Kind::SourceRoot);
    Add(*Add(*source, "Key:"), mirror.source, Kind::Source);
    QTreeWidgetItem* destination = Add(item, "Destination:");
    Add(*Add(*destination, "Machine:"), MachineName(mirror.destinationMachine), Kind::Machine);
    Add(*Add(*destination, "Root Key:"), RootKeyName(mirror.destinationRoot), Kind::DestinationRoot);
    Add(*Add(*destination, "Key:"), mirror.destination, Kind::Destination);
    QTreeWidgetItem* values = Add(item, "Registry Values:");
    AddFlag(*values, mirror, "Mirror String Values", MIRROR_REG_STRINGS);
    AddFlag(*values, mirror, "Mirror DWORD Values", MIRROR_REG_DWORDS);
    AddFlag(*values, mirror, "Mirror Binary Data", MIRROR_REG_BINARY);
    QTreeWidgetItem* names = Add(*values, "Specific Value Names:");
    for (const std::string& name : mirror.valueNames) Add(*names, name);
    if (mirror.valueNames.empty()) Add(*names, "(none)");
}

// Texts as long as files keep them; root keys are chosen.
class TreeDelegate : public QStyledItemDelegate {
public:
    TreeDelegate(QObject* parent, std::function<const CLxMirrorDef*(const QModelIndex&)> find)
        : QStyledItemDelegate(parent), m_find(std::move(find)) {}

    // The root keys on offer depend on the machine of the same side, so the mirror is looked up
    // when editing begins; without one the box stays empty. The chosen name comes back as the text
    // of the row, which Change turns into a key.
    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                          const QModelIndex& index) const override {
        const Kind kind = KindOf(index);
        if (kind == Kind::SourceRoot || kind == Kind::DestinationRoot) {
            const CLxMirrorDef* mirror = m_find(index);
            auto* box = new QComboBox(parent);
            if (mirror)
                for (const std::string& name :
                     RootKeyNames(kind == Kind::SourceRoot ? mirror->sourceMachine : mirror->destinationMachine))
                    box->addItem(ToQt(name));
            return box;
        }
        QWidget* editor = QStyledItemDelegate::createEditor(parent, option, index);
        // A mirror name takes 30 characters at most, other texts 259.
        if (auto* line = qobject_cast<QLineEdit*>(editor)) line->setMaxLength(kind == Kind::Mirror ? 30 : 259);
        return editor;
    }

private:
    const std::function<const CLxMirrorDef*(const QModelIndex&)> m_find;
};

}  // namespace

CLxMirrorTreeView::CLxMirrorTreeView(CLxMirrorDoc& document, TreeHost& host) : m_document(document), m_host(host) {
    platform::SetNumber(*this, kTreeNumber);
    setHeaderHidden(true);
    setEditTriggers(SelectedClicked | EditKeyPressed);
    setItemDelegate(
        new TreeDelegate(this, [this](const QModelIndex& index) { return MirrorOf(itemFromIndex(index)); }));
    // Qt emits itemChanged for changes made by code as well, so without this check filling the
    // tree would write rows back into the document.
    connect(this, &QTreeWidget::itemChanged, this, [this](QTreeWidgetItem* item) {
        if (!m_isFilling) Change(*item);
    });
    FillTree();
}

// Rebuilds all rows, so no pointer to an item outlives this call. Slots with an empty name are
// free and are skipped.
void CLxMirrorTreeView::FillTree() {
    m_isFilling = true;
    const int place = verticalScrollBar()->value();
    clear();
    for (const CLxMirrorDef& mirror : m_document.Slots())
        if (!mirror.name.empty()) AddMirror(mirror);
    expandAll();
    // Comes after expanding, because the bar takes no value beyond its range, and that grows with
    // the visible rows.
    verticalScrollBar()->setValue(place);
    m_isFilling = false;
}

void CLxMirrorTreeView::AddMirror(const CLxMirrorDef& mirror) {
    const bool isDisk = mirror.type == MirrorType::Disk;
    QTreeWidgetItem& item = *Add(*invisibleRootItem(), mirror.name, Kind::Mirror);
    // The name the document knows, kept apart from the text that can be edited. When Disk is
    // retyped as Day, the text is already Day, but the mirror is still found as Disk.
    item.setData(0, kName, ToQt(mirror.name));
    QFont font = item.font(0);
    font.setBold(mirror.Has(MIRROR_ENABLED));
    item.setFont(0, font);
    Add(item, Format("Mirror Type : %s", isDisk ? "DISK" : "REGISTRY"));
    if (isDisk) {
        Add(*Add(item, "Source Path:"), mirror.source, Kind::Source);
        Add(*Add(item, "Destination Path:"), mirror.destination, Kind::Destination);
        Add(*Add(item, "File Type Filter:"), mirror.extensions, Kind::Filter);
    } else {
        AddKeys(item, mirror);
    }
    QTreeWidgetItem* options = Add(item, "Options:");
    AddFlag(*options, mirror, "Enabled", MIRROR_ENABLED);
    AddFlag(*options, mirror, "Recursive", MIRROR_RECURSIVE);
    if (!isDisk) return;
    AddFlag(*options, mirror, "Bidirectional", MIRROR_BIDIRECTIONAL);
    AddFlag(*options, mirror, "Copy Files to Destination", MIRROR_COPY);
    QTreeWidgetItem* deletes = AddFlag(*options, mirror, "Delete Files from Destination", MIRROR_DELETE);
    // This row exists only while deleting is on, so switching that flag needs a refill to show or
    // remove it.
    if (mirror.Has(MIRROR_DELETE)) AddFlag(*deletes, mirror, "Delete Read-Only Files", MIRROR_DELETE_READONLY);
}

// Climbs to the top row, which alone holds the name. Gives null for no item, or when the document
// has no mirror of that name.
CLxMirrorDef* CLxMirrorTreeView::MirrorOf(const QTreeWidgetItem* item) const {
    while (item && item->parent()) item = item->parent();
    return item ? m_document.FindMirror(platform::FromQt(item->data(0, kName).toString())) : nullptr;
}

// Stores the edited row in its mirror and reports it only if the definition differs from the copy
// taken before. Rows of plain text return early.
void CLxMirrorTreeView::Change(const QTreeWidgetItem& item) {
    CLxMirrorDef* mirror = MirrorOf(&item);
    if (!mirror) return;
    const std::string text = platform::FromQt(item.text(0));
    const CLxMirrorDef former = *mirror;
    switch (KindOf(item)) {
        case Kind::Mirror: {
            const std::string name(platform::Trim(text));
            // The search ignores case, so it may find this very mirror: Disk can become disk, but
            // not the name of another.
            const CLxMirrorDef* other = m_document.FindMirror(name);
            if (name.empty())
                platform::Ask({kNoMirrorName});
            else if (other && other != mirror)
                platform::Ask({"The specified mirror name already exists!"});
            else
                mirror->name = name;
            break;
        }
        case Kind::Source:
            mirror->source = text;
            break;
        case Kind::Destination:
            mirror->destination = text;
            break;
        case Kind::Machine:
            // The local machine is stored as a dot, whatever name for it was typed.
            mirror->destinationMachine = IsLocalMachine(text) ? "." : text;
            break;
        case Kind::SourceRoot:
            mirror->sourceRoot = RootKeyOf(text);
            break;
        case Kind::DestinationRoot:
            mirror->destinationRoot = RootKeyOf(text);
            break;
        case Kind::Filter:
            mirror->extensions = text;
            break;
        case Kind::Flag:
            mirror->Set(MirrorFlags(item.data(0, kFlag).toUInt()), item.checkState(0) == Qt::Checked);
            break;
        case Kind::Label:
            return;
    }
    // A name is reported even when it was refused or only trimmed, because the row then shows a
    // text that the mirror does not have. The refill puts the right one back.
    if (*mirror != former || KindOf(item) == Kind::Mirror) ChangedMirror();
}

// The row that was just changed is still in use.
void CLxMirrorTreeView::ChangedMirror() {
    // Set before the posted call, so the document counts as changed even while the tree is not yet
    // refilled.
    m_document.SetModified();
    platform::Post{this}([this] { m_host.Changed(); });
}

// Keeps a copy of its own, so later edits or the deletion of the original do not affect what is
// pasted.
void CLxMirrorTreeView::Copy(const CLxMirrorDef& mirror) {
    m_copied = mirror;
    m_copied->name = m_document.MakeUniqueName(mirror.name);
}

// Takes the first free slot and does nothing when none is left or nothing was copied.
void CLxMirrorTreeView::Paste() {
    const auto free = std::ranges::find(m_document.Slots(), "", &CLxMirrorDef::name);
    if (!m_copied || free == m_document.Slots().end()) return;
    // After one paste the copied name is in use, so a second paste needs a new one. If that is
    // taken too, nothing is pasted, as names must stay unique for FindMirror.
    if (m_document.FindMirror(m_copied->name)) m_copied->name = m_document.MakeUniqueName(m_copied->name);
    if (m_document.FindMirror(m_copied->name)) return;
    *free = *m_copied;
    ChangedMirror();
}

void CLxMirrorTreeView::Delete(const std::string& name) {
    if (!platform::SaysYes(Format("Delete mirror %s?", name.c_str()), "Confirm Delete Mirror")) return;
    m_document.DeleteMirror(name);
    ChangedMirror();
}

// The actions run inside exec, while the locals they refer to still exist. Outside any row only
// pasting is offered; on a row, commands that do not fit its kind are shown but disabled.
void CLxMirrorTreeView::contextMenuEvent(QContextMenuEvent* event) {
    QTreeWidgetItem* item = itemAt(event->pos());
    setCurrentItem(item);
    CLxMirrorDef* mirror = MirrorOf(item);
    const Kind kind = item ? KindOf(*item) : Kind::Label;
    const bool isMirror = kind == Kind::Mirror && mirror;
    QMenu menu;
    const auto add = [&](const char* text, bool isEnabled, auto run) {
        menu.addAction(ToQt(text), this, run)->setEnabled(isEnabled);
    };
    if (!item) {
        add("&Paste Mirror", m_copied.has_value(), [this] { Paste(); });
        menu.exec(event->globalPos());
        return;
    }
    add(isMirror ? (mirror->Has(MIRROR_ENABLED) ? "D&isable" : "&Enable") : "&Enabled", isMirror, [&] {
        mirror->Set(MIRROR_ENABLED, !mirror->Has(MIRROR_ENABLED));
        ChangedMirror();
    });
    menu.addSeparator();
    const bool isPath = kind == Kind::Source || kind == Kind::Destination;
    add("E&xplore...", isPath && mirror && mirror->type == MirrorType::Disk, [this, item] {
        const std::string path = platform::FromQt(item->text(0));
        // The path is captured by value, as the answer may come when this menu and its row are
        // gone.
        platform::OpenWithDesktop(this, path, [path](platform::Error error) {
            if (error) platform::Ask({Format("Could not explore path %s!", path.c_str())});
        });
    });
    menu.addSeparator();
    add("&Copy Mirror", isMirror, [&] { Copy(*mirror); });
    add("&Paste Mirror", isMirror && m_copied, [this] { Paste(); });
    // Passes a copy of the name, because the original lies in the very slot that is being deleted.
    add("&Delete Mirror", isMirror, [&] { Delete(std::string(mirror->name)); });
    menu.addSeparator();
    if (kind == Kind::Flag) {
        const bool isSet = item->checkState(0) == Qt::Checked;
        // Changing the check box emits itemChanged, so Change stores the flag and reports it;
        // nothing more is needed here.
        add(isSet ? "C&lear Flag" : "Se&t Flag", true,
            [item, isSet] { item->setCheckState(0, isSet ? Qt::Unchecked : Qt::Checked); });
    } else {
        // Flag has no entry and must stay in the branch above, since at throws for a missing key.
        const std::map<Kind, const char*> texts = {
            {Kind::Mirror, "Edit &Mirror Name"},      {Kind::Source, "Ed&it Source"},
            {Kind::Destination, "Ed&it Destination"}, {Kind::Machine, "Ed&it Machine Name"},
            {Kind::SourceRoot, "Ed&it Key"},          {Kind::DestinationRoot, "Ed&it Key"},
            {Kind::Filter, "Edit &File String"},      {Kind::Label, "Edit &Item"}};
        add(texts.at(kind), kind != Kind::Label, [this, item] { editItem(item); });
    }
    menu.addSeparator();
    // The host wants the number of the slot, which is the distance from the first one: the third
    // slot gives 2. Free slots count too, so this is not the position of the row.
    add("&Reflect", isMirror && mirror->Has(MIRROR_ENABLED) && !m_host.IsRunning(),
        [&] { m_host.ReflectMirror(static_cast<size_t>(mirror - m_document.Slots().data())); });
    menu.addSeparator();
    add("Pr&operties", isMirror, [&] { m_host.EditProperties(mirror->name); });
    menu.exec(event->globalPos());
}

}  // namespace mirror
