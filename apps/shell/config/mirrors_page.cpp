#include "apps/shell/config/mirrors_page.h"

#include <QCheckBox>
#include <QCoreApplication>
#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSaveFile>
#include <QStandardPaths>
#include <optional>

#include "libs/datafile/registry.h"
#include "libs/mirror/agreed_mirrors.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/path_edit.h"
#include "platform/window/prompts.h"

namespace shell {

using namespace platform;

namespace {

constexpr char kFileEntry[] = "X-Orvid-Mirrors=", kAutoEntry[] = "X-Orvid-Auto=true";

struct Shortcut {
    std::string file;
    bool isAuto = false;  // starts the mirrors, too
};

QString StartFolder() {
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + QStringLiteral("/autostart");
}

QString DesktopFolder() {
    return QStandardPaths::writableLocation(QStandardPaths::DesktopLocation);
}

QString PathIn(const QString& folder) {
    return folder + QStringLiteral("/LXMIRROR.desktop");
}

// As values of such files have it. The end of a line in the name of a file would begin another value, such as a
// command.
QString Escaped(QString text) {
    return text.replace(u'\\', QStringLiteral("\\\\")).replace(u'\n', u' ');
}

QString Argument(const QString& text) {
    QString quoted;
    for (const QChar c : text) {
        if (QStringLiteral("\"`$\\").contains(c)) quoted += u'\\';
        quoted += c;
        if (c == u'%') quoted += c;
    }
    return Escaped(u'"' + quoted + u'"');
}

std::optional<Shortcut> ReadShortcut(const QString& folder) {
    QFile file(PathIn(folder));
    if (!file.open(QIODevice::ReadOnly)) return std::nullopt;
    Shortcut shortcut;
    for (const QString& line : QString::fromUtf8(file.readAll()).split(u'\n')) {
        if (line.startsWith(QLatin1String(kFileEntry)))
            shortcut.file =
                FromQt(line.mid(sizeof kFileEntry - 1).replace(QStringLiteral("\\\\"), QStringLiteral("\\")));
        if (line == QLatin1String(kAutoEntry)) shortcut.isAuto = true;
    }
    return shortcut;
}

void MakeShortcut(const QString& folder, const Shortcut& shortcut) {
    const QString program = QCoreApplication::applicationDirPath() + QStringLiteral("/LxMirror");
    const QString name = QStringLiteral("LxMirror ") + ToQt(Upper(FileName(shortcut.file)));
    QStringList command;
    if (const QString root = qEnvironmentVariable("ORVID_ROOT"); !root.isEmpty())
        command << QStringLiteral("env") << Argument(QStringLiteral("ORVID_ROOT=") + root);
    command << Argument(program);
    if (!shortcut.file.empty()) command << Argument(ToQt(shortcut.file));
    if (shortcut.isAuto) command << QStringLiteral("/auto");
    QString text = QStringLiteral("[Desktop Entry]\nType=Application\nIcon=orvid\nName=") + Escaped(name.trimmed()) +
                   QStringLiteral("\nExec=") + command.join(u' ') + u'\n' + QLatin1String(kFileEntry) +
                   Escaped(ToQt(shortcut.file)) + u'\n';
    if (shortcut.isAuto) text += QLatin1String(kAutoEntry) + u'\n';
    if (QFile former(PathIn(folder)); former.open(QIODevice::ReadOnly) && former.readAll() == text.toUtf8()) return;
    QDir().mkpath(folder);
    QSaveFile file(PathIn(folder));
    const bool isWritten = file.open(QIODevice::WriteOnly) && file.write(text.toUtf8()) >= 0 &&
                           file.setPermissions(QFile::Permissions(0x7755)) && file.commit();
    if (!isWritten) Ask({"Could not create shortcut!"});
}

}  // namespace

MirrorsPage::MirrorsPage() : ConfigPage(134) {
    auto* explanation =
        new QLabel(ToQt("Select a Mirror File (*.mrx) that contains the mirrors you wish to execute.  By selecting the "
                        "Start Up option above the mirror file will begin when the computer is booted up."));
    explanation->setWordWrap(true);
    SetContents(
        Column({Form({{"&Mirror File:", Row({{Make<PathEdit>(kFile), 1}, Make<QPushButton>(kBrowse, "...")})}}),
                Make<QCheckBox>(kAtStart, "&Execute Mirror File on System Start Up"),
                Make<QCheckBox>(kOnDesktop, "&Place Shortcut to Mirror File on Desktop"), explanation, Stretch()}));
    Bind(kFile, m_file, 259);
    Bind(kAtStart, m_isAtStart);
    Bind(kOnDesktop, m_isOnDesktop);
    OnClick(kBrowse, [this] {
        std::string folder;
        CLxRegistry::GetDataPath(folder);
        const FileQuestion question{.path = folder, .extension = ".mrx", .filters = {{"LxMirror Files", "*.mrx"}}};
        if (const auto file = AskForFile(question, this)) Control<QLineEdit>(kFile)->setText(ToQt(*file));
    });
    AddAdminControls({kFile, kBrowse, kAtStart, kOnDesktop});
}

void MirrorsPage::Enter() {
    const Shortcut start = ReadShortcut(StartFolder()).value_or(Shortcut());
    m_file = start.file;
    m_isAtStart = start.isAuto;
    m_isOnDesktop = ReadShortcut(DesktopFolder()).has_value();
    ConfigPage::Enter();
}

// Whoever has a file start with his session agrees to the mirrors that are in it now: nobody sees a question there.
static void AgreeTo(const std::string& file) {
    mirror::Mirrors mirrors;
    if (mirrors.LoadMirrors(file) == 0) mirror::AgreeToMirrors(file, mirrors);
}

bool MirrorsPage::Leave() {
    if (!ConfigPage::Leave()) return false;
    const Shortcut former = ReadShortcut(StartFolder()).value_or(Shortcut());
    if (m_isAtStart && !m_file.empty() && (!former.isAuto || former.file != m_file)) AgreeTo(m_file);
    if (m_file.empty())
        QFile::remove(PathIn(StartFolder()));
    else
        MakeShortcut(StartFolder(), {m_file, m_isAtStart});
    if (m_isOnDesktop)
        MakeShortcut(DesktopFolder(), {m_file});
    else
        QFile::remove(PathIn(DesktopFolder()));
    return true;
}

}  // namespace shell
