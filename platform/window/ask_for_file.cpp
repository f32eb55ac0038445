// What asks the person for files and folders.
#include <QAbstractButton>
#include <QAction>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QFileInfo>
#include <QFileSystemModel>
#include <QHash>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QSettings>
#include <QShortcut>
#include <QTreeView>
#include <QUrl>
#include <QValidator>
#include <algorithm>
#include <memory>
#include <utility>

#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/store/settings.h"
#include "platform/time/clock.h"
#include "platform/window/focus_below.h"
#include "platform/window/key_filter.h"
#include "platform/window/prompts.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

FileHook g_fileHook;

// What is there under that name, however its letters are spelled; otherwise the path as it is.
QString AsOnDisk(const QString& native) {
    const auto stored = StoredPath(native.toStdString());
    const auto found = stored ? NativePath(*stored) : std::nullopt;
    return found ? QString::fromStdString(found->string()) : native;
}

bool HasAnswer(const QString& native) {
    return MayWaitForNative(native.toStdString());
}

// Lets nobody type or paste a path of the machine whose folder doesn't answer: Qt looks for it at each letter.
class TypedPath : public QValidator {
public:
    TypedPath(QObject* dialog, std::function<void(const QString&)> refused)
        : QValidator(dialog), m_refused(std::move(refused)) {}

private:
    State validate(QString& text, int&) const override {
        if (!text.startsWith(u'/') || HasAnswer(text)) return Acceptable;
        QMetaObject::invokeMethod(
            parent(), [=, this] { m_refused(text); }, Qt::QueuedConnection);
        return Invalid;
    }

    std::function<void(const QString&)> m_refused;
};

// Takes typed paths in the form that all others are shown in, and names in any letters, as all programs do.
//
// Qt looks by itself at the folders that its dialog shows and offers, and would wait for them: so they are asked
// before, whatever a person does here. The dialog tells of one that doesn't answer, and goes on elsewhere or closes
// without it.
class FileDialog : public QFileDialog {
public:
    // Before it shows the folder, Qt goes where the last dialog was left, and looks at all places of the side bar.
    // Those that don't answer are left out, and there again for the next one, also when the program is killed. It looks
    // at the folder that the program was started in, too.
    static FileDialog* Make(QWidget* parent, const QString& title, const QString& folder) {
        std::error_code gone;
        if (!MayWaitForNative(std::filesystem::current_path(gone).native())) std::filesystem::current_path("/", gone);
        const auto last = std::make_shared<QSettings>(QSettings::UserScope, QStringLiteral("QtProject"));
        last->remove(QStringLiteral("FileDialog/lastVisited"));
        const QString key = QStringLiteral("FileDialog/shortcuts");
        const QStringList places = last->value(key).toStringList();
        QStringList answering = places;
        answering.removeIf([](const QString& place) { return !HasAnswer(QUrl(place).toLocalFile()); });
        if (answering == places) return new FileDialog(parent, title, folder);
        last->setValue(key, answering);
        auto* dialog = new FileDialog(parent, title, folder);
        const auto giveBack = [=] { last->setValue(key, places); };
        giveBack();
        connect(dialog, &QObject::destroyed, giveBack);  // it has stored those that it had
        return dialog;
    }

    // Its end waits for the thread that reads the folders, and so it may have to come later.
    static void Close(FileDialog* dialog) {
        dialog->m_isOver = true;
        dialog->setParent(nullptr);
        if (!dialog->m_isRead.values().contains(false)) dialog->deleteLater();
    }

private:
    FileDialog(QWidget* parent, const QString& title, const QString& folder) : QFileDialog(parent, title, folder) {
        setOption(DontUseNativeDialog);  // a desktop's own one doesn't know these names
        // Qt would delete for good, whole folders, too.
        findChild<QAction*>(QStringLiteral("qt_delete_action"))->setVisible(false);
        qDeleteAll(findChildren<QShortcut*>());  // "Delete" in both lists
        for (const char* name : {"listView", "treeView"}) {
            auto* rows = findChild<QAbstractItemView*>(QLatin1String(name));
            disconnect(rows, &QAbstractItemView::activated, this, nullptr);
            connect(rows, &QAbstractItemView::activated, this, [this](const QModelIndex& row) { Open(row); });
        }
        const QWidget* cancel = findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Cancel);
        for (QWidget* control : findChildren<QWidget*>())
            if (control != cancel) control->installEventFilter(this);
        Field().setValidator(new TypedPath(this, [this](const QString& path) { Answers(path); }));
        const auto* files = findChild<QFileSystemModel*>();
        const auto enter = [this](const QString& path) {
            if (!path.isEmpty() && !m_isRead.contains(path)) m_isRead[path] = false;
        };
        enter(files->rootPath());
        connect(files, &QFileSystemModel::rootPathChanged, this, enter);
        connect(files, &QFileSystemModel::directoryLoaded, this, [this](const QString& path) {
            m_isRead[path] = true;
            if (m_isOver) Close(this);
        });
    }

    void Open(const QModelIndex& row) {
        const auto& files = static_cast<const QFileSystemModel&>(*row.model());
        if (!files.isDir(row)) {
            if (row.flags() & Qt::ItemIsEnabled) accept();
            return;
        }
        if (!Answers(files.filePath(row))) return;
        setDirectory(files.filePath(row));
        if (fileMode() == Directory) ClearName();
    }

    bool eventFilter(QObject* object, QEvent* event) override {
        return (event->type() == QEvent::MouseButtonPress && MeetsSilence(static_cast<QWidget*>(object))) ||
               QFileDialog::eventFilter(object, event);
    }

    // Whether something that the control makes Qt look at doesn't answer.
    bool MeetsSilence(const QWidget* control) {
        // Over a slow line each answer takes its time, so not every letter asks for one.
        if (Ticks() - m_answeredAt >= kTicksPerSecond) {
            if (!Answers(directory().absolutePath())) return setDirectory(QDir::homePath()), true;
            m_answeredAt = Ticks();
        }
        const auto isIn = [control](const QWidget* part) { return part == control || part->isAncestorOf(control); };
        const auto isOneOf = [&](auto... names) { return (isIn(findChild<QWidget*>(QLatin1String(names))) || ...); };
        QStringList places;
        if (isOneOf("backButton", "forwardButton")) places = m_isRead.keys();
        if (isOneOf("sidebar")) places = QUrl::toStringList(sidebarUrls(), QUrl::PreferLocalFile);
        if (isOneOf("lookInCombo")) {
            QStringList last = history();
            last.removeIf([](const QString& place) { return !HasAnswer(place); });
            setHistory(last);
        }
        return !std::ranges::all_of(places, [this](const QString& place) { return Answers(place); });
    }

    void ClearName() {
        Field().clear();
        Field().clear();  // the first brings back the name of the list's row
    }

    // Says so if not.
    bool Answers(const QString& typed) {
        const std::string path = FromQt(typed);
        if (typed.contains(u'\\') ? MayWaitFor(path) : HasAnswer(directory().absoluteFilePath(typed))) return true;
        Ask({path + "\n" + ErrorSentence(kErrorNoAnswer), FromQt(windowTitle()), PromptIcon::Warning});
        return false;
    }

    QLineEdit& Field() const { return *findChild<QLineEdit*>(QStringLiteral("fileNameEdit")); }

    void accept() override {
        QLineEdit& field = Field();
        const std::string typed = FromQt(field.text());
        if (!Answers(field.text())) return;
        if (const auto native = NativePath(typed)) {
            field.setText(QString::fromStdString(native->string()));
        } else if (typed.find('\\') != typed.npos) {
            Ask({typed + "\nThis path could not be found.", FromQt(windowTitle()), PromptIcon::Warning});
            return;
        }
        if (!NameAsOnDisk(field, field.text())) field.setText(field.text().trimmed());
        const QString folder = directory().absoluteFilePath(field.text());
        if (fileMode() != Directory && !field.text().isEmpty() && QFileInfo(folder).isDir()) {
            setDirectory(folder);
            return ClearName();
        }
        if (LacksEnding(field.text())) field.setText(field.text() + u'.' + defaultSuffix());
        NameAsOnDisk(field, selectedFiles().value(0));
        const QString chosen = selectedFiles().value(0);
        if (chosen.isEmpty() && fileMode() == AnyFile) return;  // no name in the list of all disks
        const bool isAnswer = !chosen.isEmpty() && (fileMode() == Directory || !QFileInfo(chosen).isDir());
        if (!isAnswer || ChosenPath(chosen)) QFileDialog::accept();
    }

    // Has the field name what is there; false if nothing is.
    bool NameAsOnDisk(QLineEdit& field, const QString& path) const {
        const QString given = directory().absoluteFilePath(path), found = AsOnDisk(given);
        if (path.isEmpty() || !QFileInfo::exists(found)) return false;
        if (found != given) field.setText(directory().relativeFilePath(found));
        return true;
    }

    // Qt takes the end of "Board 2.5" for one.
    bool LacksEnding(const QString& name) const {
        const QString ending = QFileInfo(name).suffix();
        if (defaultSuffix().isEmpty() || ending.isEmpty() || directory().exists(name)) return false;
        const auto offers = [&](const QString& filter) {
            const QStringList endings = filter.section(u'(', -1).chopped(1).split(u' ');
            return endings.contains(QStringLiteral("*.") + ending, Qt::CaseInsensitive);
        };
        return ending.compare(defaultSuffix(), Qt::CaseInsensitive) != 0 && std::ranges::none_of(nameFilters(), offers);
    }

    QHash<QString, bool> m_isRead;  // of the folders that were entered
    bool m_isOver = false;
    int64_t m_answeredAt = -kTicksPerSecond;  // the folder on show
    KeyFilter m_keys{
        *this, [this](const QKeyEvent& key) { return key.key() != Qt::Key_Escape && MeetsSilence(focusWidget()); }};
};

struct Start {
    std::string folder;
    std::string file;  // that is chosen there
};

// Nothing where that folder is gone, or doesn't answer.
std::optional<Start> FindStart(const std::string& path) {
    const auto native = NativePath(path);
    if (!native) return std::nullopt;
    std::error_code unreadable;
    if (std::filesystem::is_directory(*native, unreadable)) return Start{native->string(), {}};
    return Start{native->parent_path().string(), native->filename().string()};
}

}  // namespace

void BrowseForFolder(QLineEdit& field, std::string_view title, std::string_view start) {
    const std::string path = FromQt(field.text());
    const auto folder = AskForFile(
        {.kind = FileQuestion::Folder, .title = std::string(title), .path = path.empty() ? std::string(start) : path},
        field.window());
    if (folder) field.setText(ToQt(*folder));
}

static std::string DataFolder() {
    const std::string key = std::string(kProductKey) + "\\" + std::string(kLocationsKey);
    return ReadText(Hive::Machine, key, kDataFolder).value_or("C:\\");
}

// Sizes and dates would be cut off.
static void ShowDetailsWhole(QFileDialog& dialog) {
    auto* files = dialog.findChild<QTreeView*>(QStringLiteral("treeView"));
    if (!files) return;
    files->header()->setStretchLastSection(false);
    files->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    files->header()->setSectionResizeMode(0, QHeaderView::Stretch);
}

std::optional<std::string> ChosenPath(const QString& native) {
    auto path = StoredPath(native.toStdString());
    if (!path) {
        const std::string reason = "This path has letters that signs do not know: \"?\" stands for them.";
        Ask({FromQt(native) + "\n" + reason, "", PromptIcon::Warning});
    }
    return path;
}

std::optional<std::string> AskForFile(const FileQuestion& question, QWidget* parent) {
    if (g_fileHook) return g_fileHook(question);

    const bool hasFolder = !FolderOf(question.path).empty();
    auto start = FindStart(hasFolder ? question.path : Join(DataFolder(), question.path));
    if (!start) start = FindStart(DataFolder());
    const QString folder = start ? QString::fromStdString(start->folder) : QDir::homePath();
    const std::unique_ptr<FileDialog, void (*)(FileDialog*)> made(
        FileDialog::Make(parent, ToQt(question.title), folder), FileDialog::Close);
    FileDialog& dialog = *made;
    dialog.setFileMode(question.kind == FileQuestion::Open     ? QFileDialog::ExistingFile
                       : question.kind == FileQuestion::Folder ? QFileDialog::Directory
                                                               : QFileDialog::AnyFile);
    const bool isNew = question.kind == FileQuestion::OpenOrNew;
    dialog.setAcceptMode(isNew || question.kind == FileQuestion::Save ? QFileDialog::AcceptSave
                                                                      : QFileDialog::AcceptOpen);
    dialog.setOption(QFileDialog::DontConfirmOverwrite, isNew);
    if (isNew) dialog.setLabelText(QFileDialog::Accept, ToQt("&Open"));
    dialog.setDefaultSuffix(ToQt(question.extension));
    QStringList filters;
    for (const auto& filter : question.filters) {
        if (filter.pattern.empty()) continue;
        filters << ToQt(Format("%s (%s)", filter.name.c_str(), filter.pattern.c_str())).replace(u';', u' ');
    }
    if (!filters.empty()) dialog.setNameFilters(filters);
    ShowDetailsWhole(dialog);
    dialog.resize(dialog.sizeHint().expandedTo({840, 500}));
    if (start && !start->file.empty()) dialog.selectFile(QString::fromStdString(start->file));
    const int answer = RunBeforeOthers(dialog, [&] { return dialog.exec(); });
    const QStringList chosen = dialog.selectedFiles();
    dialog.setDirectory(QString());  // where Qt leaves one, it begins the next
    if (answer != QDialog::Accepted || chosen.empty()) return {};
    return ChosenPath(chosen.constFirst());
}

FileHook SetFileHook(FileHook hook) {
    return std::exchange(g_fileHook, std::move(hook));
}

}  // namespace platform
