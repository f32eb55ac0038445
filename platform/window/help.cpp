#include "platform/window/help.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QUrl>
#include <utility>

#include "platform/base/prompt.h"
#include "platform/window/desktop.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

HelpHook g_hook;

void ReportMissing(const QString& file) {
    Ask({"The help file cannot be opened:\n" + FromQt(file), "", PromptIcon::Warning});
}

// The page beside the program, at the topic's number.
void OpenPage(const HelpRequest& request) {
    const QString file = QCoreApplication::applicationFilePath() + QStringLiteral(".html");
    if (!QFileInfo::exists(file)) return ReportMissing(file);
    QUrl page = QUrl::fromLocalFile(file);
    if (request.kind != HelpKind::Contents) page.setFragment(QString::number(request.number));
    OpenWithDesktop(qApp, page.toString(QUrl::FullyEncoded).toStdString(), [file](Error error) {
        if (error) ReportMissing(file);
    });
}

}  // namespace

void RequestHelp(const HelpRequest& request) {
    g_hook ? g_hook(request) : OpenPage(request);
}

HelpHook SetHelpHook(HelpHook hook) {
    return std::exchange(g_hook, std::move(hook));
}

}  // namespace platform
